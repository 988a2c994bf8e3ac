// Invitations: whoever brings friends into the game is rewarded, and so are they. Two windows over any
// screen; no screen opens them yet.
#pragma once

class View;

// For the one who invites: his code, his rewards, and who has come.
void makeInviteView(View& view);
// For the one who was invited: enters the code of a friend.
void makeCodeInputView(View& view);
