// What Engine calls of the services, in the order of a frame. Nobody else includes this.
#pragma once

namespace steps {

void resetNetwork();   // forgets what is on its way
void gatherReplies();  // answers, downloads and archives that have finished before this frame
void runReplies();     // hands them over
void flushRequests(double maxMs);
void awaitUnpacking();  // for tests: an archive takes one frame
void endUnpacking();    // an archive that is cut off stays for the next run

void startSound(bool withDevice);  // what sounds already goes on with the new device
void advanceSound(double ms);      // end reports, fades; mixes when recorded
void pauseSound(bool on);
void endSound();

void resetClock(bool stepped);  // stepped: all clocks follow the frames, as tests need them
void advanceClock(double ms);   // the game's time; a long step counts as one frame of 50 ms for tweens
void runTimersAndTweens();
void runFrameListeners();

}  // namespace steps
