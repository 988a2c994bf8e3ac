// What else is known of a character beside his motions: his voice, the bodies he can change into, and how
// large the pictures of his shots are. Files that the art build writes; read once, constant afterwards.
#pragma once

#include "engine/geometry.h"

#include <string>
#include <string_view>
#include <vector>

// The clips of a voice under a key ("attack", "uskill"), "10001_004" for example; none: he is silent.
const std::vector<std::string>& voiceClips(std::string_view folder, std::string_view key);
// Something that he says, whatever the moment: each key is as likely as the others. "" when he is silent.
std::string anyVoiceClip(const std::string& folder);
// Where the pictures of a character's parts and of his own shots lie: "image/document/01_Lanta".
const std::string& pictureFolder(std::string_view id);
// Numbers of the bodies that belong to a character beside his own.
const std::vector<std::string>& changesInto(std::string_view id);
// In the pixels it was drawn in; nothing (0, 0) for one that does not exist. Asks no disk: a fight without
// pictures must know what its shots would hit.
Point pictureSize(std::string_view file);
