#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/Http.h"
#include "standin/Standin.h"
#include "tests/TemporaryFolder.h"

class StandinTest : public testing::Test {
protected:
    HttpReply ask(const std::string& path, const std::string& post) {
        HttpReply got;
        // The loop waits for everything pending on the shared client, not just this request, so
        // that got is filled before it is returned.
        const auto ticket =
            http().send({.url = server->url() + path, .post = post}, [&](const HttpReply& reply) { got = reply; });
        while (http().busy()) http().pump(0.1);
        return got;
    }
    // Game requests are told apart by the body, so one path serves for them all. A reply that was
    // sent uncompressed shows up as "?" instead of passing by accident.
    std::string game(const std::string& body) {
        return inflate(ask("/anything", "{\"Body\":" + body + "}").body).value_or("?");
    }

    // Members are destroyed in reverse order, so the server stops before the folder it reads from
    // goes away.
    const TemporaryFolder folder;
    std::unique_ptr<Standin> server = std::make_unique<Standin>(folder);
    const Context run{Options{.data = folder, .assets = folder / "none", .offscreen = true}};
};

TEST_F(StandinTest, TheMostTellingAnswerWins) {
    folder.put("replies/shelf.list.json", "any");
    folder.put("replies/shelf.list@t=7.json", "seven");
    folder.put("replies/shelf.list@t=7&pos=1.json", "seven, first");
    // A list is compared by its compact JSON text, while numbers also match when they are sent as
    // text: "t":"7" fits @t=7.
    folder.put("replies/shelf.list@ids=[1,2].json", "two");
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

    server->answer("shelf.list", "changed");
    EXPECT_EQ(game(R"({"m":"shelf","a":"list","t":7,"pos":1})"), "changed");
    // The first word after #refuse becomes errCode as a number and the rest becomes err.
    server->answer("shelf.list", "#refuse 1407 no more");
    const Value refused = Value::parse(game(R"({"m":"shelf","a":"list"})"));
    EXPECT_EQ(refused["errCode"].toInt(), 1407);
    EXPECT_EQ(refused["err"].toString(), "no more");
    server->onRequest([this](const Standin::Request& request) -> std::optional<std::string> {
        // Returning nothing leaves the request to the usual search, so t=1 below gets the reply
        // that was set during t=9.
        if (request.values["t"].toInt() != 9) return {};
        server->answer("shelf.list", "after nine");
        return "nine";
    });
    EXPECT_EQ(game(R"({"m":"shelf","a":"list","t":9})"), "nine");
    EXPECT_EQ(game(R"({"m":"shelf","a":"list","t":1})"), "after nine");
    server->clear();
    EXPECT_TRUE(server->requests().empty());
    EXPECT_EQ(game(R"({"m":"shelf","a":"list","t":9})"), "any");
}

TEST_F(StandinTest, ItRepeatsWhatTheGameSaid) {
    // The raw string needs a delimiter of its own, because the text contains a closing bracket
    // followed by a quote. The part after the bar is used until some request has sent the key.
    folder.put("replies/order.php.json", R"#({"name": "$(name|nobody)", "rid": "$(rid|2)"})#");
    EXPECT_EQ(ask("/order.php", "{}").body, R"({"name": "nobody", "rid": "2"})");
    game(R"({"m":"shop","a":"buy","name":"\"客\"","rid":1})");
    EXPECT_EQ(ask("/order.php", "{}").body, R"({"name": "\"客\"", "rid": "1"})");
}

TEST_F(StandinTest, PagesAnswerPlainly) {
    folder.put("replies/login.php@reqtype=login.json", "welcome");
    folder.put("files/a.txt", "a file");
    folder.put("secret", "x");
    // A page is found by the last part of its path, so the folder before login.php does not count.
    EXPECT_EQ(ask("/user/login.php", R"({"Head":{"ReqID":1},"Body":{"reqtype":"login"}})").body, "welcome");
    EXPECT_EQ(server->requests().back().body["Head"]["ReqID"].toInt(), 1);

    server->answer("login.php", "#garbage");
    EXPECT_FALSE(Value::parse(ask("/login.php", "{}").body).ok());
}

TEST_F(StandinTest, AnAnswerMayCountOnceOrNeedSomething) {
    folder.put("replies/shop.use.json", "#needs id num\nused");
    folder.put("replies/shop.sell.json", "sold");
    folder.put("bad day/shop.use.json", "#once\n#refuse 6 no");
    folder.put("bad day/shop.sell.json", "#once\n#refuse 6 no");
    // These files go before those in replies, but #once lets each refuse a single time. The second
    // sell is therefore sold.
    server->answerFrom(folder / "bad day");
    for (const char* action : {"use", "sell"})
        EXPECT_EQ(Value::parse(game(fmt::format(R"({{"m":"shop","a":"{}"}})", action)))["errCode"].toInt(), 6);
    EXPECT_EQ(game(R"({"m":"shop","a":"sell"})"), "sold");
    EXPECT_EQ(game(R"({"m":"shop","a":"use","id":1,"num":2})"), "used");
    // Without id the file does not apply, and the request is refused with the same code as an
    // unknown one.
    EXPECT_EQ(Value::parse(game(R"({"m":"shop","a":"use","num":2})"))["errCode"].toInt(), -2);
}

TEST_F(StandinTest, AnAnswerThatSaysSomethingTwiceIsLeftOut) {
    folder.put("replies/shelf.list.json", R"({"n": 1})");
    folder.put("replies/shelf.list@t=7.json",
               "#delay 0\n"
               R"({"n": 2, "n": 3})");
    EXPECT_EQ(game(R"({"m":"shelf","a":"list","t":7})"), R"({"n": 1})");
}

TEST_F(StandinTest, WhatItDoesNotKnowItRefuses) {
    // The refusal fills both "0" and errCode with err, so it can be read in either form of reply.
    // The request is still recorded, but not as known.
    const Value reply = Value::parse(game(R"({"m":"union","a":"list"})"));
    EXPECT_EQ(reply["errCode"].toInt(), -2);
    EXPECT_NE(reply["0"].toString(), "");
    EXPECT_NE(reply["err"].toString(), "");
    EXPECT_FALSE(server->requests().at(0).known);
}

TEST_F(StandinTest, WithATokenOnlyTheProgramThatKnowsItIsAnswered) {
    const std::string token = server->requireToken(), question = R"({"Body":{"m":"packet","a":"list"}})";
    EXPECT_EQ(ask("", question).status, 403);
    // A request without the token leaves no trace, which is why the count below is 1 after two
    // requests.
    EXPECT_TRUE(server->requests().empty());
    // From here on the name game means this context and hides the fixture's method, so the
    // question carries its own envelope.
    const Context game{Options{.data = folder, .servers = server->url(), .offscreen = true}};
    http().serversToken = token;
    EXPECT_EQ(ask("", question).status, 200);
    EXPECT_EQ(server->requests().size(), 1u);
}

TEST_F(StandinTest, RequestsAreKeptOnlyForThoseWhoReadThem) {
    game(R"({"m":"shelf","a":"list"})");
    EXPECT_EQ(server->requests().size(), 1u);
    server->forgetRequests();
    game(R"({"m":"shelf","a":"list"})");
    EXPECT_TRUE(server->requests().empty());
}

TEST_F(StandinTest, ItStopsAtOnce) {
    server->answer("slow", "#delay 30\n{}");
    folder.put("files/large", std::string(12'000'000, 'x'));
    const auto slow = http().send({.url = server->url() + "/slow"}, [](const HttpReply&) {});
    const auto large = http().send({.url = server->url() + "/files/large"}, [](const HttpReply&) {});
    while (server->requests().empty()) http().pump(0.01);
    const auto start = std::chrono::steady_clock::now();
    // The server goes while one reply is still being held back for 30 seconds. Waiting for it
    // would break the limit of 8.
    server = nullptr;
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(8));
    // Servers that never got a request must stop cleanly too, even in quick succession.
    for (int i = 0; i < 20; ++i) Standin brief(folder);
}
