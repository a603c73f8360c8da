#include "data/Activities.h"
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "net/RequestFeedback.h"
#include "tests/TestGame.h"
#include "ui/NetworkFeedback.h"

using enum ScreenId;

namespace {

// Both are in seconds. The second lies four days after the usual start of a test game, which has
// to be a Wednesday for the name to hold.
constexpr double week = 7 * 86400, sunday = TestGame::date + 4 * 86400;

// Three cases share this state, with 24 digs already counted for today. They differ only in the
// button that they tap.
void openDugMaze(TestGame& game) {
    game.account("vip", 1).account("today.mazeFree", 1).account("today.mazeDigs", 24);
    game.openOnlyActivity(HubPageId::Maze);
}

}  // namespace

// Other servers have other rules, so a request is sent unless a reply has ruled it out. The stand-in servers must take
// nothing when they refuse.
TEST(ServersDecide, RequestsThatMayBeRefusedAreSentAndARefusalCostsNothing) {
    // The taps are made in order and lead to the request named by module and action. The last text
    // is the reason that the player must see.
    const struct {
        const char* what;
        double now;
        std::function<void(TestGame&)> begin;
        std::vector<const char*> taps;
        const char *module, *action, *said;
    } cases[] = {
        {"one dig too many",
         TestGame::date + 1.4 * week,
         openDugMaze,
         {"oneBtn"},
         "activity",
         "mazeDig",
         "今日次数已用完"},
        {"all digs at once",
         TestGame::date + 1.4 * week,
         openDugMaze,
         {"allBtn"},
         "activity",
         "mazeDig",
         "今日次数已用完"},
        {"a refill without digs left",
         TestGame::date + 1.4 * week,
         openDugMaze,
         {"refillBtn"},
         "activity",
         "mazeRefresh",
         "今日次数已用完"},
        {"a pet draw that has ended",
         TestGame::date,
         [](TestGame& game) { game.openOnlyActivity(HubPageId::PetDraw); },
         {"oneBtn"},
         "activity",
         "petchouka",
         "活动已经结束"},
        {"a higher start without gold",
         TestGame::date,
         [](TestGame& game) {
             // These values replace the 5000 gold that the loop gives to every case.
             game.account("gold", 5).account("silver", 5).account("bag7", Json::array({})).open(SpiritsScreen);
         },
         {"superStartBtn"},
         "yuan",
         "useItem",
         "元宝不足"},
        {"fifty spirits without silver",
         TestGame::date,
         [](TestGame& game) { game.account("silver", 5).open(SpiritsScreen); },
         {"convertsBtn", "chooseStarBtn_1", "start10Btn"},
         "yuan",
         "exchangeExp",
         "您的银币不足"},
        {"reforging without stones",
         TestGame::date,
         [](TestGame& game) { game.account("bag7", Json::array({})).open(EquipmentScreen); },
         {"jinglianBtn", "xi_lian_10_btn"},
         "equip",
         "prop",
         "洗炼石数量不足"},
        {"revenge on a Sunday",
         sunday,
         [](TestGame& game) { game.open(TournamentScreen, 2); },
         {"actionBtn"},
         "tournament",
         "check",
         "比武已结束"},
        {"a better cart without escorts left",
         TestGame::date,
         [](TestGame& game) { game.account("today.escorts", 99).open(EscortScreen); },
         {"yabiaoBtn", "refreshBtn"},
         "detainDart",
         "refreshDart",
         "今日押镖次数已用完"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        // Each case gets a new game, so daily counts, money and the number of sent requests start
        // afresh.
        TestGame game({.startUnixSecondsOverride = c.now});
        setRequestFeedback(std::make_unique<NetworkFeedback>([] {}));  // It shows why a request is refused.
        game.account("gold", 5000);
        // This comes after the gold is set, so a case can choose a lower amount.
        c.begin(game);
        game.answered().seconds(1);
        const auto owned = [&] { return std::pair(game.account("gold").toLong(), game.account("silver").toLong()); };
        // The money is read after the screen has loaded its replies, so only the taps can make a
        // difference.
        const auto before = owned();
        for (const char* tap : c.taps) game.tapAndWait(tap);
        // Exactly one: the client neither holds the request back nor repeats it after the refusal.
        EXPECT_EQ(game.timesSent(c.module, c.action), 1);
        EXPECT_TRUE(game.sees(c.said)) << game.pilot.screenDescription();
        EXPECT_EQ(owned(), before);
    }
}

// A payment may have arrived since the client last loaded the player's gold.
TEST(ServersDecide, TheGoldThatAnOfferStatesCountsAtOnce) {
    TestGame game;
    game.answer("shop", "oList",
                R"({"0": "", "1": {"gold": 500, "id": 2, "coin": 20, "coinType": 1, "cnt": 9}, "2": 0})");
    game.account("resisVal", 0).account("gold", 0).open(ArenaScreen).answered().seconds(0.5);
    player().updateStats({.energy = 0});
    // The client now believes that the player has no gold, although the offer will state 500.
    player().updateMoney({.gold = 0});
    game.tapAndWait("actionBtn");
    // The amount must be taken over before anything is bought, or the purchase at a price of 20
    // would look too expensive.
    EXPECT_EQ(player().gold(), 500);
    game.tap("buyBtn").answered();
    EXPECT_EQ(game.timesSent("shop", "buy"), 1);
}

// The status leaves some activities out.
TEST(ServersDecide, KeysMissingInAReplyLockNothing) {
    TestGame game;
    // The reply names one activity only. The page opened next must not count as closed because its
    // key is absent.
    game.answer("activity", "status", R"({"err": "", "12": 1})");
    game.open(HubPageId::RockPaperScissors);
    EXPECT_TRUE(game.sees("hand_btn_1")) << "The status does not list every page.";

    // The offer has a count of 0 and states no gold. Neither may keep the purchase from being
    // sent.
    game.answer("shop", "oList", R"({"0": "", "1": {"id": 2, "coin": 20, "coinType": 1, "cnt": 0}, "2": 0})");
    game.account("resisVal", 0).open(HomeScreen).open(ArenaScreen).answered().seconds(0.5);
    player().updateStats({.energy = 0});
    game.tapAndWait("actionBtn").tap("buyBtn").answered();
    EXPECT_EQ(game.timesSent("shop", "buy"), 1) << "The servers must decide how many are left.";
}
