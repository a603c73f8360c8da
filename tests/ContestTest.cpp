/*
 * Shows fights from made-up replies and checks their results, reward cards and follow-up popups,
 * then the reading of contestants and the checks before a fight for a position. fight() builds the
 * reply and watch() plays it up to the result, where each test takes over. Callbacks and an empty
 * scene stand where the real game would go on, so the tests can tell what was decided without
 * visiting further screens.
 */
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Layout.h"
#include "engine/SceneManager.h"
#include "game/Contest/Contestant.h"
#include "game/Contest/Duel.h"
#include "game/Contest/OpponentCheck.h"
#include "net/requests/Contest.h"
#include "standin/BattleSetup.h"
#include "tests/TestGame.h"
#include "ui/CardPickView.h"

namespace {

// Returns a server's reply to a fight, with this many items on the cards.
Json fight(bool won, int cards) {
    // Card i holds item 4001 + i, with i + 1 pieces. The first entry is the won item, whichever
    // card the player turns, and the rest are what the other cards reveal.
    std::vector<Json> hidden;
    for (int i = 0; i < cards; ++i) hidden.push_back(Json::object({{"id", 4001 + i}, {"t", 7}, {"n", i + 1}}));
    // Entry "1" names the winner, 1 or 2, and "2" carries a simulated battle of at most two
    // rounds. In "4", id 2 is shown as silver and id 5 as reputation.
    return Json::parse(fmt::format(
        R"({{"0": "", "1": [{}], "2": [{}], "3": {}, "4": [{{"id": 2, "n": 300}}, {{"id": 5, "n": 20}}],
            "5": {{"name1": "甲", "attack1": 5000, "name2": "乙", "attack2": 4000}}}})",
        won ? 1 : 2, simulateBattle({.maxRounds = 2}).record, Json(hidden).toJson()));
}

void watch(TestGame& game, const Json& reply) {
    Duel duel(reply);
    // Leaving the battle leads to an empty scene, so afterwards no word of the result can be left
    // on the screen. This must be set before the duel's scene is made.
    duel.leaveBattleOverride = [] { scenes().replaceAll(std::make_unique<Scene>()); };
    scenes().replaceAll(makeDuelScene(duel));
    game.seconds(2);
    game.tap("skipBtn").seconds(3);
}

}  // namespace

TEST(Contest, EveryTurnedRewardCardShowsTheWonItem) {
    TestGame game;
    game.open(ScreenId::HomeScreen);
    watch(game, fight(true, 3));
    EXPECT_TRUE(game.sees("胜利"));
    EXPECT_TRUE(game.reads("linesLabel", "银币 +300    声望 +20    耐力 -2"));
    game.back().seconds(0.5);
    EXPECT_TRUE(game.sees("胜利")) << "The result must stay open until a card was turned.";
    const std::string won = Item::fromItemTable(4001).name(), other = Item::fromItemTable(4003).name();
    EXPECT_FALSE(game.sees(won));
    // The third card is touched, yet it must show the first item of the reply. A quarter of a
    // second is enough for this card to turn, but too short for the others to follow.
    game.tap("card3").seconds(0.25);
    EXPECT_TRUE(game.sees(won));
    EXPECT_FALSE(game.sees(other)) << "Only one card may be turned at a time.";
    game.tap("card2").seconds(1);
    EXPECT_TRUE(game.sees(other)) << "The other cards must be revealed afterwards.";
    EXPECT_TRUE(game.sees("获得 " + won));
    // Once all cards lie open, a touch no longer chooses but opens the item's description.
    game.tap("card3").seconds(0.5);
    EXPECT_TRUE(game.sees(Item::fromItemTable(4001).description())) << "The item must be described.";
    game.tap("closeBtn").seconds(0.5).tap("confirmBtn").seconds(1);
    EXPECT_FALSE(game.sees("胜利"));
}

// The cards grow and shrink while they wait for a touch.
TEST(Contest, ARewardCardCanBeTurnedAtItsEdges) {
    TestGame game;
    auto& cards = game.show<Scene>().makeChild<CardPickView>();
    cards.setSize({500, 180});
    bool turned = false;
    cards.dealCards({{Item::fromItemTable(4001), 1}}, [&] { turned = true; });
    game.seconds(0.14);
    // A drag that ends where it begins is a touch at an exact point, here near a card's edge. The
    // card's changing size must not make such a touch miss.
    game.drag({310, 168}, {310, 168}).seconds(1);
    EXPECT_TRUE(turned);
}

TEST(Contest, AFightWithoutRewardCardsCanBeLeftAndReplayed) {
    TestGame game;
    game.open(ScreenId::HomeScreen);
    // Both outcomes can be left at once, as there is no card to turn. A replay hides the result
    // and must end with the same one.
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

TEST(Contest, NewFeaturesAreShownAfterAFightWithoutRewardCards) {
    TestGame game;
    game.account("level", 9).open(ScreenId::HomeScreen);
    // Level 8 is marked as announced before the level rises to 9, so exactly one new level is
    // waiting when the fight ends. In another order nothing might be left to announce.
    player().updateStats({.level = 8});
    player().markLevelAnnouncedAndGainsIncluded();
    player().updateStats({.level = 9});
    watch(game, fight(true, 0));
    ASSERT_TRUE(game.sees("energyGainLabel")) << "The new level must be shown.";
    game.tap("确定").seconds(0.5);
    EXPECT_TRUE(game.sees("胜利"));
    // The popups follow one another: the new level, the result and, only after the result was
    // confirmed, the new feature. Confirming the last one leaves the battle.
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("【炼化炉】"));
    game.tapAndWait("确定");
    EXPECT_FALSE(game.sees("胜利"));
}

TEST(Contest, ContestantsAreReadFromEverySpellingOfTheirKeys) {
    TestGame game;
    game.open(ScreenId::HomeScreen);
    player().loginDetails.account = "yunzhong";
    // The rows describe the same contestant with different keys, such as "level" or "grade", and a
    // role id given as text or number. Heroes come as a list or as a single "resId", which counts
    // as one hero; an empty list gives none.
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
        const Contestant row(Json::parse(told));
        EXPECT_EQ(std::tie(row.account, row.name, row.level, row.position), std::tuple("a", "甲", 9, 3)) << told;
        EXPECT_EQ(row.roleId.toInt(), 5) << told;
        EXPECT_EQ(row.power, 70);
        EXPECT_EQ(int(row.shownHeroes.size()), heroes) << told;
        EXPECT_FALSE(row.isSelf);
    }
    // Either the role id or the account is enough to recognise the player. An account on another
    // server is someone else's, even if it is spelt the same.
    EXPECT_TRUE(Contestant(Json::object({{"roleId", player().id()}})).isSelf);
    EXPECT_TRUE(Contestant(Json::object({{"account", player().loginDetails.account}})).isSelf);
    EXPECT_FALSE(Contestant(Json::object({{"account", player().loginDetails.account}, {"serverId", 99}})).isSelf)
        << "This is a namesake on another server.";
}

TEST(Contest, TheLongestPlayerNameFitsIntoItsRow) {
    TestGame game;
    Ui ui;
    const auto row = loadLayout(contestantRowLayout, ui);
    // Seven wide characters, a level of three digits and a long faction name fill the row as far
    // as possible. The name must not be cut off and the level must stay on one line.
    fillContestantRow(
        ui, Contestant(Json::object({{"name", "一二三四五六七"}, {"level", 100}, {"faction", "天下第一大帮派"}})),
        {.actionTitle = tr("@Challenge")});
    EXPECT_FALSE(ui.get<Text>("nameLabel").isTruncated());
    EXPECT_EQ(ui.get<Text>("levelLabel").lineCount(), 1);
}

TEST(Contest, FightsForAPositionStartOnlyAfterAllChecks) {
    const std::string full = R"([{"type": 7, "curCnt": 80, "cost": 20, "size": 5}])";
    // A fight needs 2 energy; with 1 the player is told so and no request is sent, hence 0 checks.
    // The server's "1" then decides: 1 lets the fight begin, 2 asks whether to fight the new
    // opponent, and 3 reports a lack of room.
    const struct {
        const char* what;
        int energy;
        std::string answer;
        bool fights;
        const char* seen;  // Null if no popup opens.
        int checks;
    } cases[] = {
        {"all is well", 2, R"({"1": 1})", true, nullptr, 1},
        {"no energy", 1, R"({"1": 1})", false, "耐力不足", 0},
        {"another opponent has this position", 2, R"({"1": 2})", false, "是否仍要挑战", 1},
        {"no room for what might be won", 2, R"({"1": 3, "2": )" + full + "}", false, "扩展空间", 1},
        {"refused", 2, "#refuse", false, nullptr, 1},
    };
    for (const auto& [what, energy, answer, fights, seen, checks] : cases) {
        TestGame game;
        game.open(ScreenId::HomeScreen).answer("arena", "check", answer).answered();
        // Energy is set last, after the pending replies have arrived, so that none of them can
        // overwrite it.
        player().updateStats({.energy = energy});
        std::string came;
        // Records which callback ran. If came stays empty, the check neither started a fight nor
        // reported a declined opponent.
        const auto enter = [&] {
            checkOpponentThenFight(*scenes().topScene(), {.requestType = request::checkArenaRank,
                                                          .values = {{"acc2", "a"}, {"rank", 1}},
                                                          .onFight = [&] { came = "fight"; },
                                                          .onChangedOpponentDeclined = [&] { came = "changed"; }});
            game.answered().seconds(0.5);
        };
        enter();
        EXPECT_EQ(game.timesSent("arena", "check"), checks) << what;
        EXPECT_EQ(came, fights ? "fight" : "") << what;
        EXPECT_TRUE(!seen || game.sees(seen)) << what;
        // Only the changed opponent leaves a question open. Declining it must run the callback for
        // a changed opponent; after a second check, accepting it must start the fight.
        if (!game.sees("是否仍要挑战")) continue;
        game.tap("取消").seconds(0.5);
        EXPECT_EQ(came, "changed");
        enter();
        game.tap("挑战").seconds(0.5);
        EXPECT_EQ(came, "fight");
    }
}
