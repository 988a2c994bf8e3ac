// For whoever puts new files on the file server: the title notes on a developer's machine what lies in the
// temporary folder, and where the tables of the game live. The game never reads these notes.
#pragma once

// Writes the small files "makeSQL" (the rows that register the files), "delCache" (their names), "server",
// "LVS" and "langLDB".
void noteFiles();
