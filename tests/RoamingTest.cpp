/*
 * Follows heroes who are sent roaming, from the choice of a traveller to the collected reward. The
 * fixture opens the roaming screen, and its helpers choose a hero for province 1 and let hours go
 * by, so a test reads as choose, start, pass and collect. That order matters, because a journey
 * must be finished before its reward can be taken. The tests named Journeys skip the screen and
 * load journeys and heroes from JSON to check ordering and bookkeeping alone.
 */
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Clock.h"
#include "game/Core/Navigator.h"
#include "game/Roaming/Journeys.h"
#include "tests/TestGame.h"

namespace {

constexpr double hour = 3600;

// The account of an advanced player, for whom three provinces are open.
struct RoamingTest : testing::Test {
    // The game member is built before this body runs, although it is declared further down.
    RoamingTest() { enter(); }
    void enter() {
        game.open(ScreenId::RoamingScreen);
        navigator().openNewScreen(ScreenId::RoamingScreen);
        game.seconds(1);
    }
    // The place counts from 0 in the order offered for province 1, so 0 is the best hero. The name
    // is looked up instead of being written into the tests, which keeps them valid if the
    // account's heroes change.
    void choose(int place) {
        game.tap("add_hero_btn").seconds(1);
        const OwnedItem hero = journeys().travellerCandidatesAwayLast(1)[std::size_t(place)];
        game.tap(hero.name()).seconds(1);
    }
    void pass(double hours) {
        // The clock jumps ahead by the given hours, and the short wait afterwards gives the screen
        // time to show the new state.
        theClock().addElapsedTime(0, hours * hour);
        game.seconds(1.5);
    }

    TestGame game;
};

}  // namespace

TEST_F(RoamingTest, RoamingHeroesReportEventsAndReturnWithRewards) {
    const int stamina = player().stamina().current;
    choose(0);
    // A copy is taken before the start, so that the request can be compared with the hero who was
    // chosen at that time.
    const OwnedItem hero = *journeys().findOrAddJourney(1).chosenTraveller;
    game.tap("start_btn").seconds(1);
    EXPECT_EQ(player().stamina().current, stamina - 10);
    EXPECT_EQ(game.account("physVal").toInt(), stamina - 10);
    EXPECT_EQ(game.sent("chuang", "enter")["cardId"], hero.instanceId);
    EXPECT_TRUE(game.sees("整顿行装"));
    // A journey lasts four hours, and the second that has passed since the start already brings
    // the display down to 03:59.
    EXPECT_TRUE(game.sees("剩余时间:03:59"));
    EXPECT_FALSE(game.sees("领取奖励"));
    EXPECT_EQ(journeys().findOrAddJourney(1).pastEventCount(), 0);

    pass(1.1);  // An event happens every half hour.
    // After 1.1 hours two half hours are complete, so two events are past and index 1 is the
    // latest of them.
    EXPECT_EQ(journeys().findOrAddJourney(1).pastEventCount(), 2);
    const std::string found = journeys().findOrAddJourney(1).pastAndFutureEvents[1].foundItem.name();
    EXPECT_TRUE(game.sees(found)) << found;

    // Together with the 1.1 hours before, 4.1 hours have passed, just beyond the four hours of the
    // journey.
    pass(3);
    EXPECT_TRUE(game.sees("满载而归"));
    const long long silver = game.account("silver").toLong();
    game.tap("领取奖励").seconds(1);
    EXPECT_TRUE(game.sees("恭喜获得"));
    // The exact reward varies, so only the lower limit is checked here; the next check makes sure
    // that the player's value agrees with the account.
    EXPECT_GE(game.account("silver").toLong(), silver + 800) << "a journey ends with at least 800 silver";
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
    game.back().seconds(1);
    EXPECT_EQ(journeys().findOrAddJourney(1).state(), Journey::AtHome);
    EXPECT_TRUE(game.sees("add_hero_btn"));
}

TEST_F(RoamingTest, RoamingNeedsAHeroStaminaGoldAndAnOpenProvince) {
    game.tap("start_btn").seconds(0.5);
    EXPECT_TRUE(game.sees("请先选择闯荡的武将"));
    choose(0);
    // A start costs 10 stamina, so 9 is the highest value that must be refused.
    player().updateStats({.stamina = 9});
    game.tap("start_btn").seconds(0.5);
    EXPECT_TRUE(game.sees("体力丹"));
    game.back().seconds(1).tap("levelSelectBtn_2");
    // The choice behind levelSelectBtn_2 costs gold, and 99 is too little for it.
    player().updateMoney({.gold = 99});
    game.tap("start_btn").seconds(0.5);
    EXPECT_TRUE(game.sees("元宝不足"));
    game.tap("徐州").seconds(0.5);
    EXPECT_TRUE(game.reads("heroNameLabel", journeys().findOrAddJourney(1).chosenTraveller->name()))
        << "A locked province must not be shown.";
    // Every refusal above has to happen in the game itself, before anything reaches the servers.
    EXPECT_EQ(game.timesSent("chuang", "enter"), 0);
}

TEST_F(RoamingTest, RoamingRewardsWaitWhileTheBagIsFull) {
    choose(0);
    game.tap("start_btn").seconds(1);
    pass(4.1);
    // The servers answer with a full bag and an empty list of rewards. The journey must stay
    // finished and not return home, or the reward could no longer be collected.
    game.answer("chuang", "reward",
                R"({"checkBag": [{"type": 1, "curCnt": 60, "cost": 30, "size": 5}], "rtnAry": []})");
    game.tap("领取奖励").seconds(1);
    EXPECT_EQ(journeys().findOrAddJourney(1).state(), Journey::Finished);
    EXPECT_FALSE(game.sees("恭喜获得"));
}

TEST_F(RoamingTest, RoamingRewardsAreShownEvenIfTheReplyIsLost) {
    choose(0);
    game.tap("start_btn").seconds(1);
    pass(4.1);
    // A cut request never arrives, so nothing was collected and nothing may be shown. A lost reply
    // means that the servers did hand out the reward, so the player has to see it although the
    // answer is missing.
    game.answer("chuang", "reward", "#cut").tapAndWait("领取奖励");
    EXPECT_FALSE(game.sees("恭喜获得")) << "the servers never received the request";
    game.answer("chuang", "reward", "#lost").tapAndWait("领取奖励");
    EXPECT_TRUE(game.sees("恭喜获得"));
}

TEST_F(RoamingTest, AJourneyIsShownEvenIfTheReplyToItsStartIsLost) {
    choose(0);
    // The servers have started the journey here, but the game gets no answer to its request and
    // must still end up showing it.
    game.answer("chuang", "enter", "#lost").tap("start_btn").seconds(1);
    EXPECT_EQ(journeys().findOrAddJourney(1).state(), Journey::Travelling);
    EXPECT_TRUE(game.sees("整顿行装"));
}

TEST(Roaming, AMissingHeroListIsRequestedAgainForRoaming) {
    TestGame game;
    game.open(ScreenId::HomeScreen).answered();
    game.answer("packet", "list@t=8", "#refuse 6 no");
    // The heroes are emptied and marked outdated, so the screen depends on a new request, which is
    // refused at first.
    player().heroes().load(Json::parse("[]"));
    player().heroes().markOutdated();
    game.open(ScreenId::RoamingScreen).seconds(1).tap("add_hero_btn").seconds(1);
    ASSERT_TRUE(game.sees("选择武将"));
    // An empty list after a refused request does not mean that the player owns no heroes, so that
    // message would be wrong.
    EXPECT_FALSE(game.sees(tr("@NothingToChoose")));
    game.answer("packet", "list@t=8", "").seconds(6).answered().seconds(0.5);
    EXPECT_TRUE(game.sees(journeys().travellerCandidatesAwayLast(1).at(0).name()));
}

TEST(Journeys, HeroesOnANewJourneyStayAwayWhenTheOldOneIsCollected) {
    const TestGame game;
    // Both journeys name hero 108: the one in province 1 is finished and the one in province 2 is
    // still under way. Collecting the first must not clear the hero's absence, which ends only
    // with the second.
    journeys().load(Json::parse(R"([{"mapId": 1, "status": 2, "resId": 108},
        {"mapId": 2, "status": 1, "startTime": 1400000000000, "duration": 1, "level": 1, "resId": 108}])"));
    journeys().markCollected(1);
    EXPECT_TRUE(journeys().isReportedTravelling(108)) << "the hero has since left for another province";
    journeys().markCollected(2);
    EXPECT_FALSE(journeys().isReportedTravelling(108));
}

TEST(Journeys, TheBestHeroesForAProvinceComeFirst) {
    const TestGame game;
    // Heroes b and c share resId 104, and c is offered for its higher cls of 3 against 2, despite
    // level 9 against 50. Hero a is not offered in any of the orders, and f is away in province 2,
    // which puts it last.
    player().heroes().load(Json::parse(R"([{"_id": "a", "resId": 1, "level": 90},
        {"_id": "b", "resId": 104, "cls": 2, "level": 50, "star": 5}, {"_id": "c", "resId": 104, "cls": 3, "level": 9, "star": 5},
        {"_id": "d", "resId": 157, "cls": 5, "level": 60, "star": 4}, {"_id": "e", "resId": 120, "cls": 0, "level": 80, "star": 5},
        {"_id": "f", "resId": 108, "cls": 9, "level": 99, "star": 6}])"));
    journeys().load(Json::parse(R"([{"mapId": 1, "status": 0, "level": 2},
        {"mapId": 2, "status": 1, "startTime": 1400000000000, "duration": 1, "level": 1, "resId": 108}, {"mapId": 3}])"));
    const auto order = [](int province) {
        std::string all;
        for (const OwnedItem& hero : journeys().travellerCandidatesAwayLast(province)) all += hero.instanceId.text();
        return all;
    };
    EXPECT_EQ(order(1), "dcef")
        << "of two heroes with one card, the higher rank is offered; heroes who are away come last";
    EXPECT_EQ(order(3), "cedf") << "this province favours other heroes";
    // Index 3 is hero d, the fourth one loaded. Once chosen for province 1 it leaves that
    // province's list, so "dcef" becomes "cef".
    journeys().chooseTraveller(1, player().heroes().all()[3]);
    EXPECT_EQ(order(1), "cef");
    // Choosing d for province 3 takes it away from province 1, whose choice is then empty.
    journeys().chooseTraveller(3, player().heroes().all()[3]);
    EXPECT_FALSE(journeys().findOrAddJourney(1).chosenTraveller) << "a hero can be chosen for one province at a time";

    const Json atHome = Json::parse(R"([{"mapId": 3}])");
    journeys().load(atHome);
    ASSERT_TRUE(journeys().findOrAddJourney(3).chosenTraveller) << "reloading the journeys keeps the choice";
    // The choice is checked against the owned heroes when journeys are loaded, so the heroes are
    // emptied first and the same journeys loaded again.
    player().heroes().load(Json::parse("[]"));
    journeys().load(atHome);
    EXPECT_FALSE(journeys().findOrAddJourney(3).chosenTraveller) << "a hero that is no longer owned is not chosen";
}
