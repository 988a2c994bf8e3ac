// The screens between the start of the application and the home screen.
#pragma once

#include <memory>

class View;

std::unique_ptr<View> makeLogo();
std::unique_ptr<View> makeTitleMessage();
std::unique_ptr<View> makeMaintenance();
std::unique_ptr<View> makeTitleServer();
std::unique_ptr<View> makeTitle();
std::unique_ptr<View> makeTitleName();
