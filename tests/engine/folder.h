// Folders for the files of tests: this run's own, and gone with it.
#pragma once

#include <filesystem>
#include <string>
#include <unistd.h>

inline std::filesystem::path testFolder(const std::string& name) {
    static const struct AllFolders {
        std::filesystem::path path =
            std::filesystem::temp_directory_path() / ("velmora-tests-" + std::to_string(getpid()));
        ~AllFolders() { std::filesystem::remove_all(path); }
    } all;
    std::filesystem::create_directories(all.path);
    return all.path / name;
}
