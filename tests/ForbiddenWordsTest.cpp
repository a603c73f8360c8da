/*
 * Checks two word filters: a packaged table of blocked words, and watched words that are saved to
 * the data folder with a digest. The fixture writes the table in its constructor body, after the
 * folders and the context exist.
 */
#include <gtest/gtest.h>

#include "data/FileWithDigest.h"
#include "data/ForbiddenWords.h"
#include "engine/Files.h"
#include "tests/TemporaryFolder.h"

namespace {

class ForbiddenWordsTest : public testing::Test {
protected:
    ForbiddenWordsTest() {
        package.put("tables/data_pingbi_pingbi.jsonl", "{\"words\": \"坏话\"}\n{\"words\": \"\"}\n");
    }

    const TemporaryFolder own, package;
    const Context run{LaunchOptions{.dataFolder = own, .assetsFolder = package, .isOffscreen = true}};
};

}  // namespace

TEST_F(ForbiddenWordsTest, BlanksDoNotHideBlockedWords) {
    for (const char* bad :
         {"坏话", "说坏 话的人", "坏\t话", "坏　话", "坏\u3164话", "", " 　\n", "\U0001f3fb\U0001f3ff"})
        EXPECT_TRUE(isBlankOrHasBlockedWord(bad)) << bad;
    for (const char* good : {"好话", "坏人说话"}) EXPECT_FALSE(isBlankOrHasBlockedWord(good)) << good;
    // Two characters, one and two again give five stars; the empty word adds none.
    EXPECT_EQ(withBlockedWordsMasked("坏话和坏话!", Json::parse(R"([{"content": "和"}, {"content": ""}])")), "*****!");
}

TEST_F(ForbiddenWordsTest, WatchedWordsAreSavedAndRejectedIfEdited) {
    EXPECT_FALSE(hasWatchedWord("a"));
    // One entry can hold several words on separate lines. The empty line must not become a word,
    // as it would match everything, and x+ is taken literally.
    saveWatchedWords(Json::parse(R"([{"id": 7, "content": "abc\r\n\r\n买卖"}, {"id": 6, "content": "x+"}])"));
    for (const char* bad : {"1abc", "买卖金币", "x+"}) EXPECT_TRUE(hasWatchedWord(bad)) << bad;
    for (const char* good : {"ab c", "", "xx"}) EXPECT_FALSE(hasWatchedWord(good)) << good;

    std::string text = files().read("chatPingbi.json").value();
    // The edit leaves valid JSON of the same length, so only the digest can reveal it.
    text.replace(text.find("abc"), 3, "abd");
    files().writeToDataFolder("chatPingbi.json", text);
    EXPECT_FALSE(hasWatchedWord("1abd"));
    EXPECT_TRUE(readIfDigestMatches("chatPingbi.json").isNull());
}
