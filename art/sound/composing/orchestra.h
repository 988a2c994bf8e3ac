// Whoever plays a part: the synthesiser or, for instruments that name one, a recording.
#pragma once

#include "art/sound/composing/samples.h"
#include "art/sound/composing/sound.h"

#include <memory>
#include <vector>

namespace composing {

Stereo playPart(const std::shared_ptr<const Sound>& instrument, const std::vector<Note>& notes);

}  // namespace composing
