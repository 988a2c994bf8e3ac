// The reveal's first scene: two doors swing open, the mascot calls a chest onto the magic circle and runs
// off.
#pragma once

#include "shop/gacha/reveal_stage.h"

// `say` is the mascot's word when it runs off. In the end the closed chest waits.
void playIntro(const Ref<Group>& layer, const Ref<RevealStage>& stage, const std::string& say,
               std::function<void()> onEnd);
