// Writes a short mail to another player: the text, then a question whether it shall be sent as it is. No
// screen opens it yet.
#pragma once

#include "ui/label.h"

#include <functional>

// A small button; `Push` makes it work.
Ref<Group> makeFreeButton(const Ref<Group>& parent, const std::string& label, Color color = white,
                          std::optional<Outline> outline = {});

// Lies in `group`, its cross in `closeGroup`. `onClose`: it has gone, sent or not.
void messageSendFunc(const Ref<Group>& group, const Ref<Group>& closeGroup, int target,
                     std::function<void()> onClose = {});
