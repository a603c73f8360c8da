#include <gtest/gtest.h>
#include <httplib.h>

#include <set>
#include <thread>

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "net/Connection.h"
#include "net/Download.h"
#include "net/Wire.h"
#include "net/requests/Account.h"
#include "net/requests/Bag.h"
#include "net/requests/LineUp.h"
#include "net/requests/Shop.h"
#include "net/requests/Social.h"
#include "tests/TemporaryFolder.h"

namespace {

class NetWire : public testing::Test {
protected:
    static std::string bodyOf(const Request& request, const std::vector<Value::Entry>& values = {}) {
        return Value::parse(packed(request, values).post.value_or(""))["Body"].toJson();
    }

    TemporaryFolder folder;
    Context run{Options{.data = folder, .offscreen = true}};
};

}  // namespace

TEST_F(NetWire, ARequestCarriesItsKeysInTheirForm) {
    const struct {
        const Request& request;
        std::vector<Value::Entry> values;
        const char* body;
    } cases[] = {
        {request::useItem, {{"num", 2}, {"id", 101}}, R"({"id":101,"num":2,"m":"packet","a":"use","v":0})"},
        {request::sellItems, {{"ids", std::vector{3, 14}}}, R"({"ids":"3,14","m":"packet","a":"sell","v":0})"},
        {request::sellItems, {{"ids", 3}}, R"({"ids":"3","m":"packet","a":"sell","v":0})"},
        {request::heroList, {}, R"({"t":"8","m":"packet","a":"list","v":0})"},
        {request::placeHero, {{"id", 7}, {"pos", Value()}}, R"({"subpos":"0","id":7,"m":"fmt","a":"embattle","v":0})"},
        {request::placeHero,
         {{"id", 7}, {"pos", 2}},
         R"({"pos":"2","subpos":"0","id":7,"m":"fmt","a":"embattle","v":0})"},
        {request::buy, {{"id", 1}, {"auto", 1}}, R"({"id":1,"auto":1,"m":"shop","a":"buy","v":0})"},
    };
    for (const auto& c : cases) EXPECT_EQ(bodyOf(c.request, c.values), c.body);

    EXPECT_FALSE(theLog().has("lacks"));
    EXPECT_EQ(bodyOf(request::useItem, {{"item", 5}}), R"({"m":"packet","a":"use","v":0})");
    EXPECT_TRUE(theLog().has("packet/use goes without item"));
}

TEST_F(NetWire, ARequestTellsWhoPlaysWhere) {
    EXPECT_EQ(bodyOf(request::login, {{"uac", "zhang"}, {"SessionId", "s"}}),
              R"({"SessionId":"s","uac":"zhang","chn_flag":"","m":"usr","a":"login","v":0})");
    connection() = {
        .account = "zhang", .sessionKey = "k", .gameServer = "http://game:81/", .server = 3, .version = 5216};
    player().session.accountEnd = "_s3";
    EXPECT_EQ(bodyOf(request::login, {{"uac", "zhang"}}),
              R"({"uac":"zhang_s3","chn_flag":"","m":"usr","a":"login","v":5216,)"
              R"("acc":"zhang_s3","serverKey":"k","idx":3,"url":"http://game:81/"})");
    EXPECT_EQ(
        bodyOf(request::playerInfo),
        R"({"m":"usr","a":"playerInfo","v":5216,"acc":"zhang_s3","serverKey":"k","idx":3,"url":"http://game:81/"})");
}

TEST_F(NetWire, EveryPageHasItsAddressAndForm) {
    connection().gameServer = "http://game:81/";
    connection().device = "phone";
    const std::string login = "http://127.0.0.1:8080/ludra/";
    EXPECT_EQ(packed(request::useItem, {}).url, "http://game:81/");
    EXPECT_EQ(packed(request::checkAccount, {}).url, login + "checkLogin.php");
    EXPECT_EQ(packed(request::createOrder, {}).url, login + "generateOrder.php");

    const HttpRequest order = packed(request::orderState, {{"token", "a&b"}});
    EXPECT_EQ(order.url, "http://127.0.0.1:8080/platform/pay/queryOrder");
    EXPECT_EQ(order.post, "");
    EXPECT_EQ(order.query, (HttpRequest::Fields{{"token", "a&b"}, {"tokentype", "0"}}));

    const HttpRequest version = packed(request::askVersion, {{"os", "android"}});
    EXPECT_EQ(version.url, login + "version.php");
    EXPECT_FALSE(version.post);
    EXPECT_EQ(version.query.front(), (std::pair<std::string, std::string>{"ac", "dwurl"}));

    const Value envelope = Value::parse(*packed(request::signIn, {{"username", "zhang"}}).post);
    EXPECT_EQ(envelope["Head"]["DID"].toString(), "phone");
    EXPECT_EQ(envelope["Body"].toJson(), R"({"reqtype":"login","username":"zhang"})");

    EXPECT_EQ(packed(request::watchedWords, {}).url, "") << "this build has no statistics server";
    settings().set("BI_URL", "http://stats:82");
    EXPECT_EQ(packed(request::watchedWords, {}).url, "http://stats:82/adminchat.php");
    settings().set("NET_TYPE", 2);
    EXPECT_EQ(packed(request::checkAccount, {}).url, "http://127.0.0.1:8080/jeb/checkLogin.php");
    settings().remove("NET_TYPE");

    settings().set("ip", "10.0.0.5:99");
    EXPECT_EQ(packed(request::useItem, {}).url, "http://10.0.0.5:99");
    EXPECT_EQ(packed(request::checkAccount, {}).url, "http://10.0.0.5:99");
    EXPECT_EQ(packed(request::askVersion, {}).url, login + "version.php");
    settings().set("ip", "https://test.example/game");
    EXPECT_EQ(packed(request::useItem, {}).url, "https://test.example/game");

    const Context test{Options{.data = folder, .servers = "http://127.0.0.1:5", .offscreen = true}};
    connection().gameServer = "http://game:81/";
    EXPECT_EQ(packed(request::useItem, {}).url, "http://127.0.0.1:5");
    EXPECT_EQ(packed(request::checkAccount, {}).url, "http://127.0.0.1:5/checkLogin.php");
    EXPECT_EQ(packed(request::orderState, {}).url, "http://127.0.0.1:5/platform/pay/queryOrder");
    EXPECT_EQ(locate("http://far.example:80/files/update.zip?x=1"), "http://127.0.0.1:5/files/update.zip?x=1");
}

TEST(NetAddresses, PagesMoveOneByOne) {
    const TemporaryFolder folder;
    folder.put("tables/data_url.jsonl",
               R"({"id": 0, "VERSION_URL": "http://a/v/ask", "CHECK_LOGIN_URL": "http://b:9/check", )"
               R"("ANDROID_SHEN_SERVER": "https://pay/", "ANDROID_LOGIN_SERVER": "http://c:7/x/login", )"
               R"("IOS_LOGIN_SERVER": "http://d/y", "DEV_LOGIN_SERVER": "http://dev/x", )"
               R"("YUN_LOGIN_SERVER": "http://test/x", "DEV_VERSION_URL": "http://dev/v", "DEV_BI_URL": "http://s"})");
    const Context run{Options{.data = folder / "data", .assets = folder, .offscreen = true}};
    EXPECT_EQ(packed(request::askVersion, {}).url, "http://a/v/ask");
    EXPECT_EQ(packed(request::checkAccount, {}).url, "http://b:9/check");
    EXPECT_EQ(packed(request::createOrder, {}).url, "https://pay/generateOrder.php");
    EXPECT_EQ(packed(request::orderState, {}).url, "http://c:7/platform/pay/queryOrder");
    connection().appStore = true;
    EXPECT_EQ(packed(request::orderState, {}).url, "http://d/platform/pay/queryOrder");

    const struct {
        int build;
        const char *logIn, *updates, *statistics;
    } cases[] = {{99, "http://d", "http://a/v/ask", ""},
                 {101, "http://dev", "http://dev/v", "http://s"},
                 {102, "http://d", "http://dev/v", "http://s"},
                 {103, "http://test", "http://dev/v", "http://s"}};
    for (const auto& c : cases) {
        connection().build = c.build;
        EXPECT_EQ(packed(request::orderState, {}).url, c.logIn + std::string("/platform/pay/queryOrder")) << c.build;
        EXPECT_EQ(packed(request::askVersion, {}).url, c.updates) << c.build;
        EXPECT_EQ(statisticsServer(), c.statistics) << c.build;
    }
}

// Reads the sources, since no test plays every request: send(request::useItem, {{"id", item.id}, {"num", 1}}, …
TEST(NetCatalogue, NoLineIsThereTwiceAndNoScreenSendsAKeyThatItsLineLacks) {
    std::vector<std::string> sources;
    for (const auto& file : std::filesystem::recursive_directory_iterator("src"))
        if (file.is_regular_file()) sources.push_back(Files::readPath(file.path()).value_or(""));
    const auto eachAfter = [&](std::string_view mark, const auto& take) {  // the word behind it and the rest
        for (const std::string_view text : sources)
            for (std::size_t at = 0; (at = text.find(mark, at)) != text.npos;) {
                at += mark.size();
                const std::size_t end = text.find_first_of(",{}); ", at);
                take(std::string(text.substr(at, end - at)), text.substr(std::min(end, text.size())));
            }
    };
    std::map<std::string, std::string_view> lines;
    std::set<std::string_view> told;
    eachAfter("constexpr Request ", [&](const std::string& name, auto rest) {
        lines[name] = rest.substr(0, rest.find('\n'));
        EXPECT_TRUE(told.insert(lines[name]).second) << name << " is there under another name";
    });
    int keys = 0;
    eachAfter("request::", [&](const std::string& name, std::string_view rest) {
        const std::size_t begin = rest.find_first_not_of(", \n");
        if (!rest.starts_with(',') || begin == rest.npos || rest[begin] != '{') return;
        int depth = 1;
        for (std::size_t at = begin + 1; depth > 0 && at < rest.size(); ++at) {
            depth += (rest[at] == '{') - (rest[at] == '}');
            if (depth != 2 || !rest.substr(at).starts_with("{\"")) continue;
            const std::string_view key = rest.substr(at + 1, rest.find('"', at + 2) - at);
            EXPECT_NE(lines[name].find(key), std::string_view::npos) << name << " has no key " << key;
            ++keys;
        }
    });
    EXPECT_GT(keys, 0);
}

TEST(NetDownload, WhatWasSecretStaysSo) {
    const struct {
        const char *from, *to, *leads;
    } cases[] = {{"https://a.example/x/y", "https://b.example/z", "https://b.example/z"},
                 {"https://a.example/x/y", "../z", "https://a.example/z"},
                 {"https://a.example/x/y", "//b.example/z", "https://b.example/z"},
                 {"https://a.example/x/y", "http://a.example/x/y", ""},
                 {"https://a.example/x/y", "HTTP://b.example", ""},
                 {"http://a.example/x", "https://a.example/x", "https://a.example/x"},
                 {"http://a.example/x", "http://b.example/x", "http://b.example/x"}};
    for (const auto& c : cases) EXPECT_EQ(redirected(c.from, c.to), c.leads) << c.to;
}

TEST(NetAddresses, AnHttpsVersionServerNeverLeadsToHttp) {
    const struct {
        const char *versionServer, *reference, *address;
    } cases[] = {{"https://a/version.php", "https://cdn/update.zip", "https://cdn/update.zip"},
                 {"HTTPS://a/version.php", "http://cdn/update.zip", ""},
                 {"https://a/version.php", "HTTP://cdn/update.zip", ""},
                 {"https://a/version.php", "http://cdn/a page", ""},
                 {"https://a/version.php", "https://cdn/a page", "https://cdn/a%20page"},
                 {"https://a/version.php", "https://[cdn/page", ""},  // no address at all
                 {"https://a/version.php", "http://cdn/\a", ""},
                 {"https://a/version.php", "update.zip", ""},  // which counts from the base, and that is http
                 {"http://a/version.php", "update.zip", "http://a/files/update.zip"},
                 {"http://a/version.php", "http://cdn/update.zip", "http://cdn/update.zip"},
                 {"http://a/version.php", "https://cdn/update.zip", "https://cdn/update.zip"},
                 {"http://a/version.php", "http://cdn:x/", ""},
                 {"http://a/version.php", "", ""}};
    for (const auto& c : cases) {
        const TemporaryFolder folder;
        const Value row = Value::object({{"id", 0}, {"base", "http://a/files/"}, {"VERSION_URL", c.versionServer}});
        folder.put("tables/data_url.jsonl", row.toJson());
        const Context run{Options{.data = folder / "data", .assets = folder, .offscreen = true}};
        EXPECT_EQ(offered(c.reference), c.address) << c.versionServer << ' ' << c.reference;
    }
}

TEST(NetDownload, FollowsAFewRedirectsAndSavesTheWholeFile) {
    httplib::Server server;
    server.set_keep_alive_max_count(1);
    int asked = 0;
    server.Get("/round", [&](const httplib::Request&, httplib::Response& response) {
        ++asked;
        response.set_redirect("/round");
    });
    server.Get("/old/update.zip", [](const auto&, auto& response) { response.set_redirect("../new/update.zip"); });
    server.Get("/new/update.zip", [](const auto&, auto& response) { response.set_content("all of it", "text/plain"); });
    const std::string url = fmt::format("http://127.0.0.1:{}", server.bind_to_any_port("127.0.0.1"));
    std::thread thread([&] { server.listen_after_bind(); });
    while (!server.is_running()) std::this_thread::yield();

    const TemporaryFolder folder;
    const Context run{Options{.data = folder, .servers = url, .offscreen = true}};
    Download download;
    std::string end;
    double got = 0;
    const auto fetch = [&](const std::string& what) {
        end.clear();
        download.start({.url = what,
                        .saveTo = folder / "new.zip",
                        .progress = [&](double done, double) { got = done; },
                        .done = [&] { end = "done"; },
                        .failed = [&](const Refusal& refusal) { end = refusal.text; }});
        while (http().busy()) http().pump(0.02);
        return end;
    };
    EXPECT_EQ(fetch("http://elsewhere.example/round"), tr("@wangluoyc"));
    EXPECT_EQ(asked, 6);
    EXPECT_FALSE(std::filesystem::exists(folder / "new.zip"));
    EXPECT_EQ(fetch("http://elsewhere.example/old/update.zip"), "done");
    EXPECT_EQ(got, 9);
    EXPECT_EQ(Files::readPath(folder / "new.zip"), "all of it");

    server.stop();
    thread.join();
}
