/*
 * Turns the build's two folder macros into paths; neither folder is checked for existence.
 */
#include "tools/folders.h"

std::filesystem::path projectFolder() { return PROJECT_FOLDER; }
std::filesystem::path contentFolder() { return projectFolder() / "localserver/content"; }
std::filesystem::path outputFolder() { return OUTPUT_FOLDER; }
