// The orders of soundcheck; its first lines tell what each prints.
#pragma once

#include <filesystem>
#include <vector>

namespace composing {

using Path = std::filesystem::path;

// Finished files.
void checkFile(const Path& file);
void checkHit(const Path& file);
void checkOver(const Path& music, const std::vector<Path>& effects);
void printTable(const Path& build, const Path& scores);

// Scores and instruments, played part by part.
void checkMix(const Path& score);
void checkNote(const Path& instrument);

// Tunes, from the notes alone.
void checkTune(const Path& score);
void checkKnown(const Path& list, const Path& score);

}  // namespace composing
