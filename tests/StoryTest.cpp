/*
 * Plays stories in a running game and checks when their callbacks run. A story turns its pages by
 * touch or, after a while, by itself, and reports its end through onEnd; the campaign helpers add
 * a list on the server of what was told, so that a story is not repeated. The callbacks only write
 * to a string or a counter, so one comparison shows a missing call as well as a double one.
 */
#include "data/Player.h"
#include "engine/Files.h"
#include "game/Story/Opening.h"
#include "game/Story/StoryPopup.h"
#include "tests/UiStand.h"

namespace {

struct StoryTest : testing::Test {
    StoryTest() { player().updateStats({.name = "云中客"}); }

    TestGame game;
    Stand& stand = game.show<Stand>();
};

}  // namespace

TEST_F(StoryTest, AStoryContinuesByTouchesAndEndsOnce) {
    std::string ends;
    const auto tell = [&](std::vector<int> pages) {
        stand.open<StoryPopup>(
            {.pageIds = pages, .onEnd = [&](bool skipped) { ends += skipped ? "skipped " : "told "; }});
        game.seconds(0.3);
    };
    tell({5, 6});
    EXPECT_TRUE(game.sees("朝廷加征"));
    game.tap("introLabel");
    EXPECT_TRUE(game.sees("村里去年的粮"));
    EXPECT_TRUE(game.sees("云中客"));  // The player speaks.
    game.tap("introLabel");
    EXPECT_EQ(ends, "told ");

    tell({5, 6});
    game.tap("skipBtn");
    tell({1, 5});
    // A drag without distance is a plain touch. Neither it nor back ends page 1 after two seconds;
    // within eight more the page turns by itself.
    game.back().seconds(2).drag({320, 400}, {320, 400});
    EXPECT_FALSE(game.sees("朝廷加征"));  // This page cannot be turned early.
    game.seconds(8);
    EXPECT_TRUE(game.sees("朝廷加征"));
    game.tap("introLabel");
    tell({2, 5});
    game.drag({320, 400}, {320, 400}).seconds(7);
    EXPECT_TRUE(game.sees("朝廷加征"));  // The end of the first page must not turn the second.
    game.tap("introLabel");
    EXPECT_EQ(ends, "told skipped told told ");
    tell({});
    EXPECT_EQ(ends, "told skipped told told told ");
    EXPECT_FALSE(game.sees("skipBtn"));
    EXPECT_TRUE(stand.children().empty());
}

TEST_F(StoryTest, AStoryHasTheSizeOfItsScreen) {
    // Copied before the resize, so the popup is held against the scene's earlier size and not the
    // new window's.
    const Size screen = scenes().topScene()->size();
    game.pilot.resizeWindow(640, 1386);
    EXPECT_EQ(stand.open<StoryPopup>({.pageIds = std::vector<int>{5}}).panel().size(), screen);
}

TEST_F(StoryTest, EachStoryOfTheCampaignIsToldOnce) {
    game.answer("help", "getUserParam", R"({"0": "", "1": [11, 1101, 110101]})")
        .answer("help", "setUserParam", R"({"0": ""})");
    int went = 0;
    const auto next = [&] { ++went; };
    playStageStoryOnce(stand, 110202, next);  // This stage has no story.
    game.frames(1);
    EXPECT_EQ(went, 1);
    EXPECT_EQ(game.timesSent("help", "getUserParam"), 0);

    playChapterStoryOnce(stand, 1102, next);
    game.seconds(0.5);
    EXPECT_EQ(went, 1);
    game.tap("introLabel").tap("introLabel");
    EXPECT_EQ(went, 2);
    playChapterStoryOnce(stand, 1102, next);
    game.frames(1);
    EXPECT_EQ(went, 3);

    playStageStoryOnce(stand, 110206, next);
    game.frames(5).tap("skipBtn");
    EXPECT_EQ(went, 4);
    // The list keeps its three places: 11 stays, 1102 replaces 1101 and 110206 replaces 110101.
    // The skipped story is recorded like one read to its end.
    EXPECT_EQ(game.sent("help", "setUserParam")["param"].toJson(), "[11,1102,110206]");
}

TEST(OpeningStory, SkippingTheOpeningBattleLeadsOnAtOnce) {
    TestGame game;
    game.show<Stand>();
    enableBattleStories();
    int went = 0;
    const auto then = [&] { ++went; };
    // An empty story has nothing to show, so the callback runs by the next frame.
    playOpeningStory({}, then);
    game.frames(1);
    EXPECT_EQ(went, 1);

    const Json reply = Json::parse(Files::readFileAt("standin/replies/usr.login@new=1&name=.json").value());
    playOpeningStory(reply["6"], then);
    game.pilot.waitUntilVisible("影月楼主", 12);
    EXPECT_FALSE(game.sees("skipBtn"));
    // Six touches get through the first talk; each hero's line then has to be awaited, since it
    // appears later by itself.
    for (int page = 0; page < 6; ++page) game.tap("introLabel");
    for (const char* hero : {"关某来迟", "常山赵子龙", "燕人张翼德", "东风", "老夫的弓"}) {
        game.pilot.waitUntilVisible(hero, 5);
        game.tap("introLabel");
    }
    game.seconds(1).tap("tap").tap("storyBtn").seconds(3);
    EXPECT_EQ(went, 2);
}
