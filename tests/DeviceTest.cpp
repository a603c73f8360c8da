/*
 * Feeds isStrongDevice() with system names and device descriptions through a small Platform
 * subclass, starting a fresh context for each row of the table.
 */
#include <gtest/gtest.h>

#include "engine/Context.h"
#include "game/Core/Device.h"
#include "game/Core/Platform.h"
#include "tests/TemporaryFolder.h"

TEST(Device, WeakPhonesAreKnownByTheirMemoryOrElseByTheirModel) {
    struct Phone : Platform {
        Phone(std::string which, Value tells) : name(std::move(which)), about(std::move(tells)) {}
        std::string system() const override { return name; }
        Value device() const override { return about; }
        std::string name;
        Value about;
    };
    // The rows pin the order of the checks: GT-I9100 is weak by its model alone, yet strong once a
    // memory of "1000" is known. One less, "999", is weak whatever the model "X" says. A memory of
    // 512 matters on android only, as the ios and linux rows show.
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
        const Context run{Options{.data = own, .offscreen = true}};
        setPlatform(std::make_unique<Phone>(system, Value::parse(device)));
        EXPECT_EQ(isStrongDevice(), strong) << system << " " << device;
    }
}
