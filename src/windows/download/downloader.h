// The downloader brings this device's copy of pictures, sounds and master tables up to
// date with the list that the server keeps, unpacks the archives among them, and opens the master tables.
#pragma once

#include <functional>
#include <string>
#include <vector>

// `types` are groups of assets (5, 6, 8, 9), or the music (7) or the news pictures (9) alone; none means all
// that is offered. The master tables come with every call but those two. `onDone` comes when all is here,
// also when there was nothing to fetch or the player didn't want the music. Every failure ends at the title,
// a refusal at the logo; one call at a time, and only while its view is shown.
void networkFileDL(std::vector<int> types, bool showSlides, std::function<void()> onDone = {});

// The same with the slides, and then the music by itself, since the player may decline it. Without
// `asksAgain` whoever declined it last time is left in peace.
void downloadWithMusic(std::vector<int> types, std::function<void()> onDone, bool asksAgain = true);

// "12MB", "34KB", "" below a thousand bytes.
std::string sizeText(double bytes);

// A new run tries archives again that failed twice in the last one.
void forgetBrokenArchives();
