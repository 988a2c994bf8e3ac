#include "shell/deed.h"

namespace {

std::weak_ptr<const Owner> underWay;

}  // namespace

Deed beginDeed(Owner visit) {
    if (isDeedUnderWay()) return nullptr;
    auto deed = std::make_shared<const Owner>(std::move(visit));
    underWay = deed;
    return deed;
}

bool isDeedUnderWay() {
    auto deed = underWay.lock();
    return deed && !(*deed && (*deed)->ended());
}
