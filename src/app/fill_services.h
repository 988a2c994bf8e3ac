// Gives the lower floors what they need from those above (shell/services.h).
#pragma once

void fillServices();
