/*
 * Opens the mastery popup on a bare stand with prepared server replies and reads its titles,
 * progress labels and values. The fixture's open() sets the reply to the master request first and
 * then creates the popup, so the numbers on the page come from that reply. A test that opens the
 * popup twice closes the first one in between, because the labels have the same names in both.
 * Later replies are set before the tap that makes the popup ask for them.
 */
#include "data/Player.h"
#include "game/Equip/MasteryPopup.h"
#include "tests/TestGame.h"
#include "tests/UiStand.h"

namespace {

struct MasteryTest : testing::Test {
    // Opens the popup for two books of these levels, whose mastery level is `masteryLevel`.
    void open(int first, int second, int masteryLevel, const char* pieces = "") {
        // The format string doubles its literal braces, so only the four bare pairs take
        // arguments. `pieces` goes into the array as raw JSON, and an empty string gives an empty
        // list.
        game.answer(
            "quench", "master",
            fmt::format(R"({{"0": "", "equipList": [{}], "quenchLevel": 0, "gongLVLevel": {}, "gongPropLevel": 0,
                                     "gongList": [{{"id": "a", "resId": 2001, "level": {}, "refLevel": 1}},
                                                  {{"id": "b", "resId": 2007, "level": {}, "refLevel": 2}}]}})",
                        pieces, masteryLevel, first, second));
        const int lineUpSlot = 1;
        box = stand.open<MasteryPopup>(lineUpSlot);
        game.seconds(1);
    }

    // The stand is made by the game, so `game` must be declared before `stand`.
    TestGame game;
    Stand& stand = game.show<Stand>();
    WeakRef<MasteryPopup> box;
};

}  // namespace

TEST_F(MasteryTest, MasteryLevelsShowTheirValuesAndTheProgressOfEachItem) {
    // The mark to reach is five times the next level: 5 at level 0 and 10 at level 1. Level 8 is
    // the last, so its mark stays at 40 and a book may exceed it, as in "45/40". The value is 3%
    // for each level, thus 24% at level 8.
    const struct {
        int first, second, masteryLevel;
        const char *now, *next;  // The titles of the present and the next level. There is no level 0.
        const char *progressOfFirst, *progressOfSecond;
        std::vector<const char*> values;
    } cases[] = {
        {3, 3, 0, nullptr, "强化大师1级", "3/5", "3/5", {"生命+3%"}},
        {10, 9, 1, "强化大师1级", "强化大师2级", "10/10", "9/10", {"生命+3%", "生命+6%"}},
        {40, 45, 8, "强化大师8级", "强化大师已满级", "40/40", "45/40", {"生命+24%"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.masteryLevel);
        open(c.first, c.second, c.masteryLevel);
        EXPECT_EQ(game.node("nowNode").isVisible(), c.now != nullptr);
        EXPECT_TRUE(!c.now || game.reads("nowTitle", c.now));
        EXPECT_TRUE(game.reads("nextTitle", c.next));
        // The labels are numbered against the order of the list: the first book is on shareLabel2,
        // the second on shareLabel1.
        EXPECT_TRUE(game.reads("shareLabel2", c.progressOfFirst));
        EXPECT_TRUE(game.reads("shareLabel1", c.progressOfSecond));
        for (const char* value : c.values) EXPECT_TRUE(game.sees(value)) << value;
        box->close();
        game.frames(2);
    }
    open(40, 45, 9);
    EXPECT_TRUE(game.sees("数据重置，请重新进入")) << "There are only eight levels.";
    for (const char* text : {"生命+24%", "强化大师已满级"}) EXPECT_FALSE(game.sees(text)) << text;
}

TEST_F(MasteryTest, MasteryPagesOpenOnceAllNeededItemsAreWorn) {
    player().clearModelsAndLoadRole(Json::object({{"1", Json::object({{"id", 7}, {"level", 90}})}}));
    open(3, 3, 0);
    // The reply lists no pieces, so this page is refused, while the two books are enough for tab3.
    game.tap("tab1").frames(3);
    EXPECT_TRUE(game.sees("请先为武将穿戴四件装备"));
    EXPECT_TRUE(game.reads("nextTitle", "强化大师1级")) << "the previous page stays open";
    game.tap("tab3").frames(3);
    EXPECT_TRUE(game.reads("nextTitle", "精炼大师1级"));
    EXPECT_TRUE(game.reads("shareLabel2", "1/2"));
    box->close();

    // Now four pieces are worn. They are listed out of the order of their `pos`.
    open(3, 3, 0, R"({"resId": 1017, "pos": 2, "cls": 1}, {"resId": 1018, "pos": 4, "cls": 2},
                     {"resId": 1019, "pos": 3, "cls": 0}, {"resId": 1020, "pos": 1, "cls": 5})");
    game.tap("tab1").frames(3);
    EXPECT_TRUE(game.reads("nextTitle", "淬炼大师1级"));
    EXPECT_TRUE(game.sees("流云玉冠"));
}

// Servers count refinements in different ways, so the client asks instead of counting.
TEST_F(MasteryTest, RefiningABookReloadsTheMasteryLevels) {
    player().updateStats({.level = 90});
    // The ids match those in the replies, so the listed books are also books that the player owns.
    player().books().load(Json::parse(R"([{"_id": "a", "resId": 2001}, {"_id": "b", "resId": 2007}])"));
    open(3, 3, 0);
    game.tap("tab3").frames(3);
    EXPECT_TRUE(game.reads("shareLabel2", "1/2"));
    game.answer("gong", "propUp", R"({"allow": 1, "cnt": 2, "items": [], "silver": 5})");
    // This replaces the reply that open() has set. Both books are now at 2, which completes level
    // 1, and the mark for level 2 is 4.
    game.answer("quench", "master", R"({"quenchLevel": 0, "gongLVLevel": 0, "gongPropLevel": 1, "gongList": [
        {"id": "a", "resId": 2001, "level": 3, "refLevel": 2}, {"id": "b", "resId": 2007, "level": 3, "refLevel": 2}]})");
    game.tapAndWait("pupil1").tapAndWait("closeBtn");
    EXPECT_TRUE(game.reads("nextTitle", "精炼大师2级"));
    EXPECT_TRUE(game.reads("shareLabel1", "2/4"));
}

TEST_F(MasteryTest, FeedingABookOverSeveralLevelsCanRaiseTheMasterySeveralTimes) {
    player().updateStats({.level = 90});
    player().books().load(
        Json::parse(R"([{"_id": "a", "resId": 2001, "level": 20}, {"_id": "b", "resId": 2007, "level": 4}])"));
    // The weaker book decides: at level 4 it misses the first mark of 5, however far the other one
    // is.
    open(20, 4, 0);
    game.answer("gong", "lvUp", R"({"0": "", "1": {"level": 16, "exp": 0}})");
    game.tapAndWait("pupil1");
    // The fed book is now at 16, which passes the marks 5, 10 and 15 but not 20, hence level 3.
    // The titles can change only if the popup asks again after this line.
    game.answer("quench", "master", R"({"quenchLevel": 0, "gongLVLevel": 3, "gongPropLevel": 0, "gongList": [
        {"id": "a", "resId": 2001, "level": 20, "refLevel": 1}, {"id": "b", "resId": 2007, "level": 16, "refLevel": 2}]})");
    game.tapAndWait("closeBtn");
    EXPECT_TRUE(game.reads("nowTitle", "强化大师3级"));
    EXPECT_TRUE(game.reads("nextTitle", "强化大师4级"));
}
