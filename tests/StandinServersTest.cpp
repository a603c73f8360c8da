#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/HttpClient.h"
#include "standin/StandinServers.h"
#include "tests/TemporaryFolder.h"

class StandinTest : public testing::Test {
protected:
    HttpReply ask(const std::string& path, const std::string& post) {
        HttpReply got;
        // The callback writes into a local by reference, so the loop below must run until nothing
        // is pending before this method returns.
        const auto ticket = httpClient().send({.url = server->url() + path, .postBody = post},
                                              [&](const HttpReply& reply) { got = reply; });
        while (httpClient().hasPendingRequests()) httpClient().poll(0.1);
        return got;
    }
    // The path does not matter here, as m and a in the body choose the reply. An answer that
    // cannot be decompressed becomes "?", which no test expects.
    std::string game(const std::string& body) {
        return zlibDecompress(ask("/anything", "{\"Body\":" + body + "}").body).value_or("?");
    }

    const TemporaryFolder folder;
    std::unique_ptr<StandinServers> server = std::make_unique<StandinServers>(folder);
    const Context run{LaunchOptions{.dataFolder = folder, .assetsFolder = folder / "none", .isOffscreen = true}};
};

// A file name joins m and a with a dot and lists conditions after @. With t=7 and pos=1 three
// files fit, and the one with two conditions wins; with pos=2 it is the one for t=7, and with t=8
// the plain one.
TEST_F(StandinTest, TheMostSpecificReplyFileWins) {
    folder.put("replies/shelf.list.json", "any");
    folder.put("replies/shelf.list@t=7.json", "seven");
    folder.put("replies/shelf.list@t=7&pos=1.json", "seven, first");
    folder.put("replies/shelf.list@ids=[1,2].json", "two");
    // This name only begins like shelf.list and must not be taken for it.
    folder.put("replies/shelf.listen.json", "another");
    struct {
        const char *body, *answer;
    } const cases[] = {
        {R"({"m":"shelf","a":"list"})", "any"},
        {R"({"m":"shelf","a":"list","t":8})", "any"},
        {R"({"m":"shelf","a":"list","t":7})", "seven"},
        {R"({"m":"shelf","a":"list","t":"7","pos":2})", "seven"},
        {R"({"m":"shelf","a":"list","t":"7","pos":"1"})", "seven, first"},
        {R"({"m":"shelf","a":"list","ids":[1,2]})", "two"},
    };
    for (const auto& c : cases) EXPECT_EQ(game(c.body), c.answer) << c.body;

    // A reply set by a call beats even the file with the most conditions.
    server->setReply("shelf.list", "changed");
    EXPECT_EQ(game(R"({"m":"shelf","a":"list","t":7,"pos":1})"), "changed");
    server->setReply("shelf.list", "#refuse 1407 no more");
    const Json refused = Json::parse(game(R"({"m":"shelf","a":"list"})"));
    EXPECT_EQ(refused["errCode"].toInt(), 1407);
    EXPECT_EQ(refused["err"].toString(), "no more");
    // The handler is asked before the set replies, and an empty result passes the request on. It
    // sets a reply while a request is being answered, and the next request must see it.
    server->setRequestHandler([this](const StandinServers::Request& request) -> std::optional<std::string> {
        if (request.values["t"].toInt() != 9) return {};
        server->setReply("shelf.list", "after nine");
        return "nine";
    });
    EXPECT_EQ(game(R"({"m":"shelf","a":"list","t":9})"), "nine");
    EXPECT_EQ(game(R"({"m":"shelf","a":"list","t":1})"), "after nine");
    // Only the files remain after this: t=9 reaches neither the handler nor the set reply.
    server->reset();
    EXPECT_TRUE(server->receivedRequests().empty());
    EXPECT_EQ(game(R"({"m":"shelf","a":"list","t":9})"), "any");
}

TEST_F(StandinTest, RepliesCanRepeatValuesFromEarlierRequests) {
    folder.put("replies/order.php.json", R"#({"name": "$(name|nobody)", "rid": "$(rid|2)"})#");
    EXPECT_EQ(ask("/order.php", "{}").body, R"({"name": "nobody", "rid": "2"})");
    // No file answers this request, yet its values are kept. The quotes in the name must be
    // escaped again when inserted, or the next reply would not be valid JSON.
    game(R"({"m":"shop","a":"buy","name":"\"客\"","rid":1})");
    EXPECT_EQ(ask("/order.php", "{}").body, R"({"name": "\"客\"", "rid": "1"})");
}

TEST_F(StandinTest, PagesAreAnsweredWithoutCompression) {
    folder.put("replies/login.php@reqtype=login.json", "welcome");
    folder.put("files/a.txt", "a file");
    folder.put("secret", "x");
    EXPECT_EQ(ask("/user/login.php", R"({"Head":{"ReqID":1},"Body":{"reqtype":"login"}})").body, "welcome");
    // Conditions look into Body, but the record keeps the whole envelope.
    EXPECT_EQ(server->receivedRequests().back().body["Head"]["ReqID"].toInt(), 1);

    server->setReply("login.php", "#garbage");
    EXPECT_FALSE(Json::parse(ask("/login.php", "{}").body).isWellFormed());
}

TEST_F(StandinTest, RepliesCanApplyOnceOrRequireKeys) {
    folder.put("replies/shop.use.json", "#needs id num\nused");
    folder.put("replies/shop.sell.json", "sold");
    folder.put("bad day/shop.use.json", "#once\n#refuse 6 no");
    folder.put("bad day/shop.sell.json", "#once\n#refuse 6 no");
    // The files of this folder come first. Each is used up by its first request, so the second one
    // falls through to the file in replies.
    server->setRepliesFrom(folder / "bad day");
    for (const char* action : {"use", "sell"})
        EXPECT_EQ(Json::parse(game(fmt::format(R"({{"m":"shop","a":"{}"}})", action)))["errCode"].toInt(), 6);
    EXPECT_EQ(game(R"({"m":"shop","a":"sell"})"), "sold");
    EXPECT_EQ(game(R"({"m":"shop","a":"use","id":1,"num":2})"), "used");
    EXPECT_EQ(Json::parse(game(R"({"m":"shop","a":"use","num":2})"))["errCode"].toInt(), -2);
}

TEST_F(StandinTest, ReplyFilesWithDuplicateKeysAreIgnored) {
    folder.put("replies/shelf.list.json", R"({"n": 1})");
    // The leading #delay line shows that duplicate keys are looked for in the text after it, and
    // the reply falls back to the less specific file.
    folder.put("replies/shelf.list@t=7.json",
               "#delay 0\n"
               R"({"n": 2, "n": 3})");
    EXPECT_EQ(game(R"({"m":"shelf","a":"list","t":7})"), R"({"n": 1})");
}

TEST_F(StandinTest, UnknownRequestsAreRefused) {
    const Json reply = Json::parse(game(R"({"m":"union","a":"list"})"));
    EXPECT_EQ(reply["errCode"].toInt(), -2);
    EXPECT_NE(reply["0"].toString(), "");
    EXPECT_NE(reply["err"].toString(), "");
    EXPECT_FALSE(server->receivedRequests().at(0).isAnswered);
}

TEST_F(StandinTest, ServersWithATokenAnswerOnlyTheProgramThatKnowsIt) {
    const std::string token = server->requireToken(), question = R"({"Body":{"m":"packet","a":"list"}})";
    EXPECT_EQ(ask("", question).statusCode, 403);
    EXPECT_TRUE(server->receivedRequests().empty());
    const Context game{LaunchOptions{.dataFolder = folder, .serverUrlOverride = server->url(), .isOffscreen = true}};
    httpClient().standInToken = token;
    EXPECT_EQ(ask("", question).statusCode, 200);
    EXPECT_EQ(server->receivedRequests().size(), 1u);
}

TEST_F(StandinTest, RequestsAreRecordedUntilRecordingIsStopped) {
    game(R"({"m":"shelf","a":"list"})");
    EXPECT_EQ(server->receivedRequests().size(), 1u);
    // Stopping also drops the request that was recorded above.
    server->stopRecordingRequests();
    game(R"({"m":"shelf","a":"list"})");
    EXPECT_TRUE(server->receivedRequests().empty());
}

TEST_F(StandinTest, StandinServersStopWithoutFinishingSlowReplies) {
    server->setReply("slow", "#delay 30\n{}");
    folder.put("files/large", std::string(12'000'000, 'x'));
    const auto slow = httpClient().send({.url = server->url() + "/slow"}, [](const HttpReply&) {});
    const auto large = httpClient().send({.url = server->url() + "/files/large"}, [](const HttpReply&) {});
    while (server->receivedRequests().empty()) httpClient().poll(0.01);
    // At least one request has arrived by now. The slow reply alone would take 30 seconds, so a
    // stop within 8 cannot have waited for it.
    const auto start = std::chrono::steady_clock::now();
    server = nullptr;
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(8));
    for (int i = 0; i < 20; ++i) StandinServers brief(folder);
}
