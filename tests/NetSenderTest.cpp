#include <gtest/gtest.h>

#include "data/Player.h"
#include "engine/Clock.h"
#include "engine/Control.h"
#include "engine/HttpClient.h"
#include "engine/Log.h"
#include "engine/PendingCalls.h"
#include "engine/Settings.h"
#include "engine/TaskScheduler.h"
#include "net/ConnectionDetails.h"
#include "net/PlayerStatsRefetch.h"
#include "net/RequestFeedback.h"
#include "net/Wire.h"
#include "net/requests/Account.h"
#include "net/requests/Activity.h"
#include "net/requests/Bag.h"
#include "net/requests/Campaign.h"
#include "net/requests/Contest.h"
#include "net/requests/Equipment.h"
#include "net/requests/Guild.h"
#include "net/requests/Hero.h"
#include "net/requests/LineUp.h"
#include "net/requests/Shop.h"
#include "net/requests/Skill.h"
#include "standin/StandinServers.h"
#include "tests/TemporaryFolder.h"

namespace {

using Story = std::vector<std::string>;

// Writes feedback into the story of the test. It holds a reference, because setRequestFeedback
// takes ownership of the witness while the test goes on reading the story.
struct Witness : RequestFeedback {
    explicit Witness(Story& told) : story(told) {}
    std::shared_ptr<void> showWaitingWhileHeld() override {
        story.push_back("waits");
        // The pointer is null and exists for its deleter, which runs when the last copy is
        // released. "goes on" thus marks the moment at which nobody holds the waiting display any
        // more.
        return {nullptr, [this](void*) { story.push_back("goes on"); }};
    }
    void showMessage(const std::string& text) override { story.push_back("message " + text); }
    void showSessionEnded(const std::string& text) override { story.push_back("session ended: " + text); }
    void endTimedInputBlocks() override { ++uncovered; }
    Story& story;
    // Static, so that tests can read and reset it after they have given the witness away. The
    // fixture sets it to 0, since it would otherwise keep the count of the test before.
    static inline int uncovered = 0;
};

// A screen that sends requests to stand-in servers, and a list of everything that happens. Texts appear by their keys.
class NetSender : public testing::Test {
protected:
    NetSender() {
        setRequestFeedback(std::make_unique<Witness>(story));
        Witness::uncovered = 0;
    }
    // The folder is static, so it is created once and outlives each single test. Its table has
    // texts for the codes 6 and 10000 only, which lets the tests tell listed codes from unlisted
    // ones.
    static std::string package() {
        static const TemporaryFolder folder;
        folder.put("tables/data_error_error.jsonl",
                   "{\"id\": 6, \"prompt\": \"秘籍已满\"}\n{\"id\": 10000, \"prompt\": \"操作成功\"}\n");
        return folder;
    }

    // The name is copied into the handlers because they run after this call has returned. It tells
    // several requests apart: telling(" b") writes "update b", "then b" or, with error code 6,
    // "failed b 6".
    ReplyHandlers telling(const std::string& name = "") {
        return {.updateModels = [this, name](const Json&) { story.push_back("update" + name); },
                .then = [this, name](const Json&) { story.push_back("then" + name); },
                .onFailure =
                    [this, name](const RequestError& refusal) {
                        story.push_back(fmt::format("failed{} {}", name, refusal.errorCode));
                    }};
    }
    Story& finish() {
        // The limit of 1000 steps, or 20 seconds on the clock, turns a request that never ends
        // into a failed test instead of an endless loop.
        for (int i = 0; i < 1000 && httpClient().hasPendingRequests(); ++i) pump();
        EXPECT_FALSE(httpClient().hasPendingRequests());
        return story;
    }
    static void pump() {
        theClock().addElapsedTime(0.02, 0.02);
        httpClient().poll(0.02);
    }
    // Moves the clock before the tasks run, then waits for the requests that these tasks have
    // sent. The story is therefore complete when it returns.
    void pass(double seconds) {
        theClock().addElapsedTime(seconds, seconds);
        taskScheduler().advanceTasks(seconds, seconds);
        finish();
    }
    std::size_t arrived() const { return server.receivedRequests().size(); }

    // The order of these members matters: the server needs the folder, and the context needs the
    // address of the running server. They are destroyed in the reverse order.
    TemporaryFolder folder;
    StandinServers server{folder};
    Context run{LaunchOptions{
        .dataFolder = folder, .assetsFolder = package(), .serverUrlOverride = server.url(), .isOffscreen = true}};
    Story story;
    // Kept by pointer so that a test can destroy it while requests are under way, just as when a
    // screen closes.
    std::unique_ptr<Scope> screen = std::make_unique<Scope>();
};

}  // namespace

TEST_F(NetSender, RepliesAreAcceptedOrRefusedByOneRule) {
    const Story accepted = {"waits", "goes on", "update", "then"};
    // Builds the expected story of a refusal. With an empty text there is no message step, as for
    // code 10000, which fails without telling the player anything.
    const auto refused = [](const std::string& said, int code) {
        return said.empty() ? Story{"waits", "goes on", fmt::format("failed {}", code)}
                            : Story{"waits", "goes on", said, fmt::format("failed {}", code)};
    };
    // The text of 600,000 characters is cut to its first 300 before it is shown.
    const std::string endless(600'000, 'x'), asMuchAsCanBeRead(300, 'x');
    // A listed code wins over the text in the reply: code 6 shows 秘籍已满 even beside the text "x".
    // The unlisted code 777 shows the reply's own text, or @ServerError if there is none. A number
    // as text in "0" counts as a code, so "6" equals errCode 6. With an empty err, code 5 is
    // accepted for this request, and success refuses when it is 1, not when it is 0. Some codes
    // end the session instead of showing a message.
    const struct {
        std::string reply;
        Story story;
    } cases[] = {
        {R"({"0": "", "1": 300})", accepted},
        {R"({"0": 0, "1": []})", accepted},
        {R"({"err": "", "errCode": 5, "rtnObj": {}})", accepted},
        {R"([])", accepted},
        {R"({"err": "", "rtnObj": {"success": 0}})", accepted},
        {R"({"err": "", "rtnObj": {"success": 1}})", refused("message @ServerError", 0)},
        {R"({"errCode": 6})", refused("message 秘籍已满", 6)},
        {R"({"0": "6"})", refused("message 秘籍已满", 6)},
        {R"({"err": "x", "errCode": 6})", refused("message 秘籍已满", 6)},
        {R"({"0": "银币不足"})", refused("message 银币不足", 0)},
        {R"({"err": "今日次数已用完", "errCode": 777})", refused("message 今日次数已用完", 777)},
        {R"({"0": "777"})", refused("message @ServerError", 777)},
        {R"({"err": "SysMessage:说得太快了", "errCode": 99})", refused("message 说得太快了", 99)},
        {R"({"err": "短", "errCode": 99})", refused("message 短", 99)},
        {R"({"err": "x", "errCode": 10000})", refused("", 10000)},
        {R"({"err": "x", "errCode": 100011})", refused("session ended: @chongxindl", 100011)},
        {R"({"err": "x", "errCode": 100014})", refused("session ended: @banbencw", 100014)},
        {R"({"err": "x", "errCode": 101})", refused("session ended: @HintSDKError", 101)},
        {R"({"0": "91_11"})", refused("session ended: @HintSDKError", 101)},
        {fmt::format(R"({{"0": "{}"}})", endless), refused("message " + asMuchAsCanBeRead, 0)},
    };
    for (const auto& c : cases) {
        server.setReply("packet.use", c.reply);
        story.clear();
        send(*screen, request::useItem, {{"id", 1}}, telling());
        // Reset after sending, so that only what the reply causes is counted. A refusal must end
        // the timed input blocks exactly once and an accepted reply must leave them alone.
        Witness::uncovered = 0;
        EXPECT_EQ(finish(), c.story) << c.reply;
        EXPECT_EQ(Witness::uncovered, c.story == accepted ? 0 : 1) << c.reply;
    }
}

TEST_F(NetSender, RequestsForInvalidSlotsAreNotSent) {
    // Place 0 is invalid for items. For spirits the cases lie just outside the limits: place 7 and
    // slot 15 are refused, while place 6 with slot 14 is sent further down.
    const struct {
        const RequestType& request;
        int place, slot;
        const char* told;
    } cases[] = {{request::wearItem, 0, 1, "message @zhuangbeipos1"},
                 {request::wearSpirit, 7, 7, "message @zhuangbeipos1"},
                 {request::wearSpirit, 6, 15, "message @zhuangbeipos2"}};
    for (const auto& c : cases) {
        story.clear();
        send(*screen, c.request, {{"pos", c.place}, {"subpos", c.slot}, {"id", "e1"}}, telling());
        EXPECT_EQ(finish(), (Story{"waits", "goes on", c.told, "failed 0"})) << c.place << " " << c.slot;
    }
    // The story of such a request looks like that of a refusal by the server, with waiting,
    // message and failure. Only the count of arrived requests shows that nothing was sent.
    EXPECT_EQ(arrived(), 0u);

    server.setReply("fmt.embattle", R"({"0": ""})");
    story.clear();
    send(*screen, request::wearSpirit, {{"pos", 6}, {"subpos", 14}, {"id", "e1"}}, telling());
    EXPECT_EQ(finish().back(), "then");
}

// The fields that report success are removed, and the contents of rtnObj move up beside the other
// values. A "0" that holds an object or a list is a value and stays. An empty rtnObj list
// disappears if there are other values, but is the whole result if there are none. A reply of null
// becomes an empty object.
TEST_F(NetSender, ReplyValuesAreTheSameInEveryEnvelope) {
    const struct {
        const char *reply, *told;
    } cases[] = {
        {R"({"0": "", "1": 3})", R"({"1":3})"},
        {R"({"0": null, "1": 3, "err": "", "errCode": 0, "rtnObj": {}})", R"({"1":3})"},
        {R"({"0": {"id": 1}})", R"({"0":{"id":1}})"},
        {R"({"0": [], "1": 3})", R"({"0":[],"1":3})"},
        {R"({"err": "", "errCode": 0, "rtnObj": {"gold": 5}})", R"({"gold":5})"},
        {R"({"err": "", "errCode": 0, "rtnObj": {"success": 0}, "gold": 5})", R"({"gold":5,"success":0})"},
        {R"({"0": "", "rtnObj": [], "gold": 5})", R"({"gold":5})"},
        {R"({"err": "", "rtnObj": [{"id": 1}]})", R"([{"id":1}])"},
        {R"({"err": "", "errCode": 0, "rtnObj": []})", "[]"},
        {R"({"err": "", "errCode": 0})", "{}"},
        {"null", "{}"},
    };
    for (const auto& c : cases) {
        server.setReply("packet.list", c.reply);
        std::string told;
        send(*screen, request::propList, {}, {.then = [&](const Json& reply) { told = reply.toJson(); }});
        finish();
        EXPECT_EQ(told, c.told) << c.reply;
    }
}

TEST_F(NetSender, GoldInRepliesAboutPricesUpdatesThePlayer) {
    // The gold stands at the top of one reply and inside "1" in the other, so the type of the
    // request has to say where it is.
    const struct {
        const RequestType& request;
        const char *action, *reply;
        long long gold;
    } cases[] = {{request::stageTriesPrice, "battle.batBuy", R"({"0": "", "spend": 50, "gold": 111})", 111},
                 {request::bookVolumesState, "snatch.list", R"({"0": "", "1": {"gold": 222}})", 222}};
    for (const auto& c : cases) {
        server.setReply(c.action, c.reply);
        send(*screen, c.request, {}, telling());
        finish();
        EXPECT_EQ(player().gold(), c.gold) << c.reply;
    }
}

TEST_F(NetSender, MoneyIsReadFromListsAndObjects) {
    // The same field arrives once as a list and once as an object with numbers as keys and texts
    // as values. In the list [5, 700] the silver is the second value, 700.
    for (const char* reply : {R"({"0": "", "1": [5, 700]})", R"({"0": "", "1": {"2": "800", "1": "5"}})"}) {
        server.setReply("card.sell", reply);
        send(*screen, request::sellHeroes, {{"cids", 1}}, telling());
        finish();
        EXPECT_EQ(player().silver(), Json::parse(reply)["1"][1].toLong()) << reply;
    }
}

TEST_F(NetSender, ErrorCodesRefuseEvenWithAnEmptyErrorText) {
    // For refineBook any code other than 0 refuses, even if err is empty or missing, and the
    // message comes from errmsg. For reforgeEquipment the code -2 is accepted, so the rule depends
    // on the type of the request.
    const struct {
        const RequestType& request;
        const char *action, *reply, *end;
    } cases[] = {
        {request::refineBook, "gong.propUp", R"({"err": "", "errCode": 6, "errmsg": "今日不宜"})", "failed 6"},
        {request::refineBook, "gong.propUp", R"({"errCode": 6, "errmsg": "今日不宜"})", "failed 6"},
        {request::refineBook, "gong.propUp", R"({"errCode": -2, "errmsg": "今日不宜"})", "failed -2"},
        {request::refineBook, "gong.propUp", R"({"errCode": 0, "errmsg": "", "update": {"silver": 5}})", "then"},
        {request::reforgeEquipment, "equip.prop", R"({"errCode": -2, "5": 1, "6": 1})", "then"},
    };
    for (const auto& c : cases) {
        server.setReply(c.action, c.reply);
        story.clear();
        send(*screen, c.request, {{"id", 1}}, telling());
        EXPECT_EQ(finish().back(), c.end) << c.reply;
        // The comparison on the right gives 1 for a failure and 0 otherwise, so a refusal must
        // show its message exactly once and an accepted reply must not show it.
        EXPECT_EQ(std::ranges::count(story, "message 今日不宜"), std::string_view(c.end).starts_with("failed"))
            << c.reply;
    }
}

TEST_F(NetSender, AnyErrorCodeOfTheLoginServerIsARefusal) {
    // Codes refuse here without any text, and negative ones do as well. The story is not cleared
    // between the cases, which is why only its last entry is compared.
    for (const auto& [reply, end] : {std::pair{R"({"errCode": 0, "rtnObj": {}})", "then"},
                                     {R"({"errCode": -3})", "failed -3"},
                                     {R"({"errCode": 6, "err": ""})", "failed 6"}}) {
        server.setReply("login.list", reply);
        send(*screen, request::serverList, {}, telling());
        EXPECT_EQ(finish().back(), end) << reply;
    }
}

TEST_F(NetSender, ResultNumbersAreNotMistakenForRefusals) {
    server.setReply("detainDart.robDart", R"({"0": "1"})");
    // With GameZeroIsValue the "1" in field "0" is the result of the action. Without it, a number
    // as text in this field would be read as an error code.
    const RequestType robbery{"detainDart", "robDart", {"otherID"}, {}, RequestType::GameZeroIsValue};
    send(*screen, robbery, {}, telling());
    EXPECT_EQ(finish().back(), "then");
}

TEST_F(NetSender, SessionKeysAreNotLogged) {
    player().loginDetails.account = "zhang";
    connectionDetails().sessionKey = "secret1";
    settings().set("traffic", 1);
    server.setReply("shop.buy", R"({"0": "", "1": "told"})");
    server.setReply("usr.login", R"({"0": "", "4": "secret2"})");
    // The keys take three ways: the stored connection details, a field in the reply to the login
    // and a value sent with the login. They share the same beginning, so one search through the
    // log finds any of them.
    send(*screen, request::buyInShop, {{"id", 4001}, {"n", 1}}, telling());
    finish();
    send(*screen, request::logInToGameServer, {{"SessionId", "secret3"}, {"uac", "zhang"}}, telling());
    finish();
    // These two checks show that requests and replies were logged at all. Without them the search
    // below would also succeed on an empty log.
    EXPECT_TRUE(theLog().recentLinesContain("4001"));
    EXPECT_TRUE(theLog().recentLinesContain("told"));
    for (const std::string& line : theLog().recentLines()) EXPECT_EQ(line.find("secret"), line.npos) << line;
}

TEST_F(NetSender, BrokenRepliesToPurchasesAreReportedOnceAndNotRetried) {
    player().loginDetails.account = "zhang";
    connectionDetails().sessionKey = "secret";
    // All of these leave open whether the purchase was carried out, including the reply with
    // status 500 and JSON that is cut off or not an object. Sending it again could buy twice, so
    // there is one request and a message that the result is uncertain.
    for (const char* day : {"#cut", "#garbage", "#status 500", R"({"0": )", "null", R"("text")"}) {
        server.reset();
        server.setReply("shop.buy", day);
        story.clear();
        send(*screen, request::buyInShop, {{"id", 4001}, {"n", 1}}, telling());
        EXPECT_EQ(finish(), (Story{"waits", "goes on", "message @netUnsure", "failed 0"})) << day;
        EXPECT_EQ(arrived(), 1u) << day;
    }
    EXPECT_EQ(Witness::uncovered, 6);
    EXPECT_FALSE(theLog().recentLinesContain("secret"));
}

TEST_F(NetSender, LoginRequestsAreRetriedOnce) {
    for (const RequestType* request : {&request::logInToGameServer, &request::checkAccount}) {
        server.reset();
        // The first request loses its reply and the next one is answered normally. The name is set
        // for all three servers because the two requests do not go to the same one.
        for (const char* name : {"usr.login", "checkLogin.php", "login.login"}) server.setReply(name, "#once\n#cut");
        send(*screen, *request, {{"SessionId", "s"}}, telling());
        EXPECT_EQ(finish().back(), "then");
        EXPECT_EQ(arrived(), 2u);
    }
}

TEST_F(NetSender, OnlyChangesWithLostRepliesAreUncertain) {
    // A reply is lost only if the request was sent and may have changed something. A refusal is a
    // definite answer, and a list that was not received has changed nothing, so both count as
    // plain failures.
    const struct {
        const RequestType& request;
        const char *answer, *end;
        std::vector<Json::Entry> values = {};
    } cases[] = {
        {request::buyInShop, "#cut", "lost"},
        {request::buyInShop, "#refuse 6", "failed"},
        {request::propList, "#cut", "failed"},
        {request::wearItem, "#cut", "failed", {{"pos", 0}}}};  // Slot 0 is invalid, so this request is never sent.
    for (const auto& c : cases) {
        // requestName puts a slash between its two parts, but setReply expects a dot.
        server.setReply(requestName(c.request).replace(requestName(c.request).find('/'), 1, "."), c.answer);
        story.clear();
        send(*screen, c.request, c.values,
             {.onFailure = [&](const RequestError&) { story.push_back("failed"); },
              .onLostReply = [&] { story.push_back("lost"); }});
        EXPECT_EQ(finish().back(), c.end) << requestName(c.request) << ' ' << c.answer;
    }
}

TEST_F(NetSender, ReadOnlyRequestsAreRetriedAfterLostReplies) {
    int asked = 0;
    // The first two replies are lost and the third arrives, so three attempts are made in all.
    server.setRequestHandler([&](const StandinServers::Request&) { return ++asked < 3 ? "#cut" : R"({"st": 3})"; });
    send(*screen, request::checkVersion, {{"version", 5216}}, telling());
    EXPECT_EQ(finish().back(), "then");
    EXPECT_EQ(asked, 3);

    // Starting at -9 keeps the counter below 3 for the whole request, so each reply is lost. After
    // the attempts -8, -7 and -6 the sender gives up and reports the failure.
    asked = -9;
    send(*screen, request::checkVersion, {}, telling());
    EXPECT_EQ(finish().back(), "failed 0");
    EXPECT_EQ(asked, -6);

    server.setRequestHandler([&](const StandinServers::Request&) { return ++asked == 1 ? "#cut" : R"({"0": ""})"; });
    asked = 0;
    story.clear();
    send(*screen, request::propList, {}, telling());
    // The lost reply leaves no trace in the story: the player sees one wait and no message.
    EXPECT_EQ(finish(), (Story{"waits", "goes on", "update", "then"}))
        << "requests to the game servers are retried as well";
    EXPECT_EQ(asked, 2);
}

TEST_F(NetSender, PollingContinuesAfterFailuresUntilItsScreenCloses) {
    int asked = 0;
    server.setRequestHandler([&](const StandinServers::Request&) { return ++asked == 2 ? "#cut" : R"({"0": ""})"; });
    poll(*screen, 5, {request::useItem, {{"id", 1}}, telling()});
    // The interval is 5 seconds and the first request waits for it too. After 4 seconds nothing
    // has been sent, after 6 the first has, after 10 still one and after 12 the second.
    for (const int expected : {1, 2, 3}) {
        pass(4);
        EXPECT_EQ(asked, expected - 1);
        pass(2);
        EXPECT_EQ(asked, expected);
    }
    // The second reply was lost, yet the third request follows. Polling runs in the background, so
    // there is neither a wait nor a message in the story.
    EXPECT_EQ(story, (Story{"update", "then", "failed 0", "update", "then"}));
    // Cancelling the scope ends the repetition, so another 6 seconds bring no fourth request.
    screen->cancelAll();
    pass(6);
    EXPECT_EQ(asked, 3);
}

TEST_F(NetSender, ARefusalDoesNotEndAFetch) {
    int asked = 0;
    server.setRequestHandler(
        [&](const StandinServers::Request&) { return ++asked < 3 ? "#refuse 6" : R"({"0": ""})"; });
    fetchUntilSuccessful(*screen, {request::propList, {}, telling()});
    finish();
    // The first two requests are refused and the third succeeds. The time is more than the
    // repetitions need, so a fetch that went on after its success would raise the count above 3.
    for (int i = 0; i < 3; ++i) pass(20);
    EXPECT_EQ(asked, 3);
    // Only the first refusal shows a message and a wait. The repetitions are silent, and the
    // failure handler is not called although two replies were refusals.
    EXPECT_EQ(story, (Story{"waits", "goes on", "message 秘籍已满", "update", "then"}));

    asked = 0;
    player().clearModelsAndLoadRole(Json::parse(R"({"1": {"id": 5}})"));
    playerStatsRefetch().refetch();
    finish();
    for (int i = 0; i < 3; ++i) pass(20);
    EXPECT_EQ(asked, 3) << "a refusal does not end the refetch of the player's values either";
}

TEST_F(NetSender, RepliesWithoutTheExpectedMoneyAreLogged) {
    const struct {
        const RequestType& request;
        const char* reply;
        bool missed;
    } cases[] = {{request::sellBooks, R"({"0": "", "2": 550})", false},
                 {request::sellBooks, R"({"0": "", "1": [30, 550]})", true},
                 {request::mysteryShopOffers, R"({"0": "", "5": 1, "4": 2})", false},
                 {request::mysteryShopOffers, R"({"0": "", "5": 3, "3": {}})", true}};
    for (const auto& c : cases) {
        // The defects are compared with the count before the request, because the log keeps those
        // of earlier cases. The flag missed adds 1 or 0 to it.
        const std::size_t before = theLog().defectMessages().size();
        server.setReply(requestName(c.request).replace(requestName(c.request).find('/'), 1, "."), c.reply);
        // No handlers are passed, so the missing money is noticed by the sending code itself and
        // not by its caller.
        send(*screen, c.request);
        finish();
        EXPECT_EQ(theLog().defectMessages().size(), before + c.missed) << c.reply;
    }
}

TEST(NetErrors, ConnectionsThatCouldNotBeMadeAreTriedAgain) {
    const TemporaryFolder folder;
    // Nothing is expected to listen on this port, so the connection itself fails. The server
    // cannot have seen the request, and even a purchase may be repeated.
    const Context run{
        LaunchOptions{.dataFolder = folder, .serverUrlOverride = "http://127.0.0.1:1", .isOffscreen = true}};
    Story story;
    setRequestFeedback(std::make_unique<Witness>(story));
    Scope screen;
    int why = -1;
    send(screen, request::buyInShop, {}, {.onFailure = [&](const RequestError& refusal) { why = refusal.kind; }});
    while (httpClient().hasPendingRequests()) httpClient().poll(0.02);
    EXPECT_EQ(why, RequestError::ServerDown);
    const auto& lines = theLog().recentLines();
    // The address appears in one line of the log for each attempt, so two lines mean one
    // repetition.
    EXPECT_EQ(std::count_if(lines.begin(), lines.end(), [](const auto& line) { return line.find(":1") != line.npos; }),
              2);
    ASSERT_EQ(story.size(), 3u);
    EXPECT_EQ(story[2].find('@'), std::string::npos) << "the message is a text, not its key" << story[2];
}

TEST(NetErrors, EveryConnectionErrorHasAText) {
    const TemporaryFolder folder;
    // The assets folder is empty, so texts appear by their keys.
    const Context run{LaunchOptions{.dataFolder = folder, .assetsFolder = folder, .isOffscreen = true}};
    using End = HttpReply::Outcome;
    // The uncertain message needs both a request that may have arrived and one that posts
    // something. A timeout before sending, or one of a request that only reads, gets the ordinary
    // text.
    const struct {
        End end;
        bool sent, posts;
        RequestError::Kind why;
        const char* text;
    } cases[] = {
        {End::NoNetwork, false, true, RequestError::NoNetwork, "@wangluocw"},
        {End::ServerDown, false, true, RequestError::ServerDown, "@wangluoljyc"},
        {End::TimedOut, false, true, RequestError::TimedOut, "@wangluoyc"},
        {End::TimedOut, true, true, RequestError::TimedOut, "@netUnsure"},
        {End::TimedOut, true, false, RequestError::TimedOut, "@wangluoyc"},
        {End::ConnectionLost, true, true, RequestError::ConnectionLost, "@netUnsure"},
        {End::Completed, true, false, RequestError::InvalidReply, "@wangluoyc"},
    };
    for (const auto& c : cases) {
        HttpRequest asked;
        // An empty body still makes this a posting request, as it is the presence of the body that
        // counts.
        if (c.posts) asked.postBody = "";
        const RequestError refusal = transportError({.outcome = c.end, .mayHaveReachedServer = c.sent}, asked);
        EXPECT_EQ(refusal.kind, c.why);
        EXPECT_EQ(refusal.message, c.text) << int(c.end) << c.sent << c.posts;
    }
}

TEST_F(NetSender, RepliesAfterAScreenClosedUpdateOnlyTheModels) {
    server.setReply("packet.use", "#delay 0.1\n{\"0\": \"\"}");
    server.setReply("packet.sell", "#delay 0.1\n#refuse 6");
    send(*screen, request::useItem, {}, telling(" use"));
    send(*screen, request::sellItems, {}, telling(" sale"));
    // Both requests are under way when their screen disappears. The player's data must still
    // follow what the server did, so updateModels runs, but then, onFailure and the message of the
    // refused sale are dropped.
    screen.reset();
    finish();
    std::sort(story.begin(), story.end());  // The order of the replies is not fixed.
    EXPECT_EQ(story, (Story{"goes on", "goes on", "update use", "waits", "waits"}));
}

// Each reply is marked with the state that it describes.
TEST_F(NetSender, RepliesAreAsOldAsTheirRequests) {
    Freshness things;
    std::string known;
    // Asks for the full list and takes it over only if things accepts the reply as newer than what
    // it has. Otherwise known keeps its value, which shows which reply won.
    const auto list = [&](const std::string& answer, const std::string& what) {
        server.setReply("packet.list", answer);
        send(*screen, request::propList, {},
             {.updateModels = [&, what](const Json&) { known = things.acceptNewerFullUpdate() ? what : known; }});
    };
    EXPECT_TRUE(things.isOutdated());
    list("#delay 0.3\n{}", "old");
    while (arrived() < 1) pump();
    // The slow request has already arrived at the server, so this one is the later of the two
    // although its reply comes first. The older reply must not overwrite it.
    list("{}", "new");
    finish();
    EXPECT_EQ(known, "new");
    EXPECT_FALSE(things.isOutdated());

    list("#delay 0.3\n{}", "from before the sale");
    while (arrived() < 3) pump();
    server.setReply("packet.sell", "{}");
    // The list was asked for before the sale and is answered after it. It describes the state from
    // before, so it is rejected, and things stays up to date through the sale's own update.
    send(*screen, request::sellItems, {}, {.updateModels = [&](const Json&) {
        EXPECT_TRUE(things.acceptNewerPartialUpdate());
        known = "sold";
    }});
    finish();
    EXPECT_EQ(known, "sold");
    EXPECT_FALSE(things.isOutdated());

    server.setReply("packet.sell", "#delay 0.3\n{}");
    send(*screen, request::sellItems, {},
         {.updateModels = [&](const Json&) { EXPECT_FALSE(things.acceptNewerPartialUpdate()); }});
    while (arrived() < 5) pump();
    // Now the sale is under way when the list is requested. Nobody can tell whether the list
    // already includes it, so the sale's update is refused and things stays outdated until another
    // list is requested.
    list("{}", "with or without what was sold");
    finish();
    EXPECT_TRUE(things.isOutdated());

    list("{}", "again");
    finish();
    EXPECT_FALSE(things.isOutdated());
    server.setReply("packet.sell", "#cut");
    list("#delay 0.3\n{}", "asked before that got lost");
    // The reply to this sale is lost, so its effect is unknown. The list requested before it
    // cannot settle this, and only one that is asked for later makes things current again.
    send(*screen, request::sellItems);
    finish();
    EXPECT_TRUE(things.isOutdated());
    list("{}", "asked later");
    finish();
    EXPECT_FALSE(things.isOutdated());
}

TEST_F(NetSender, LostOneTimeRewardsOutdateTheLists) {
    // Both requests are repeated and succeed the second time. For escortState the lost first reply
    // may have held something that the second no longer contains, so the lists count as outdated;
    // for a plain list nothing is missing.
    for (const auto& [request, outdates] : {std::pair{&request::escortState, true}, {&request::propList, false}}) {
        Freshness things;
        things.acceptNewerFullUpdate();
        int asked = 0;
        server.setRequestHandler([&](const StandinServers::Request&) { return ++asked == 1 ? "#lost" : "{}"; });
        send(*screen, *request, {}, {.isBackground = true});
        finish();
        EXPECT_EQ(asked, 2);
        EXPECT_EQ(things.isOutdated(), outdates) << requestName(*request);
    }
}

TEST_F(NetSender, RepliesFromBeforeALoginDoNotUpdateTheModels) {
    server.setReply("packet.use", "#delay 0.1\n{\"0\": \"\"}");
    send(*screen, request::useItem, {}, telling());
    // Destroying the models stands for a new login while a reply is on its way. The screen still
    // exists, so then runs, but the values of the former session must not reach the new models.
    run.destroyModels();
    EXPECT_EQ(finish().back(), "then");
    EXPECT_EQ(std::count(story.begin(), story.end(), "update"), 0);
}

TEST_F(NetSender, OnlyRequestsThatChangeSomethingCountAsPendingChanges) {
    server.setReply("packet.use", "#delay 0.1\n{\"0\": \"\"}");
    server.setReply("packet.list", "#delay 0.1\n{\"0\": \"\"}");
    send(*screen, request::propList, {}, telling());
    EXPECT_FALSE(isChangingRequestPending());
    // The question is asked inside the handler. At that point the answered request no longer
    // counts as pending, so a handler may rely on the check.
    send(*screen, request::useItem, {},
         {.then = [&](const Json&) { story.push_back(isChangingRequestPending() ? "open" : "over"); }});
    EXPECT_TRUE(isChangingRequestPending());
    EXPECT_EQ(std::ranges::count(finish(), "over"), 1);
}

TEST_F(NetSender, TappedButtonsStayDisabledUntilTheLastReply) {
    server.setReply("packet.use", "{\"0\": \"\"}");
    server.setReply("packet.extend", "#delay 0.05\n#cut");
    Button button;
    button.setTapHandler([&] {
        send(*screen, request::useItem, {}, {.then = [&](const Json&) {
            story.push_back("used");
            // Sent from within the handler of the first reply, so the button must pass from one
            // request to the next without being enabled in between. The lost reply to this second
            // request has to enable it again as well.
            send(*screen, request::extendBag);
        }});
    });
    button.triggerTap();
    EXPECT_FALSE(button.isEnabledAndUnblocked());
    while (std::count(story.begin(), story.end(), "used") == 0) pump();
    EXPECT_FALSE(button.isEnabledAndUnblocked()) << "requests sent while handling a reply keep the button disabled";
    finish();
    EXPECT_TRUE(button.isEnabledAndUnblocked());

    button.setTapHandler([&] { send(*screen, request::heartbeat, {}, {.isBackground = true}); });
    button.triggerTap();
    EXPECT_TRUE(button.isEnabledAndUnblocked()) << "background requests do not disable the button";
}

TEST_F(NetSender, RepliesToSeveralRequestsAreHandledInOrder) {
    // The first request is answered last, yet the handlers run in the order of the requests. The
    // refusal of the second does not stop the third, and it leaves null in the results so that the
    // positions still match the requests.
    server.setReply("packet.list@t=7", "#delay 0.1\n{\"0\": \"\", \"1\": [7]}");
    server.setReply("packet.list@t=8", "#refuse 6");
    server.setReply("packet.list@t=1", R"({"0": "", "1": [1]})");
    std::string replies;
    sendAll(*screen,
            {{request::propList, {}, telling(" a")}, {request::heroList, {}, telling(" b")}, {request::equipmentList}},
            [&](const std::vector<Json>& all) { replies = Json(all).toJson(); });
    EXPECT_EQ(finish(), (Story{"waits", "goes on", "update a", "then a", "message 秘籍已满", "failed b 6"}));
    EXPECT_EQ(replies, R"([{"1":[7]},null,{"1":[1]}])");

    bool done = false;
    // With no requests there is no reply to wait for. The callback is still deferred, so callers
    // can rely on the same order of events in both cases.
    sendAll(*screen, {}, [&](const std::vector<Json>&) { done = true; });
    EXPECT_FALSE(done) << "the callback never runs inside the call itself";
    runCallsDeferredByHandlers();
    EXPECT_TRUE(done);
}

TEST_F(NetSender, RequestTypesKnowWhereTheirRepliesContainMoney) {
    // The cases build on each other. The first reply sets the gold to 11, so its price of 5 is not
    // deducted. The next two change only the silver, to 12 and 13. The last contains no gold, so
    // its price is deducted: 11 - 5 = 6.
    const struct {
        const RequestType& request;
        const char* reply;
        long long gold, silver, price = 0;  // in gold; deducted if no reply contains the gold
    } cases[] = {{request::claimWorkshopReward, R"({"err": "", "rtnObj": {"gold": 11}})", 11, 0, 5},
                 {request::refineBook, R"({"0": "", "update": {"silver": 12}})", 11, 12},
                 {request::strengthenCostume, R"(["", {}, 13])", 11, 13},
                 {request::useItem, R"({"0": "", "5": true})", 6, 13, 5}};
    for (const auto& c : cases) {
        bool wasUpdated = false;
        server.setReply(requestName(c.request).replace(requestName(c.request).find('/'), 1, "."), c.reply);
        send(*screen, c.request, {},
             {.updateModels =
                  [&](const Json&) { wasUpdated = player().gold() == c.gold && player().silver() == c.silver; },
              .priceToDeduct = {.basePrice = c.price}});
        finish();
        EXPECT_TRUE(wasUpdated) << c.reply << ' ' << player().gold() << ' ' << player().silver();
    }
}

TEST_F(NetSender, ForegroundRequestsDoNotWaitForBackgroundOnes) {
    server.setReply("packet.list@t=7", "{}");
    server.setReply("packet.list@t=8", "#delay 1\n{}");
    ReplyHandlers quiet = telling(" quiet");
    quiet.isBackground = true;
    const auto done = [this](const auto&) { story.push_back("done"); };
    // The background request comes first in the list and is slow. It must delay neither the
    // handlers of the foreground request nor the callback for the whole group.
    sendAll(*screen, {{request::heroList, {}, quiet}, {request::propList, {}, telling()}}, done);
    while (story.size() < 2 && httpClient().hasPendingRequests()) {
        httpClient().poll(0.02);
        theClock().addElapsedTime(2, 2);
        taskScheduler().advanceTasks(2, 2);
    }
    EXPECT_EQ(story, (Story{"waits", "goes on", "update", "then", "done"}));
    EXPECT_EQ(finish(), (Story{"waits", "goes on", "update", "then", "done", "update quiet", "then quiet"}));

    story.clear();
    ReplyHandlers other = telling();
    other.isBackground = true;
    // With background requests alone there is nothing else to wait for, so the callback comes
    // after both, and no waiting is shown.
    sendAll(*screen, {{request::heroList, {}, quiet}, {request::propList, {}, other}}, done);
    EXPECT_EQ(finish(), (Story{"update", "then", "update quiet", "then quiet", "done"}));
}

TEST_F(NetSender, TheSameConnectionErrorIsShownOnce) {
    server.setReply("packet.list", "#status 502");
    // Three requests fail in the same way, but the group shows one wait and one message.
    sendAll(*screen, {{request::propList}, {request::heroList}, {request::petList}});
    EXPECT_EQ(finish(), (Story{"waits", "goes on", "message @wangluoyc"}));
}

TEST_F(NetSender, BackgroundRequestsAndCallersWithOwnMessagesShowNoErrors) {
    // This code ends the session when a foreground request receives it. In the background it
    // reaches only the failure handler.
    server.setReply("usr.heart", "#refuse 100011");
    ReplyHandlers answer = telling();
    answer.isBackground = true;
    send(*screen, request::heartbeat, {}, answer);
    EXPECT_EQ(finish(), (Story{"failed 100011"}));

    server.setReply("usr.heart", "#refuse 6");
    story.clear();
    answer.isBackground = false;
    // The request is in the foreground again, so the wait is shown. Code 6 has a text, but the
    // caller has taken over the messages and it is left out.
    answer.callerShowsErrors = true;
    send(*screen, request::heartbeat, {}, answer);
    EXPECT_EQ(finish(), (Story{"waits", "goes on", "failed 6"}));
}
