/*
 * Runs the client as a separate process through tools/play, once for each script in tests/pilot,
 * and judges it by its exit status. One test plays a script twice with different server voices and
 * compares the screenshots byte by byte; the other only requires that the script ends well when
 * replies come late. All paths except that of the client are relative, so the working folder must
 * be the one that contains tools and tests.
 */
#include <SDL_filesystem.h>

#include <cstdio>
#include <filesystem>

#include "engine/Files.h"
#include "tests/TemporaryFolder.h"

// Plays each script of tests/pilot to its end with the program itself, which is built beside the tests. The servers
// also answer in other valid forms (see standin/ServerDialect.h).
class PilotScripts : public testing::TestWithParam<std::string> {
protected:
    void play(const std::string& voice, const std::string& shots) {
        // SDL hands over ownership of this string, hence the deleter. The path ends with a
        // separator, so "client" can follow it directly.
        const std::unique_ptr<char, decltype(&SDL_free)> here(SDL_GetBasePath(), SDL_free);
        // The voice is quoted because it can consist of several words. The redirection puts error
        // messages into the same pipe, so they appear in the failure text.
        const std::string command = fmt::format("VOICE='{}' tools/play {}client tests/pilot/{}.txt --shots {} 2>&1",
                                                voice, here.get(), GetParam(), shots);
        std::FILE* const played = popen(command.c_str(), "r");
        ASSERT_TRUE(played);
        std::string told;
        // The output is read to its end before pclose, since a program that fills the pipe would
        // otherwise wait forever. The character is kept as an int so that EOF differs from every
        // byte.
        for (int c = std::fgetc(played); c != EOF; c = std::fgetc(played)) told += char(c);
        EXPECT_EQ(pclose(played), 0) << voice << "\n" << told;
    }
};

TEST_P(PilotScripts, ScriptsLookTheSameInAnotherServerDialect) {
    const TemporaryFolder shots, inOtherWords;
    play("", shots);
    play("bare more texts open", inOtherWords);
    for (const auto& shot : std::filesystem::directory_iterator(std::string(shots))) {
        const std::string name = shot.path().filename().string();
        if (name == "home_player.png")
            continue;  // This picture shows the player's id, which is longer in that dialect.
        // Comparing inside EXPECT_TRUE keeps the bytes of two images out of the failure message.
        EXPECT_TRUE(Files::readFileAt(shots / name) == Files::readFileAt(inOtherWords / name)) << name;
    }
}

TEST_P(PilotScripts, ScriptsPlayToTheEndWithLateReplies) {
    const TemporaryFolder shots;
    play("bare texts open late", shots);
}

INSTANTIATE_TEST_SUITE_P(All, PilotScripts, testing::ValuesIn([] {
                             std::vector<std::string> scripts;
                             for (const auto& file : std::filesystem::directory_iterator("tests/pilot")) {
                                 const std::string name = file.path().stem().string();
                                 // Scripts whose names end in _again get no test of their own.
                                 if (file.path().extension() == ".txt" && !name.ends_with("_again"))
                                     scripts.push_back(name);
                             }
                             // A directory is listed in no particular order; sorting keeps the
                             // order of the tests stable.
                             std::ranges::sort(scripts);
                             return scripts;
                         }()),
                         [](const auto& script) { return script.param; });
