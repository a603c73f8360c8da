/*
 * Checks isStrongDevice() against a made-up platform, whose system code and device description
 * come from a table. Each row runs in a context and data folder of its own.
 */
#include <gtest/gtest.h>

#include "engine/Context.h"
#include "game/Core/DeviceStrength.h"
#include "game/Core/Platform.h"
#include "tests/TemporaryFolder.h"

TEST(DeviceStrength, WeakPhonesAreKnownByTheirMemoryOrElseByTheirModel) {
    struct Phone : Platform {
        Phone(std::string which, Json tells) : name(std::move(which)), about(std::move(tells)) {}
        std::string systemCode() const override { return name; }
        Json deviceInfo() const override { return about; }
        std::string name;
        Json about;
    };
    // On android the memory decides if it is given: "999" is weak, while "1000" is strong even for
    // GT-I9100. Without it that model is weak, and an unlisted or missing one counts as strong.
    // The other two systems stay strong even at 512.
    const struct {
        const char *system, *device;
        bool strong;
    } cases[] = {
        {"android", R"({"totalMemory": "999", "deviceType": "X"})", false},
        {"android", R"({"totalMemory": "1000", "deviceType": "GT-I9100"})", true},
        {"android", R"({"deviceType": "GT-I9100"})", false},
        {"android", R"({"deviceType": "X"})", true},
        {"android", "{}", true},
        {"ios", R"({"totalMemory": 512})", true},
        {"linux", R"({"totalMemory": 512})", true},
    };
    for (const auto& [system, device, strong] : cases) {
        const TemporaryFolder own;
        const Context run{LaunchOptions{.dataFolder = own, .isOffscreen = true}};
        setPlatform(std::make_unique<Phone>(system, Json::parse(device)));
        EXPECT_EQ(isStrongDevice(), strong) << system << " " << device;
    }
}
