/*
 * Tests friends from both sides. The first tests feed the client prepared replies in the form of
 * getFriendList and check the lists of friendModel(), the badge, the messages shown and the
 * requests sent. The tests on FriendServers need no screen: they ask the servers as different
 * accounts and check that one player's deed appears in the other's replies. The small helpers at
 * the top build the replies and turn a list into one string, so a single comparison covers content
 * and order.
 */
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "game/Friend/FriendScene.h"
#include "game/Player/FriendActions.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using enum ScreenId;
using FriendServers = ServerTest;

namespace {

// The name also serves as the account. Further fields are given as raw JSON without a leading
// comma, and a later level, as in the sorting test, repeats a key that is already there.
std::string one(const std::string& name, const std::string& more = "") {
    return fmt::format(R"({{"account": "{0}", "name": "{0}", "resId": 1, "level": 5{1}}})", name,
                       more.empty() ? "" : ", " + more);
}

// The lists are comma-separated records without brackets, and an empty string gives an empty list.
// Five claims remain, which the badge test later sees fall to four.
std::string all(const std::string& friends, const std::string& gifts = "", const std::string& requests = "") {
    return fmt::format(R"({{"0": "", "friendList": [{}], "nailiList": [{}], "requestList": [{}], "restNailiNum": 5}})",
                       friends, gifts, requests);
}

// A space follows every name, so the expected strings end with one and an empty list gives an
// empty string.
std::string names(FriendModel::ListKind which) {
    std::string told;
    for (const ListedPlayer& each : friendModel().list(which)) told += each.name + " ";
    return told;
}

}  // namespace

TEST(Friends, FriendsAreSortedByMessagesPresenceAndPower) {
    TestGame game;
    // Whoever has written comes first, then those online by power, then the rest, where even level
    // 99 does not help. The players weak and same are equal in power and keep the order of the
    // reply.
    friendModel().load(
        Json::parse(all(one("away", R"("level": 99)") + "," + one("strong", R"("isOnline": 1, "battlepoint": 9)") +
                        "," + one("weak", R"("isOnline": 1, "battlepoint": 5)") + "," +
                        one("same", R"("isOnline": 1, "battlepoint": 5)") + "," + one("writes", R"("isChat": 1)"))));
    EXPECT_EQ(names(FriendModel::Friends), "writes strong weak same away ");
}

TEST(Friends, OnlyTheGiftsOfABlockedPlayerAreKept) {
    TestGame game;
    // The player a is a friend with a gift, while c has only sent a request, so blocking is tried
    // on both kinds.
    friendModel().load(Json::parse(all(one("a") + "," + one("b"), one("a") + "," + one("b"), one("c"))));
    for (const char* account : {"a", "c"}) friendModel().markBlocked(account);
    EXPECT_EQ(names(FriendModel::Friends), "b ");
    EXPECT_EQ(names(FriendModel::EnergyGifts), "a b ");
    EXPECT_EQ(names(FriendModel::FriendRequests), "");
    EXPECT_EQ(names(FriendModel::BlockedPlayers), "a c ");
}

TEST(Friends, AccountsWithDifferentServerSuffixesAreDifferentPlayers) {
    TestGame game;
    // With this suffix as the player's own, shortening accounts would make both friends look
    // alike. Blocking ABC must hit abc regardless of case and leave abc_s3 alone.
    player().loginDetails.gameServerAccountSuffix = "_s3";
    friendModel().load(Json::parse(all(one("abc") + "," + one("abc_s3"))));
    friendModel().markBlocked("ABC");
    EXPECT_EQ(names(FriendModel::Friends), "abc_s3 ");
    EXPECT_EQ(names(FriendModel::BlockedPlayers), "abc ");
}

TEST(Friends, ClaimingOneGiftKeepsTheOthersOfTheSameFriend) {
    TestGame game;
    game.answer("friend", "updateChatList", "[]").answer("friend", "getNaili", R"({"0": "", "nailiNum": 2})");
    // All three gifts come from the same account and differ only in their age, so the account is
    // not enough to tell which one was claimed.
    const auto gift = [](int daysAgo) { return one("a", fmt::format(R"("time": {})", daysAgo)); };
    game.answer("friend", "getFriendList", all(one("a"), gift(0) + "," + gift(1) + "," + gift(2))).open(FriendsScreen);
    // The second argument selects the button that belongs to the gift from one day ago; those aged
    // 0 and 2 days must remain.
    game.tap("耐力").tap("get_naili", "1天前").seconds(1);
    const List<ListedPlayer>& left = friendModel().list(FriendModel::EnergyGifts);
    ASSERT_EQ(left.size(), 2u);
    EXPECT_EQ(left[0].receivedGiftAgeDays, 0);
    EXPECT_EQ(left[1].receivedGiftAgeDays, 2);
}

TEST(Friends, TheFriendsBadgeCountsRequestsAndGifts) {
    TestGame game;
    game.answer("friend", "updateChatList", "[]");
    game.answer("friend", "getFriendList", all(one("a"), one("b"), one("c"))).open(FriendsScreen);
    // One gift and one request make two; the friend a does not count.
    EXPECT_EQ(player().badgeCount(Badge::Friends), 2);
    game.tap("申请").tap("拒绝").seconds(1);
    EXPECT_EQ(player().badgeCount(Badge::Friends), 1);
    const int energy = player().energy().current;
    game.answer("friend", "getNaili", R"({"0": "", "nailiNum": 2})").tap("耐力").tap("get_naili").seconds(1);
    EXPECT_EQ(player().badgeCount(Badge::Friends), 0);
    EXPECT_EQ(player().energy().current, energy + 2);
    EXPECT_EQ(friendModel().remainingClaimsToday(), 4);
}

TEST(Friends, UselessFriendRequestsAreExplainedAndNotSent) {
    TestGame game;
    game.answer("friend", "getFriendList", all("", one("a"))).open(FriendsScreen);
    // Energy is at its maximum, so claiming the waiting gift would gain nothing.
    player().updateStats({.energy = 60, .maxEnergy = 60});
    game.tap("耐力").tap("get_naili").frames(2);
    EXPECT_TRUE(game.sees("耐力已满"));
    game.tap("申请").tap("全部同意").frames(2);
    EXPECT_TRUE(game.sees("没有待处理的好友申请"));
    game.tap("推荐");
    Scope scope;
    const struct {
        PlayerSearchQuery what;
        const char* told;
    } searches[] = {{{.text = "1"}, "请至少输入两个字"},
                    {{.text = "12a"}, "请输入正确的侠客编号"},
                    {{.searchBy = PlayerSearchQuery::Name, .text = "一二三四五六七八"}, "最多输入七个字"}};
    // Eight characters are refused here and seven are sent below. Characters are counted, not
    // bytes, as seven of these take 21 bytes in UTF-8.
    for (const auto& [what, told] : searches) {
        replacePlayerSearchResults(scope, what, {});
        game.frames(2);
        EXPECT_TRUE(game.sees(told));
    }
    for (const char* action : {"getNaili", "acceptAll", "searchFriend"}) EXPECT_EQ(game.timesSent("friend", action), 0);
    replacePlayerSearchResults(scope, {.searchBy = PlayerSearchQuery::Name, .text = "一二三四五六七"}, {});
    game.seconds(1);
    EXPECT_EQ(game.timesSent("friend", "searchFriend"), 1);
}

TEST(Friends, NewFriendsAppearWhileTheFriendsScreenIsOpen) {
    TestGame game;
    // The account b is missing from the first list, which must trigger a reload. As nobody is
    // still unknown after it, the count of two requests shows that unknown accounts do not cause a
    // reload every time.
    game.answer("friend", "updateChatList", R"([{"account": "a"}, {"account": "b"}, {"account": "nobody"}])")
        .answer("friend", "getFriendList", all(one("a")))
        .open(FriendsScreen)
        .answer("friend", "getFriendList", all(one("a") + "," + one("b")))
        .seconds(20);
    EXPECT_EQ(names(FriendModel::Friends), "a b ");
    EXPECT_EQ(game.timesSent("friend", "getFriendList"), 2);
}

TEST(Friends, TheFriendsScreenShowsTheSamePageAfterAResize) {
    TestGame game;
    game.open(FriendsScreen).tap("申请");
    // The new height makes the screen lay itself out again, which must not lead back to its first
    // page.
    game.pilot.resizeWindow(640, 1386);
    game.seconds(1).answered().seconds(1);
    EXPECT_TRUE(game.sees("全部同意"));
    EXPECT_TRUE(game.sees("沈小蝶"));

    game.tap("推荐").seconds(0.5);
    ASSERT_TRUE(scenes().focusedNode()) << "The field must have the focus.";
    // The typed text and the choice to search by name have not been sent yet, so they exist only
    // in the screen that is being resized.
    game.tap("按名号").tap("ed_box").type("知秋").pilot.resizeWindow(640, 1100);
    game.seconds(1).answered().seconds(1);
    EXPECT_EQ(scenes().topScene()->size().height, 1100);
    game.tap("search_btn").answered();
    EXPECT_EQ(game.sent("friend", "searchFriend")["content"].toString(), "知秋") << "The search must keep its text.";
}

// The request may have been accepted although its reply was lost.
TEST(Friends, FriendListsAreReloadedAfterALostReply) {
    TestGame game;
    game.answer("friend", "getFriendList", all("", "", one("c"))).open(FriendsScreen);
    // The reply is cut off, so the client cannot know the outcome and keeps the request for now.
    // The reload must bring the truth: c is a friend and the button is gone.
    game.answer("friend", "acceptFriend", "#cut").tap("申请").tap("agree_btn").seconds(1);
    EXPECT_EQ(names(FriendModel::FriendRequests), "c ");
    game.answer("friend", "getFriendList", all(one("c"))).seconds(8);
    EXPECT_EQ(names(FriendModel::Friends), "c ");
    EXPECT_FALSE(game.sees("agree_btn"));
}

// Tests the servers: each player must see what the other one does.
TEST_F(FriendServers, TwoPlayersCanChatBefriendGiveAndBlock) {
    const auto has = [](const Json& list, const std::string& account) {
        return std::any_of(list.begin(), list.end(),
                           [&](const Json& each) { return each["account"].toString() == account; });
    };
    players.account("anna")["name"] = "安娜";
    players.account("bert")["name"] = "伯特";
    for (const char* who : {"anna", "bert"}) players.account(who)["level"] = 20;

    askAs("anna", "chat.send", {{"type", "1"}, {"msg", "你好"}});
    // The chat names the sender with the server's number, anna##7, whereas the friend lists below
    // use the bare account. Applying accepts the longer form.
    Json heard = askAs("bert", "chat.list", {{"type", "1"}})["1"];
    EXPECT_TRUE(has(heard, "anna##7"));
    EXPECT_FALSE(has(askAs("bert", "chat.list", {{"type", "1"}})["1"], "anna##7"))
        << "Each line must be sent only once.";

    askAs("anna", "friend.applyFriend", {{"account", "bert##7"}, {"content", "久仰"}});
    EXPECT_TRUE(has(askAs("bert", "friend.getFriendList")["requestList"], "anna"));
    askAs("bert", "friend.acceptFriend", {{"account", "anna"}});
    EXPECT_TRUE(has(askAs("anna", "friend.getFriendList")["friendList"], "bert"));

    askAs("anna", "friend.sendNaili", {{"account", "bert"}});
    // Energy can be given to the same friend once a day, so the repetition is refused.
    EXPECT_TRUE(isRefusal(askAs("anna", "friend.sendNaili", {{"account", "bert"}})));
    const long long energy = players.account("bert")["resisVal"].toLong();
    EXPECT_GT(askAs("bert", "friend.getNaili", {{"account", "anna"}})["nailiNum"].toInt(), 0);
    EXPECT_GT(players.account("bert")["resisVal"].toLong(), energy);

    askAs("anna", "chat.send", {{"type", "5"}, {"recname", "bert"}, {"msg", "切磋？"}});
    EXPECT_EQ(askAs("bert", "friend.updateChatList")[0]["isChat"].toInt(), 1);
    EXPECT_EQ(askAs("bert", "friend.battle", {{"facc", "anna"}})["battle"]["2"].listSize(), 1u);

    // Type 1 blocks and type 0 further down lifts it. Meanwhile anna's public lines no longer
    // reach bert, and she is missing from his friends and his chat list.
    askAs("bert", "friend.black", {{"type", 1}, {"facc", "anna"}});
    EXPECT_EQ(askAs("anna", "friend.relation", {{"facc", "bert"}})["blacked"].toInt(), 1);
    askAs("anna", "chat.send", {{"type", "1"}, {"msg", "还在吗"}});
    heard = askAs("bert", "chat.list", {{"type", "1"}})["1"];
    EXPECT_FALSE(has(heard, "anna##7"));

    Json lists = askAs("bert", "friend.getFriendList");
    EXPECT_FALSE(has(lists["friendList"], "anna") || has(askAs("bert", "friend.updateChatList"), "anna"));
    EXPECT_TRUE(has(lists["blackList"], "anna"));
    askAs("bert", "friend.black", {{"type", 0}, {"facc", "anna"}});
    EXPECT_TRUE(has(askAs("bert", "friend.getFriendList")["friendList"], "anna")) << "The friendship must be restored.";
}

TEST_F(FriendServers, FriendsGiveEnergyDailyAndAreLimitedToAHundred) {
    Account& anna = players.account("anna");
    anna["name"] = "安娜";
    // Reads the gifts before claiming them all, so a second call on the same day finds none.
    const auto gifts = [&] {
        const Json lists = askAs(anna, "friend.getFriendList");
        askAs(anna, "friend.getNailiAll");
        return lists["nailiList"].listSize();
    };
    // This account accepts at once and gives energy, so no second player has to act.
    askAs(anna, "friend.applyFriend", {{"account", "suifeng"}});
    EXPECT_EQ(gifts(), 1u);
    EXPECT_EQ(gifts(), 0u);
    later(86400);
    EXPECT_EQ(gifts(), 1u);

    std::vector<Json::Entry> many;
    // The loop ends at 99, leaving one free place for two requests. One is accepted, the other
    // stays in the list, and the reply flags the limit.
    for (int i = 1; i < 100; ++i) many.push_back({fmt::format("friend{}", i), 0});
    anna["friends"] = Json::object(many);
    anna["requests"] = Json::object({{"baizhi", "你好"}, {"jiangfeng", "你好"}});
    const Json reply = askAs(anna, "friend.acceptAll");
    EXPECT_EQ(reply["friendList"].listSize(), 100u);
    EXPECT_EQ(reply["requestList"].listSize(), 1u);
    EXPECT_EQ(reply["firendLimitType"].toInt(), 1);
}
