#include <gtest/gtest.h>

#include <cstring>

#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Sound.h"
#include "engine/Synth.h"
#include "tests/TemporaryFolder.h"

namespace {
std::vector<float> samplesOf(const std::string& wav) {
    std::vector<float> samples;
    for (std::size_t i = 44; i + 1 < wav.size(); i += 2) {
        std::int16_t level;
        std::memcpy(&level, wav.data() + i, 2);
        samples.push_back(level / 32768.0f);
    }
    return samples;
}

// The tone that the samples repeat themselves in, between a third below and above the one expected.
double toneNear(double expected, const std::vector<float>& samples) {
    double best = 0, tone = 0;
    const int period = int(22050 / expected);
    for (int lag = period * 8; lag <= period * 12; ++lag) {  // ten waves at once, for precision
        double likeness = 0;
        for (int i = 2000; i < 8000; ++i) likeness += samples[i] * samples[i + lag];
        if (likeness > best && std::abs(lag * expected / 22050 - 10) < 0.45) best = likeness, tone = 22050.0 * 10 / lag;
    }
    return tone;
}
}  // namespace

TEST(Synth, InstrumentsAreInTune) {
    for (const char* instrument : {"pluck", "flute", "bell"})
        for (const auto& [name, tone] : {std::pair("A3", 220.0), {"C4", 261.63}, {"G4", 392.0}, {"D5", 587.33}}) {
            const auto samples = samplesOf(synthesise(
                Value::object({{"instrument", instrument}, {"notes", name}, {"seconds", 0.6}, {"room", 0}})));
            ASSERT_GT(samples.size(), 12000u);
            EXPECT_NEAR(toneNear(tone, samples) / tone, 1, 0.006) << instrument << " " << name;
        }
}

TEST(Synth, EverySoundOfTheGameIsHeardAndEnds) {
    const TemporaryFolder own;
    const Context run{Options{.data = own, .offscreen = true}};
    for (const std::string& name : files().list("sounds", ".json")) {
        const Value sounds = Value::parse(files().read(name).value_or(""));
        ASSERT_TRUE(sounds.ok()) << name << ": " << sounds.error();
        for (const auto& [key, sound] : sounds.entries()) {
            const auto samples = samplesOf(synthesise(sound));
            ASSERT_GT(samples.size(), 2000u) << key;
            const auto [least, most] = std::minmax_element(samples.begin(), samples.end());
            EXPECT_NEAR(std::max(-*least, *most), sound["volume"].toDouble(1), 0.05) << key;
            if (!sound["loop"].toBool()) {
                EXPECT_LT(samples.size(), 22050u * 10) << key;
                EXPECT_LT(std::abs(samples.back()), 0.01) << key;
                continue;
            }
            for (const Value& part : sound["parts"]) {
                const Value alone = sound.with({{"parts", part}, {"room", 0}});
                EXPECT_NEAR(double(samplesOf(synthesise(alone)).size()), double(samples.size()), 2)
                    << key << ": the " << part["instrument"] << " does not come round with the others";
            }
        }
    }
}

class SoundTest : public testing::Test {
protected:
    SoundTest() {
        package.put("sounds/common.json", R"({"u_*": {"instrument": "wood"}, "day": {"notes": "A4", "loop": true}})");
    }
    ~SoundTest() override { ::unsetenv("SDL_AUDIODRIVER"); }

    const TemporaryFolder own, package;
    const Options aloud{.data = own, .assets = package};
};

TEST_F(SoundTest, OffscreenItOnlyRemembersTheNames) {
    const Context run{Options{.data = own, .assets = package, .offscreen = true}};
    sound().music("day");
    sound().music("day");
    EXPECT_NE(sound().play("u_queding.mp3"), 0);
    sound().stopMusic();
    EXPECT_EQ(sound().currentMusic(), "");
    EXPECT_EQ(sound().played(), (std::vector<std::string>{"day", "u_queding.mp3"}));
}

TEST_F(SoundTest, WhatThePlayerSwitchesOffStaysSilentAlsoInTheNextRun) {
    using enum Sound::Kind;
    const Options quiet{.data = own, .assets = package, .offscreen = true};
    {
        const Context run(quiet);
        sound().music("day");
        sound().setOn(Music, false);
        sound().setOn(Voice, false);
    }
    const Context run(quiet);
    sound().music("night");
    EXPECT_EQ(sound().play("hotelMM.mp3", Voice), 0);
    EXPECT_NE(sound().play("u_queding"), 0);
    sound().setOn(Music, true);
    EXPECT_EQ(sound().played(), (std::vector<std::string>{"u_queding", "night"})) << "it begins with its switch";
}

TEST_F(SoundTest, PlaysThroughADevice) {
    ::setenv("SDL_AUDIODRIVER", "dummy", 1);
    package.put("sounds/broken.ogg", "no audio at all");
    const Context run(aloud);
    sound().preload("day", Sound::Kind::Music);
    sound().music("sound/day.mp3");
    for (int i = 0; i < 40; ++i) sound().stop(sound().play("sound/sfx/u_queding.mp3", Sound::Kind::Effect, true));
    EXPECT_TRUE(theLog().lines().empty()) << theLog().lines().front();
    sound().play("broken.mp3");
    sound().play("nobody");
    sound().play("nobody");
    EXPECT_TRUE(theLog().has("broken.mp3"));
    EXPECT_TRUE(theLog().has("nobody"));
    EXPECT_EQ(theLog().lines().size(), 2u);
    sound().reload();
    EXPECT_EQ(sound().currentMusic(), "sound/day.mp3");
}

TEST_F(SoundTest, WithoutADeviceAllIsSilentAndSaidOnce) {
    ::setenv("SDL_AUDIODRIVER", "none there", 1);
    const Context run(aloud);
    sound().music("day");
    sound().stop(sound().play("u_queding"));
    sound().preload("u_guanbi");
    EXPECT_EQ(theLog().lines().size(), 1u);
    EXPECT_EQ(sound().currentMusic(), "day");
}
