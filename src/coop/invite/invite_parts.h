// What both windows of the invitations are made of.
#pragma once

#include "engine/display.h"
#include "engine/value.h"
#include "shell/command.h"
#include "ui/general_button.h"
#include "ui/notice.h"

#include <functional>
#include <string>
#include <vector>

class View;

// Shades everything beneath and takes its touches; gives the group for what lies on it.
Ref<Group> newInviteLayer(const Ref<Group>& parent);
// A window with its title on a bar, and a cross.
Ref<Group> newInviteWindow(const Ref<Group>& layer, const std::string& title, double width, double height,
                           std::function<void()> onClose);
// The band on which the navigator says what there is to win.
void addInviteBand(const Ref<Group>& parent, double y, const std::string& text);
// A face, the name on its bar; squeezed beyond so many bytes.
void addInvitePerson(const Ref<Group>& row, const Value& person, double x, double faceWidth, int nameBytes);

// A refusal is a word anywhere in the reply: the first that it holds decides which text tells of it. The last
// entry, with the word "", holds for all others.
struct InviteRefusal {
    std::string word, text;
};
struct InviteAsking {
    std::vector<InviteRefusal> refusals = {};
    std::function<void()> onRefused = {};  // before the notice
    std::function<void(const std::string& text)> tell = makeNotice;
};
// `show` comes with a usable reply, while the layer is still there.
void askInvite(const Ref<Group>& layer, const std::string& request, std::function<void(const Value&)> show,
               InviteAsking how = {});
