// SideIcon: one of the round pictures at the right edge of the home, with its caption. The server may close
// it; it winks now and then, so that nobody forgets it.
#pragma once

#include "ui/push.h"

#include <string>

class SideIcon {
public:
    SideIcon(const Ref<Group>& page, const std::string& picture, const std::string& caption, double y,
             std::function<void()> onTap);

    // Grey and deaf; it winks all the same.
    void close();
    bool isOpen() const;
    // A red badge at the upper right, that of a moment ago gives way; "" takes it away.
    void setBadge(const std::string& text);
    // The sign at the upper right that something waits.
    void setMark(bool isShown);

private:
    Ref<Group> group_;
    Ref<Image> image_;
    Ref<Group> badge_;
    Ref<Image> mark_;
};
