/*
 * Checks how requests become addresses, query fields and JSON bodies, how addresses sent by a
 * server are resolved, and how a download follows redirects. Most tests only encode: they change
 * connection details, settings or a table file, call encodeRequest and compare the resulting text,
 * so nothing is sent. These tests first create a Context, then change shared state through
 * accessors such as connectionDetails(), settings() and player(), so the order of statements
 * within a test matters. The last test is different and talks to a real HTTP server on its own
 * thread. Another one reads the source tree as text.
 */
#include <gtest/gtest.h>
#include <httplib.h>

#include <set>
#include <thread>

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "net/ConnectionDetails.h"
#include "net/Download.h"
#include "net/Wire.h"
#include "net/requests/Account.h"
#include "net/requests/Bag.h"
#include "net/requests/LineUp.h"
#include "net/requests/Shop.h"
#include "net/requests/Social.h"
#include "tests/TemporaryFolder.h"

namespace {

// The folder is declared before the Context because the Context's options use it. Members are
// destroyed in reverse order, so the folder also outlives the Context.
class NetWire : public testing::Test {
protected:
    // Returns only the "Body" part of the envelope, written out as JSON again, so a comparison
    // does not depend on the rest of the envelope but does depend on the order of the keys.
    static std::string bodyOf(const RequestType& request, const std::vector<Json::Entry>& values = {}) {
        return Json::parse(encodeRequest(request, values).postBody.value_or(""))["Body"].toJson();
    }

    TemporaryFolder folder;
    Context run{LaunchOptions{.dataFolder = folder, .isOffscreen = true}};
};

}  // namespace

TEST_F(NetWire, RequestBodiesContainTheirKeysInTheExpectedForm) {
    // The order of the keys comes from the request type and not from the caller: useItem is given
    // num before id, but its body has id first.
    const struct {
        const RequestType& request;
        std::vector<Json::Entry> values;
        // The form of a value depends on the key. For "ids" a list becomes "3,14" and a single 3
        // becomes "3", while "id" stays a number. A null value, as for "pos", drops the key, and
        // "subpos" is written although the caller does not pass it.
        const char* body;
    } cases[] = {
        {request::useItem, {{"num", 2}, {"id", 101}}, R"({"id":101,"num":2,"m":"packet","a":"use","v":0})"},
        {request::sellItems, {{"ids", std::vector{3, 14}}}, R"({"ids":"3,14","m":"packet","a":"sell","v":0})"},
        {request::sellItems, {{"ids", 3}}, R"({"ids":"3","m":"packet","a":"sell","v":0})"},
        {request::heroList, {}, R"({"t":"8","m":"packet","a":"list","v":0})"},
        {request::placeHero, {{"id", 7}, {"pos", Json()}}, R"({"subpos":"0","id":7,"m":"fmt","a":"embattle","v":0})"},
        {request::placeHero,
         {{"id", 7}, {"pos", 2}},
         R"({"pos":"2","subpos":"0","id":7,"m":"fmt","a":"embattle","v":0})"},
        {request::buyInShop, {{"id", 1}, {"auto", 1}}, R"({"id":1,"auto":1,"m":"shop","a":"buy","v":0})"},
    };
    for (const auto& c : cases) EXPECT_EQ(bodyOf(c.request, c.values), c.body);

    // This has to come before the next request, which logs exactly such a line. Here it proves
    // that none of the cases above did.
    EXPECT_FALSE(theLog().recentLinesContain("has no key"));
    // An unknown key is logged and left out of the body, and the keys that were not given, id and
    // num, are absent too.
    EXPECT_EQ(bodyOf(request::useItem, {{"item", 5}}), R"({"m":"packet","a":"use","v":0})");
    EXPECT_TRUE(theLog().recentLinesContain("request packet/use has no key \"item\""));
}

TEST_F(NetWire, RequestBodiesNameTheAccountAndTheServer) {
    // With no connection details set, the version is 0 and the body has no acc, serverKey, idx or
    // url.
    EXPECT_EQ(bodyOf(request::logInToGameServer, {{"uac", "zhang"}, {"SessionId", "s"}}),
              R"({"SessionId":"s","uac":"zhang","chn_flag":"","m":"usr","a":"login","v":0})");
    // This assigns a whole new object, so details that are not named here return to their
    // defaults.
    connectionDetails() = {
        .sessionKey = "k", .gameServerAddress = "http://game:81/", .gameServerId = 3, .clientVersion = 5216};
    player().loginDetails.account = "zhang";
    // The suffix is added to the account in both places: "zhang" is sent as "zhang_s3" in uac and
    // in acc.
    player().loginDetails.gameServerAccountSuffix = "_s3";
    EXPECT_EQ(bodyOf(request::logInToGameServer, {{"uac", "zhang"}}),
              R"({"uac":"zhang_s3","chn_flag":"","m":"usr","a":"login","v":5216,)"
              R"("acc":"zhang_s3","serverKey":"k","idx":3,"url":"http://game:81/"})");
    EXPECT_EQ(
        bodyOf(request::playerInfo),
        R"({"m":"usr","a":"playerInfo","v":5216,"acc":"zhang_s3","serverKey":"k","idx":3,"url":"http://game:81/"})");
}

TEST_F(NetWire, EveryRequestGoesToItsAddressInItsForm) {
    connectionDetails().gameServerAddress = "http://game:81/";
    connectionDetails().deviceId = "phone";
    const std::string login = "http://127.0.0.1:8080/ludra/";
    EXPECT_EQ(encodeRequest(request::useItem, {}).url, "http://game:81/");
    EXPECT_EQ(encodeRequest(request::checkAccount, {}).url, login + "checkLogin.php");
    EXPECT_EQ(encodeRequest(request::createPaymentOrder, {}).url, login + "generateOrder.php");

    // The query value stays unescaped at this stage, and the request type adds tokentype itself.
    const HttpRequest order = encodeRequest(request::paymentOrderState, {{"token", "a&b"}});
    // The path starts at the root of the login server, so its "/ludra/" folder is dropped.
    EXPECT_EQ(order.url, "http://127.0.0.1:8080/platform/pay/queryOrder");
    // An empty body is not the same as no body. An empty optional would not equal "", so this
    // request has a body without content, whereas checkVersion below has none.
    EXPECT_EQ(order.postBody, "");
    EXPECT_EQ(order.queryFields, (HttpRequest::Fields{{"token", "a&b"}, {"tokentype", "0"}}));

    const HttpRequest version = encodeRequest(request::checkVersion, {{"os", "android"}});
    EXPECT_EQ(version.url, login + "version.php");
    EXPECT_FALSE(version.postBody);
    // The fixed field comes before the fields that the caller passes, such as "os".
    EXPECT_EQ(version.queryFields.front(), (std::pair<std::string, std::string>{"ac", "dwurl"}));

    const Json envelope = Json::parse(*encodeRequest(request::logInAccount, {{"username", "zhang"}}).postBody);
    EXPECT_EQ(envelope["Head"]["DID"].toString(), "phone");
    EXPECT_EQ(envelope["Body"].toJson(), R"({"reqtype":"login","username":"zhang"})");

    EXPECT_EQ(encodeRequest(request::watchedWords, {}).url, "") << "this build has no chat moderation server";
    // Settings are read when a request is encoded, so a change takes effect without a new Context.
    settings().set("BI_URL", "http://stats:82");
    EXPECT_EQ(encodeRequest(request::watchedWords, {}).url, "http://stats:82/adminchat.php");
    settings().set("NET_TYPE", 2);
    EXPECT_EQ(encodeRequest(request::checkAccount, {}).url, "http://127.0.0.1:8080/jeb/checkLogin.php");
    // Removed again so that the expectations below start from the usual login address.
    settings().remove("NET_TYPE");

    settings().set("ip", "10.0.0.5:99");
    EXPECT_EQ(encodeRequest(request::useItem, {}).url, "http://10.0.0.5:99");
    EXPECT_EQ(encodeRequest(request::checkAccount, {}).url, "http://10.0.0.5:99");
    EXPECT_EQ(encodeRequest(request::checkVersion, {}).url, login + "version.php");
    settings().set("ip", "https://test.example/game");
    EXPECT_EQ(encodeRequest(request::useItem, {}).url, "https://test.example/game");

    // The override wins even over a game server address that is set after this Context is created.
    // Unlike the "ip" setting, it keeps the path of each request.
    const Context test{
        LaunchOptions{.dataFolder = folder, .serverUrlOverride = "http://127.0.0.1:5", .isOffscreen = true}};
    connectionDetails().gameServerAddress = "http://game:81/";
    EXPECT_EQ(encodeRequest(request::useItem, {}).url, "http://127.0.0.1:5");
    EXPECT_EQ(encodeRequest(request::checkAccount, {}).url, "http://127.0.0.1:5/checkLogin.php");
    EXPECT_EQ(encodeRequest(request::paymentOrderState, {}).url, "http://127.0.0.1:5/platform/pay/queryOrder");
    // Only the scheme, host and port are replaced; the path and the query remain.
    EXPECT_EQ(resolveLoginServerUrl("http://far.example:80/files/update.zip?x=1"),
              "http://127.0.0.1:5/files/update.zip?x=1");
}

TEST(NetAddresses, EachServerAddressCanBeChangedByItself) {
    const TemporaryFolder folder;
    // The table is written before the Context is created, so the row is there whenever it is read.
    // Nearly every key has a host of its own, so an expected address shows which key supplied it.
    folder.put("tables/data_url.jsonl",
               R"({"id": 0, "VERSION_URL": "http://a/v/ask", "CHECK_LOGIN_URL": "http://b:9/check", )"
               R"("ANDROID_SHEN_SERVER": "https://pay/", "ANDROID_LOGIN_SERVER": "http://c:7/x/login", )"
               R"("IOS_LOGIN_SERVER": "http://d/y", "DEV_LOGIN_SERVER": "http://dev/x", )"
               R"("YUN_LOGIN_SERVER": "http://test/x", "DEV_VERSION_URL": "http://dev/v", "DEV_BI_URL": "http://s"})");
    const Context run{LaunchOptions{.dataFolder = folder / "data", .assetsFolder = folder, .isOffscreen = true}};
    EXPECT_EQ(encodeRequest(request::checkVersion, {}).url, "http://a/v/ask");
    EXPECT_EQ(encodeRequest(request::checkAccount, {}).url, "http://b:9/check");
    // This key holds a base to which the file name is added, while the two addresses above are
    // used whole.
    EXPECT_EQ(encodeRequest(request::createPaymentOrder, {}).url, "https://pay/generateOrder.php");
    EXPECT_EQ(encodeRequest(request::paymentOrderState, {}).url, "http://c:7/platform/pay/queryOrder");
    connectionDetails().isAppStoreBuild = true;
    EXPECT_EQ(encodeRequest(request::paymentOrderState, {}).url, "http://d/platform/pay/queryOrder");

    const struct {
        ConnectionDetails::BuildKind build;
        // The three addresses are chosen separately: an update test build logs in where a public
        // build does, but takes updates and chat moderation from the developer addresses.
        const char *logIn, *updates, *chatModeration;
    } cases[] = {{ConnectionDetails::PublicBuild, "http://d", "http://a/v/ask", ""},
                 {ConnectionDetails::DeveloperBuild, "http://dev", "http://dev/v", "http://s"},
                 {ConnectionDetails::UpdateTestBuild, "http://d", "http://dev/v", "http://s"},
                 {ConnectionDetails::TesterBuild, "http://test", "http://dev/v", "http://s"}};
    for (const auto& c : cases) {
        connectionDetails().buildKind = c.build;
        EXPECT_EQ(encodeRequest(request::paymentOrderState, {}).url, c.logIn + std::string("/platform/pay/queryOrder"))
            << c.build;
        EXPECT_EQ(encodeRequest(request::checkVersion, {}).url, c.updates) << c.build;
        EXPECT_EQ(chatModerationServerAddress(), c.chatModeration) << c.build;
    }
}

// This test reads the sources, since no test sends every request. It looks for code such as send(request::useItem,
// {{"id", item.id}, {"num", 1}}, …
TEST(NetCatalogue, RequestTypesAreUniqueAndContainEveryKeyThatIsSent) {
    // The string views collected below point into these strings, so the vector must not change
    // once it is filled.
    std::vector<std::string> sources;
    // The path is relative, so the test has to run in the folder that contains src; otherwise the
    // iterator throws.
    for (const auto& file : std::filesystem::recursive_directory_iterator("src"))
        if (file.is_regular_file()) sources.push_back(Files::readFileAt(file.path()).value_or(""));
    const auto eachAfter = [&](std::string_view mark,
                               const auto& take) {  // Passes the word after each mark, and the text that follows it.
        for (const std::string_view text : sources)
            for (std::size_t at = 0; (at = text.find(mark, at)) != text.npos;) {
                at += mark.size();
                // For "request::useItem, {{" the word is "useItem" and the rest starts at the
                // comma. If no delimiter follows, end is npos, and the std::min below keeps substr
                // from throwing.
                const std::size_t end = text.find_first_of(",{}); ", at);
                take(std::string(text.substr(at, end - at)), text.substr(std::min(end, text.size())));
            }
    };
    std::map<std::string, std::string_view> lines;
    std::set<std::string_view> told;
    eachAfter("constexpr RequestType ", [&](const std::string& name, auto rest) {
        if (name.find('(') != name.npos) return;  // This is a function.
        // Only the rest of the same line is kept, so a request type must name all its keys on the
        // line where it is declared.
        lines[name] = rest.substr(0, rest.find('\n'));
        EXPECT_TRUE(told.insert(lines[name]).second)
            << name << " repeats another request type; use that one and delete this";
    });
    int keys = 0;
    eachAfter("request::", [&](const std::string& name, std::string_view rest) {
        const std::size_t begin = rest.find_first_not_of(", \n");
        // Only a name followed by a comma and a braced list is examined. Other uses, such as a
        // list held in a variable, are passed over.
        if (!rest.starts_with(',') || begin == rest.npos || rest[begin] != '{') return;
        // Depth 1 is inside the outer brace and depth 2 inside one entry. In {{"id", 5}, {"num",
        // 1}} it runs 2, 1, 2, 1, 0, and 0 ends the loop.
        int depth = 1;
        for (std::size_t at = begin + 1; depth > 0 && at < rest.size(); ++at) {
            depth += (rest[at] == '{') - (rest[at] == '}');
            // The depth already includes the brace at this position, so 2 means that an entry
            // opens here. Braces nested deeper inside a value are skipped.
            if (depth != 2 || !rest.substr(at).starts_with("{\"")) continue;
            // The key keeps its quotation marks, so "id" does not match inside a longer key such
            // as "uid".
            const std::string_view key = rest.substr(at + 1, rest.find('"', at + 2) - at);
            // A name without a collected declaration gets an empty line here, so its keys fail
            // too.
            EXPECT_NE(lines[name].find(key), std::string_view::npos)
                << name << " is sent with a key that it lacks; add to its line in src/net/requests/: " << key;
            ++keys;
        }
    });
    // Without this, the test would pass silently if the search no longer matched any call.
    EXPECT_GT(keys, 0);
}

TEST(NetDownload, RedirectsNeverLeaveHttps) {
    const struct {
        // An empty result means that the redirect is refused. Only a step from https to http is
        // refused, whatever the case of the scheme; a relative address or one starting with "//"
        // takes over the scheme of the page it came from.
        const char *from, *to, *leads;
    } cases[] = {{"https://a.example/x/y", "https://b.example/z", "https://b.example/z"},
                 {"https://a.example/x/y", "../z", "https://a.example/z"},
                 {"https://a.example/x/y", "//b.example/z", "https://b.example/z"},
                 {"https://a.example/x/y", "http://a.example/x/y", ""},
                 {"https://a.example/x/y", "HTTP://b.example", ""},
                 {"http://a.example/x", "https://a.example/x", "https://a.example/x"},
                 {"http://a.example/x", "http://b.example/x", "http://b.example/x"}};
    for (const auto& c : cases) EXPECT_EQ(resolveUnlessLessSecure(c.from, c.to), c.leads) << c.to;
}

TEST(NetAddresses, AnHttpsVersionServerNeverLeadsToHttp) {
    const struct {
        // An empty address means that the reference is refused. The scheme of the version server
        // decides whether http is allowed, even where the base is http.
        const char *versionServer, *reference, *address;
    } cases[] = {{"https://a/version.php", "https://cdn/update.zip", "https://cdn/update.zip"},
                 {"HTTPS://a/version.php", "http://cdn/update.zip", ""},
                 {"https://a/version.php", "HTTP://cdn/update.zip", ""},
                 {"https://a/version.php", "http://cdn/a page", ""},
                 {"https://a/version.php", "https://cdn/a page", "https://cdn/a%20page"},
                 {"https://a/version.php", "https://[cdn/page", ""},  // This is not a valid address.
                 {"https://a/version.php", "http://cdn/\a", ""},
                 {"https://a/version.php", "update.zip", ""},  // Relative addresses start from the base, which is http.
                 {"http://a/version.php", "update.zip", "http://a/files/update.zip"},
                 {"http://a/version.php", "http://cdn/update.zip", "http://cdn/update.zip"},
                 {"http://a/version.php", "https://cdn/update.zip", "https://cdn/update.zip"},
                 {"http://a/version.php", "http://cdn:x/", ""},
                 {"http://a/version.php", "", ""}};
    for (const auto& c : cases) {
        // Each case needs its own table and Context, because the version server's address comes
        // from the table.
        const TemporaryFolder folder;
        const Json row = Json::object({{"id", 0}, {"base", "http://a/files/"}, {"VERSION_URL", c.versionServer}});
        folder.put("tables/data_url.jsonl", row.toJson());
        const Context run{LaunchOptions{.dataFolder = folder / "data", .assetsFolder = folder, .isOffscreen = true}};
        EXPECT_EQ(resolveUrlSentByVersionServer(c.reference), c.address) << c.versionServer << ' ' << c.reference;
    }
}

TEST(NetDownload, DownloadsFollowAFewRedirectsAndSaveTheWholeFile) {
    httplib::Server server;
    // The server closes each connection after one response, so a redirect cannot reuse the old
    // one.
    server.set_keep_alive_max_count(1);
    int asked = 0;
    server.Get("/round", [&](const httplib::Request&, httplib::Response& response) {
        ++asked;
        response.set_redirect("/round");
    });
    // Relative to /old/update.zip this leads to /new/update.zip, so the redirect has to be
    // resolved against the address that was asked for.
    server.Get("/old/update.zip", [](const auto&, auto& response) { response.set_redirect("../new/update.zip"); });
    server.Get("/new/update.zip", [](const auto&, auto& response) { response.set_content("all of it", "text/plain"); });
    // The port is bound before the thread starts, so the address is known and cannot change.
    const std::string url = fmt::format("http://127.0.0.1:{}", server.bind_to_any_port("127.0.0.1"));
    std::thread thread([&] { server.listen_after_bind(); });
    while (!server.is_running()) std::this_thread::yield();

    const TemporaryFolder folder;
    // The override sends requests for elsewhere.example to the local server and keeps their paths.
    const Context run{LaunchOptions{.dataFolder = folder, .serverUrlOverride = url, .isOffscreen = true}};
    Download download;
    std::string end;
    double got = 0;
    // The callbacks run while the client is polled, so the loop continues until nothing is pending
    // and end then holds the outcome. Clearing end first keeps an earlier result from being
    // mistaken for a new one.
    const auto fetch = [&](const std::string& what) {
        end.clear();
        download.start({.url = what,
                        .targetPath = folder / "new.zip",
                        .onProgress = [&](double done, double) { got = done; },
                        .onDone = [&] { end = "done"; },
                        .onFailure = [&](const RequestError& refusal) { end = refusal.message; }});
        while (httpClient().hasPendingRequests()) httpClient().poll(0.02);
        return end;
    };
    EXPECT_EQ(fetch("http://elsewhere.example/round"), tr("@wangluoyc"));
    // The first request and five redirects make six; the next redirect is not followed and the
    // download fails.
    EXPECT_EQ(asked, 6);
    EXPECT_FALSE(std::filesystem::exists(folder / "new.zip"));
    EXPECT_EQ(fetch("http://elsewhere.example/old/update.zip"), "done");
    // "all of it" has nine bytes, so the last progress report covers the whole file.
    EXPECT_EQ(got, 9);
    EXPECT_EQ(Files::readFileAt(folder / "new.zip"), "all of it");

    // Stopping the server makes listen_after_bind return, so that join can finish. Destroying a
    // thread that was not joined would end the process, so no check above may leave the test
    // early.
    server.stop();
    thread.join();
}
