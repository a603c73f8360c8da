#include "game/Core/Device.h"

#include "data/Tables.h"
#include "game/Core/Platform.h"

namespace {

constexpr int enoughMemory = 1000;  // megabytes

// Not every phone tells how much memory it has; then its model decides.
struct Device {
    bool strong = judge();

    static bool judge() {
        if (platform().system() != "android") return true;
        const Value device = platform().device();
        if (const int memory = device["totalMemory"].toInt(); memory > 0) return memory >= enoughMemory;
        const std::string model = device["deviceType"].toString();
        return table("data_android_device_android_device")
            .first([&](const Value& weak) { return weak["str_name"].toString() == model; })
            .isNull();
    }
};

}  // namespace

bool isStrongDevice() {
    return context().service<Device>().strong;
}
