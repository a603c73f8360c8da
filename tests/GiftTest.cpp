/*
 * Plays through the claiming of sign-in, opening, level and online gifts and of the reward centre,
 * from the tap to the request sent and the money, badge and rows that follow. Tests with a
 * TestGame script replies by module and action, open the popup through open(), tap, and then
 * compare texts, rows() and timesSent(). A reply must be set before the tap or opening that asks
 * for it, and one scripted reply can serve several requests. Tests on GiftServers show no popup:
 * they send requests straight to the server code and move its clock with later().
 */
#include <map>

#include "data/Player.h"
#include "engine/Control.h"
#include "game/Core/Navigator.h"
#include "standin/Payments.h"
#include "standin/RewardCentre.h"
#include "tests/PlainGame.h"
#include "tests/ServerTest.h"

using enum PopupId;
using GiftServers = ServerTest;

namespace {

// Goes to the home screen first and lets its requests be answered, so the popup opens over a
// loaded screen. At least one second of game time passes after the popup's own replies, which
// matters to tests with a countdown.
void open(TestGame& game, PopupId gift) {
    PlainGame::allBut(ScreenId::HomeScreen);
    game.open(ScreenId::HomeScreen).answered();
    navigator().open(gift);
    game.answered().seconds(1);
}

// Returns the rows in view from the top: + can be claimed, - cannot be claimed yet, v was claimed.
std::string rows() {
    // Keys are negated heights. A map iterates from its smallest key and y grows upwards, so the
    // rows come out from top to bottom: centres at 500 and 300 become -500 and -300, and the upper
    // one is first. A mark at exactly the height of another replaces it.
    std::map<float, char> found;
    const Node* list = findNode(*scenes().topScene(), "listView");
    const float top = list ? list->sceneCenter().y + list->size().height / 2 : 0;
    const auto look = [&](const auto& self, Node& node) -> void {
        // A hidden node ends the descent here, so its children are not looked at even if they are
        // visible themselves.
        if (!node.isVisible()) return;
        // The cast gives null for a node that is no Control, so the pointer is used only once the
        // name has matched.
        const auto* button = dynamic_cast<const Control*>(&node);
        if (node.name() == "rewardBtn") found[-node.sceneCenter().y] = button->isEnabled() ? '+' : '-';
        if (node.name() == "tag_has_get") found[-node.sceneCenter().y] = 'v';
        for (const auto& child : node.children()) self(self, *child);
    };
    look(look, *scenes().topScene());
    std::string all;
    // Negating the key again gives the height back, and a row counts only if its centre lies below
    // the list's upper edge. Nothing is cut off at the lower edge, which is why callers compare
    // only the first characters.
    for (const auto& [height, state] : found)
        if (-height < top) all += state;  // Other rows lie ready above.
    return all;
}

// Returns whether a text on the screen is exactly this one. The counts on icons have no names.
bool shows(const TestGame& game, const std::string& text) {
    // The description puts texts in these quotation marks. Searching with both marks keeps "33"
    // from matching inside "133".
    return game.pilot.screenDescription().find("“" + text + "”") != std::string::npos;
}

// Builds the JSON list of gifts that the check replies carry, with one item for each step and ten
// times the step as its amount. For "level" and {10, 20} the amounts are 100 and 200, so a sum on
// the screen tells which gifts went into it. Doubled braces are fmt's way to write a single one.
std::string gifts(const char* key, std::initializer_list<int> steps) {
    std::string all;
    for (const int step : steps)
        all += fmt::format(R"({}{{"id": {}, "{}": {}, "item": [{{"id": 1, "type": 7, "num": {}}}]}})",
                           all.empty() ? "" : ",", step, key, step, step * 10);
    return "[" + all + "]";
}

const std::string week = gifts("day", {1, 2, 3, 4, 5, 6, 7});

}  // namespace

TEST(MilestoneGiftsPopup, GiftListsOpenAtAGiftThatCanBeClaimed) {
    // Each reply lacks its outer braces and field "0", which the loop adds. seen holds the first
    // four rows and top a text that must be in view. In the level case 10 is claimed, so the list
    // starts at 20: 20 and 30 can be claimed, 40 and 50 cannot, hence "++--". With day 7 waiting,
    // the list cannot scroll further than its end, so three claimed days stay above it: "vvv+".
    const struct {
        PopupId gift;
        const char* module;
        const char* action;
        std::string reply, seen;
        const char* top;
    } cases[] = {
        {DailySignIn, "gift", "signCheck", R"("1": 1, "3": false, "4": )" + week, "+---", "第1天"},
        {DailySignIn, "gift", "signCheck", R"("1": 3, "3": true, "4": )" + week, "v---", "第3天"},
        {DailySignIn, "gift", "signCheck", R"("1": 7, "3": false, "4": )" + week, "vvv+", "累计签到6天之后"},
        {OpeningGifts, "logingift", "loginCheck", R"("1": 5, "2": [1, 2, 4], "3": )" + week, "+v+-", "第3天"},
        {OpeningGifts, "logingift", "loginCheck", R"("1": 2, "2": [1, 2, 3], "3": )" + week, "----", "第3天"},
        {OpeningGifts, "logingift", "loginCheck", R"("1": 7, "2": [1, 2, 3, 4, 5, 6, 7], "3": )" + week, "vvvv",
         "第1天"},
        {LevelGifts, "gift", "lvCheck", R"("1": [10], "3": )" + gifts("level", {10, 20, 30, 40, 50, 60}), "++--",
         "达到20级可领取"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.reply);
        TestGame game;
        // The reply has to be in place before the popup opens, since the position of the list is
        // decided from it.
        game.answer(c.module, c.action, R"({"0": "", )" + c.reply + "}");
        open(game, c.gift);
        EXPECT_EQ(rows().substr(0, 4), c.seen);
        EXPECT_TRUE(game.sees(c.top));
    }
}

TEST(MilestoneGiftsPopup, TheThirdOfFiveItemsIsNoPartOfASignInGift) {
    TestGame game;
    // The five amounts all differ, so a count on the screen identifies its item although the icons
    // have no names.
    game.answer("gift", "signCheck", R"({"0": "", "1": 1, "4": [{"id": 1, "item": [{"id": 1, "type": 7, "num": 11},
        {"id": 2, "type": 7, "num": 22}, {"id": 4007, "type": 7, "num": 33}, {"id": 4008, "type": 7, "num": 44},
        {"id": 4001, "type": 7, "num": 55}]}]})");
    open(game, DailySignIn);
    EXPECT_FALSE(shows(game, "33"));
    for (const char* count : {"11", "22", "44", "55"}) EXPECT_TRUE(shows(game, count)) << count;
}

TEST(MilestoneGiftsPopup, GiftsAreClaimedOnceAndUpdateMoneyAndBadge) {
    // The three kinds differ in popup, badge and request but must behave alike, so one sequence
    // runs for each. No check reply is scripted here; row names the text expected at the gift that
    // is waiting.
    const struct {
        PopupId gift;
        Badge badge;
        const char* row;
        const char *module, *action;
    } cases[] = {{DailySignIn, Badge::SignIn, "第4天", "gift", "signGet"},
                 {OpeningGifts, Badge::OpeningGift, "第3天", "logingift", "getGift"},
                 {LevelGifts, Badge::LevelGift, "达到33级可领取", "gift", "lvGet"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.action);
        TestGame game;
        open(game, c.gift);
        // Both values are read after opening and before the first claim, as the later checks
        // compare against them.
        const int waiting = player().badgeCount(c.badge);
        const long long gold = player().gold();
        EXPECT_GT(waiting, 0);
        EXPECT_TRUE(game.sees(c.row));
        game.answer(c.module, c.action, "#refuse 100005").tap("rewardBtn").seconds(0.5);
        EXPECT_EQ(player().badgeCount(c.badge), waiting) << "A refusal must not change the badge.";
        game.answer(c.module, c.action, "").tap("rewardBtn").seconds(1);
        EXPECT_TRUE(game.sees("恭喜获得"));
        // The account is the server's side and player() the game's, so this finds a game that
        // shows a gain but stores another amount.
        EXPECT_EQ(game.account("gold").toLong(), player().gold());
        EXPECT_GT(player().gold(), gold);
        EXPECT_EQ(player().badgeCount(c.badge), waiting - 1);
        game.tap("confirmBtn").seconds(0.3);
        // If no row were found, index 0 would give the string's terminating null character, and
        // the check would fail rather than read past the end.
        EXPECT_EQ(rows()[0], 'v');
        game.back().seconds(0.3);
        navigator().open(c.gift);
        game.seconds(1);
        // One refused and one accepted claim make two. Closing and reopening the popup must not
        // add a third.
        EXPECT_EQ(game.timesSent(c.module, c.action), 2);
    }
}

TEST(MilestoneGiftsPopup, SeveralWaitingGiftsNeedOneConfirmation) {
    TestGame game;
    // The first three levels are within the player's reach and 99 is not, so one tap leaves two
    // more to offer and the last row must stay closed.
    game.answer("gift", "lvCheck", R"({"0": "", "1": [], "3": )" + gifts("level", {10, 20, 30, 99}) + "}");
    open(game, LevelGifts);
    game.answer("gift", "lvGet", R"({"0": "", "1": {"gold": 100, "silver": 1}})").tap("rewardBtn").answered();
    game.seconds(0.5);
    ASSERT_TRUE(game.sees("领取其余2份"));
    EXPECT_EQ(game.timesSent("gift", "lvGet"), 1) << "The player must decide about the others.";
    game.tapAndWait("othersBtn");
    // The first claim and one request for each of the two others make three; there is no joint
    // request for level gifts.
    EXPECT_EQ(game.timesSent("gift", "lvGet"), 3);
    // The sum comes from the amounts in the list, 100 + 200 + 300, and not from the gold of 100 in
    // the scripted reply.
    EXPECT_TRUE(shows(game, "600")) << "The three gifts must be added up: " << game.pilot.screenDescription();
    EXPECT_FALSE(game.sees("othersBtn"));
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_EQ(rows().substr(0, 4), "vvv-");
}

TEST(MilestoneGiftsPopup, ARefusedGiftOfSeveralCanBeClaimedAgain) {
    TestGame game;
    game.answer("gift", "lvCheck", R"({"0": "", "1": [], "3": )" + gifts("level", {10, 20, 30}) + "}");
    open(game, LevelGifts);
    game.answer("gift", "lvGet", R"({"0": "", "1": {"gold": 100, "silver": 1}})").tap("rewardBtn").answered();
    // From here on the list states that 10 was claimed. With the old reply, a list loaded again
    // after the refusal would contradict the first claim.
    game.answer("gift", "lvCheck", R"({"0": "", "1": [10], "3": )" + gifts("level", {10, 20, 30}) + "}");
    // The half second passes before the refusal is set, so the first claim is finished and only
    // the series runs into it.
    game.seconds(0.5).answer("gift", "lvGet", "#refuse 100005").tapAndWait("othersBtn");
    // One accepted claim and one refused claim. The third gift must not be tried, or this would be
    // 3.
    EXPECT_EQ(game.timesSent("gift", "lvGet"), 2) << "A refusal must end the series.";
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_EQ(rows().substr(0, 3), "v++");
}

TEST(MilestoneGiftsPopup, AGiftWithALostReplyIsLookedUp) {
    TestGame game;
    open(game, LevelGifts);
    // There is only one tap, so the popup has to find out by itself that the claim went through.
    game.answer("gift", "lvGet", "#once\n#lost").tap("rewardBtn").seconds(2);
    EXPECT_EQ(rows()[0], 'v') << "The gift was claimed although the reply was lost.";
}

TEST(MilestoneGiftsPopup, TheLastLevelGiftRemovesItsHomeScreenButton) {
    TestGame game;
    // Of the two gifts 10 is already claimed, which makes 20 the last one.
    game.answer("gift", "lvCheck", R"({"0": "", "1": [10], "3": )" + gifts("level", {10, 20}) + "}")
        .answer("gift", "lvGet", R"({"0": "", "1": {"gold": 1, "silver": 1}})");
    open(game, LevelGifts);
    // Checked beforehand so that the missing offer at the end is known to result from the claim.
    EXPECT_TRUE(player().hasOpenOffer(Badge::LevelGift));
    game.tap("rewardBtn").seconds(0.5);
    EXPECT_FALSE(player().hasOpenOffer(Badge::LevelGift));
}

TEST(MilestoneGiftsPopup, GiftsAreClaimedAfterFullBagsWereExtended) {
    TestGame game;
    game.fill(BagKind::Book)
        .answer("gift", "signCheck", R"({"0": "", "1": 1, "4": [{"id": 1, "item": [{"id": 2001, "type": 4}]}],
                                         "2": true, "5": [{"type": 4, "curCnt": 12, "cost": 5, "size": 10}]})");
    open(game, DailySignIn);
    game.tap("rewardBtn").seconds(0.5);
    // The full bag must be noticed before anything is sent, so the tap leads to the offer of more
    // space and to no claim.
    EXPECT_EQ(game.timesSent("gift", "signGet"), 0);
    // Set before the extension is confirmed, because the claim then follows without another tap on
    // the gift's button.
    game.answer("gift", "signGet", R"({"0": "", "1": {"gold": 1, "silver": 1}})");
    game.tap("扩展空间").seconds(0.5).tap("确定").seconds(1);
    EXPECT_EQ(game.timesSent("packet", "extend"), 1);
    EXPECT_EQ(game.timesSent("gift", "signGet"), 1) << "There are free slots now.";
}

TEST(MilestoneGiftsPopup, GiftsNeedAsManySlotsAsTheyHaveItems) {
    TestGame game;
    game.answer("packet", "list@t=4", R"({"0": "", "1": [{"_id": "a", "resId": 2001}], "2": 1, "3": 2})")
        .answer("gift", "signCheck", R"({"0": "", "1": 1, "4": [{"id": 1, "item": [{"id": 2001, "type": 4, "num": 2}]}],
                                         "2": true, "5": [{"type": 4, "curCnt": 1, "cost": 5, "size": 10}]})");
    open(game, DailySignIn);
    game.tapAndWait("rewardBtn");
    EXPECT_TRUE(game.sees("扩展空间"));
    EXPECT_EQ(game.timesSent("gift", "signGet"), 0);
}

// A reply without an error can still give nothing.
TEST(MilestoneGiftsPopup, AGiftIsNotClaimedUntilItsReplySaysSo) {
    TestGame game;
    open(game, LevelGifts);
    const long long gold = player().gold();
    // Field "0" reports no error, yet nothing is given. The game must not take such a reply for
    // success: no message, no gold, and the row stays open.
    game.answer("gift", "lvGet", R"({"0": "", "result": 0})").tap("rewardBtn").seconds(1);
    EXPECT_FALSE(game.sees("恭喜获得"));
    EXPECT_EQ(rows()[0], '+') << "It must be possible to try again.";
    EXPECT_EQ(player().gold(), gold);

    // Here the reply has no error either but names a full bag inside rtnObj, which must lead to
    // the same offer of more space as a bag found full beforehand.
    game.answer("gift", "lvGet",
                R"({"0": "", "rtnObj": {"checkBag": [{"type": 7, "curCnt": 80, "cost": 5, "size": 10}]}})")
        .tap("rewardBtn")
        .seconds(0.5);
    EXPECT_FALSE(game.sees("恭喜获得"));
    game.answer("gift", "lvGet", "").tap("扩展空间").seconds(0.5).tap("确定").seconds(1);
    EXPECT_TRUE(game.sees("恭喜获得")) << "There are free slots now.";
    // The empty-handed reply, the full bag and the repeat after the extension make three, although
    // the gift's button was tapped only twice.
    EXPECT_EQ(game.timesSent("gift", "lvGet"), 3);
}

TEST(OnlineGiftPopup, TheOnlineGiftCanBeClaimedAfterItsTime) {
    TestGame game;
    const std::string things = R"("5": [{"id": 1, "type": 7, "num": 5}, {"id": 2, "type": 7, "num": 7}])";
    // Field "3" is the waiting time in seconds. Opening the popup uses up at least one, so about
    // two are left when the button is first checked, and the four seconds below surely end the
    // wait. A time of 1 could already be over by then.
    game.answer("gift", "onLineCheck", R"({"0": "", "3": 3, "4": true, )" + things + "}")
        .answer("gift", "onLineGet", R"({"0": "", "1": {"gold": 900, "silver": 800}, "2": false, "3": 0})");
    open(game, OnlineGift);
    EXPECT_FALSE(game.node<Control>("getRewardBtn").isEnabled());
    game.seconds(4);
    EXPECT_TRUE(game.reads("time_label", "00:00:00"));
    game.tap("getRewardBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("恭喜获得"));
    EXPECT_FALSE(game.sees("getRewardBtn"));
    // The reply's gold is the new total and not an increase, so the player has exactly 900
    // whatever was there before.
    EXPECT_EQ(player().gold(), 900);
    EXPECT_FALSE(player().hasOpenOffer(Badge::OnlineReward)) << "This was the last online gift.";

    // With "4" false there is no gift to wait for, and a newly opened popup must offer no button.
    game.tap("confirmBtn").answer("gift", "onLineCheck", R"({"0": "", "4": false})");
    navigator().open(OnlineGift);
    game.seconds(0.5);
    EXPECT_FALSE(game.sees("getRewardBtn"));
}

// More of an existing item stack needs no slot, but servers may see that differently.
TEST(OnlineGiftPopup, AnOnlineGiftRefusedForAFullBagArrivesAfterItsExtension) {
    TestGame game;
    // The same reply, including the bag entry in "6", serves both refusals below. What the game
    // offers must therefore depend on the refusal itself.
    game.answer("gift", "onLineCheck", R"({"0": "", "2": true, "3": 0, "4": true,
            "5": [{"id": 4007, "type": 7, "num": 1}], "6": [{"type": 7, "curCnt": 80, "cost": 60, "size": 10}]})")
        .answer("gift", "onLineGet", "#refuse 100005");
    game.account("gold", 5000);
    open(game, OnlineGift);
    game.tapAndWait("getRewardBtn");
    EXPECT_FALSE(game.sees("扩展空间")) << "The refusal was for missing silver, not for a full bag.";
    game.tap("确定").seconds(0.5);
    EXPECT_FALSE(game.sees("getRewardBtn")) << "The gift may have been claimed on another device.";
    // The refusal has closed the gift, so the popup has to be opened again for the second attempt.
    navigator().open(OnlineGift);
    // This refusal comes with a text saying that the item bag is full, and that must lead to the
    // extension.
    game.answered().seconds(0.5).answer("gift", "onLineGet", "#refuse 0 道具背包已满");
    game.tapAndWait("getRewardBtn").tapAndWait("扩展空间");
    game.answer("gift", "onLineGet", R"({"0": "", "1": {"gold": 900, "silver": 800}, "2": false, "3": 0})");
    game.tapAndWait("确定");
    // Two refusals and the repeat that follows the extension without a further tap.
    EXPECT_EQ(game.timesSent("gift", "onLineGet"), 3);
    EXPECT_TRUE(game.sees("恭喜获得")) << game.pilot.screenDescription();
}

TEST_F(GiftServers, TheTimeOfTheOnlineGiftRunsOnlyWhileThePlayerPlays) {
    Account& me = players.account("novice");
    me["name"] = "甲";
    const long long left = askAs(me, "gift.onLineCheck")["3"].toLong();
    later(30);
    askAs(me, "card.uinfo");  // Any request shows that the player is playing.
    // These ten seconds end with a login and not with a sign of play, so they must not count: the
    // time falls by 30, not 40.
    later(10);
    askAs(me, "usr.login");
    EXPECT_EQ(askAs(me, "gift.onLineCheck")["3"].toLong(), left - 30) << "Time must count only until the last request.";
    later(10);
    askAs(me, "card.uinfo");
    // A day away must count for nothing, even though a request arrives before the login. Only the
    // ten seconds before it are added, 30 + 10 = 40.
    later(86400);
    askAs(me, "login.login");  // The title screen sends this, where the player does not play yet.
    askAs(me, "usr.login");
    EXPECT_EQ(askAs(me, "gift.onLineCheck")["3"].toLong(), left - 40) << "The player has played for ten seconds more.";

    Account& brief = players.account("brief");  // This player leaves before the first heartbeat.
    brief["name"] = "乙";
    // Asking is itself a request of this player, so the first call is the last sign of play before
    // the day away.
    const auto waits = [&] { return askAs(brief, "gift.onLineCheck")["3"].toLong(); };
    const long long whole = waits();
    later(86400);
    askAs(brief, "usr.login");
    EXPECT_EQ(waits(), whole);
}

TEST(RewardCentre, TheRewardCentreExplainsRewardsAndGivesAllTogether) {
    TestGame game;
    // The same item comes twice, 70 and 30, and must appear as one entry of 100. The first and the
    // third reward share this text.
    const std::string money = R"("item": [{"id": 2, "type": 7, "num": 70}, {"id": 2, "type": 7, "num": 30}])";
    game.answer("gift", "cList",
                R"({"0": "", "1": [
        {"_id": "a", "type": 1, "otherData": [7, "昨日"], )" +
                    money + R"(},
        {"_id": "b", "type": 3, "otherData": [2], "item": [{"id": 107, "type": 8}]},
        {"_id": "c", "type": 99, )" +
                    money + "}]}");
    game.answer("gift", "cGet", R"({"0": "", "1": {"gold": 5, "silver": 6}})");
    open(game, RewardCentre);
    EXPECT_TRUE(game.sees("对应不上")) << "An unknown kind of reward must be reported.";
    game.tap("确定").seconds(0.3);
    EXPECT_TRUE(game.sees("您在校武场位列第7名，于昨日获得奖励。"));
    // The reward of unknown type 99 is reported but still counted and listed.
    EXPECT_TRUE(game.reads("reward_count_label", "当前奖励数：3"));
    EXPECT_TRUE(shows(game, "100")) << "The same item must be listed once, with its total.";
    // The scripted reply does not change the account, so the account is brought into line by hand.
    // Otherwise data loaded after the claim would disagree with it.
    game.account("silver", 6).account("setAside", Json::array({}));  // This is what the reply states.
    game.tap("collect_all_btn").seconds(0.5);
    EXPECT_EQ(game.sent("gift", "cGet")["t"].toInt(), 2);
    EXPECT_EQ(player().silver(), 6);
    // Rewards a and c bring 100 each of the same item. Reward b holds another item and adds
    // nothing to this sum.
    EXPECT_TRUE(shows(game, "200")) << "Both rewards must be added up.";
    EXPECT_FALSE(player().hasOpenOffer(Badge::RewardCentre));
    EXPECT_FALSE(game.sees("collect_all_btn"));
}

TEST(RewardCentre, RewardsThatArrivedMeanwhileAreShownWithTheRest) {
    TestGame game;
    // Builds rewards with 1111 of one item each, so the total shows how many were given.
    const auto aside = [](int count) {
        std::vector<Json> all;
        for (int i = 0; i < count; ++i)
            all.push_back(Json::object({{"_id", i}, {"type", 2}, {"item", Json::array({itemRecord(7, 2, 1111)})}}));
        return all;
    };
    game.account("setAside", aside(1));
    open(game, RewardCentre);
    // The second reward is added after the popup has loaded its list with one. The sum of 2222
    // proves that the result covers what the server gave and not just what was listed.
    game.account("setAside", aside(2)).tapAndWait("collect_all_btn");
    EXPECT_TRUE(shows(game, "2222"));
}

TEST(RewardCentre, RewardsClaimedOnAnotherDeviceDisappearAfterTheRefusal) {
    TestGame game;
    game.account("setAside", Json::parse(R"([{"_id": "a", "type": 2, "item": [{"id": 2, "type": 7, "num": 100}]}])"));
    open(game, RewardCentre);
    // The rewards vanish only after the popup has opened, so it still shows a button for one that
    // is gone.
    game.account("setAside", Json::array({})).answer("gift", "cGet", "#refuse 0 奖励已领取").tapAndWait("rewardBtn");
    game.tap("确定").answered().seconds(0.5);
    EXPECT_TRUE(game.reads("reward_count_label", "当前奖励数：0"));
}

// Silver needs no slot for books.
TEST(RewardCentre, AFullBagStopsOnlyRewardsThatNeedASlotThere) {
    for (const auto& [item, stopped] :
         {std::pair(R"({"id": 2001, "type": 4, "num": 1})", true), {R"({"id": 2, "type": 7, "num": 100})", false}}) {
        SCOPED_TRACE(item);
        TestGame game;
        // The book bag is full in both cases; only the kind of item decides whether the claim may
        // go ahead.
        game.fill(BagKind::Book)
            .account("setAside", Json::parse(fmt::format(R"([{{"_id": "a", "type": 2, "item": [{}]}}])", item)));
        open(game, RewardCentre);
        game.tapAndWait("rewardBtn");
        EXPECT_EQ(game.sees("扩展空间"), stopped) << game.pilot.screenDescription();
        // A stopped claim must leave the reward where it is, or it would be lost.
        EXPECT_EQ(game.account("setAside").listSize(), stopped ? 1u : 0u);
        if (!stopped) continue;
        game.tap("扩展空间").seconds(0.5).tapAndWait("确定");
        EXPECT_EQ(game.account("setAside").listSize(), 0u) << "There are free slots now.";
    }
}

// Two rewards have arrived since the badge was loaded.
TEST(RewardCentre, TheRewardCentresBadgeCountsTheRemainingRewards) {
    TestGame game;
    // The common end of a reward, up to its closing brace; the caller writes the opening brace and
    // the _id.
    const std::string one = R"("type": 2, "item": [{"id": 2, "type": 7, "num": 100}]})";
    game.answer("gift", "cList", R"({"0": "", "1": [{"_id": "a", )" + one + R"(, {"_id": "b", )" + one + "]}");
    game.answer("gift", "cGet", R"({"0": "", "1": {"gold": 5, "silver": 6}})");
    open(game, RewardCentre);
    // The badge is set lower than the list of two. Claiming one must leave 1, counted from the
    // list; lowering the badge by one would give 0.
    player().setBadgeCount(Badge::RewardCentre, 1);
    game.tap("rewardBtn").seconds(0.5);
    EXPECT_EQ(player().badgeCount(Badge::RewardCentre), 1);
    EXPECT_TRUE(player().hasOpenOffer(Badge::RewardCentre)) << "One reward is left.";
}

TEST_F(GiftServers, UnclaimedRewardsMoveToTheRewardCentre) {
    constexpr int ofCard = 9, ofWine = 27;
    deliverPurchase(player, "1_11");
    int won = 0;
    while (ask("activity.guessinfo")["guessCount"].toInt() > 0) won += ask("activity.guessing")["win"].toInt();
    // One win is taken below. With fewer than two, nothing would be left to move and the last
    // check would prove little.
    ASSERT_GT(won, 1);
    ask("activity.guesschoose", {{"pos", 1}});
    later(3 * 86400);
    // The reply is not used, but the request must come after the three days and before the waiting
    // rewards are read.
    ask("gift.cList");
    EXPECT_EQ(waitingRewards(player, ofCard).size(), 3u);
    // Items are added up over the rewards, as one reward may hold several. One of the wins was
    // chosen, so one fewer than won must be waiting.
    std::size_t items = 0;
    for (const Json& reward : waitingRewards(player, ofWine)) items += reward["item"].listSize();
    EXPECT_EQ(items, std::size_t(won) - 1);
}

TEST_F(GiftServers, RewardsWaitForFourteenDaysOnWhichThePlayerPlays) {
    // Looking is itself a request, so each call also makes the current day one on which the player
    // plays.
    const auto isThere = [&] {
        const Json waiting = ask("gift.cList")["1"];
        return std::any_of(waiting.begin(), waiting.end(),
                           [](const Json& one) { return one["otherData"][0].toString() == "first"; });
    };
    addToRewardCentre(player, 1, {itemRecord(ItemKind::Prop, 1, 60'000)}, {"first"});
    later(45 * 86'400);
    EXPECT_TRUE(isThere()) << "days without play do not count";
    // The look after 45 days is day 1 and the loop covers days 2 to 13. The look after it falls on
    // day 14, when the reward must be gone.
    for (int played = 2; played < 14; ++played) {
        later(86'400);
        EXPECT_TRUE(isThere()) << played;
    }
    later(86'400);
    EXPECT_FALSE(isThere());
}
