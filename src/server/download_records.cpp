/*
 * Loads, answers and saves what the device holds of each file group. The constructor reads the
 * saved texts into groups_, downloads change them there, and note, save and forget write them
 * back. For masters only the stamp is saved, never the list of files.
 */
#include "server/download_records.h"

#include "shell/small_files.h"

namespace {

std::string stampFile(int group) { return "loadfilesTime" + std::to_string(group); }
std::string filesFile(int group) { return "loadfilesCheck" + std::to_string(group); }

}  // namespace

DownloadRecords::DownloadRecords() {
    for (int number : fileGroups) {
        Group& group = groups_[number];
        group.stamp = group.oldStamp = std::int64_t(parseNumber(dataLoadSys(stampFile(number))).value_or(0));
        // Masters are told by their stamp alone.
        if (number == masters) continue;
        Value files = Value::parse(dataLoadSys(filesFile(number)));
        for (const auto& [file, modified] : files.members())
            group.files[int(parseNumber(file).value_or(0))] = std::int64_t(modified.num(0));
    }
}

void DownloadRecords::raiseStamp(int group, std::int64_t modified) {
    groups_[group].stamp = std::max(groups_[group].stamp, modified);
}

bool DownloadRecords::holds(int group, int file, std::int64_t modified) const {
    // at throws for a number outside fileGroups, such as masterTable.
    const auto& files = groups_.at(group).files;
    auto held = files.find(file);
    return held != files.end() && held->second >= modified;
}

void DownloadRecords::note(int group, int file, std::int64_t modified) {
    constexpr int filesPerSave = 5;
    if (holds(group, file, modified)) return;
    groups_[group].files[file] = modified;
    // The count starts at 0, so the first new file is saved at once and the next at the sixth and
    // the eleventh. The count is shared by the groups.
    if (--filesUntilSave_ > 0 || group == masters) return;
    filesUntilSave_ = filesPerSave;
    saveFiles(group);
}

void DownloadRecords::save() const {
    for (const auto& [number, group] : groups_) {
        if (number != masters) saveFiles(number);
        // A stamp of 0 is not written, so a group without a stamp leaves no file for it.
        if (group.stamp > 0) dataSaveSys(stampFile(number), group.stamp);
    }
}

void DownloadRecords::forget(int group, int file) {
    groups_[group].files.erase(file);
    if (group != masters) saveFiles(group);
    dataSaveSys(stampFile(group), groups_[group].oldStamp);
}

void DownloadRecords::restartNews() const {
    // Only the saved texts are emptied; the records in memory stay as they are.
    dataSaveSys(filesFile(newsPictures), "");
    dataSaveSys(stampFile(newsPictures), "");
}

void DownloadRecords::saveFiles(int group) const {
    Value files = Value::object();
    for (const auto& [file, modified] : groups_.at(group).files)
        files.set(std::to_string(file), modified);
    dataSaveSys(filesFile(group), files.dump());
}
