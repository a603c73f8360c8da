/*
 * Drives the support slots, from loading the server's replies to what the screen shows and sends.
 * open() sets level and money and loads the same state that the prepared helpLine answer gives.
 * supportLineUp() and player() are shared by screen and test, so a test can change the purse
 * between two taps and read the result afterwards. Missing levels, gold, silver or charms are
 * noticed before a request is sent.
 */
#include "data/Player.h"
#include "game/LineUp/SupportSlotsScene.h"
#include "game/Player/OwnLineUp.h"
#include "tests/UiStand.h"

namespace {

struct SupportersTest : testing::Test {
    // Opens the screen. The first three slots are open, and 关羽 is in the second.
    SupportSlotsScene& open(int place, int level = 100) {
        player().updateStats({.level = level});
        player().updateMoney({.gold = 5000, .silver = 90000});
        game.answer("fmt", "helpLine", started);
        supportLineUp().load(Json::parse(started));
        scenes().push(*scenes().topScene(), std::make_unique<SupportSlotsScene>(place), 0);
        game.seconds(0.5);
        return dynamic_cast<SupportSlotsScene&>(*scenes().topScene());
    }
    // Slot 1 is open but empty, marked by resId 0. Slots 2 and 3 give their hero in two forms that
    // load() has to read, directly and within roleCard. Slots 4 to 6 are absent, which means
    // locked. fu is the number of charms, here 3.
    std::string started = R"({"0": "", "fu": 3, "totalProArr": [0, 70], "supports": {"1": {"level": 60, "resId": 0},
        "2": {"level": 10, "resId": 104, "id": "h7", "lv": 30, "cls": 1, "base": [2000, 400, 90, 80]},
        "3": {"level": 2, "roleCard": {"resId": 108, "id": "h8", "lv": 20, "base": [1000, 200, 100, 50]}}}})";
    TestGame game;
    Stand& below = game.show<Stand>();
};

}  // namespace

TEST_F(SupportersTest, SupportSharesGrowWithTheSlotAndItsLevel) {
    const struct {
        int place, level;
        double share;
    } cases[] = {{1, 0, 4}, {1, 10, 5}, {2, 10, 7.5}, {6, 60, 20}};
    // Slot 1 gains one percent over ten levels. The tolerance is needed because a step such as a
    // tenth has no exact binary form.
    for (const auto& c : cases)
        EXPECT_NEAR(SupportSlot{.number = c.place}.sharePercent(c.level), c.share, 1e-9) << c.place;
}

TEST_F(SupportersTest, SupportLineUpsAreReadFromEveryFormOfReply) {
    supportLineUp().load(Json::parse(started));
    EXPECT_EQ(supportLineUp().slotOfHero(108)->number, 3);
    EXPECT_FALSE(supportLineUp().slotOfHero(107));
    // The reply comes bare or under the key 1. Its first number is the slot, its third the gold
    // that is left. The state is loaded afresh each time so that slot 4 is locked again.
    for (const char* reply : {"[4, 0, 900]", R"({"0": "", "1": [4, 0, 900]})"}) {
        supportLineUp().load(Json::parse(started));
        supportLineUp().loadOpenedSlot(Json::parse(reply));
        EXPECT_TRUE(supportLineUp().slot(4).isOpen) << reply;
        EXPECT_EQ(player().gold(), 900);
    }
    // Here the slots are a list, so place 0 is slot 1, and null is a locked slot. The roleCard
    // lacks a level, which must then come from the outer lv, 20.
    supportLineUp().load(
        Json::parse(R"({"supports": [{"level": 60}, null, {"level": 2, "resId": 108, "id": "h8", "lv": 20,
        "roleCard": {"resId": 108, "id": "h8"}}]})"));
    EXPECT_TRUE(supportLineUp().slot(1).isOpen);
    EXPECT_FALSE(supportLineUp().slot(2).isOpen);
    EXPECT_EQ(supportLineUp().slotOfHero(108)->heroLevel, 20);
    supportLineUp().load(Json::parse(started));
    supportLineUp().loadOpenedSlot(Json::parse("[]"));
    supportLineUp().loadHeroChange(Json::parse(R"({"supportPos": 6, "roleCard": {"resId": 107}, "totalProArr": [5]})"));
    EXPECT_FALSE(supportLineUp().slot(6).isOpen) << "locked slots take no hero";
    supportLineUp().loadHeroChange(Json::parse(R"({"supportPos": 2, "roleCard": {"resId": 107, "id": "h2"}})"));
    EXPECT_EQ(supportLineUp().slot(2).slotLevel, 10) << "the slot keeps its level";
}

TEST_F(SupportersTest, SupportSlotsOpenOneAfterTheOther) {
    open(5);
    game.tap("actionBtn").pilot.expectVisible("请先开启前一个助阵位");
    scenes().pop(scenes().topScene(), 0);
    game.seconds(3);
    // One level below the 80 that slot 4 needs. Further down, 999 gold is one short of its price
    // of 1000.
    open(4, 79);
    game.tap("actionBtn").pilot.expectVisible("等级不足80级");
    player().updateStats({.level = 80});
    player().updateMoney({.gold = 999});
    game.tap("actionBtn").tap("确定").pilot.expectVisible("元宝不足");
    EXPECT_EQ(game.timesSent("fmt", "openHelp"), 0);

    player().updateMoney({.gold = 1000});
    for (const char* failure : {"#refuse 300001", "#cut"}) {
        game.answer("fmt", "openHelp", failure).tap("actionBtn").tap("确定").seconds(1);
        EXPECT_TRUE(game.sees("还没有开启此格子")) << failure;
    }
    game.answer("fmt", "openHelp", "[4, 0, 0]").tap("actionBtn").tap("确定").seconds(1);
    EXPECT_TRUE(game.sees("虚位以待"));
    EXPECT_EQ(player().gold(), 0);
}

TEST_F(SupportersTest, LockedSupportSlotsLookLocked) {
    open(1, 80);
    const auto looks = [this](int place) {
        std::string all;
        for (const char* part : {"iconSprite", "addSprite", "lockSprite"})
            if (game.sees(fmt::format("place{}_{}", place, part))) all += part;
        return all;
    };
    EXPECT_EQ(looks(1), "addSprite");
    EXPECT_EQ(looks(2), "iconSprite");
    EXPECT_EQ(looks(4), "lockSprite") << "the level is high enough, but the slot was not bought yet";
    EXPECT_EQ(looks(5), "lockSprite");
    // Slot 4 shows its price because level 80 already meets its other condition; slot 5 still
    // shows the level it waits for.
    EXPECT_TRUE(game.reads("place4_openLabel", "1000元宝") && game.reads("place5_openLabel", "90级开放"))
        << "each locked slot shows what it needs";
}

TEST_F(SupportersTest, SupportSlotsCannotBeBoughtUntilTheirStateIsKnown) {
    game.answer("fmt", "helpLine", "#cut");
    // Bypasses open(), which would load the state directly and leave nothing unknown.
    scenes().push(*scenes().topScene(), std::make_unique<SupportSlotsScene>(2), 0);
    game.seconds(1).answered();
    EXPECT_FALSE(game.sees("还没有开启此格子"));
    game.tap("figures").seconds(0.5);
    EXPECT_FALSE(game.sees("确定"));
    // Nothing is tapped here: the screen asks again by itself within the six seconds.
    game.answer("fmt", "helpLine", started).seconds(6).answered();
    EXPECT_TRUE(game.sees("关羽"));
}

TEST_F(SupportersTest, OnlyFreeHeroesAreOfferedAsSupporters) {
    ownLineUp().load(Json::parse(R"({"0": "", "1": [{"objId": "a", "resId": 107, "pos": 1}], "2": [[]], "3": [[]]})"));
    // Only c is free. 107 is in the line-up, which rules out its second copy b too, and 104 and
    // 108 already support from slots 2 and 3.
    player().heroes().load(Json::parse(R"([{"_id": "a", "resId": 107, "pos": 1}, {"_id": "b", "resId": 107},
        {"_id": "h7", "resId": 104, "supportPos": 2}, {"_id": "c", "resId": 111}, {"_id": "d", "resId": 108}])"));
    open(2);
    EXPECT_TRUE(game.reads("shareLabel", "将助阵武将7.5%的攻击传给全队"));
    // 7.5 percent of the 400 in the hero's base values is 30.
    EXPECT_TRUE(game.reads("gainLabel", "攻击+30"));
    EXPECT_TRUE(game.sees("桃园结义"));
    game.tap("actionBtn").pilot.expectVisible("张飞");
    EXPECT_FALSE(game.sees("赵云") || game.sees("关羽") || game.sees("貂蝉"));
    game.answer("fmt", "changeHelp", "#refuse 300001").tap("chooseBtn").seconds(1);
    EXPECT_TRUE(game.sees("张飞"));
    game.answer("fmt", "changeHelp",
                R"({"0": "", "supportPos": 2, "totalProArr": [0, 9], "roleCard": {"resId": 111, "id": "c", "lv": 7}})");
    // Keeps the prepared helpLine answer in step with the change; the old text would bring 104
    // back on the next load.
    started.replace(started.find("104"), 3, "111");
    game.answer("fmt", "helpLine", started).tap("chooseBtn").seconds(1);
    EXPECT_EQ(game.sent("fmt", "changeHelp")["pos"].toString(), "2");
    EXPECT_TRUE(game.sees("actionBtn"));
    EXPECT_TRUE(supportLineUp().slotOfHero(111));
}

TEST_F(SupportersTest, StrengtheningSupportSlotsCostsSilverAndCharms) {
    open(1);
    game.tap("strengthenBtn").pilot.expectVisible("助阵位已升至顶级");
    game.tap("confirmBtn");
    game.tap("closeBtn").seconds(3);
    // Slot 1 was at its top with level 60. Slot 2 at level 10 needs more than the 3 charms there
    // are; slot 3 at level 2 gets by with them but costs 3000 silver.
    game.tap("place2_head").seconds(0.5).tap("strengthenBtn").tap("confirmBtn").pilot.expectVisible("助阵符不足");
    game.tap("closeBtn").tap("place3_head").seconds(0.5);
    player().updateMoney({.silver = 2999});
    game.tap("strengthenBtn").tap("confirmBtn").pilot.expectVisible("银币不足");
    EXPECT_EQ(game.timesSent("fmt", "upLevelHelp"), 0);
    player().updateMoney({.silver = 3000});
    game.answer("fmt", "upLevelHelp", "#cut").tap("confirmBtn").seconds(1);
    game.answer("fmt", "upLevelHelp",
                R"({"0": "", "fu": 0, "totalProArr": [], "supportPos": 3, "level": 3, "silver": 0})");
    player().updateMoney({.silver = 3000});
    game.tap("confirmBtn").seconds(3);
    EXPECT_EQ(supportLineUp().slot(3).slotLevel, 3);
    EXPECT_EQ(supportLineUp().charmCount(), 0);
    // The cut request counts as well, so 2 also shows that it was not sent again by itself.
    EXPECT_EQ(game.timesSent("fmt", "upLevelHelp"), 2);
}
