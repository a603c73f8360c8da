/*
 * Checks the popup that shows the master levels of what a hero wears: the bonus reached, the next
 * one, and how far each item has come. The fixture scripts the server's reply and opens the popup
 * on a plain stand, so a test states just the item levels and the master level. The later tests
 * switch between the pages and check that refining a book makes the popup ask the servers again.
 */
#include "data/Player.h"
#include "game/Equip/MasteryPopup.h"
#include "tests/TestGame.h"
#include "tests/UiStand.h"

namespace {

struct MasterTest : testing::Test {
    // Opens the popup for two books of these levels, whose master level is `master`.
    void open(int first, int second, int master, const char* pieces = "") {
        // The reply has to be scripted before the popup opens. The books differ in refLevel, 1 and
        // 2, so the refinement page has one item behind the other.
        game.answer(
            "quench", "master",
            fmt::format(R"({{"0": "", "equipList": [{}], "quenchLevel": 0, "gongLVLevel": {}, "gongPropLevel": 0,
                                     "gongList": [{{"id": "a", "resId": 2001, "level": {}, "refLevel": 1}},
                                                  {{"id": "b", "resId": 2007, "level": {}, "refLevel": 2}}]}})",
                        pieces, master, first, second));
        box = stand.open<MasteryPopup>({.lineUpSlot = 1});
        game.seconds(1);
    }

    TestGame game;
    // Relies on the order of the members: game must be declared first, since the stand is shown in
    // it.
    Stand& stand = game.show<Stand>();
    // A weak reference, since the fixture does not own the popup. Tests use it to close the popup
    // before they open another.
    WeakRef<MasteryPopup> box;
};

}  // namespace

TEST_F(MasterTest, MasterLevelsShowTheirValuesAndTheProgressOfEachItem) {
    // A master level takes 5 levels of both books and adds 3%. With levels 10 and 9 the master
    // level is 1, and the next needs 10 of each, shown as 10/10 and 9/10. Level 8 is the last, so
    // its progress stays at 45/40, and a reply with 9 leads to a message instead of values.
    const struct {
        int first, second, master;
        std::vector<const char*> seen, unseen;
    } cases[] = {
        {3, 3, 0, {"强化大师1级", "生命+3%", "3/5"}, {"强化大师0级"}},
        {10, 9, 1, {"强化大师1级", "强化大师2级", "生命+3%", "生命+6%", "10/10", "9/10"}, {}},
        {40, 45, 8, {"强化大师8级", "生命+24%", "强化大师已满级", "45/40"}, {"强化大师9级"}},
        {40, 45, 9, {"数据重置，请重新进入"}, {"生命+24%", "强化大师已满级"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.master);
        open(c.first, c.second, c.master);
        for (const char* text : c.seen) EXPECT_TRUE(game.sees(text)) << text;
        for (const char* text : c.unseen) EXPECT_FALSE(game.sees(text)) << text;
        box->close();
        game.frames(2);
    }
}

TEST_F(MasterTest, MasterPagesOpenOnceAllNeededItemsAreWorn) {
    // The hero is loaded, but the reply lists no equipment, so the first tab must refuse to open
    // and leave the current page as it was.
    player().clearModelsAndLoadRole(Json::object({{"1", Json::object({{"id", 7}, {"level", 90}})}}));
    open(3, 3, 0);
    game.tap("tab1").frames(3);
    EXPECT_TRUE(game.sees("请先为武将穿戴四件装备"));
    EXPECT_TRUE(game.reads("nextTitle", "强化大师1级")) << "the previous page stays open";
    game.tap("tab3").frames(3);
    EXPECT_TRUE(game.reads("nextTitle", "精炼大师1级"));
    EXPECT_TRUE(game.reads("shareLabel2", "1/2"));
    box->close();

    // The four pieces come in mixed order of pos, and together they fulfil what the tab demands.
    open(3, 3, 0, R"({"resId": 1017, "pos": 2, "cls": 1}, {"resId": 1018, "pos": 4, "cls": 2},
                     {"resId": 1019, "pos": 3, "cls": 0}, {"resId": 1020, "pos": 1, "cls": 5})");
    game.tap("tab1").frames(3);
    EXPECT_TRUE(game.reads("nextTitle", "淬炼大师1级"));
    EXPECT_TRUE(game.sees("流云玉冠"));
}

// Servers count refinements in different ways, so the client asks instead of counting.
TEST_F(MasterTest, RefiningABookReloadsTheMasterLevels) {
    player().updateStats({.level = 90});
    // The books get the same ids, "a" and "b", as in the scripted master reply.
    player().books().load(Json::parse(R"([{"_id": "a", "resId": 2001}, {"_id": "b", "resId": 2007}])"));
    open(3, 3, 0);
    game.tap("tab3").frames(3);
    EXPECT_TRUE(game.reads("shareLabel2", "1/2"));
    game.answer("gong", "propUp", R"({"allow": 1, "cnt": 2, "items": [], "silver": 5})");
    // Replaces the reply that open had scripted, so it must come after open. Both books now have
    // refLevel 2, and the master level is 1.
    game.answer("quench", "master", R"({"quenchLevel": 0, "gongLVLevel": 0, "gongPropLevel": 1, "gongList": [
        {"id": "a", "resId": 2001, "level": 3, "refLevel": 2}, {"id": "b", "resId": 2007, "level": 3, "refLevel": 2}]})");
    game.tapAndWait("pupil1").tapAndWait("closeBtn");
    // These values can come only from the second reply: the next level is 2, and it needs a
    // refinement of 4, of which 2 are reached.
    EXPECT_TRUE(game.reads("nextTitle", "精炼大师2级"));
    EXPECT_TRUE(game.reads("shareLabel1", "2/4"));
}
