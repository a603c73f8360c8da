#include "game/Core/DeviceStrength.h"

#include "data/Tables.h"
#include "game/Core/Platform.h"

namespace {

constexpr int minMemoryMegabytes = 1000;

// Some phones do not report their memory. They are compared with a table of weak models.
struct DeviceStrength {
    bool isStrong = detectStrength();

    static bool detectStrength() {
        if (platform().systemCode() != "android") return true;
        const Json device = platform().deviceInfo();
        if (const int memory = device["totalMemory"].toInt(); memory > 0) return memory >= minMemoryMegabytes;
        const std::string model = device["deviceType"].toString();
        return table("data_android_device_android_device")
            .firstWhere([&](const Json& weak) { return weak["str_name"].toString() == model; })
            .isNull();
    }
};

}  // namespace

bool isStrongDevice() {
    return context().service<DeviceStrength>().isStrong;
}
