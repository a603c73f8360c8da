/*
 * Follows escorts from the choice of a cart to the reward, with emphasis on replies that are lost,
 * refused or late and on changes of day and hour. The tests named Escorts play in a simulated game
 * and compare its screen with game.account(), the servers' side. They also check how
 * escortRoadState() spreads carts over the lanes. Those with EscortServers send requests directly,
 * partly for two accounts that meet on the road. In most cases yabiaoBtn opens the choice of carts
 * first, and startBtn then sends one off.
 */
#include "data/ItemStack.h"
#include "data/Player.h"
#include "engine/Clock.h"
#include "game/Escort/Escort.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using enum ScreenId;
using EscortServers = ServerTest;

namespace {

// Starts the player's escort and waits until this many seconds are left.
void startEscort(TestGame& game, int seconds) {
    // A trip takes 1800 seconds, so 30 seconds left means waiting 1770. The second after startBtn
    // already belongs to the trip, which makes the time left slightly shorter than asked for.
    game.open(EscortScreen).seconds(0.5).tap("yabiaoBtn").seconds(1).tap("startBtn").seconds(1);
    game.seconds(1800 - seconds);
}

}  // namespace

TEST(Escorts, AnArrivedEscortPaysOnce) {
    TestGame game;
    const long long before = game.account("silver").toLong();
    startEscort(game, 30);
    // Nothing may be paid while the cart is still on its way.
    EXPECT_EQ(game.account("silver").toLong(), before);
    game.seconds(40);
    EXPECT_TRUE(game.sees("押镖完成"));
    EXPECT_EQ(game.timesSent("detainDart", "acceptAward"), 1);
    // The reward is 30000 + 200 * 38 = 37600 silver. The game's own silver must agree with it
    // without another request for the reward.
    EXPECT_EQ(game.account("silver").toLong(), before + 30000 + 200 * 38);
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
    game.tap("confirmBtn").seconds(5);
    EXPECT_EQ(game.timesSent("detainDart", "acceptAward"), 1);
    game.tap("yabiaoBtn").seconds(1);
    EXPECT_TRUE(game.sees("startBtn")) << "The next escort must be able to start.";
}

TEST(Escorts, AnEscortThatArrivesOfflineKeepsItsRewardAndCannotBeSpedUp) {
    TestGame game;
    startEscort(game, 30);
    const long long gold = player().gold();
    // Both requests that could report the arrival are cut off, and the 40 seconds go beyond the 30
    // that were left. The cart therefore arrives while the game cannot know its result.
    game.answer("detainDart", "acceptAward", "#cut").answer("detainDart", "enterFace", "#cut").seconds(40).answered();
    EXPECT_FALSE(game.sees("押镖完成"));
    game.answer("detainDart", "acceptAward", "").answer("detainDart", "enterFace", "");
    // The same button offers to finish a running escort for gold. As this one has already arrived,
    // the tap must bring the result and cost nothing.
    game.tap("yabiaoBtn").seconds(10).answered().seconds(0.5);
    EXPECT_TRUE(game.sees("押镖完成"));
    EXPECT_EQ(game.timesSent("detainDart", "speedUp"), 0);
    EXPECT_EQ(player().gold(), gold);
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
}

TEST(Escorts, TheEscortButtonReportsALostConnection) {
    TestGame game;
    startEscort(game, 1700);
    game.answer("detainDart", "speedUp", "#cut").answer("detainDart", "enterFace", "#cut");
    game.tap("yabiaoBtn").seconds(0.5).tap("确定").seconds(8);
    EXPECT_FALSE(game.sees("网络异常"));
    // The first attempt fails without a message. Only the next tap shows it, and within two
    // frames, so without waiting for another reply.
    game.tap("yabiaoBtn").frames(2);
    EXPECT_TRUE(game.sees("网络异常"));
}

TEST(Escorts, EscortRewardsAreShownEvenIfTheirReplyIsLost) {
    // If the player stays on the road, the reply to acceptAward is lost. If the player is away, it
    // is the reply to enterFace on the way back.
    for (const bool away : {false, true}) {
        SCOPED_TRACE(away);
        TestGame game;
        const long long before = game.account("silver").toLong();
        startEscort(game, 30);
        // The cart was robbed once, so the reward is smaller than promised. The expected text is
        // therefore taken from the silver that the servers really added.
        game.account("escort", game.account("escort").with({{"met", 1}, {"robbed", 1}}));
        if (away) game.open(HomeScreen);
        game.answer("detainDart", away ? "enterFace" : "acceptAward", "#once\n#lost").seconds(40);
        if (away) game.open(EscortScreen);
        game.answered().seconds(1).answered().seconds(0.5);
        if (away && !game.sees("yabiaoBtn")) game.open(EscortScreen).seconds(0.5);
        EXPECT_TRUE(game.sees("押镖完成"));
        EXPECT_TRUE(game.sees(abbreviateAboveFourDigits(game.account("silver").toLong() - before)));
        // Leaving the screen and coming back requests the state anew, which must not bring up the
        // same result again.
        game.tap("confirmBtn").seconds(0.5).open(HomeScreen).open(EscortScreen).seconds(0.5);
        EXPECT_FALSE(game.sees("押镖完成")) << "The result must appear only once.";
    }
}

TEST(Escorts, GoldFinishesAnEscortAndIsNotTakenAfterARefusal) {
    TestGame game;
    startEscort(game, 1700);
    const long long gold = player().gold();
    // The servers refuse although the player has confirmed. The gold may only go down by 20 after
    // the second attempt, which succeeds.
    game.answer("detainDart", "speedUp", "#refuse 3400007").tap("yabiaoBtn").seconds(0.5).tap("确定").seconds(1);
    EXPECT_EQ(player().gold(), gold);
    EXPECT_FALSE(game.sees("押镖完成"));
    game.answer("detainDart", "speedUp", "").tap("yabiaoBtn").seconds(0.5).tap("确定").seconds(1);
    EXPECT_EQ(player().gold(), gold - 20);
    EXPECT_TRUE(game.sees("押镖完成"));
}

TEST(Escorts, TheOfferToFinishAnEscortClosesWithItsArrival) {
    TestGame game;
    startEscort(game, 5);
    // The offer is left open while the last seconds run out. If it stayed, the player could pay
    // for an escort that has already arrived.
    game.tap("yabiaoBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("立即完成押镖"));
    game.seconds(10);
    EXPECT_FALSE(game.sees("立即完成押镖"));
    EXPECT_TRUE(game.sees("押镖完成"));
}

TEST(Escorts, YesterdaysCartsCannotBeSent) {
    TestGame game;
    game.open(EscortScreen).seconds(0.5).tapAndWait("yabiaoBtn");
    // This makes the carts on the screen count as shown on an earlier day. The first start must
    // fail but bring today's carts, so that the second one succeeds.
    game.account("cartsShownOn", 0).tapAndWait("startBtn");
    EXPECT_TRUE(game.account("escort").isNull());
    game.tapAndWait("startBtn");
    EXPECT_FALSE(game.account("escort").isNull()) << "Today's carts have been shown by now.";
}

TEST(Escorts, ANewDayGivesAFreeCartDraw) {
    TestGame game;
    game.open(EscortScreen).seconds(0.5).tapAndWait("yabiaoBtn");
    game.tap("refreshBtn").answered().seconds(8);
    EXPECT_FALSE(game.sees("freeLabel"));
    // The clock jumps ahead by 24 * 3600 = 86400 seconds, a whole day, while the choice of carts
    // is still open. The free draw must come back without opening it again.
    theClock().addElapsedTime(0, 24 * 3600);
    for (int i = 0; i < 3; ++i) game.drag({320, 400}, {320, 405}).seconds(10);
    EXPECT_TRUE(game.sees("freeLabel"));
}

TEST(Escorts, APaidCartSurvivesMidnight) {
    // In the first pass the game has time to notice the new day and the choice is opened again. In
    // the second the cart is sent at once from the list of the day before.
    for (const bool waits : {true, false}) {
        TestGame game;
        game.account("gold", 200).open(EscortScreen).seconds(0.5).tapAndWait("yabiaoBtn");
        game.tap("summonBtn").seconds(0.5).tapAndWait("确定");
        EXPECT_TRUE(game.sees("chosen4"));
        theClock().addElapsedTime(0, 24 * 3600);
        if (waits) game.seconds(5).answered().tapAndWait("yabiaoBtn");
        game.tapAndWait("startBtn");
        // A first start from the old list may be refused, which is allowed as long as the paid
        // cart of quality 4 is still there for the second.
        if (game.account("escort").isNull()) game.tapAndWait("startBtn");  // The list was yesterday's.
        EXPECT_EQ(game.account("escort")["quality"].toInt(), 4) << waits;
    }
}

TEST(Escorts, AnEscortDoesNotLeaveBeforeItsPaidCartArrives) {
    TestGame game;
    game.account("gold", 200).open(EscortScreen).seconds(0.5).tapAndWait("yabiaoBtn");
    // The reply with the paid cart takes half a second, but startBtn is tapped right after the
    // confirmation. Leaving at once would send the previous cart and waste the gold.
    game.answer("detainDart", "refreshDart", "#delay 0.5\n").tap("summonBtn").seconds(0.5).tap("确定").tap("startBtn");
    game.answered().seconds(0.5);
    EXPECT_EQ(game.account("escort")["quality"].toInt(), 4);
    // The list must not be empty, because the next line reads its first entry. The promised reward
    // has to be that of quality 4 as well, not that of the cart shown before.
    ASSERT_FALSE(escortRoadState().expectedCartRewards.empty());
    EXPECT_EQ(escortRoadState().expectedCartRewards[0].count, escortRewards(4)[0].count);
}

TEST(Escorts, TheBonusHourBeginsAndEndsWhileCartsAreChosen) {
    constexpr double noon = TestGame::date + 40'000;
    // One game begins 30 seconds before the bonus hour and the other 30 seconds before its end, as
    // 3570 + 30 = 3600. The 32 seconds below carry both past the change.
    for (const auto& [from, better] : {std::pair{noon - 30, true}, {noon + 3570, false}}) {
        TestGame game({.startUnixSecondsOverride = from});
        game.open(EscortScreen).seconds(0.5).tapAndWait("yabiaoBtn");
        // Before the change the display must show the opposite of what it shows afterwards, which
        // proves that it was updated while the carts were open.
        EXPECT_EQ(game.sees("X1.5"), !better);
        game.seconds(32).answered().seconds(0.5);
        EXPECT_EQ(game.sees("X1.5"), better);
        game.tap("startBtn").answered();
        EXPECT_EQ(game.account("escort")["more"].toBool(), better) << "The reward must be as promised.";
    }
}

TEST(Escorts, ReplacingAValuableCartNeedsAConfirmation) {
    // Quality 2 is replaced right away, while quality 3 is the first that needs a question.
    for (const auto& [quality, asks] : {std::pair{2, false}, {3, true}}) {
        TestGame game;
        game.account("cart", quality).open(EscortScreen).seconds(0.5).tapAndWait("yabiaoBtn");
        game.tapAndWait("refreshBtn");
        EXPECT_EQ(game.sees("紫色镖车十分难得"), asks);
        // Without a question the request has already been sent once. With one, nothing may be sent
        // until the player agrees.
        EXPECT_EQ(game.timesSent("detainDart", "refreshDart"), int(!asks));
        if (!asks) continue;
        game.tap("取消").seconds(0.5);
        EXPECT_EQ(game.account("cart").toInt(), quality);
        game.tap("refreshBtn").seconds(0.5).tap("确定").answered();
        EXPECT_EQ(game.timesSent("detainDart", "refreshDart"), 1);
    }
}

TEST(Escorts, TheOwnCartIsRequestedWithThePlayersId) {
    TestGame game;
    startEscort(game, 1790);
    game.tap("cartSprite", "ownSprite").answered();
    // The comparison uses the JSON text, so an id sent as a string instead of a number would fail
    // too.
    EXPECT_EQ(game.sent("detainDart", "dartData")["roleID"].toJson(), game.account("id").toJson());
}

TEST(Escorts, RobberiesThatTheServersWouldRefuseAreNotRequested) {
    TestGame game;
    game.account("resisVal", 1).open(EscortScreen).seconds(0.5);
    game.tapAndWait("cartSprite").tapAndWait("qiangduoBtn");
    EXPECT_TRUE(game.sees("耐力不足"));
    EXPECT_TRUE(game.sees("heldLabel")) << "Something that restores energy must be offered.";
    game.tap("closeBtn").seconds(0.5).tap("likaiBtn").seconds(0.5);

    game.account("resisVal", 10);
    // The servers now report that no robberies are left. The label must show 0, and the button
    // must not accept a tap, which the pilot reports by throwing.
    game.answer("detainDart", "choiceDart", R"({"err": "", "robTimes": 0})");
    game.tapAndWait("cartSprite");
    EXPECT_TRUE(game.reads("leftLabel", "0"));
    EXPECT_THROW(game.tap("qiangduoBtn"), Pilot::Failure);

    game.tap("likaiBtn").seconds(0.5).answer("detainDart", "choiceDart", "#cut").tap("cartSprite").answered();
    game.seconds(0.5).tap("qiangduoBtn").answered();
    EXPECT_EQ(game.timesSent("detainDart", "robDart"), 2)
        << "Without a known number of robberies the servers must decide.";
}

TEST_F(EscortServers, OtherPlayersMeetAndRobTheCartThatWasSent) {
    setMachineDate(TestGame::date);  // At noon, rewards are higher.
    for (const char* who : {"yunzhong", "gaoshan"})
        askAs(who, "usr.login");  // The logins make them known to each other.
    // The road does not have to show a certain cart at once. The road is therefore cleared after
    // each vain attempt and asked for again, up to 20 times, and an empty text means that the cart
    // was not met.
    const auto met = [&] {
        for (int calls = 0; calls < 20; ++calls) {
            for (const Json& cart : askAs("gaoshan", "detainDart.enterFace")["otherDartCar"])
                if (cart["roleId"].toJson() == players.account("yunzhong")["id"].toJson())
                    return cart["dartkey"].toString();
            players.account("gaoshan")["road"] = Json::array({});
        }
        return std::string();
    };
    EXPECT_EQ(met(), "") << "No cart was sent yet.";
    askAs("yunzhong", "detainDart.choiceDart");
    const Json dart = askAs("yunzhong", "detainDart.start")["dartKey"];
    ASSERT_EQ(met(), dart.toString());
    // The load is read before the robbery, since the loot has to be compared with what the robber
    // was shown.
    const Json load = askAs("gaoshan", "detainDart.dartData", {{"dartkey", dart}})["dartData"]["getCoin"][0];
    const Json robbery = askAs("gaoshan", "detainDart.robDart", {{"dartkey", dart}});
    EXPECT_EQ(robbery["1"][0].toInt(), 1);
    EXPECT_EQ(robbery["3"][1]["num"].toLong(), load["n"].toLong() / 4)
        << "The loot must be a quarter of the load that was shown.";
    EXPECT_EQ(players.account("yunzhong")["escort"]["robbed"].toInt(), 1);
    const Json letter = askAs("yunzhong", "mail.mlist", {{"type", 3}})["mailList"][0];
    EXPECT_EQ(letter["paras"][0]["str"].toString(), players.account("gaoshan")["name"].toString());
    // The promised reward is the 37600 silver of an ordinary escort, and a quarter of it is 9400.
    EXPECT_EQ(letter["paras"][1]["item_num"].toInt(), 9400) << "The loss must be a quarter of the promised reward.";
    players.account("yunzhong")["gold"] = 1000;
    askAs("yunzhong", "detainDart.speedUp");
    EXPECT_EQ(met(), "") << "The cart has arrived.";
}

TEST(Escorts, NewCartsOnTheRoadAppearEvenIfTheirReplyIsLost) {
    TestGame game;
    game.open(EscortScreen).seconds(0.5).answer("detainDart", "refreshOthers", "#lost");
    const int before = game.timesSent("detainDart", "enterFace");
    // The servers have already replaced the carts. The game must therefore ask for the state of
    // the road instead of repeating the request.
    game.tapAndWait("shuaxinBtn").answered();
    EXPECT_EQ(game.timesSent("detainDart", "refreshOthers"), 1) << "A second request would be refused.";
    EXPECT_EQ(game.timesSent("detainDart", "enterFace"), before + 1);
    EXPECT_TRUE(game.sees("restLabel")) << "New carts can be requested again only after a while.";
}

TEST(Escorts, CartsKeepTheirDistanceAndTheirLanes) {
    TestGame game;
    const auto cart = [](int owner, int seconds) {
        return Cart(Json::object({{"roleId", owner}, {"dartkey", owner}, {"arriveTime", seconds}}));
    };
    std::map<float, int> last;
    // The carts arrive 100 seconds apart. A lane may be used again only after the three others, so
    // cart 5 has to take the lane of cart 1.
    for (int owner = 1; owner <= 16; ++owner) {
        const float lane = escortRoadState().assignLaneNumber(cart(owner, owner * 100));
        EXPECT_TRUE(lane >= 1 && lane <= 4);
        EXPECT_TRUE(!last.contains(lane) || owner - last[lane] >= 4) << "Another lane had more room.";
        last[lane] = owner;
    }
    EXPECT_EQ(last.size(), 4u);
    const float first = escortRoadState().assignLaneNumber(cart(1, 100));
    // The same cart keeps its lane although its remaining time has changed. Otherwise it would
    // jump sideways during the trip.
    EXPECT_EQ(escortRoadState().assignLaneNumber(cart(1, 30)), first);
    escortRoadState().freeLanesOfOtherPlayers();

    const float old = escortRoadState().assignLaneNumber(cart(60, 1700));
    // Five carts now share four lanes, four of them with the same arrival time, so that the road
    // is crowded before one lane is freed.
    for (const int owner : {61, 62, 63, 64}) escortRoadState().assignLaneNumber(cart(owner, 300));
    // Cart 62 already has a lane, so this call only looks it up.
    const float free = escortRoadState().assignLaneNumber(cart(62, 300));
    ASSERT_NE(free, old);
    escortRoadState().freeLane(cart(62, 300));
    // The owner is the same as that of cart 60, but the key differs. The lane must depend on the
    // cart, and the one just freed has the most room.
    const Cart next(Json::object({{"roleId", 60}, {"dartkey", "another"}, {"arriveTime", 300}}));
    EXPECT_EQ(escortRoadState().assignLaneNumber(next), free) << "Another cart uses the lane of this owner's last one.";

    escortRoadState().freeLanesOfOtherPlayers();
    std::set<float> beside{1, 4};
    // The player's own cart drives between lanes 2 and 3, which blocks both. The next two carts
    // must take lanes 1 and 4, and erase returns 1 only if each of them gets a different one of
    // these.
    EXPECT_EQ(escortRoadState().assignLaneNumber(Cart(Json::object({{"roleId", player().id()}, {"arriveTime", 1800}}))),
              2.5f);
    for (const int owner : {50, 51}) EXPECT_EQ(beside.erase(escortRoadState().assignLaneNumber(cart(owner, 1700))), 1u);
}

TEST_F(EscortServers, EscortRoadsAreBusyHoweverManyPlayersExist) {
    for (int more = 0; more < 5; ++more) {
        players.shared()["players"] = players.shared()["players"].with({{fmt::format("guest{}", more), 30}});
        // The stored road is cleared after each new guest, so that the servers have to fill it
        // again for the larger number of players.
        player["road"] = Json::array({});
        EXPECT_GT(ask("detainDart.enterFace")["otherDartCar"].listSize(), 5u) << more;
    }
}

TEST_F(EscortServers, EscortsAreMarkedWhileOneCanLeaveOrHasArrived) {
    const auto called = [&] { return ask("chat.unread")["yabiao"].toInt() == 1; };
    EXPECT_TRUE(called());
    ask("detainDart.choiceDart");
    ask("detainDart.start");
    EXPECT_FALSE(called()) << "The escort is on its way.";
    // The arrival time is set to the present instead of waiting for the trip to end. A waiting
    // reward must be marked just like a possible start.
    player["escort"] = player["escort"].with({{"at", nowSeconds()}});
    EXPECT_TRUE(called());
    // Without an escort one could leave, as in the first check, so only the low level can be the
    // reason for the missing mark.
    player["escort"] = Json(), player["level"] = 10;
    EXPECT_FALSE(called()) << "Escorts must be locked at level 10.";
}
