// The notice: a short text in a small window that pops up in the middle of the screen and fades by itself.
// It answers a finished or a refused action. One at a time, above everything, also across views; while a
// question is open, it stands over that one's window.
#pragma once

#include "engine/geometry.h"

#include <string>

void makeNotice(const std::string& text);
void makeNoticeWindow(double x, double y, double width, double height, Color fill, const std::string& text);
// Takes the notice away at once; so does every general window that opens.
void deleteNoticeWindow();
