// Files: four folders, whole files read and written at once. A write is on disk when the call returns and
// replaces the old content in one step, so that a crash leaves either the old or the new file.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct Folders {
    std::filesystem::path documents;    // the device's own: identity, receipts, settings, local tables
    std::filesystem::path application;  // read only: what the build ships
    std::filesystem::path temporary;
    std::filesystem::path downloads = {};  // nothing from outside is written elsewhere; among the documents
};

const Folders& folders();
void setFolders(Folders folders);

std::optional<std::string> readFile(const std::filesystem::path& file);
// `secret` files are readable by their owner only.
bool writeFile(const std::filesystem::path& file, std::string_view content, bool secret = false);
// The names in a folder, sorted, not those below it.
std::vector<std::string> listFolder(const std::filesystem::path& folder);

// The path of a name that came from outside, or nothing when it would lead out of the folder: absolute,
// with "..", or through a link.
std::optional<std::filesystem::path> pathInside(const std::filesystem::path& folder, const std::string& name);

// Where a picture, sound or data file named by the game lies: what the application ships is taken from there,
// everything else was downloaded. Empty for a name that leads out of the downloads.
std::filesystem::path assetPath(const std::string& name);

// Unpacks an archive in the background into the folder, replacing existing files. Entries that would leave
// the folder are left out and count as an error, like a damaged archive. One that would fill the disk is
// refused.
void unpackArchive(const std::filesystem::path& archive, const std::filesystem::path& folder,
                   std::function<void(bool failed)> onDone);

// Names of pictures and sounds that were asked for and do not exist, in the order of asking.
const std::vector<std::string>& missingAssets();
void noteMissingAsset(const std::string& name);
