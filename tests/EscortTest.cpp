#include "data/Player.h"
#include "game/Escort/Escort.h"
#include "tests/TestGame.h"

using enum GAME_STATE;

namespace {

// The player's cart under way, with so many seconds to go.
void drive(TestGame& game, int seconds) {
    game.open(STATE_YABIAO_SCENE).seconds(0.5).tap("yabiaoBtn").seconds(1).tap("startBtn").seconds(1);
    game.seconds(1800 - seconds);
}

}  // namespace

TEST(Escorts, ACartThatArrivesPaysOnce) {
    TestGame game;
    const long long before = game.account("silver").toLong();
    drive(game, 30);
    EXPECT_EQ(game.account("silver").toLong(), before);
    game.seconds(40);
    EXPECT_TRUE(game.sees("押镖完成"));
    EXPECT_EQ(game.timesSent("detainDart", "acceptAward"), 1);
    EXPECT_EQ(game.account("silver").toLong(), before + 30000 + 200 * 38);
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
    game.tap("confirmBtn").seconds(5);
    EXPECT_EQ(game.timesSent("detainDart", "acceptAward"), 1);
    EXPECT_TRUE(game.sees("押镖")) << "the next one may start";
}

TEST(Escorts, GoldBringsItThereAtOnceAndIsNotTakenForNothing) {
    TestGame game;
    drive(game, 1700);
    const long long gold = player().gold();
    game.answer("detainDart", "speedUp", "#refuse 3400007").tap("yabiaoBtn").seconds(0.5).tap("确定").seconds(1);
    EXPECT_EQ(player().gold(), gold);
    EXPECT_FALSE(game.sees("押镖完成"));
    game.answer("detainDart", "speedUp", "").tap("yabiaoBtn").seconds(0.5).tap("确定").seconds(1);
    EXPECT_EQ(player().gold(), gold - 20);
    EXPECT_TRUE(game.sees("押镖完成"));
}

TEST(Escorts, CartsNearEachOtherHaveLanesOfTheirOwnAndKeepThem) {
    TestGame game;
    const auto cart = [](int owner, int seconds) {
        return Cart(Value::object({{"roleId", owner}, {"dartkey", owner}, {"arriveTime", seconds}}));
    };
    std::set<int> lanes;
    for (int owner = 1; owner <= 4; ++owner) lanes.insert(escorts().laneOf(cart(owner, 600 + owner)));
    EXPECT_EQ(lanes.size(), 4u);
    const int first = escorts().laneOf(cart(1, 601));
    EXPECT_EQ(escorts().laneOf(cart(1, 30)), first);
    const int crowded = escorts().laneOf(cart(5, 602));
    EXPECT_TRUE(crowded >= 1 && crowded <= 4);
    for (const int seconds : {1800, 5000, -10}) {
        const int lane = escorts().laneOf(cart(100 + seconds, seconds));
        EXPECT_TRUE(lane >= 1 && lane <= 4) << seconds;
    }
}
