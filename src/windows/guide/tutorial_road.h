// The road of the tutorial, from the first line of the story to the first home. It is asked whenever a screen
// builds its menu, and by whatever brings the player a step further.
#pragma once

#include "shell/services.h"

// Leads the player to where he belongs by now, unless he is there or `onlyAsk` is set; tells what a screen
// may show.
Services::TutorialShows followTutorial(bool onlyAsk);
