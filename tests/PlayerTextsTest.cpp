/*
 * Checks what is left of player texts after decoding: line breaks and control characters become
 * blanks, while runs of blanks and stacked marks are shortened. These cases pass through
 * answerWith, which turns JSON into a packed reply and decodes it. The font test compares the
 * character classes in utf8 with real glyph metrics, and the last test gives overlong texts
 * straight to Broadcast and ListedPlayer.
 */
#include <SDL_ttf.h>

#include "engine/Codec.h"
#include "engine/Fonts.h"
#include "engine/Utf8.h"
#include "game/Core/Broadcast.h"
#include "game/Player/FriendModel.h"
#include "net/Wire.h"
#include "net/requests/Social.h"
#include "tests/TestGame.h"

namespace {

// Packs the JSON as the body of a completed reply with status 200, so that decodeReply can be
// tested without a connection.
Json answerWith(const std::string& json) {
    const HttpReply reply{.outcome = HttpReply::Outcome::Completed,
                          .mayHaveReachedServer = true,
                          .statusCode = 200,
                          .body = zlibCompress(json)};
    return decodeReply(reply, HttpRequest{.url = "http://127.0.0.1/"}, request::chatLines).content;
}

}  // namespace

TEST(PlayerTexts, LineBreaksInPlayerTextsBecomeBlanksExceptInNotices) {
    TestGame game;
    // Each pair holds the JSON sent and the JSON expected. One blank replaces one character, so
    // \r\n leaves two, while content keeps its line break and roleAcc keeps all four blanks.
    const std::pair<const char*, const char*> cases[] = {
        {R"([{"msg": "hello\n【系统】 gold for all"}])", R"([{"msg":"hello 【系统】 gold for all"}])"},
        {R"({"roleName": "a\r\nb", "union_name": "a\u2028b", "kill": "a\u202eb"})",
         R"({"roleName":"a  b","union_name":"a b","kill":"a b"})"},
        {R"({"dynamciList": [["a\nb", 5]], "data": [{"type": -1, "value": "a\tb"}]})",
         R"({"dynamciList":[["a b",5]],"data":[{"type":-1,"value":"a b"}]})"},
        {R"({"content": "a server's\nnotice", "name": 7})", R"({"content":"a server's\u000anotice","name":7})"},
        {R"({"roleAcc": "a    b", "name": "a    b"})", R"({"roleAcc":"a    b","name":"a  b"})"}};
    for (const auto& [told, read] : cases) EXPECT_EQ(answerWith(told).toJson(), read);
    EXPECT_EQ(answerWith("{\"name\": \"a\u2067b\"}")["name"].toString(), "a b")
        << "unescaped control characters are replaced, too";
}

TEST(PlayerTexts, RunsOfBlanksInPlayerTextsAreShortened) {
    TestGame game;
    for (const char* blank :
         {" ", "\u3000", "\u200b", "\u3164", "\u2800", "\u00ad", "\u034f", "\ufe0f", "\U000e0020", "\U0001f3fb"}) {
        // Twenty-two equal blanks must shrink to two, whichever character they are made of.
        std::string many;
        for (int i = 0; i < 22; ++i) many += blank;
        EXPECT_EQ(answerWith("{\n    \"msg\": \"a" + many + "【系统】\"}")["msg"].toString(),
                  fmt::format("a{0}{0}【系统】", blank));
    }
    std::string mixed;
    // Blanks of different kinds count together: of these 44 alternating characters just the first
    // two remain.
    for (int i = 0; i < 22; ++i) mixed += " \U0001f3ff";
    EXPECT_EQ(answerWith("{\"msg\": \"a" + mixed + "【系统】\"}")["msg"].toString(), "a \U0001f3ff【系统】");
}

// Otherwise players could use them for gaps or stacks that the limits do not find.
TEST(PlayerTexts, AllCharactersWithoutInkAreBlanksAndAllWithoutWidthAreMarks) {
    TestGame game;
    for (char32_t character = 0; character <= 0x10ffff; ++character) {
        TTF_Font* const font = fonts().temporaryFontFor(character, 20, 0);
        ASSERT_TRUE(font);
        // What gets past this check must have ink, and if it has no advance it must count as a
        // combining mark.
        if (!TTF_GlyphIsProvided32(font, character) || utf8::isSpaceOrInvisible(character) ||
            utf8::isControl(character))
            continue;
        int left = 0, right = 0, advance = 0;
        TTF_GlyphMetrics32(font, character, &left, &right, nullptr, nullptr, &advance);
        EXPECT_GT(right, left) << std::hex << std::uint32_t(character);
        EXPECT_TRUE(advance > 0 || utf8::isCombiningMark(character)) << std::hex << std::uint32_t(character);
    }
}

TEST(PlayerTexts, StackedMarksInPlayerTextsAreLimited) {
    TestGame game;
    std::string marks;
    // These 64 marks take two bytes each in UTF-8, so the six bytes kept below are the first three
    // marks.
    for (char32_t mark = 0x300; mark < 0x340; ++mark) utf8::appendCodePoint(marks, mark);
    EXPECT_EQ(answerWith("{\"name\": \"a" + marks + "b\"}")["name"].toString(), "a" + marks.substr(0, 6) + "b");
    // Separators between the marks must not restart the count. Three pairs survive: 15 bytes with
    // the first separator, 18 with the second.
    for (const std::string separator : {"\u200d", "\U0001f3fb"}) {
        std::string separated;
        for (int i = 0; i < 20; ++i) separated += "\u0301" + separator;
        const std::string shown = answerWith("{\"name\": \"a" + separated + "b\"}")["name"].toString();
        EXPECT_EQ(shown, "a" + separated.substr(0, 3 * (2 + separator.size())) + "b");
    }
}

TEST(PlayerTexts, LongNamesAndGreetingsAreCutOff) {
    TestGame game;
    const std::string endless(5000, 'x');
    struct Heard : Broadcast {
        using Broadcast::takeNextText;
    } news;
    news.loadTemplates(Json::parse(R"([{"id": 7, "Content": "%s won"}])"));
    news.addMessages(Json::parse(R"([{"id": 7, "data": [{"type": -1, "value": ")" + endless + R"("}]}])"));
    // The inserted value is cut from 5000 letters to 50, but the template's own words after it
    // survive.
    EXPECT_EQ(news.takeNextText().plainText(), std::string(50, 'x') + " won");
    EXPECT_EQ(ListedPlayer(Json::object({{"content", endless}})).greeting.size(), 100u);
}
