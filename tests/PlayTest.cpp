/*
 * Starts the client through tools/play for each script of tests/pilot and expects exit status 0.
 * The output is collected only to explain a failure. The relative paths require the folder that
 * contains tools and tests as the working folder.
 */
#include <SDL_filesystem.h>

#include <cstdio>
#include <filesystem>

#include "tests/TemporaryFolder.h"

// The program itself, which is built beside the tests, plays each script of tests/pilot to its end.
class PilotScripts : public testing::TestWithParam<std::string> {};

TEST_P(PilotScripts, PlayToTheEnd) {
    const TemporaryFolder shots;
    // SDL allocates this path, so SDL_free must release it.
    const std::unique_ptr<char, decltype(&SDL_free)> here(SDL_GetBasePath(), SDL_free);
    const std::string command = fmt::format("tools/play {}client tests/pilot/{}.txt --shots {} 2>&1", here.get(),
                                            GetParam(), std::string(shots));
    std::FILE* const played = popen(command.c_str(), "r");
    ASSERT_TRUE(played);
    std::string told;
    // Everything is read before pclose, because a full pipe would keep the program from ending.
    for (int c = std::fgetc(played); c != EOF; c = std::fgetc(played)) told += char(c);
    EXPECT_EQ(pclose(played), 0) << told;
}

INSTANTIATE_TEST_SUITE_P(All, PilotScripts, testing::ValuesIn([] {
                             std::vector<std::string> scripts;
                             for (const auto& file : std::filesystem::directory_iterator("tests/pilot")) {
                                 const std::string name = file.path().stem().string();
                                 // A script ending in _again is left out of the list.
                                 if (file.path().extension() == ".txt" && !name.ends_with("_again"))
                                     scripts.push_back(name);
                             }
                             // Sorted because the file system gives no fixed order.
                             std::ranges::sort(scripts);
                             return scripts;
                         }()),
                         [](const auto& script) { return script.param; });
