#include <SDL_mixer.h>
#include <gtest/gtest.h>

#include <chrono>
#include <cstring>
#include <numeric>
#include <thread>

#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Sound.h"
#include "engine/Synth.h"
#include "engine/Tasks.h"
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

// How strong a string sounds must not depend on the chance in its beginning.
TEST(Synth, EveryPluckedNoteIsAsLoudAsTheNext) {
    constexpr int notes = 16;
    constexpr std::size_t length = 22050 / 2;
    std::string tune;
    for (int i = 0; i < notes; ++i) tune += "C5 ";
    const auto samples =
        samplesOf(synthesise(Value::object({{"notes", tune}, {"seconds", 0.5}, {"room", 0}, {"loop", true}})));
    ASSERT_GE(samples.size(), notes * length);
    std::vector<double> powers;
    for (int i = 0; i < notes; ++i)
        powers.push_back(std::transform_reduce(samples.data() + i * length, samples.data() + (i + 1) * length, 0.0,
                                               std::plus(), [](float sample) { return double(sample) * sample; }));
    const auto [least, most] = std::ranges::minmax_element(powers);
    EXPECT_LT(10 * std::log10(*most / *least), 4) << "decibels";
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

    // Lets frames pass until the music fades in or out, or no longer does. False: that takes more than two seconds.
    static bool framesUntil(Mix_Fading state) {
        for (int i = 0; i < 100 && Mix_FadingMusic() != state; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            tasks().step(0.02, 0.02);
        }
        return Mix_FadingMusic() == state;
    }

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

TEST_F(SoundTest, MusicFadesOutBeforeTheNextBeginsAndNobodyWaits) {
    ::setenv("SDL_AUDIODRIVER", "dummy", 1);
    package.put("sounds/night.json", R"({"night": {"notes": "A3", "loop": true}})");
    const Context run(aloud);
    sound().preload("night", Sound::Kind::Music);
    sound().music("day");
    ASSERT_TRUE(framesUntil(MIX_FADING_IN) && framesUntil(MIX_NO_FADING));
    const auto start = std::chrono::steady_clock::now();
    for (const char* name : {"night", "day", "night"}) sound().music(name);
    const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
    EXPECT_LT(taken.count(), 0.1) << "a picture comes sixty times a second";
    EXPECT_EQ(Mix_FadingMusic(), MIX_FADING_OUT);
    EXPECT_TRUE(framesUntil(MIX_FADING_IN));
    EXPECT_EQ(sound().currentMusic(), "night");
    sound().stopMusic();
    sound().reload();
    EXPECT_FALSE(Mix_PlayingMusic());
}

TEST_F(SoundTest, TheGameGoesOnWhileMusicIsSynthesised) {
    ::setenv("SDL_AUDIODRIVER", "dummy", 1);
    std::string notes;
    for (int i = 0; i < 500; ++i) notes += "A2+A3 ";
    const std::string description = R"({"notes": ")" + notes + R"(", "loop": true})";
    package.put("sounds/long.json", R"({"long*": )" + description + "}");
    const auto secondsFor = [](const auto& action) {
        const auto start = std::chrono::steady_clock::now();
        action();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    const double synthesis = secondsFor([&] { synthesise(Value::parse(description)); });
    const Context run(aloud);
    sound().play("u_queding");  // opens the device
    EXPECT_LT(secondsFor([] { sound().music("long1"); }), synthesis / 2);
    EXPECT_TRUE(framesUntil(MIX_FADING_IN));
    sound().music("long2");  // is not ready yet when the program ends
}

TEST_F(SoundTest, MusicAskedForWhileItWasOffCanBePlayedLater) {
    ::setenv("SDL_AUDIODRIVER", "dummy", 1);
    package.put("sounds/home.json", R"({"home": {"notes": "A4:50", "loop": true}})");  // far longer than "day"
    const Context run(aloud);
    sound().music("home");
    ASSERT_TRUE(framesUntil(MIX_FADING_IN));
    Mix_SetMusicPosition(5);
    sound().setOn(Sound::Kind::Music, false);
    ASSERT_TRUE(framesUntil(MIX_NO_FADING));
    for (const char* name : {"day", "home"}) sound().music(name);
    sound().setOn(Sound::Kind::Music, true);
    ASSERT_TRUE(framesUntil(MIX_FADING_IN));
    sound().music("day");
    EXPECT_TRUE(framesUntil(MIX_FADING_IN)) << "it is silent";
    EXPECT_TRUE(theLog().lines().empty()) << theLog().lines().front();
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
