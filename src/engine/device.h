// Device: what machine the game runs on, as one record that everybody reads. An ordinary desktop run counts
// as an Android device with Google Play; a switch turns it into the simulator of a developer.
#pragma once

#include <string>

struct Device {
    std::string model = "desktop";
    std::string name = "desktop";
    std::string platform = "Android";
    std::string platformVersion = "1.0";
    std::string language = "ja";  // of the user interface, as the system tells it
    std::string identifier = "";  // known in the simulator only
    bool simulator = false;

    bool isAndroid() const { return platform == "Android"; }
};

const Device& device();
void setDevice(Device device);
