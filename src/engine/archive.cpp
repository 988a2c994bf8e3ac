// Unpacks archives on threads of their own.
#include "engine/background.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/steps.h"

#include <fstream>
#include <zip.h>

namespace {

std::vector<std::jthread> unpackers;

// Unpacks one entry beside its place and then puts it there. False when it is damaged or would not fit.
bool unpackEntry(zip_t* archive, zip_uint64_t index, const zip_stat_t& entry,
                 const std::filesystem::path& target) {
    std::error_code fault;
    std::filesystem::create_directories(target.parent_path(), fault);
    std::filesystem::path beside = target;
    beside += ".part";
    zip_file_t* in = zip_fopen_index(archive, index, 0);
    if (!in) return false;
    std::ofstream out(beside, std::ios::binary | std::ios::trunc);
    char block[64 * 1024];
    zip_uint64_t written = 0;
    zip_int64_t got = 0;
    while (out && written <= entry.size && (got = zip_fread(in, block, sizeof block)) > 0) {
        out.write(block, got);
        written += zip_uint64_t(got);
    }
    out.close();
    bool isWhole = zip_fclose(in) == 0 && got == 0 && written == entry.size && out.good();
    if (isWhole) std::filesystem::rename(beside, target, fault);
    if (!isWhole || fault) std::filesystem::remove(beside, fault);
    return isWhole && !fault;
}

bool unpackAll(const std::filesystem::path& file, const std::filesystem::path& folder,
               const std::stop_token& ending) {
    zip_t* archive = zip_open(file.c_str(), ZIP_RDONLY | ZIP_CHECKCONS, nullptr);
    if (!archive) return false;
    bool complete = true;
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive, 0) && !ending.stop_requested(); i++) {
        zip_stat_t entry;
        if (zip_stat_index(archive, zip_uint64_t(i), 0, &entry) || !entry.name) {
            complete = false;
            continue;
        }
        std::string name = entry.name;
        if (name.ends_with('/')) continue;
        auto target = pathInside(folder, name);
        complete &= target && unpackEntry(archive, zip_uint64_t(i), entry, *target);
    }
    zip_discard(archive);
    return complete;
}

}  // namespace

void unpackArchive(const std::filesystem::path& archive, const std::filesystem::path& folder,
                   std::function<void(bool)> onDone) {
    unpackers.emplace_back([archive, folder, onDone = std::move(onDone)](std::stop_token ending) mutable {
        bool failed = !unpackAll(archive, folder, ending);
        if (ending.stop_requested()) return;
        if (failed) report("damaged archive: " + archive.filename().string());
        answerLater([onDone = std::move(onDone), failed] { onDone(failed); });
    });
}

void steps::endUnpacking() { unpackers.clear(); }
