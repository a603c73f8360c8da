#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Layout.h"
#include "engine/Stage.h"
#include "game/Contest/Duel.h"
#include "game/Contest/DuelGate.h"
#include "game/Contest/ExchangePage.h"
#include "game/Contest/PlayerRow.h"
#include "net/requests/Contest.h"
#include "standin/Fight.h"
#include "tests/TestGame.h"
#include "ui/CardFlip.h"

namespace {

// What a server tells of a fight, with so many things on the cards.
Value fight(bool won, int cards) {
    std::vector<Value> hidden;
    for (int i = 0; i < cards; ++i) hidden.push_back(Value::object({{"id", 4001 + i}, {"t", 7}, {"n", i + 1}}));
    return Value::parse(fmt::format(
        R"({{"0": "", "1": [{}], "2": [{}], "3": {}, "4": [{{"id": 2, "n": 300}}, {{"id": 5, "n": 20}}],
            "5": {{"name1": "甲", "attack1": 5000, "name2": "乙", "attack2": 4000}}}})",
        won ? 1 : 2, fought({.rounds = 2}).record, Value(hidden).toJson()));
}

void watch(TestGame& game, const Value& reply) {
    Duel duel(reply);
    duel.leave = [] { stage().replace(std::make_unique<Scene>()); };
    stage().replace(duelScene(duel));
    game.seconds(2);
    game.tap("skipBtn").seconds(3);
}

}  // namespace

TEST(Contest, WhicheverCardIsTurnedShowsWhatWasWon) {
    TestGame game;
    game.open(GAME_STATE::STATE_MAIN_MENU);
    watch(game, fight(true, 3));
    EXPECT_TRUE(game.sees("胜利"));
    EXPECT_TRUE(game.sees("+300"));
    game.back().seconds(0.5);
    EXPECT_TRUE(game.sees("胜利")) << "nobody leaves his card behind";
    const std::string won = Thing::item(4001).name();
    EXPECT_FALSE(game.sees(won));
    game.tap("card3").seconds(0.25);
    EXPECT_TRUE(game.sees(won));
    EXPECT_FALSE(game.sees(Thing::item(4003).name())) << "one card at a time";
    game.tap("card2").seconds(1);
    EXPECT_TRUE(game.sees("获得 " + won));
    game.tap("confirmBtn").seconds(1);
    EXPECT_FALSE(game.sees("胜利"));
}

// They swell and shrink, and wait for touches all the while.
TEST(Contest, ACardIsTurnedByItsEdgesAsWell) {
    TestGame game;
    auto& cards = game.show<Scene>().make<CardFlip>();
    cards.setSize({500, 180});
    bool turned = false;
    cards.open({{Thing::item(4001), 1}}, [&] { turned = true; });
    game.seconds(0.14);
    game.drag({310, 168}, {310, 168}).seconds(1);
    EXPECT_TRUE(turned);
}

TEST(Contest, AFightWithoutCardsCanBeLeftAndWatchedAgain) {
    TestGame game;
    game.open(GAME_STATE::STATE_MAIN_MENU);
    for (const bool won : {true, false}) {
        watch(game, fight(won, 0));
        const char* word = won ? "胜利" : "败北";
        EXPECT_TRUE(game.sees(word));
        game.tap("replayBtn").seconds(2);
        EXPECT_FALSE(game.sees(word));
        game.tap("skipBtn").seconds(2);
        EXPECT_TRUE(game.sees(word));
        game.tap("confirmBtn").seconds(1);
        EXPECT_FALSE(game.sees(word));
    }
}

TEST(Contest, PlayersAreReadHoweverTheirReplySpellsThem) {
    TestGame game;
    game.open(GAME_STATE::STATE_MAIN_MENU);
    const struct {
        const char* told;
        int heroes;
    } cases[] = {
        {R"({"acc": "a", "roleId": "5", "name": "甲", "level": 9, "rank": 3, "attrack": 70, "card": [{"resId": 1}, {"resId": 107}]})",
         2},
        {R"({"acc": "a", "role_id": 5, "name": "甲", "level": 9, "rank": 3, "attack": 70, "cards": [{"resId": 1}]})",
         1},
        {R"({"account": "a", "roleId": 5, "name": "甲", "grade": 9, "rank": 3, "attack": 70, "resId": 107, "cls": 2})",
         1},
        {R"({"account": "a", "roleId": 5, "roleName": "甲", "level": 9, "rank": 3, "battlePower": 70, "resTeam": []})",
         0},
    };
    for (const auto& [told, heroes] : cases) {
        const PlayerRow row(Value::parse(told));
        EXPECT_EQ(std::tie(row.account, row.name, row.level, row.rank), std::tuple("a", "甲", 9, 3)) << told;
        EXPECT_EQ(row.id.toInt(), 5) << told;
        EXPECT_EQ(row.power, 70);
        EXPECT_EQ(int(row.heroes.size()), heroes) << told;
        EXPECT_FALSE(row.self);
    }
    EXPECT_TRUE(PlayerRow(Value::object({{"roleId", player().id()}})).self);
    EXPECT_TRUE(PlayerRow(Value::object({{"account", player().session.account}})).self);
    EXPECT_FALSE(PlayerRow(Value::object({{"account", player().session.account}, {"serverId", 99}})).self)
        << "somebody of that name on another server";
}

TEST(Contest, TheLongestNameHasRoomInItsRow) {
    TestGame game;
    Ui ui;
    const auto row = loadLayout(playerRow, ui);
    show(ui, PlayerRow(Value::object({{"name", "一二三四五六七"}, {"level", 100}, {"faction", "天下第一大帮派"}})),
         {.action = tr("@Challenge")});
    EXPECT_FALSE(ui.get<Text>("nameLabel").cut());
    EXPECT_EQ(ui.get<Text>("levelLabel").lines(), 1);
}

TEST(Contest, WhatStandsBeforeAFight) {
    const std::string full = R"([{"type": 7, "curCnt": 80, "cost": 20, "size": 5}])";
    const struct {
        const char* what;
        int energy;
        std::string answer, seen;
        int checks;
    } cases[] = {
        {"all is well", 2, R"({"1": 1})", "fight", 1},
        {"no energy", 1, R"({"1": 1})", "耐力不足", 0},
        {"somebody else is there", 2, R"({"1": 2})", "是否仍要挑战", 1},
        {"no room for what might be won", 2, R"({"1": 3, "2": )" + full + "}", "扩展空间", 1},
        {"refused", 2, "#refuse", "", 1},
    };
    for (const auto& [what, energy, answer, seen, checks] : cases) {
        TestGame game;
        game.open(GAME_STATE::STATE_MAIN_MENU).answer("arena", "check", answer);
        player().set({.energy = energy});
        std::string came;
        const auto enter = [&] {
            passGate(*stage().scene(), {.request = request::checkArenaRank,
                                        .values = {{"acc2", "a"}, {"rank", 1}},
                                        .fight = [&] { came = "fight"; },
                                        .changed = [&] { came = "changed"; }});
            game.seconds(1);
        };
        enter();
        EXPECT_EQ(game.timesSent("arena", "check"), checks) << what;
        EXPECT_TRUE(came == seen || game.sees(seen)) << what;
        if (!game.sees("是否仍要挑战")) continue;
        game.tap("取消").seconds(0.5);
        EXPECT_EQ(came, "changed");
        enter();
        game.tap("挑战").seconds(0.5);
        EXPECT_EQ(came, "fight");
    }
}

namespace {

// A shop with two rows of one thing: one of them is gone for good when it is bought up.
void openShop(TestGame& game, long long fame) {
    game.open(GAME_STATE::STATE_MAIN_MENU).account("fame", fame);
    Scene& scene = game.show<Scene>();
    scene.make<ExchangePage>(scene.size(), ExchangePage::Options{ExchangeShop::ARENA_SHOP_TYPE});
    game.seconds(1);
}

}  // namespace

TEST(Contest, AShopGivesWhatOneCanPayAndTellsWhatIsLeft) {
    TestGame game;
    openShop(game, 120);
    const std::string thing = Thing::item(4007).name();
    EXPECT_TRUE(game.sees("120"));
    game.tap("exchangeBtn", thing).seconds(0.5);
    game.tap("plus1").tap("plus1").tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("声望不足"));
    EXPECT_EQ(game.timesSent("arena", "exchange"), 0);
    game.tap("minus1").tap("confirmBtn").seconds(1);
    EXPECT_EQ(game.account("fame").toInt(), 20);
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("今日可兑换6次"));
    game.answer("arena", "exchange", R"({"0": "", "2": [{"type": 7, "curCnt": 80, "cost": 20, "size": 5}]})");
    game.account("fame", 500).tap("exchangeBtn", thing).seconds(0.5);
    game.tap("cancelBtn");
    openShop(game, 500);
    game.tap("exchangeBtn", thing).seconds(0.5);
    game.tap("confirmBtn").seconds(1);
    EXPECT_TRUE(game.sees("扩展空间")) << "bags are full, and nothing was bought";
    EXPECT_TRUE(game.sees("500"));
}

TEST(Contest, WhatIsBoughtUpForGoodLeavesTheShop) {
    TestGame game;
    game.open(GAME_STATE::STATE_MAIN_MENU).answer("arena", "excList", "{}");
    game.answer("arena", "exchange", R"({"0": "", "1": {"id": 1, "num1": 0, "had": 8}, "2": [], "3": 10})");
    Scene& scene = game.show<Scene>();
    ExchangePage::Options options{.shop = ExchangeShop::ARENA_SHOP_TYPE, .balance = 500};
    options.desk.items = [](const Value&) {
        const auto item = [](int id, int thing, int left) {
            return ExchangeItem{.id = id, .thing = {Thing::item(thing), 1}, .price = 10, .held = 5, .left = left};
        };
        return std::vector{item(1, 4007, 1), item(2, 4007, -1), item(3, 4008, 0)};
    };
    scene.make<ExchangePage>(scene.size(), std::move(options));
    game.seconds(1);
    EXPECT_THROW(game.tap("exchangeBtn", Thing::item(4008).name()), Pilot::Failure) << "there is none left";
    game.tap("exchangeBtn").seconds(0.5);
    game.tap("confirmBtn").seconds(1);
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_FALSE(game.sees("总共可兑换1次"));
    game.tap("exchangeBtn", Thing::item(4007).name()).seconds(0.5);
    EXPECT_TRUE(game.sees("当前拥有：8")) << "the same thing in another row";
    game.tap("plus10").tap("confirmBtn").seconds(1);
    EXPECT_EQ(game.timesSent("arena", "exchange"), 1) << "eleven cost more than 10";
    game.tap("minus10").tap("confirmBtn").seconds(1);
    EXPECT_EQ(game.timesSent("arena", "exchange"), 2) << "as often as one can pay";
}
