/*
 * Checks sound at two levels. The Synth tests turn JSON descriptions into WAV bytes, decode these
 * into samples and measure pitch, loudness, peak and length. The SoundTest cases drive `audio()`
 * instead, either offscreen, where the names played are compared, or through an SDL driver, where
 * the fading state of SDL_mixer and the log show what happened. Files and the driver variable are
 * set up before the `Context` is created, and the `Context` is a local of the test, so it ends
 * before the fixture and its folders do.
 */
#include <SDL_mixer.h>
#include <gtest/gtest.h>

#include <chrono>
#include <cstring>
#include <numeric>
#include <thread>

#include "engine/AudioPlayer.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/SoundSynthesis.h"
#include "engine/TaskScheduler.h"
#include "tests/TemporaryFolder.h"

namespace {
// Skips the 44 bytes of a plain WAV header and reads the rest as 16-bit levels in the byte order
// of the machine. A level of 16384 becomes 0.5. Input without data after the header gives no
// samples, and an odd last byte is ignored.
std::vector<float> samplesOf(const std::string& wav) {
    std::vector<float> samples;
    for (std::size_t i = 44; i + 1 < wav.size(); i += 2) {
        std::int16_t level;
        std::memcpy(&level, wav.data() + i, 2);
        samples.push_back(level / 32768.0f);
    }
    return samples;
}

// Returns the frequency at which the samples repeat, searched within about a third of the expected one.
double toneNear(double expected, const std::vector<float>& samples) {
    double best = 0, tone = 0;
    // For 220 Hz the period is 100 samples, so lags from 800 to 1200 are tried.
    const int period = int(22050 / expected);
    for (int lag = period * 8; lag <= period * 12; ++lag) {  // Comparing ten waves at once is more precise.
        double likeness = 0;
        // This reads up to index 7999 + 12 periods without a check, so callers must pass enough
        // samples: at 220 Hz, at least 9200. Starting at 2000 leaves out the first 0.09 seconds of
        // the note.
        for (int i = 2000; i < 8000; ++i) likeness += samples[i] * samples[i + lag];
        // Samples also resemble themselves after nine or eleven waves. Accepting only lags of 9.55
        // to 10.45 expected waves keeps these from being taken for ten. At 220 Hz, the best lag is
        // near 1002, which gives 220.06 Hz.
        if (likeness > best && std::abs(lag * expected / 22050 - 10) < 0.45) best = likeness, tone = 22050.0 * 10 / lag;
    }
    return tone;
}
}  // namespace

TEST(Synth, SynthesisedInstrumentsAreInTune) {
    for (const char* instrument : {"pluck", "flute", "bell"})
        for (const auto& [name, tone] : {std::pair("A3", 220.0), {"C4", 261.63}, {"G4", 392.0}, {"D5", 587.33}}) {
            const auto samples = samplesOf(synthesizeWav(
                Json::object({{"instrument", instrument}, {"notes", name}, {"seconds", 0.6}, {"room", 0}})));
            // Must stop the test here, because `toneNear` does not check its indices. Notes of 0.6
            // seconds have about 13230 samples.
            ASSERT_GT(samples.size(), 12000u);
            // The tolerance of 0.6 % is about a tenth of a semitone. At D5, one step of the lag
            // changes the result by about 0.27 %, so rounding alone stays within it.
            EXPECT_NEAR(toneNear(tone, samples) / tone, 1, 0.006) << instrument << " " << name;
        }
}

// The random start of a plucked string must not change its loudness.
TEST(Synth, PluckedNotesAreEquallyLoud) {
    constexpr int notes = 16;
    constexpr std::size_t length = 22050 / 2;
    std::string tune;
    for (int i = 0; i < notes; ++i) tune += "C5 ";
    const auto samples =
        samplesOf(synthesizeWav(Json::object({{"notes", tune}, {"seconds", 0.5}, {"room", 0}, {"loop", true}})));
    ASSERT_GE(samples.size(), notes * length);
    std::vector<double> powers;
    for (int i = 0; i < notes; ++i)
        powers.push_back(std::transform_reduce(samples.data() + i * length, samples.data() + (i + 1) * length, 0.0,
                                               std::plus(), [](float sample) { return double(sample) * sample; }));
    const auto [least, most] = std::ranges::minmax_element(powers);
    // Four decibels are a power ratio of about 2.5. A silent note fails as well, since the ratio
    // is then infinite or not a number.
    EXPECT_LT(10 * std::log10(*most / *least), 4) << "the loudest and the softest note differ by too many decibels";
}

TEST(Synth, EverySoundOfTheGameIsAudibleAndEndsOrLoops) {
    const TemporaryFolder own;
    const Context run{LaunchOptions{.dataFolder = own, .isOffscreen = true}};
    for (const std::string& name : files().relativePathsDirectlyIn("sounds", ".json")) {
        const Json sounds = Json::parse(files().read(name).value_or(""));
        ASSERT_TRUE(sounds.isWellFormed()) << name << ": " << sounds.parseError();
        for (const auto& [key, sound] : sounds.entries()) {
            const auto samples = samplesOf(synthesizeWav(sound));
            ASSERT_GT(samples.size(), 2000u) << key;
            const auto [least, most] = std::minmax_element(samples.begin(), samples.end());
            // The peak may lie on either side of zero. With a volume of 0.5, it must be between
            // 0.45 and 0.55.
            EXPECT_NEAR(std::max(-*least, *most), sound["volume"].toDouble(1), 0.05) << key;
            if (!sound["loop"].toBool()) {
                EXPECT_LT(samples.size(), 22050u * 10) << key;
                // A sound that stops far from zero would end with an audible click.
                EXPECT_LT(std::abs(samples.back()), 0.01) << key;
                continue;
            }
            for (const Json& part : sound["parts"]) {
                // Renders one part by itself and without room, so that its own length can be
                // compared. Two samples are allowed for rounding.
                const Json alone = sound.with({{"parts", part}, {"room", 0}});
                EXPECT_NEAR(double(samplesOf(synthesizeWav(alone)).size()), double(samples.size()), 2)
                    << key << ": the " << part["instrument"]
                    << " has another length than the whole sound; loops must have parts of equal length";
            }
        }
    }
}

// Gives each test fresh folders, so that saved settings and sounds do not reach the next one. The
// descriptions use patterns: `u_*` stands for names such as `u_queding`.
class SoundTest : public testing::Test {
protected:
    SoundTest() {
        package.put("sounds/common.json", R"({"u_*": {"instrument": "wood"}, "day": {"notes": "A4", "loop": true}})");
    }
    // The environment belongs to the whole process, so a driver chosen by one test would otherwise
    // also apply to the tests after it.
    ~SoundTest() override { ::unsetenv("SDL_AUDIODRIVER"); }

    // Advances frames until the music reaches this state. Returns false if that takes more than two seconds.
    static bool framesUntil(Mix_Fading state) {
        for (int i = 0; i < 100 && Mix_FadingMusic() != state; ++i) {
            // The mixer fades in real time, so the loop has to wait as long as the frames it
            // simulates. The state is checked before the first wait; if it already holds, no frame
            // is advanced.
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            taskScheduler().advanceTasks(0.02, 0.02);
        }
        return Mix_FadingMusic() == state;
    }

    // Both folders must be declared before `aloud`, which is initialised from them.
    const TemporaryFolder own, package;
    const LaunchOptions aloud{.dataFolder = own, .assetsFolder = package};
};

TEST_F(SoundTest, OffscreenAudioOnlyRecordsTheNames) {
    const Context run{LaunchOptions{.dataFolder = own, .assetsFolder = package, .isOffscreen = true}};
    audio().playMusic("day");
    // Requesting the music that is already playing must not start it again, so "day" is expected
    // only once below.
    audio().playMusic("day");
    EXPECT_NE(audio().play("u_queding.mp3"), 0);
    audio().stopMusic();
    EXPECT_EQ(audio().requestedMusicName(), "");
    EXPECT_EQ(audio().namesPlayedOffscreen(), (std::vector<std::string>{"day", "u_queding.mp3"}));
}

TEST_F(SoundTest, DisabledSoundsStaySilentInTheNextRun) {
    using enum AudioPlayer::Kind;
    const LaunchOptions quiet{.dataFolder = own, .assetsFolder = package, .isOffscreen = true};
    {
        // The inner block ends this run before the next one starts with the same data folder, from
        // which it must read the saved settings.
        const Context run(quiet);
        audio().playMusic("day");
        audio().setAndSaveEnabled(Music, false);
        audio().setAndSaveEnabled(Voice, false);
    }
    const Context run(quiet);
    // Music is off, so this request is only remembered. It is recorded after "u_queding", when
    // music is switched on.
    audio().playMusic("night");
    EXPECT_EQ(audio().play("hotelMM.mp3", Voice), 0);
    EXPECT_NE(audio().play("u_queding"), 0);
    audio().setAndSaveEnabled(Music, true);
    EXPECT_EQ(audio().namesPlayedOffscreen(), (std::vector<std::string>{"u_queding", "night"}))
        << "music starts when it is switched on";
}

TEST_F(SoundTest, SoundsPlayThroughADeviceAndFailuresAreLoggedOnce) {
    ::setenv("SDL_AUDIODRIVER", "dummy", 1);
    package.put("sounds/broken.ogg", "no audio at all");
    const Context run(aloud);
    audio().preload("day", AudioPlayer::Kind::Music);
    audio().playMusic("sound/day.mp3");
    // Each sound is stopped at once. If stopping did not release what playing took, forty rounds
    // could use up the mixer's channels.
    for (int i = 0; i < 40; ++i) audio().stop(audio().play("sound/sfx/u_queding.mp3", AudioPlayer::Kind::Effect, true));
    // The streamed `front()` is evaluated only if the expectation fails, and then there is at
    // least one line.
    EXPECT_TRUE(theLog().recentLines().empty()) << theLog().recentLines().front();
    audio().play("broken.mp3");
    audio().play("nobody");
    audio().play("nobody");
    EXPECT_TRUE(theLog().recentLinesContain("broken.mp3"));
    EXPECT_TRUE(theLog().recentLinesContain("nobody"));
    // Three failed plays leave two lines, because the second failure of "nobody" is not logged
    // again.
    EXPECT_EQ(theLog().recentLines().size(), 2u);
    audio().reloadSounds();
    EXPECT_EQ(audio().requestedMusicName(), "sound/day.mp3");
}

TEST_F(SoundTest, MusicFadesOutWithoutBlockingTheProgram) {
    ::setenv("SDL_AUDIODRIVER", "dummy", 1);
    package.put("sounds/night.json", R"({"night": {"notes": "A3", "loop": true}})");
    const Context run(aloud);
    audio().preload("night", AudioPlayer::Kind::Music);
    audio().playMusic("day");
    // The order matters: `MIX_NO_FADING` also holds before any music has started, so the fade-in
    // must be seen first.
    ASSERT_TRUE(framesUntil(MIX_FADING_IN) && framesUntil(MIX_NO_FADING));
    const auto start = std::chrono::steady_clock::now();
    for (const char* name : {"night", "day", "night"}) audio().playMusic(name);
    const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
    EXPECT_LT(taken.count(), 0.1) << "starting music must not delay a frame";
    // "day" is still fading out after all three requests. Only the last request counts once it has
    // ended.
    EXPECT_EQ(Mix_FadingMusic(), MIX_FADING_OUT);
    EXPECT_TRUE(framesUntil(MIX_FADING_IN));
    EXPECT_EQ(audio().requestedMusicName(), "night");
    audio().stopMusic();
    audio().reloadSounds();
    // Music that fades out still counts as playing, so it must be gone here without another frame,
    // and reloading must not start it again.
    EXPECT_FALSE(Mix_PlayingMusic());
}

TEST_F(SoundTest, MusicIsSynthesisedInTheBackground) {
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
    // Measures the synthesis on this machine first, so that the limit below adapts to its speed.
    const double synthesis = secondsFor([&] { synthesizeWav(Json::parse(description)); });
    const Context run(aloud);
    // Opening it beforehand keeps that time out of the measurement that follows.
    audio().play("u_queding");  // This opens the device.
    EXPECT_LT(secondsFor([] { audio().playMusic("long1"); }), synthesis / 2);
    EXPECT_TRUE(framesUntil(MIX_FADING_IN));
    audio().playMusic("long2");  // This music is not ready when the program ends.
}

TEST_F(SoundTest, MusicRequestedWhileDisabledPlaysLater) {
    ::setenv("SDL_AUDIODRIVER", "dummy", 1);
    package.put("sounds/home.json",
                R"({"home": {"notes": "A4:50", "loop": true}})");  // This music is far longer than "day".
    const Context run(aloud);
    audio().playMusic("home");
    ASSERT_TRUE(framesUntil(MIX_FADING_IN));
    Mix_SetMusicPosition(5);
    audio().setAndSaveEnabled(AudioPlayer::Kind::Music, false);
    ASSERT_TRUE(framesUntil(MIX_NO_FADING));
    // Neither request may start music while it is off. Switching it on must then play the last
    // one, "home".
    for (const char* name : {"day", "home"}) audio().playMusic(name);
    audio().setAndSaveEnabled(AudioPlayer::Kind::Music, true);
    ASSERT_TRUE(framesUntil(MIX_FADING_IN));
    audio().playMusic("day");
    EXPECT_TRUE(framesUntil(MIX_FADING_IN)) << "the requested music is not playing";
    EXPECT_TRUE(theLog().recentLines().empty()) << theLog().recentLines().front();
}

TEST_F(SoundTest, AMissingAudioDeviceIsLoggedOnce) {
    ::setenv("SDL_AUDIODRIVER", "none there", 1);
    const Context run(aloud);
    audio().playMusic("day");
    audio().stop(audio().play("u_queding"));
    audio().preload("u_guanbi");
    // Music, effect and preloading all need the device, but its absence is reported once for the
    // whole run.
    EXPECT_EQ(theLog().recentLines().size(), 1u);
    // The request is kept even though nothing can play it.
    EXPECT_EQ(audio().requestedMusicName(), "day");
}
