// What stands on the title once it has settled: version, the prompt to start, and the buttons of the bottom
// row.
#pragma once

#include "engine/display.h"

struct TitleMenuActions {
    std::function<void()> redownload, chooseServer, transfer;
};

// `art` gets the prompt, which is returned; `buttons` everything else.
Ref<Image> buildTitleMenu(const Ref<Group>& art, const Ref<Group>& buttons, TitleMenuActions actions);
