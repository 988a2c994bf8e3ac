/*
 * Writes a file to a neighbour named ".part" and renames it when complete. A failed write clears
 * isWhole_, after which the later steps report false and the destructor removes the neighbour.
 */
#include "engine/newfile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

bool isWaiting = true;

bool flush(const std::filesystem::path& folder, int (*how)(int)) {
    if (!isWaiting) return true;
    int handle = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0) return false;
    bool isFlushed = how(handle) == 0;
    ::close(handle);
    return isFlushed;
}

}  // namespace

NewFile::NewFile(const std::filesystem::path& place, bool secret) : place_(place), beside_(place) {
    beside_ += ".part";
    std::error_code fault;
    std::filesystem::create_directories(place_.parent_path(), fault);
    file_ = ::open(beside_.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, secret ? 0600 : 0644);
    isWhole_ = file_ >= 0;
    // A crash may have left a file that others can read.
    if (isWhole_ && secret) isWhole_ = ::fchmod(file_, 0600) == 0;
}

NewFile::~NewFile() {
    if (file_ < 0) return;
    ::close(file_);
    ::unlink(beside_.c_str());
}

bool NewFile::write(std::string_view piece) {
    while (isWhole_ && !piece.empty()) {
        ssize_t written = ::write(file_, piece.data(), piece.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) isWhole_ = false;  // the disk is full
        // The system may take a part only; the loop goes on with the rest.
        if (written > 0) piece.remove_prefix(std::size_t(written));
    }
    return isWhole_;
}

bool NewFile::putInPlace() {
    if (!isWhole_ || ::rename(beside_.c_str(), place_.c_str())) return false;
    // With file_ at -1 the destructor has nothing left to close or remove.
    return ::close(std::exchange(file_, -1)) == 0;
}

bool NewFile::putOnDisk() {
    // Contents first, then the new name, then the folder that holds it: a power cut in between
    // leaves the old file or the whole new one.
    if (isWhole_ && isWaiting) isWhole_ = ::fsync(file_) == 0;
    return putInPlace() && flush(place_.parent_path(), ::fsync);
}

void flushDisk(const std::filesystem::path& folder) { flush(folder, ::syncfs); }

void waitForDisk(bool on) { isWaiting = on; }
