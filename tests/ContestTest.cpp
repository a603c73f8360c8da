#include "data/Player.h"
#include "engine/Stage.h"
#include "game/Contest/Duel.h"
#include "game/Contest/PlayerRow.h"
#include "standin/Fight.h"
#include "tests/TestGame.h"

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
        EXPECT_EQ(std::tie(row.account, row.id, row.name, row.level, row.rank), std::tuple("a", "5", "甲", 9, 3))
            << told;
        EXPECT_EQ(row.power, 70);
        EXPECT_EQ(int(row.heroes.size()), heroes) << told;
        EXPECT_FALSE(row.self);
    }
    EXPECT_TRUE(PlayerRow(Value::object({{"roleId", player().id()}})).self);
    EXPECT_TRUE(PlayerRow(Value::object({{"account", player().session.account}})).self);
    EXPECT_FALSE(PlayerRow(Value::object({{"account", player().session.account}, {"serverId", 99}})).self)
        << "somebody of that name on another server";
}
