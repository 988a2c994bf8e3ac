/*
 * Holds the one device record, which setDevice() overwrites in place, so references handed out
 * earlier show the new values.
 */
#include "engine/device.h"

namespace {
Device machine;
}

const Device& device() { return machine; }

void setDevice(Device given) { machine = std::move(given); }
