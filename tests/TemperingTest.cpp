#include "data/Levels.h"
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "game/Equip/Equipment.h"
#include "game/Equip/Tempering.h"
#include "game/Player/OwnLineUp.h"
#include "tests/TestGame.h"

using enum ScreenId;

namespace {

// The player's own hero wears a whole suit in the four slots.
struct TemperingTest : testing::Test {
    TemperingTest() {
        std::vector<Json> worn;
        for (const int slot : {1, 2, 3, 4}) {
            // Entry slot - 1 belongs to the slot, so slot 2, the default of `open`, gets 1017.
            const int ids[] = {1020, 1017, 1019, 1018};
            worn.push_back(Json::object({{"_id", fmt::format("worn{}", slot)},
                                         {"resId", ids[slot - 1]},
                                         {"pos", 1},
                                         {"subpos", slot},
                                         {"cid", 1},
                                         {"type", 1},
                                         {"star", 3}}));
        }
        game.account("bag1", worn);
    }
    void open(int slot = 2) { game.open(TemperingScreen, Json::object({{"_index", 1}, {"_pos", slot}})).seconds(0.5); }
    void setTempering(int slot, int level, int exp) {
        game.account(fmt::format("tempered1.{}", slot), Json::object({{"cls", level}, {"exp", exp}}));
    }
    // The point is found once, before the touch begins, so press and release hit the same place
    // even if the button moves meanwhile. The half second at the end gives the servers time to
    // answer.
    void hold(double seconds) {
        const ScenePoint at = scenes().topScene()->children().empty() ? ScenePoint{} : button();
        scenes().dispatchTouch(Touch::Phase::Began, at);
        game.seconds(seconds);
        scenes().dispatchTouch(Touch::Phase::Ended, at);
        game.seconds(0.5);
    }
    ScenePoint button() { return game.node("start_btn").sceneCenter(); }

    TestGame game;
};

TemperedSlot slotOf(const char* record) {
    return TemperedSlot(Json::parse(record));
}

}  // namespace

TEST_F(TemperingTest, TemperingStonesNameTheLevelThatUnlocksTempering) {
    constexpr int stone = 4088;
    const std::string level = fmt::format("{}级", unlockLevelIfSlotExists(Feature::Tempering, 0));
    EXPECT_NE(Item::fromItemTable(stone).description().find(level), std::string::npos);
}

// Level 0 takes 200 points. 60 of them (30 %) lie in the second quarter and 150 (75 %) already in
// the fourth, so a boundary belongs to the quarter above it. The chance reaches 1 at 170, before
// the level is full, and at 200 both values are again those of an empty level.
TEST_F(TemperingTest, TheChanceOfALuckyLevelGrowsWithTheProgress) {
    const struct {
        int level, exp, quarter;
        double luck;
    } cases[] = {{0, 0, 1, 0}, {0, 60, 2, 0.15}, {0, 150, 4, 0.8}, {0, 170, 4, 1}, {0, 200, 1, 0}};
    for (const auto& c : cases) {
        TemperedSlot slot = slotOf(R"({"pos": 2})");
        slot.level = c.level;
        slot.experienceSinceLevelUp = c.exp;
        EXPECT_EQ(slot.currentQuarterNumber(), c.quarter) << c.exp;
        EXPECT_NEAR(slot.luckyLevelUpChance(), c.luck, 1e-9) << c.exp;
    }
}

TEST_F(TemperingTest, ATapTempersOnceAndAHoldRepeats) {
    open();
    const long long silver = player().silver();
    game.tap("start_btn").seconds(0.5);
    EXPECT_EQ(game.timesSent("quench", "quench"), 1);
    EXPECT_EQ(game.sent("quench", "quench")["qnum"].toInt(), 1);
    EXPECT_EQ(game.sent("quench", "quench")["minExp"].toInt(), 10);
    EXPECT_EQ(player().silver(), silver - 5000);

    // The number of tries depends on the timing of the hold, so it is taken from the request. With
    // 3 tries, 4 have been made together with the tap: 20000 silver is spent and the label reads
    // 40/200.
    hold(1.35);
    EXPECT_EQ(game.timesSent("quench", "quench"), 2) << "all tries of a hold are sent in one request";
    const int tries = game.sent("quench", "quench")["qnum"].toInt();
    EXPECT_NEAR(tries, 3, 1);
    EXPECT_EQ(player().silver(), silver - 5000 * (tries + 1));
    EXPECT_TRUE(game.reads("shareLabel", fmt::format("{}/200", 10 * (tries + 1))));
}

TEST_F(TemperingTest, ACompletedTemperingLevelEndsTheHoldAndIsShown) {
    setTempering(2, 1, 470);
    open();
    // The finger stays down after the level is complete, but no second request may follow.
    hold(2);
    EXPECT_EQ(game.timesSent("quench", "quench"), 1);
    EXPECT_TRUE(game.sees("松纹古剑 +2"));
    EXPECT_TRUE(game.reads("nowLabel", "293"));
    EXPECT_TRUE(game.reads("afterLabel", "310"));
    // A drag without movement presses a bare point, for which no node name is needed.
    game.drag({320, 700}, {320, 700}).seconds(0.5);
    EXPECT_TRUE(game.reads("shareLabel", "0 +30 / 960"));
    EXPECT_TRUE(ownLineUp().isOutdated());
}

TEST_F(TemperingTest, TemperingStopsOnceTheSilverRunsOut) {
    // 12000 pays for two tries at 5000 each and leaves 2000, too little for a third.
    game.account("silver", 12000);
    open();
    hold(2);
    EXPECT_TRUE(game.sees("银币不足"));
    EXPECT_EQ(game.timesSent("quench", "quench"), 1);
    EXPECT_EQ(game.sent("quench", "quench")["qnum"].toInt(), 2);
    EXPECT_EQ(player().silver(), 2000);
    game.tap("start_btn").seconds(0.5);
    EXPECT_EQ(game.timesSent("quench", "quench"), 1) << "without silver, nothing is sent";
}

TEST_F(TemperingTest, RefusedTemperingTriesAreSentAgainWithTheNext) {
    open();
    game.answer("quench", "quench", "#refuse 3600008").tap("start_btn").seconds(0.5);
    // A reply set by a test stays in force, so the usual one must be restored before the second
    // tap.
    game.answer("quench", "quench", "").tap("start_btn").seconds(0.5);
    // The refused try is added to the new one: 2 tries at 10 points each make a minExp of 20.
    EXPECT_EQ(game.sent("quench", "quench")["qnum"].toInt(), 2);
    EXPECT_EQ(game.sent("quench", "quench")["minExp"].toInt(), 20);

    // After a lost reply, the tries may have been carried out, so they are not sent again.
    game.answer("quench", "quench", "#lost").tap("start_btn").seconds(1);
    // The 30 consists of the 20 points just accepted and 10 for the lost try, which the screen
    // keeps counting.
    EXPECT_TRUE(game.reads("shareLabel", "30 +10 / 200"));
    game.answer("quench", "quench", "").tap("start_btn").seconds(0.5);
    EXPECT_EQ(game.sent("quench", "quench")["qnum"].toInt(), 1);
}

TEST_F(TemperingTest, RefusedTemperingTriesDoNotCountForAnotherSlot) {
    open();
    game.answer("quench", "quench", "#refuse 3600008").tap("start_btn").seconds(0.5);
    // The try refused for slot 2 must be left behind when the tab changes, or qnum would be 2
    // here.
    game.answer("quench", "quench", "").tap("tab1").seconds(0.5).tap("start_btn").seconds(0.5);
    EXPECT_EQ(game.sent("quench", "quench")["pos"].toInt(), 1);
    EXPECT_EQ(game.sent("quench", "quench")["qnum"].toInt(), 1);
}

TEST_F(TemperingTest, FullyTemperedSlotsSendNothing) {
    setTempering(1, 10, 0);
    open(1);
    EXPECT_TRUE(game.sees("已淬炼至顶级"));
    hold(0.2);
    EXPECT_EQ(game.timesSent("quench", "quench"), 0);
    game.tap("tab2").seconds(0.3).tap("helpBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("淬炼说明"));
}

TEST_F(TemperingTest, TemperingIsDisabledUntilTheEquipmentIsLoaded) {
    game.answer("packet", "list@t=1", "#refuse 6 no");
    open();
    EXPECT_FALSE(game.sees("nowLabel")) << "values of unknown equipment are hidden, because they would show 0";
    hold(0.5);
    EXPECT_EQ(game.timesSent("quench", "quench"), 0);

    // Nothing is tapped at this point: the screen has to ask for the list again by itself.
    game.answer("packet", "list@t=1", "").seconds(6).answered().seconds(0.5);
    EXPECT_TRUE(game.sees("nowLabel") && game.sees("攻击"));
    game.tap("start_btn").seconds(0.5);
    EXPECT_EQ(game.timesSent("quench", "quench"), 1);
}
