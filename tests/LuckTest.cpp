#include "data/Activities.h"
#include "data/Player.h"
#include "tests/PlainGame.h"

using enum GAME_STATE;

namespace {

constexpr double week = 7 * 86400;  // pets and the maze come after the first one

// The page of an activity as it is while it runs.
TestGame& openPage(TestGame& game, nbActivityShowType page) {
    game.answer("activity", "status", fmt::format(R"({{"{}": 1}})", int(page)));
    return game.open(STATE_JINGCAI_HUODONG, int(page)).seconds(1);
}

std::string wheel(int kind, int tries, int freeTries, long long left = 86'400'000) {
    return fmt::format(R"({{"activeData": {{"type": {}, "price": 50, "sepcialPos": [], "sepcialPosGoods": []}},
        "roleDataState": {{"credit": 5, "surTimes": {}, "freeTimes": {}, "countDown": {}, "startT": 0, "endT": 0}},
        "rouletteState": [{{"id": 2, "itemDisplay": 4008}}, {{"id": 1, "itemDisplay": 4007}}]}})",
                       kind, tries, freeTries, left);
}

constexpr const char* turned = R"({"checkBag": [], "credit": 15, "freeTimes": 0, "surTimes": 1, "position": 2,
    "itemAry": [{"id": 4008, "type": 7, "num": 3}]})";

}  // namespace

TEST(Wheel, AsksForTriesOrForGold) {
    const struct {
        int kind, tries, freeTries, gold;
        const char* button;
        bool turns;
    } cases[] = {{1, 6, 3, 0, "tenBtn", false},  {1, 7, 3, 0, "tenBtn", true},   {1, 0, 1, 0, "oneBtn", true},
                 {2, 0, 0, 99, "oneBtn", false}, {3, 0, 0, 49, "oneBtn", false}, {3, 0, 0, 50, "oneBtn", true},
                 {3, 0, 1, 0, "oneBtn", true},   {3, 9, 9, 499, "tenBtn", false}};
    for (const auto& [kind, tries, freeTries, gold, button, turns] : cases) {
        TestGame game;
        game.account("gold", gold).answer("activity", "rouletteEnter", wheel(kind, tries, freeTries));
        game.answer("activity", "rouletteOp", turned);
        openPage(game, nbActivityShowType::huanggongTanBao).tap(button).seconds(0.5);
        EXPECT_EQ(game.timesSent("activity", "rouletteOp"), int(turns)) << kind << ' ' << tries << ' ' << gold;
    }
}

TEST(Wheel, ShowsItsPrizesOnceTheArrowRests) {
    TestGame game;
    game.answer("activity", "rouletteEnter", wheel(3, 0, 0)).answer("activity", "rouletteOp", turned);
    openPage(game, nbActivityShowType::huanggongTanBao).tap("oneBtn").seconds(1);
    EXPECT_FALSE(game.sees("获得奖励"));
    EXPECT_TRUE(game.sees("15")) << "the points are up to date already";
    game.seconds(1.5);
    EXPECT_TRUE(game.sees("获得奖励"));
    game.tap("confirmBtn").tap("oneBtn").seconds(0.3);
    stage().key(Key::Enter);
    game.seconds(0.3);
    EXPECT_TRUE(game.sees("获得奖励")) << "nobody has to wait for it";
}

TEST(Wheel, NothingTurnsOnceItIsOver) {
    TestGame game;
    game.answer("activity", "rouletteEnter", wheel(3, 0, 1, 2000)).answer("activity", "rouletteOp", turned);
    openPage(game, nbActivityShowType::huanggongTanBao).seconds(3).tap("oneBtn").seconds(0.5);
    EXPECT_EQ(game.timesSent("activity", "rouletteOp"), 0);
}

TEST(Maze, IsDugUpAndFilledAnew) {
    TestGame game({.now = TestGame::date + 1.4 * week});
    game.account("gold", 1000).account("vip", 1);
    openPage(game, nbActivityShowType::migongWaBao).tap("oneBtn").seconds(2).tap("confirmBtn").seconds(0.5);
    EXPECT_GE(player().gold(), 1000) << "the first one is free";
    game.tap("allBtn").seconds(2).tap("confirmBtn").seconds(0.5);
    EXPECT_LT(player().gold(), 1000);
    EXPECT_EQ(player().gold(), game.account("gold").toLong()) << "what it took and what it brought";
    const int dug = game.timesSent("activity", "mazeDig");
    game.tap("oneBtn").seconds(0.5);
    EXPECT_EQ(game.timesSent("activity", "mazeDig"), dug) << "nothing is left";
    EXPECT_TRUE(game.sees("都已挖空"));
    game.tap("refillBtn").seconds(0.5).tap("oneBtn").seconds(2);
    EXPECT_EQ(game.timesSent("activity", "mazeDig"), dug + 1);
    EXPECT_EQ(game.account("gold").toLong(), player().gold());
}

TEST(Maze, BeginsAnewAtMidnight) {
    TestGame game({.now = TestGame::date + 1.4 * week});
    openPage(game, nbActivityShowType::migongWaBao);
    const int asked = game.timesSent("activity", "mazeEnter");
    game.answer("activity", "mazeDig", R"({"isOtherDay": 1})").tap("oneBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("零点刷新"));
    game.tap("确定").seconds(0.5);
    EXPECT_EQ(game.timesSent("activity", "mazeEnter"), asked + 1);
}

TEST(PetDraw, ShowsPetsFirstAndThenTheRest) {
    TestGame game({.now = TestGame::date + week});
    game.account("gold", 9000).answer("activity", "petchouka", R"({"lastMoney": 112, "lastFreeTimes": 0, "list": [
        {"t": 14, "id": 5005, "n": 1}, {"t": 12, "id": 60, "n": 10}]})");
    openPage(game, nbActivityShowType::chongwuchouka);
    game.account("gold", 112).tap("tenBtn").seconds(0.5).tap("showNode").seconds(0.3);
    EXPECT_EQ(player().gold(), 112);
    EXPECT_FALSE(game.sees("驯兽丹"));
    game.tap("exitBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("驯兽丹"));
    game.tap("confirmBtn").tap("tenBtn").seconds(0.5);
    EXPECT_EQ(game.timesSent("activity", "petchouka"), 1) << "112 are too few";
}

TEST(LimitedHero, IsFreeOnceADayAndOpensChests) {
    TestGame game;
    game.account("gold", 2500).account("room8", Value::object({{"places", 99}, {"cost", 50}, {"more", 10}}));
    openPage(game, nbActivityShowType::LimitHero).tap("freeBtn").seconds(0.5).tap("showNode").seconds(0.5);
    EXPECT_EQ(player().gold(), 2500);
    for (int more = 0; more < 4; ++more) game.tap("oneBtn").seconds(0.5).tap("showNode").seconds(0.5);
    EXPECT_EQ(player().gold(), 500);
    game.tap("exitBtn").seconds(0.3).tap("freeBtn").seconds(0.3);
    EXPECT_EQ(game.timesSent("activity", "LimitDraw"), 5);
    game.tap("chest1").seconds(0.3).tap("okBtn").seconds(0.5).tap("confirmBtn");
    EXPECT_EQ(game.timesSent("activity", "LimitChests"), 1);
    game.tap("chest1").seconds(0.5);
    EXPECT_FALSE(game.sees("okBtn")) << "it is taken";
}
