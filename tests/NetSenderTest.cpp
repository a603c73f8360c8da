#include <gtest/gtest.h>

#include "data/Player.h"
#include "engine/Clock.h"
#include "engine/Control.h"
#include "engine/Http.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "engine/Soon.h"
#include "engine/Tasks.h"
#include "net/Connection.h"
#include "net/NetFace.h"
#include "net/Standing.h"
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
#include "standin/Standin.h"
#include "tests/TemporaryFolder.h"

namespace {

using Story = std::vector<std::string>;

struct Witness : NetFace {
    explicit Witness(Story& told) : story(told) {}
    std::shared_ptr<void> wait() override {
        story.push_back("waits");
        return {nullptr, [this](void*) { story.push_back("goes on"); }};
    }
    void tip(const std::string& text) override { story.push_back("tip " + text); }
    void sessionOver(const std::string& text) override { story.push_back("over " + text); }
    void uncover() override { ++uncovered; }
    Story& story;
    static inline int uncovered = 0;
};

// A screen that asks, servers that answer, and all that happens in one list. Texts appear by their keys.
class NetSender : public testing::Test {
protected:
    NetSender() {
        setNetFace(std::make_unique<Witness>(story));
        Witness::uncovered = 0;
    }
    static std::string package() {
        static const TemporaryFolder folder;
        folder.put("tables/data_error_error.jsonl",
                   "{\"id\": 6, \"prompt\": \"秘籍已满\"}\n{\"id\": 10000, \"prompt\": \"操作成功\"}\n");
        return folder;
    }

    Answer telling(const std::string& name = "") {
        return {
            .keep = [this, name](const Value&) { story.push_back("keep" + name); },
            .then = [this, name](const Value&) { story.push_back("then" + name); },
            .failed = [this, name](
                          const Refusal& refusal) { story.push_back(fmt::format("failed{} {}", name, refusal.code)); }};
    }
    Story& finish() {
        for (int i = 0; i < 1000 && http().busy(); ++i) pump();
        EXPECT_FALSE(http().busy());
        return story;
    }
    static void pump() {
        theClock().advance(0.02, 0.02);
        http().pump(0.02);
    }
    void pass(double seconds) {
        theClock().advance(seconds, seconds);
        tasks().step(seconds, seconds);
        finish();
    }
    std::size_t arrived() const { return server.requests().size(); }

    TemporaryFolder folder;
    Standin server{folder};
    Context run{Options{.data = folder, .assets = package(), .servers = server.url(), .offscreen = true}};
    Story story;
    std::unique_ptr<Scope> screen = std::make_unique<Scope>();
};

}  // namespace

TEST_F(NetSender, OneRuleJudgesEveryReply) {
    const Story accepted = {"waits", "goes on", "keep", "then"};
    const auto refused = [](const std::string& said, int code) {
        return said.empty() ? Story{"waits", "goes on", fmt::format("failed {}", code)}
                            : Story{"waits", "goes on", said, fmt::format("failed {}", code)};
    };
    const std::string endless(600'000, 'x'), asMuchAsCanBeRead(300, 'x');
    const struct {
        std::string reply;
        Story story;
    } cases[] = {
        {R"({"0": "", "1": 300})", accepted},
        {R"({"0": 0, "1": []})", accepted},
        {R"({"err": "", "errCode": 5, "rtnObj": {}})", accepted},
        {R"([])", accepted},
        {R"({"err": "", "rtnObj": {"success": 0}})", accepted},
        {R"({"err": "", "rtnObj": {"success": 1}})", refused("tip @ServerError", 0)},
        {R"({"errCode": 6})", refused("tip 秘籍已满", 6)},
        {R"({"0": "6"})", refused("tip 秘籍已满", 6)},
        {R"({"err": "x", "errCode": 6})", refused("tip 秘籍已满", 6)},
        {R"({"0": "银币不足"})", refused("tip 银币不足", 0)},
        {R"({"err": "今日次数已用完", "errCode": 777})", refused("tip 今日次数已用完", 777)},
        {R"({"0": "777"})", refused("tip @ServerError", 777)},
        {R"({"err": "SysMessage:说得太快了", "errCode": 99})", refused("tip 说得太快了", 99)},
        {R"({"err": "短", "errCode": 99})", refused("tip 短", 99)},
        {R"({"err": "x", "errCode": 10000})", refused("", 10000)},
        {R"({"err": "x", "errCode": 100011})", refused("over @chongxindl", 100011)},
        {R"({"err": "x", "errCode": 100014})", refused("over @banbencw", 100014)},
        {R"({"err": "x", "errCode": 101})", refused("over @HintSDKError", 101)},
        {R"({"0": "91_11"})", refused("over @HintSDKError", 101)},
        {fmt::format(R"({{"0": "{}"}})", endless), refused("tip " + asMuchAsCanBeRead, 0)},
    };
    for (const auto& c : cases) {
        server.answer("packet.use", c.reply);
        story.clear();
        send(*screen, request::useItem, {{"id", 1}}, telling());
        Witness::uncovered = 0;
        EXPECT_EQ(finish(), c.story) << c.reply;
        EXPECT_EQ(Witness::uncovered, c.story == accepted ? 0 : 1) << c.reply;
    }
}

TEST_F(NetSender, APlaceThatDoesNotExistIsNotSent) {
    const struct {
        const Request& request;
        int place, slot;
        const char* told;
    } cases[] = {{request::putOn, 0, 1, "tip @zhuangbeipos1"},
                 {request::putOnSpirit, 7, 7, "tip @zhuangbeipos1"},
                 {request::putOnSpirit, 6, 15, "tip @zhuangbeipos2"}};
    for (const auto& c : cases) {
        story.clear();
        send(*screen, c.request, {{"pos", c.place}, {"subpos", c.slot}, {"id", "e1"}}, telling());
        EXPECT_EQ(finish(), (Story{"waits", "goes on", c.told, "failed 0"})) << c.place << " " << c.slot;
    }
    EXPECT_EQ(arrived(), 0u);

    server.answer("fmt.embattle", R"({"0": ""})");
    story.clear();
    send(*screen, request::putOnSpirit, {{"pos", 6}, {"subpos", 14}, {"id", "e1"}}, telling());
    EXPECT_EQ(finish().back(), "then");
}

TEST_F(NetSender, WhatIsToldIsTheSameInEveryEnvelope) {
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
        server.answer("packet.list", c.reply);
        std::string told;
        send(*screen, request::itemList, {}, {.then = [&](const Value& reply) { told = reply.toJson(); }});
        finish();
        EXPECT_EQ(told, c.told) << c.reply;
    }
}

TEST_F(NetSender, GoldThatAPriceComesWithCountsAtOnce) {
    const struct {
        const Request& request;
        const char *action, *reply;
    } cases[] = {{request::stageTriesPrice, "battle.batBuy", R"({"0": "", "spend": 50, "gold": 111})"},
                 {request::snatching, "snatch.list", R"({"0": "", "1": {"gold": 222}})"}};
    for (const auto& c : cases) {
        server.answer(c.action, c.reply);
        send(*screen, c.request, {}, telling());
        finish();
        EXPECT_NE(std::string_view(c.reply).find(std::to_string(player().gold())), std::string_view::npos) << c.reply;
    }
}

TEST_F(NetSender, MoneyIsHeardFromAListInEitherForm) {
    for (const char* reply : {R"({"0": "", "1": [5, 700]})", R"({"0": "", "1": {"2": "800", "1": "5"}})"}) {
        server.answer("card.sell", reply);
        send(*screen, request::sellHeroes, {{"cids", 1}}, telling());
        finish();
        EXPECT_EQ(player().silver(), Value::parse(reply)["1"][1].toLong()) << reply;
    }
}

TEST_F(NetSender, ACodeMayRefuseBesideAnEmptyText) {
    const struct {
        const Request& request;
        const char *action, *reply, *end;
    } cases[] = {
        {request::refineBook, "gong.propUp", R"({"err": "", "errCode": 6, "errmsg": "今日不宜"})", "failed 6"},
        {request::refineBook, "gong.propUp", R"({"errCode": 6, "errmsg": "今日不宜"})", "failed 6"},
        {request::refineBook, "gong.propUp", R"({"errCode": -2, "errmsg": "今日不宜"})", "failed -2"},
        {request::refineBook, "gong.propUp", R"({"errCode": 0, "errmsg": "", "update": {"silver": 5}})", "then"},
        {request::reforge, "equip.prop", R"({"errCode": -2, "5": 1, "6": 1})", "then"},
    };
    for (const auto& c : cases) {
        server.answer(c.action, c.reply);
        story.clear();
        send(*screen, c.request, {{"id", 1}}, telling());
        EXPECT_EQ(finish().back(), c.end) << c.reply;
        EXPECT_EQ(std::ranges::count(story, "tip 今日不宜"), std::string_view(c.end).starts_with("failed")) << c.reply;
    }
}

TEST_F(NetSender, AnyCodeOfTheLoginServerIsARefusal) {
    for (const auto& [reply, end] : {std::pair{R"({"errCode": 0, "rtnObj": {}})", "then"},
                                     {R"({"errCode": -3})", "failed -3"},
                                     {R"({"errCode": 6, "err": ""})", "failed 6"}}) {
        server.answer("login.list", reply);
        send(*screen, request::serverList, {}, telling());
        EXPECT_EQ(finish().back(), end) << reply;
    }
}

TEST_F(NetSender, ANumberOfItsOwnIsNoRefusal) {
    server.answer("detainDart.robDart", R"({"0": "1"})");
    const Request robbery{"detainDart", "robDart", {"otherID"}, {}, Request::GameValues};
    send(*screen, robbery, {}, telling());
    EXPECT_EQ(finish().back(), "then");
}

TEST_F(NetSender, WhatLetsSomebodyInIsNotLogged) {
    connection().account = "zhang";
    connection().sessionKey = "secret1";
    settings().set("traffic", 1);
    server.answer("shop.buy", R"({"0": "", "1": "told"})");
    server.answer("usr.login", R"({"0": "", "4": "secret2"})");
    send(*screen, request::buy, {{"id", 4001}, {"n", 1}}, telling());
    finish();
    send(*screen, request::login, {{"SessionId", "secret3"}, {"uac", "zhang"}}, telling());
    finish();
    EXPECT_TRUE(theLog().has("4001"));
    EXPECT_TRUE(theLog().has("told"));
    for (const std::string& line : theLog().lines()) EXPECT_EQ(line.find("secret"), line.npos) << line;
}

TEST_F(NetSender, ABadDayEndsOnceAndNothingIsBoughtTwice) {
    connection().account = "zhang";
    connection().sessionKey = "secret";
    for (const char* day : {"#cut", "#garbage", "#status 500", R"({"0": )", "null", R"("text")"}) {
        server.clear();
        server.answer("shop.buy", day);
        story.clear();
        send(*screen, request::buy, {{"id", 4001}, {"n", 1}}, telling());
        EXPECT_EQ(finish(), (Story{"waits", "goes on", "tip @netUnsure", "failed 0"})) << day;
        EXPECT_EQ(arrived(), 1u) << day;
    }
    EXPECT_EQ(Witness::uncovered, 6);
    EXPECT_FALSE(theLog().has("secret"));
}

TEST_F(NetSender, WhoLogsInAsksOnceMoreByHimself) {
    for (const Request* request : {&request::login, &request::checkAccount}) {
        server.clear();
        for (const char* name : {"usr.login", "checkLogin.php", "login.login"}) server.answer(name, "#once\n#cut");
        send(*screen, *request, {{"SessionId", "s"}}, telling());
        EXPECT_EQ(finish().back(), "then");
        EXPECT_EQ(arrived(), 2u);
    }
}

TEST_F(NetSender, OnlyWhatMayHaveBeenDoneIsDoubtful) {
    const struct {
        const Request& request;
        const char *answer, *end;
        std::vector<Value::Entry> values = {};
    } cases[] = {{request::buy, "#cut", "doubtful"},
                 {request::buy, "#refuse 6", "failed"},
                 {request::itemList, "#cut", "failed"},
                 {request::putOn, "#cut", "failed", {{"pos", 0}}}};  // which is never sent
    for (const auto& c : cases) {
        server.answer(nameOf(c.request).replace(nameOf(c.request).find('/'), 1, "."), c.answer);
        story.clear();
        send(*screen, c.request, c.values,
             {.failed = [&](const Refusal&) { story.push_back("failed"); },
              .doubtful = [&] { story.push_back("doubtful"); }});
        EXPECT_EQ(finish().back(), c.end) << nameOf(c.request) << ' ' << c.answer;
    }
}

TEST_F(NetSender, WhatOnlyAsksIsAskedAgain) {
    int asked = 0;
    server.onRequest([&](const Standin::Request&) { return ++asked < 3 ? "#cut" : R"({"st": 3})"; });
    send(*screen, request::askVersion, {{"version", 5216}}, telling());
    EXPECT_EQ(finish().back(), "then");
    EXPECT_EQ(asked, 3);

    asked = -9;
    send(*screen, request::askVersion, {}, telling());
    EXPECT_EQ(finish().back(), "failed 0");
    EXPECT_EQ(asked, -6);

    server.onRequest([&](const Standin::Request&) { return ++asked == 1 ? "#cut" : R"({"0": ""})"; });
    asked = 0;
    story.clear();
    send(*screen, request::itemList, {}, telling());
    EXPECT_EQ(finish(), (Story{"waits", "goes on", "keep", "then"})) << "the game servers, too";
    EXPECT_EQ(asked, 2);
}

TEST_F(NetSender, APollGoesOnAfterEveryAnswerUntilItsScreenIsGone) {
    int asked = 0;
    server.onRequest([&](const Standin::Request&) { return ++asked == 2 ? "#cut" : R"({"0": ""})"; });
    poll(*screen, 5, {request::useItem, {{"id", 1}}, telling()});
    for (const int expected : {1, 2, 3}) {
        pass(4);
        EXPECT_EQ(asked, expected - 1);
        pass(2);
        EXPECT_EQ(asked, expected);
    }
    EXPECT_EQ(story, (Story{"keep", "then", "failed 0", "keep", "then"}));
    screen->end();
    pass(6);
    EXPECT_EQ(asked, 3);
}

TEST_F(NetSender, NoOneNoEndsTheAsking) {
    int asked = 0;
    server.onRequest([&](const Standin::Request&) { return ++asked < 3 ? "#refuse 6" : R"({"0": ""})"; });
    fetch(*screen, {request::itemList, {}, telling()});
    finish();
    for (int i = 0; i < 3; ++i) pass(20);
    EXPECT_EQ(asked, 3);
    EXPECT_EQ(story, (Story{"waits", "goes on", "tip 秘籍已满", "keep", "then"}));

    asked = 0;
    player().login(Value::parse(R"({"1": {"id": 5}})"));
    standing().ask();
    finish();
    for (int i = 0; i < 3; ++i) pass(20);
    EXPECT_EQ(asked, 3) << "nor that for his figures";
}

TEST_F(NetSender, MoneyThatAnAnswerDoesNotTellIsMissed) {
    const struct {
        const Request& request;
        const char* reply;
        bool missed;
    } cases[] = {{request::sellBooks, R"({"0": "", "2": 550})", false},
                 {request::sellBooks, R"({"0": "", "1": [30, 550]})", true},
                 {request::mysteryShop, R"({"0": "", "5": 1, "4": 2})", false},
                 {request::mysteryShop, R"({"0": "", "5": 3, "3": {}})", true}};
    for (const auto& c : cases) {
        const std::size_t before = theLog().missing().size();
        server.answer(nameOf(c.request).replace(nameOf(c.request).find('/'), 1, "."), c.reply);
        send(*screen, c.request);
        finish();
        EXPECT_EQ(theLog().missing().size(), before + c.missed) << c.reply;
    }
}

TEST(NetAlone, ConnectionsThatWereNeverMadeAreTriedAgain) {
    const TemporaryFolder folder;
    const Context run{Options{.data = folder, .servers = "http://127.0.0.1:1", .offscreen = true}};
    Story story;
    setNetFace(std::make_unique<Witness>(story));
    Scope screen;
    int why = -1;
    send(screen, request::buy, {}, {.failed = [&](const Refusal& refusal) { why = refusal.why; }});
    while (http().busy()) http().pump(0.02);
    EXPECT_EQ(why, Refusal::NoAnswer);
    const auto& lines = theLog().lines();
    EXPECT_EQ(std::count_if(lines.begin(), lines.end(), [](const auto& line) { return line.find(":1") != line.npos; }),
              2);
    ASSERT_EQ(story.size(), 3u);
    EXPECT_EQ(story[2].find('@'), std::string::npos) << "the text is there: " << story[2];
}

TEST(NetAlone, EveryEndOfAConnectionHasItsText) {
    const TemporaryFolder folder;
    const Context run{Options{.data = folder, .assets = folder, .offscreen = true}};
    using End = HttpReply::End;
    const struct {
        End end;
        bool sent, posts;
        Refusal::Why why;
        const char* text;
    } cases[] = {
        {End::NoNetwork, false, true, Refusal::NoNetwork, "@wangluocw"},
        {End::NoAnswer, false, true, Refusal::NoAnswer, "@wangluoljyc"},
        {End::TimedOut, false, true, Refusal::TimedOut, "@wangluoyc"},
        {End::TimedOut, true, true, Refusal::TimedOut, "@netUnsure"},
        {End::TimedOut, true, false, Refusal::TimedOut, "@wangluoyc"},
        {End::Cut, true, true, Refusal::Cut, "@netUnsure"},
        {End::Answered, true, false, Refusal::Garbage, "@wangluoyc"},
    };
    for (const auto& c : cases) {
        HttpRequest asked;
        if (c.posts) asked.post = "";
        const Refusal refusal = refusalOf({.end = c.end, .sent = c.sent}, asked);
        EXPECT_EQ(refusal.why, c.why);
        EXPECT_EQ(refusal.text, c.text) << int(c.end) << c.sent << c.posts;
    }
}

TEST_F(NetSender, LateAnswersReachOnlyThePlayersThings) {
    server.answer("packet.use", "#delay 0.1\n{\"0\": \"\"}");
    server.answer("packet.sell", "#delay 0.1\n#refuse 6");
    send(*screen, request::useItem, {}, telling(" use"));
    send(*screen, request::sellItems, {}, telling(" sale"));
    screen.reset();
    finish();
    std::sort(story.begin(), story.end());  // either may be the first
    EXPECT_EQ(story, (Story{"goes on", "goes on", "keep use", "waits", "waits"}));
}

// What each answer tells, whenever it comes, and what becomes of it.
TEST_F(NetSender, AnAnswerIsAsOldAsItsQuestion) {
    Freshness things;
    std::string known;
    const auto list = [&](const std::string& answer, const std::string& what) {
        server.answer("packet.list", answer);
        send(*screen, request::itemList, {},
             {.keep = [&, what](const Value&) { known = things.acceptWhole() ? what : known; }});
    };
    EXPECT_TRUE(things.outdated());
    list("#delay 0.3\n{}", "old");
    while (arrived() < 1) pump();
    list("{}", "new");
    finish();
    EXPECT_EQ(known, "new");
    EXPECT_FALSE(things.outdated());

    list("#delay 0.3\n{}", "from before the sale");
    while (arrived() < 3) pump();
    server.answer("packet.sell", "{}");
    send(*screen, request::sellItems, {}, {.keep = [&](const Value&) {
        EXPECT_TRUE(things.acceptPart());
        known = "sold";
    }});
    finish();
    EXPECT_EQ(known, "sold");
    EXPECT_FALSE(things.outdated());

    server.answer("packet.sell", "#delay 0.3\n{}");
    send(*screen, request::sellItems, {}, {.keep = [&](const Value&) { EXPECT_FALSE(things.acceptPart()); }});
    while (arrived() < 5) pump();
    list("{}", "with or without what was sold");
    finish();
    EXPECT_TRUE(things.outdated());

    list("{}", "again");
    finish();
    EXPECT_FALSE(things.outdated());
    server.answer("packet.sell", "#cut");
    list("#delay 0.3\n{}", "asked before that got lost");
    send(*screen, request::sellItems);
    finish();
    EXPECT_TRUE(things.outdated());
    list("{}", "asked later");
    finish();
    EXPECT_FALSE(things.outdated());
}

TEST_F(NetSender, WhatIsHandedOverOnceMayHaveGoneWithALostAnswer) {
    for (const auto& [request, outdates] : {std::pair{&request::escorts, true}, {&request::itemList, false}}) {
        Freshness things;
        things.acceptWhole();
        int asked = 0;
        server.onRequest([&](const Standin::Request&) { return ++asked == 1 ? "#lost" : "{}"; });
        send(*screen, *request, {}, {.quiet = true});
        finish();
        EXPECT_EQ(asked, 2);
        EXPECT_EQ(things.outdated(), outdates) << nameOf(*request);
    }
}

TEST_F(NetSender, AfterANewLoginLateAnswersAreNobodysThings) {
    server.answer("packet.use", "#delay 0.1\n{\"0\": \"\"}");
    send(*screen, request::useItem, {}, telling());
    run.forgetModels();
    EXPECT_EQ(finish().back(), "then");
    EXPECT_EQ(std::count(story.begin(), story.end(), "keep"), 0);
}

TEST_F(NetSender, AStepIsOpenUntilItsAnswerAndAQuestionNever) {
    server.answer("packet.use", "#delay 0.1\n{\"0\": \"\"}");
    server.answer("packet.list", "#delay 0.1\n{\"0\": \"\"}");
    send(*screen, request::itemList, {}, telling());
    EXPECT_FALSE(isStepOpen());
    send(*screen, request::useItem, {},
         {.then = [&](const Value&) { story.push_back(isStepOpen() ? "open" : "over"); }});
    EXPECT_TRUE(isStepOpen());
    EXPECT_EQ(std::ranges::count(finish(), "over"), 1);
}

TEST_F(NetSender, TheTouchedControlIsHeldUntilTheLastAnswer) {
    server.answer("packet.use", "{\"0\": \"\"}");
    server.answer("packet.extend", "#delay 0.05\n#cut");
    Button button;
    button.setTap([&] {
        send(*screen, request::useItem, {}, {.then = [&](const Value&) {
            story.push_back("used");
            send(*screen, request::extendBag);
        }});
    });
    button.press();
    EXPECT_FALSE(button.takesTouches());
    while (std::count(story.begin(), story.end(), "used") == 0) pump();
    EXPECT_FALSE(button.takesTouches()) << "what an answer sends holds on";
    finish();
    EXPECT_TRUE(button.takesTouches());

    button.setTap([&] { send(*screen, request::heartbeat, {}, {.quiet = true}); });
    button.press();
    EXPECT_TRUE(button.takesTouches()) << "nobody waits for what is quiet";
}

TEST_F(NetSender, SeveralAnswerInTheirOrder) {
    server.answer("packet.list@t=7", "#delay 0.1\n{\"0\": \"\", \"1\": [7]}");
    server.answer("packet.list@t=8", "#refuse 6");
    server.answer("packet.list@t=1", R"({"0": "", "1": [1]})");
    std::string replies;
    sendAll(*screen,
            {{request::itemList, {}, telling(" a")}, {request::heroList, {}, telling(" b")}, {request::equipmentList}},
            [&](const std::vector<Value>& all) { replies = Value(all).toJson(); });
    EXPECT_EQ(finish(), (Story{"waits", "goes on", "keep a", "then a", "tip 秘籍已满", "failed b 6"}));
    EXPECT_EQ(replies, R"([{"1":[7]},null,{"1":[1]}])");

    bool done = false;
    sendAll(*screen, {}, [&](const std::vector<Value>&) { done = true; });
    EXPECT_FALSE(done) << "never inside the call";
    deliverSoon();
    EXPECT_TRUE(done);
}

TEST_F(NetSender, TheLineKnowsWhereItsReplyTellsTheMoney) {
    const struct {
        const Request& request;
        const char* reply;
        long long gold, silver, price = 0;  // in gold, which is taken off where no answer tells it
    } cases[] = {{request::takeWork, R"({"err": "", "rtnObj": {"gold": 11}})", 11, 0, 5},
                 {request::refineBook, R"({"0": "", "update": {"silver": 12}})", 11, 12},
                 {request::strengthenCostume, R"(["", {}, 13])", 11, 13},
                 {request::useItem, R"({"0": "", "5": true})", 6, 13, 5}};
    for (const auto& c : cases) {
        bool kept = false;
        server.answer(nameOf(c.request).replace(nameOf(c.request).find('/'), 1, "."), c.reply);
        send(*screen, c.request, {},
             {.keep = [&](const Value&) { kept = player().gold() == c.gold && player().silver() == c.silver; },
              .price = {.first = c.price}});
        finish();
        EXPECT_TRUE(kept) << c.reply << ' ' << player().gold() << ' ' << player().silver();
    }
}

TEST_F(NetSender, NobodyWaitsForWhatIsQuiet) {
    server.answer("packet.list@t=7", "{}");
    server.answer("packet.list@t=8", "#delay 1\n{}");
    Answer quiet = telling(" quiet");
    quiet.quiet = true;
    const auto done = [this](const auto&) { story.push_back("done"); };
    sendAll(*screen, {{request::heroList, {}, quiet}, {request::itemList, {}, telling()}}, done);
    while (story.size() < 2 && http().busy()) {
        http().pump(0.02);
        theClock().advance(2, 2);
        tasks().step(2, 2);
    }
    EXPECT_EQ(story, (Story{"waits", "goes on", "keep", "then", "done"}));
    EXPECT_EQ(finish(), (Story{"waits", "goes on", "keep", "then", "done", "keep quiet", "then quiet"}));

    story.clear();
    Answer other = telling();
    other.quiet = true;
    sendAll(*screen, {{request::heroList, {}, quiet}, {request::itemList, {}, other}}, done);
    EXPECT_EQ(finish(), (Story{"keep", "then", "keep quiet", "then quiet", "done"}));
}

TEST_F(NetSender, TheSameTroubleIsToldOnce) {
    server.answer("packet.list", "#status 502");
    sendAll(*screen, {{request::itemList}, {request::heroList}, {request::petList}});
    EXPECT_EQ(finish(), (Story{"waits", "goes on", "tip @wangluoyc"}));
}

TEST_F(NetSender, QuietRequestsShowNothingAndOwnWordsReplaceTheTip) {
    server.answer("usr.heart", "#refuse 100011");
    Answer answer = telling();
    answer.quiet = true;
    send(*screen, request::heartbeat, {}, answer);
    EXPECT_EQ(finish(), (Story{"failed 100011"}));

    server.answer("usr.heart", "#refuse 6");
    story.clear();
    answer.quiet = false;
    answer.ownWords = true;
    send(*screen, request::heartbeat, {}, answer);
    EXPECT_EQ(finish(), (Story{"waits", "goes on", "failed 6"}));
}
