// The one way to put a picture on the screen, and the few effects that every picture shares.
#pragma once

#include "engine/display.h"

#include <string>

// Shows a picture. It never fails: "image/ui/white.png" stands in for a missing file, and `nonImg` tells.
// `lang` names a variant ("tw"), or is "user" for the language of the game; Japanese has none.
Ref<Image> setImage(const Ref<Group>& parent, const std::string& file, double x = 0, double y = 0,
                    double scale = 1, const std::string& lang = "");
bool nonImg(const Ref<Image>& image);
// Evenly, so that it is shown that wide.
void scaleToWidth(const Ref<DisplayObject>& image, double width);
// Whether the file exists; shows nothing.
bool setImageCheck(const std::string& file, const std::string& lang = "");
// The file of a picture that exists in Japanese and, with "_e", for everybody else. No screen has
// one yet.
std::string setImgName(const std::string& base);

// How an object shows that it is inactive or not chosen: "" grey, "brown", "dark", "blue"; others change
// nothing.
void changeEffect(const Ref<DisplayObject>& image, const std::string& kind = "");
void resetEffect(const Ref<DisplayObject>& image);
// White flashes, one after another, each `time` ms. False when the object is gone.
bool flash(const Ref<DisplayObject>& image, double time = 300, int times = 1, double peak = 3);
