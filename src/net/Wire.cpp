#include "net/Wire.h"

#include <curl/curl.h>

#include "data/Player.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Codec.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "engine/Utf8.h"
#include "net/Connection.h"
#include "net/PlayerTexts.h"

namespace {

const SomeRows someErrors{"data_error_error", {"name", "type"}};

// Codes that the error table does not explain.
constexpr int ownText = 99, nothingToSay = 10000;
constexpr std::size_t ownTextStart = 11;  // in bytes; before it stands a mark of the server's
constexpr std::size_t longestText = 300;  // in characters: the player is to read it
constexpr std::pair<int, const char*> sessionEnds[] = {
    {101, "@HintSDKError"}, {100011, "@chongxindl"}, {100014, "@banbencw"}};
constexpr std::string_view shopLogsInAnew[] = {"91_11", "91_5", "91_0", "PP_0xE0000101"};  // as 101, in other words

// Requests whose replies refuse by a code above 0, also beside an empty "err"; one refuses by any code but 0.
constexpr struct {
    std::string_view module, action;
    bool alsoBelowZero = false;
} refusedByCode[] = {{"gong", "lvUp"},      {"gong", "propUp", true}, {"gong", "sell"},
                     {"equip", "lvUp"},     {"equip", "prop"},        {"equip", "propState"},
                     {"equip", "propRepl"}, {"pet", "upPetSkl"},      {"activity", "investPlanBuy"}};

bool speaksGame(Request::Road road) {
    return road == Request::Game || road == Request::GameValues;
}

Value formed(const Value& value, Request::Form form) {
    if (form == Request::AsText) return value.toString();
    if (form == Request::AsGiven) return value;
    std::string joined;
    for (const Value part : value) joined += (joined.empty() ? "" : ",") + part.toString();
    return joined;
}

// The keys of the line, and nothing else.
List<Value::Entry> entriesOf(const Request& request, const List<Value::Entry>& given) {
    for (const Value::Entry& entry : given) {
        const std::string name = entry.key.toString();
        if (std::none_of(std::begin(request.keys), std::end(request.keys),
                         [&](const auto& key) { return key.name == name; }))
            logError("{} goes without {}: its line lacks that key", nameOf(request), name);
    }
    List<Value::Entry> entries;
    for (const Request::Key& key : request.keys) {
        const auto entry = std::find_if(given.begin(), given.end(), [&](const Value::Entry& one) {
            return one.key.toString() == key.name && !one.value.isNull();
        });
        if (entry != given.end())
            entries.push_back({key.name, formed(entry->value, key.form)});
        else if (key.usual == Request::Key::Number)
            entries.push_back({key.name, key.number});
        else if (key.usual == Request::Key::Text)
            entries.push_back({key.name, key.text});
    }
    return entries;
}

Value gameBody(const Request& request, List<Value::Entry> entries) {
    const Connection& me = connection();
    std::string account = me.account;
    const std::string& end = player().session.accountEnd;
    for (Value::Entry& entry : entries)
        if (entry.key.toString() == "uac" && !entry.value.toString().empty()) {
            account = entry.value.toString();  // one that is only checked need not be that of the player
            entry.value = account + end;
        }
    List<Value::Entry> more = {{"m", request.module}, {"a", request.action}, {"v", me.version}};
    if (!me.account.empty()) more.push_back({"acc", account + end});
    if (!me.account.empty() && request.page.empty()) more.push_back({"serverKey", me.sessionKey});
    if (!me.server.isNull()) more.push_back({"idx", me.server});
    if (!me.gameServer.empty()) more.push_back({"url", me.gameServer});
    return Value::object({{"Body", Value::object(entries).with(more)}});
}

Value envelope(const List<Value::Entry>& entries) {
    const Value head = Value::object({{"build", "appstore"},
                                      {"did", ""},
                                      {"name", "qzv"},
                                      {"pid", ""},
                                      {"version", "100"},
                                      {"DID", connection().device},
                                      {"ReqID", 1},
                                      {"PID", ""}});
    return Value::object({{"Head", head}, {"Body", Value::object(entries)}});
}

// The set of servers that this build talks to; a setting for developers chooses that of the local network.
Value serverSet() {
    const int set = settings()["NET_TYPE"].toInt() == 0 ? 0 : 1;
    const Value& moved = connection().movedServers;
    return moved.isNull() ? table("data_url").find(set) : Table(moved).find(set);
}

// The columns of that set where the pages are. One that ends in a slash has several; all others lie on the server that
// players log in at.
constexpr std::pair<std::string_view, const char*> columns[] = {{"version.php", "VERSION_URL"},
                                                                {"login.php", "DEV_LOGIN_SERVER"},
                                                                {"checkLogin.php", "CHECK_LOGIN_URL"},
                                                                {"servers.php", "SERVER_LIST_URL"},
                                                                {"generateOrder.php", "ANDROID_SHEN_SERVER"}};

const char* loginServer() {
    const Connection& me = connection();
    if (me.build == Connection::Developers) return "DEV_LOGIN_SERVER";
    if (me.build == Connection::Testers) return "YUN_LOGIN_SERVER";
    return me.appStore ? "IOS_LOGIN_SERVER" : "ANDROID_LOGIN_SERVER";
}

std::string addressOf(std::string_view page) {
    if (!context().options.servers.empty()) return locate(std::string(page));
    const auto column = std::ranges::find(columns, page, &std::pair<std::string_view, const char*>::first);
    const bool known = column != std::end(columns);
    std::string name = known ? column->second : loginServer();
    if (name == "VERSION_URL" && !connection().forPlayers()) name = "DEV_VERSION_URL";
    const std::string address = serverSet()[name].toString();
    return known && !address.ends_with('/') ? address : locate(address, std::string(page));
}

std::string addressOf(const Request& request) {
    if (request.road == Request::Statistics) {
        const std::string base = statisticsServer();
        return base.empty() ? "" : locate(fmt::format("{}/{}", base, request.page));
    }
    const std::string& everything = context().options.servers;
    const std::string testServer = settings()["ip"].toString();
    if (everything.empty() && speaksGame(request.road) && !testServer.empty()) return withScheme(testServer);
    if (!request.page.empty()) return addressOf(request.page);
    return everything.empty() ? connection().gameServer : everything;
}

const char* sessionEnd(int code) {
    for (const auto& [ending, text] : sessionEnds)
        if (code == ending) return text;
    return nullptr;
}

std::string textOf(int code, const std::string& error, const std::string& own, const std::string& first) {
    if (const char* text = sessionEnd(code)) return tr(text);
    if (code == nothingToSay) return {};
    if (!own.empty()) return own;
    if (code == ownText && error.size() > ownTextStart) return error.substr(ownTextStart);
    const std::string prompt = table("data_error_error").find(code)["prompt"].toString();
    if (!prompt.empty()) return prompt;
    for (const std::string& text : {error, first})
        if (text.find_first_not_of("-0123456789") != text.npos) return text;
    return tr("@ServerError");
}

bool refusesByCode(int code, const Value& reply, const Request& request) {
    if (request.road == Request::Order) return code < 0;
    if (!request.page.empty()) return code != 0;
    for (const auto& [module, action, alsoBelowZero] : refusedByCode)
        if (module == request.module && action == request.action) return code > 0 || (alsoBelowZero && code < 0);
    return code > 0 && !reply.has("err");
}

// Game servers tell in "0" why they refuse, or nothing. Elsewhere, and where it is no text, "0" holds a value.
bool holdsErrorText(const Value& zero, const Request& request) {
    return request.road == Request::Game && (zero.isNull() || zero.toJson().starts_with('"'));
}

// The one rule for every reply. It refuses by a text in "err" or "0", by its code, or by anything but 0 in "success" of
// "rtnObj".
std::optional<Refusal> refusalIn(const Value& reply, const Request& request) {
    const Value zero = reply["0"];
    const std::string first = holdsErrorText(zero, request) ? zero.toString() : "", error = reply["err"].toString();
    int code = reply["errCode"].toInt();
    const bool numbered = refusesByCode(code, reply, request);
    const bool failed = reply["rtnObj"]["success"].toInt() != 0;
    if (error.empty() && first.empty() && !numbered && !failed) return {};
    if (code == 0) code = std::ranges::count(shopLogsInAnew, first) ? 101 : Value(first).toInt();
    const std::string text = textOf(code, error, reply["errmsg"].toString(), first);
    return Refusal{Refusal::Refused, code, std::string(utf8::cut(text, longestText)), reply};
}

// The reply without what only tells whether it refuses. What it tells else stands in "rtnObj", beside it, or in both.
// An empty list may come as nothing in its envelope.
Value contentOf(const Value& reply, const Request& request) {
    if (reply.isList()) return reply;
    List<Value::Entry> beside = reply.entries();
    std::erase_if(beside, [&](const Value::Entry& entry) {
        const std::string key = entry.key.toString();
        return key == "rtnObj" || key == "err" || key == "errCode" || key == "errmsg" ||
               (key == "0" && holdsErrorText(entry.value, request));
    });
    const Value within = reply["rtnObj"];
    if (within.size() > 0)
        return beside.empty() || !within.isObject() ? within : Value::object(beside).with(within.entries());
    if (reply["errCode"].toInt() != 0) return reply;
    return beside.empty() && !within.isNull() ? within : Value::object(beside);
}

// Numbers name the parts of a reply, and within those the items of a list, in whatever form that comes.
Value partOf(const Value& reply, std::string_view path, bool within = false) {
    const std::size_t end = std::min(path.find('.'), path.size());
    const std::string_view name = path.substr(0, end);
    const bool isItem = reply.isList() || (within && name.find_first_not_of("0123456789") == name.npos);
    const Value part = isItem ? reply[Value(name).toInt()] : reply[name];
    return end == path.size() ? part : partOf(part, path.substr(end + 1), true);
}

// Without its condition; "" where that is not met.
std::string_view pathFor(const Value& reply, std::string_view path) {
    const std::size_t is = path.find('='), end = path.find('.');
    if (is >= end) return path;
    return reply[path.substr(0, is)].toString() == path.substr(is + 1, end - is - 1) ? path.substr(end + 1) : "";
}

Value fullBagsIn(const Value& reply, const Request& request) {
    if (!reply.isObject()) return {};
    const std::string_view path = pathFor(reply, request.told.fullBags);
    for (const Value& bags : {path.empty() ? Value() : partOf(reply, path), reply["checkBag"]})
        if (bags[0].isObject()) return bags;
    return {};
}

// A path that leads nowhere would leave the player with the money of before.
Value moneyIn(const Value& reply, std::string_view path, const Request& request) {
    path = pathFor(reply, path);
    if (path.empty()) return {};
    const bool always = path.back() != '?';
    const Value money = partOf(reply, path.substr(0, path.size() - !always));
    if (always && money.isNull()) logMissing("an answer to {} tells no money in \"{}\"", nameOf(request), path);
    return money;
}

}  // namespace

std::string statisticsServer() {
    const char* const column = connection().forPlayers() ? "BI_URL" : "DEV_BI_URL";
    return settings()["BI_URL"].toString(serverSet()[column].toString());
}

std::string nameOf(const Request& request) {
    return request.page.empty() ? fmt::format("{}/{}", request.module, request.action) : std::string(request.page);
}

std::optional<Refusal> misplaced(const Request& request, const List<Value::Entry>& values) {
    for (const Value::Entry& entry : values)
        for (const Request::Key& key : request.keys) {
            const int value = entry.value.toInt();
            if (key.range.to > 0 && entry.key.toString() == key.name &&
                (value < key.range.from || value > key.range.to))
                return Refusal{Refusal::Refused, 0, tr(key.range.otherwise)};
        }
    return {};
}

HttpRequest packed(const Request& request, const List<Value::Entry>& values) {
    const List<Value::Entry> entries = entriesOf(request, values);
    HttpRequest http{.url = addressOf(request), .timeout = patience[request.road].seconds};
    if (speaksGame(request.road)) {
        http.post = gameBody(request, entries).toJson();
    } else if (request.road == Request::Login) {
        http.post = envelope(entries).toJson();
    } else {
        if (request.road == Request::Order) http.post = "";
        for (const auto& [key, value] : entries) http.query.emplace_back(key.toString(), value.toString());
    }
    return http;
}

Reply unpacked(const HttpReply& reply, const HttpRequest& asked, const Request& request) {
    if (reply.ok()) {
        const bool game = speaksGame(request.road);
        const std::string json = (game ? inflate(reply.body) : reply.body).value_or("");
        const Value value = game ? withTextsOnOneLine(Value::parse(json), json) : Value::parse(json);
        const bool judged = game || request.road == Request::Order;
        if (value.isObject() || value.isList() || (judged && request.asks && value.ok() && value.isNull())) {
            if (const auto refusal = judged ? refusalIn(value, request) : std::nullopt) return {{}, refusal};
            const Value content = judged ? contentOf(value, request) : value;
            if (const Value full = fullBagsIn(content, request); judged && full.size() > 0)
                return {{}, Refusal{.reply = content, .fullBags = full}};
            const auto& [gold, silver, bags] = request.told;
            return {content, {}, moneyIn(content, gold, request), moneyIn(content, silver, request)};
        }
    }
    return {{}, refusalOf(reply, asked, request.asks)};
}

Refusal refusalOf(const HttpReply& reply, const HttpRequest& asked, bool onlyAsks) {
    using End = HttpReply::End;
    const std::string unsure = tr(reply.sent && asked.post && !onlyAsks ? "@netUnsure" : "@wangluoyc");
    switch (reply.end) {
        case End::NoNetwork:
            return {Refusal::NoNetwork, 0, tr("@wangluocw")};
        case End::NoAnswer:
            return {Refusal::NoAnswer, 0, tr("@wangluoljyc")};
        case End::TimedOut:
            return {Refusal::TimedOut, 0, unsure};
        case End::Cut:
            return {Refusal::Cut, 0, unsure};
        case End::NotSaved:
            return {Refusal::Cut, 0, tr("@notSaved")};
        case End::TooLong:
            return {Refusal::Cut, 0, asked.saveTo.empty() ? unsure : tr("@answerTooLong")};
        case End::Answered:
            break;
    }
    return {Refusal::Garbage, 0, unsure};
}

bool endsSession(const Refusal& refusal) {
    return sessionEnd(refusal.code);
}

std::string locate(std::string reference) {
    const std::string& everything = context().options.servers;
    if (everything.empty()) return locate(serverSet()["base"].toString(), reference);
    if (const auto host = reference.find("://"); host != reference.npos)
        reference.erase(0, std::min(reference.find('/', host + 3), reference.size()));
    return locate(everything + "/", reference);
}

std::string locate(const std::string& base, const std::string& reference) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), &curl_url_cleanup);
    curl_url_set(url.get(), CURLUPART_URL, base.c_str(), 0);
    char* text = nullptr;
    if (curl_url_set(url.get(), CURLUPART_URL, reference.c_str(), CURLU_ALLOW_SPACE | CURLU_URLENCODE) != CURLUE_OK ||
        curl_url_get(url.get(), CURLUPART_URL, &text, 0) != CURLUE_OK)
        return {};
    const std::unique_ptr<char, decltype(&curl_free)> owner(text, &curl_free);
    return text;
}

std::string withScheme(const std::string& address) {
    return address.find("://") == address.npos ? "http://" + address : address;
}

std::string offered(const std::string& reference) {
    if (reference.empty()) return "";
    const std::string to = locate(serverSet()["base"].toString(), reference);
    const bool allowed = !to.empty() && !redirected(addressOf("version.php"), to).empty();
    if (!allowed)
        logError("the version server leads to \"{}\": {}", reference, to.empty() ? "no address" : "not https");
    return allowed ? to : "";
}

bool isHttps(const std::string& address) {
    return locate("", address).starts_with("https:");  // which writes the scheme in small letters
}

std::string redirected(const std::string& from, const std::string& reference) {
    const std::string to = locate(from, reference);
    return isHttps(from) && !isHttps(to) ? "" : to;
}
