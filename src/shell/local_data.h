// Forgets what the device keeps of a player.
#pragma once

// Every file of that set of downloads counts as missing.
void forgetDownloads(int set);
// The player of the present server: his local tables, which are closed first, and download stamps.
void removeLocalData();
