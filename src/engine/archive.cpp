// Unpacks archives on threads of their own.
#include "engine/background.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/newfile.h"
#include "engine/steps.h"

#include <mutex>
#include <zip.h>

namespace {

constexpr double mostBytes = 2e9;  // unpacked

std::vector<std::jthread> unpackers;

// False when the entry is damaged, or longer than it says: such an archive could fill the disk.
bool unpackEntry(zip_t* archive, const zip_stat_t& entry, const std::filesystem::path& target) {
    zip_file_t* in = zip_fopen_index(archive, entry.index, 0);
    if (!in) return false;
    NewFile out(target);
    char block[64 * 1024];
    zip_uint64_t written = 0;
    zip_int64_t got = 0;
    while (written <= entry.size && (got = zip_fread(in, block, sizeof block)) > 0) {
        if (!out.write({block, std::size_t(got)})) break;
        written += zip_uint64_t(got);
    }
    bool isWhole = zip_fclose(in) == 0 && got == 0 && written == entry.size;
    return isWhole && out.putInPlace();
}

bool unpackNumber(zip_t* archive, zip_uint64_t number, const std::filesystem::path& folder) {
    zip_stat_t entry;
    if (zip_stat_index(archive, number, 0, &entry) || !entry.name) return false;
    std::string name = entry.name;
    auto target = pathInside(folder, name);
    return target && (name.ends_with('/') || unpackEntry(archive, entry, *target));
}

// All that the entries say of their lengths, which none may pass.
double unpackedSize(zip_t* archive) {
    double bytes = 0;
    zip_stat_t entry;
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive, 0); i++)
        if (zip_stat_index(archive, zip_uint64_t(i), 0, &entry) == 0) bytes += double(entry.size);
    return bytes;
}

bool unpackAll(const std::filesystem::path& file, const std::filesystem::path& folder,
               const std::stop_token& ending) {
    zip_t* archive = zip_open(file.c_str(), ZIP_RDONLY, nullptr);
    if (!archive) return false;
    // One after another: two logins may unpack the same files. An open archive may be deleted meanwhile.
    static std::mutex door;
    std::lock_guard entered(door);
    bool isComplete = unpackedSize(archive) <= mostBytes;
    auto count = isComplete ? zip_uint64_t(zip_get_num_entries(archive, 0)) : 0;
    for (zip_uint64_t i = 0; i < count && !ending.stop_requested(); i++)
        isComplete &= unpackNumber(archive, i, folder);
    zip_discard(archive);
    if (!ending.stop_requested()) flushDisk(folder);  // nobody needs the archive any more
    return isComplete;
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

void steps::awaitUnpacking() {
    for (std::jthread& unpacker : unpackers)
        unpacker.join();
    unpackers.clear();
}

// All are told before the first is awaited: he may wait for another one.
void steps::endUnpacking() {
    for (std::jthread& unpacker : unpackers)
        unpacker.request_stop();
    unpackers.clear();
}
