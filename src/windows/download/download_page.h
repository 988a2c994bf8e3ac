// The page that covers the game while files arrive: how far they are, and meanwhile the heroes introduce
// themselves, one after another.
#pragma once

#include "engine/display.h"

#include <string>

class DownloadPage {
public:
    DownloadPage(const Ref<Group>& layer, bool showSlides);

    // Percent with its own digits: "37.5", "100".
    void showProgress(double percent, const std::string& text);
    // "1MB / 約12MB"
    void showBytes(const std::string& text);
    void showMessage(const std::string& text);

private:
    Ref<Text> message_, percent_, bytes_;
    Ref<Rectangle> bar_;
};
