#include "net/Wire.h"

#include <curl/curl.h>

#include "data/OptionalColumns.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Codec.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "engine/Utf8.h"
#include "net/Connection.h"
#include "net/PlayerTexts.h"

namespace {

const OptionalColumns someErrors{"data_error_error", {"name", "type"}};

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

bool speaksGame(RequestType::Protocol road) {
    return road == RequestType::Game || road == RequestType::GameZeroIsValue;
}

Json formed(const Json& value, RequestType::Form form) {
    if (form == RequestType::AsText) return value.toString();
    if (form == RequestType::AsGiven) return value;
    std::string joined;
    for (const Json part : value) joined += (joined.empty() ? "" : ",") + part.toString();
    return joined;
}

// The keys of the line, and nothing else.
List<Json::Entry> entriesOf(const RequestType& request, const List<Json::Entry>& given) {
    for (const Json::Entry& entry : given) {
        const std::string name = entry.key.toString();
        if (std::none_of(std::begin(request.keys), std::end(request.keys),
                         [&](const auto& key) { return key.name == name; }))
            logError("{} goes without {}: its line lacks that key", requestName(request), name);
    }
    List<Json::Entry> entries;
    for (const RequestType::Key& key : request.keys) {
        const auto entry = std::find_if(given.begin(), given.end(), [&](const Json::Entry& one) {
            return one.key.toString() == key.name && !one.value.isNull();
        });
        if (entry != given.end())
            entries.push_back({key.name, formed(entry->value, key.form)});
        else if (key.defaultKind == RequestType::Key::DefaultNumber)
            entries.push_back({key.name, key.defaultNumber});
        else if (key.defaultKind == RequestType::Key::DefaultText)
            entries.push_back({key.name, key.defaultText});
    }
    return entries;
}

Json gameBody(const RequestType& request, List<Json::Entry> entries) {
    const Connection& me = connection();
    std::string account = me.account;
    const std::string& end = player().session.accountSuffix;
    for (Json::Entry& entry : entries)
        if (entry.key.toString() == "uac" && !entry.value.toString().empty()) {
            account = entry.value.toString();  // one that is only checked need not be that of the player
            entry.value = account + end;
        }
    List<Json::Entry> more = {{"m", request.module}, {"a", request.action}, {"v", me.clientVersion}};
    if (!me.account.empty()) more.push_back({"acc", account + end});
    if (!me.account.empty() && request.pagePath.empty()) more.push_back({"serverKey", me.sessionKey});
    if (!me.gameServerIndex.isNull()) more.push_back({"idx", me.gameServerIndex});
    if (!me.gameServerAddress.empty()) more.push_back({"url", me.gameServerAddress});
    return Json::object({{"Body", Json::object(entries).with(more)}});
}

Json envelope(const List<Json::Entry>& entries) {
    const Json head = Json::object({{"build", "appstore"},
                                    {"did", ""},
                                    {"name", "qzv"},
                                    {"pid", ""},
                                    {"version", "100"},
                                    {"DID", connection().deviceId},
                                    {"ReqID", 1},
                                    {"PID", ""}});
    return Json::object({{"Head", head}, {"Body", Json::object(entries)}});
}

// The set of servers that this build talks to; a setting for developers chooses that of the local network.
Json serverSet() {
    const int set = settings()["NET_TYPE"].toInt() == 0 ? 0 : 1;
    const Json& moved = connection().serverAddressOverrides;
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
    if (me.buildKind == Connection::DeveloperBuild) return "DEV_LOGIN_SERVER";
    if (me.buildKind == Connection::TesterBuild) return "YUN_LOGIN_SERVER";
    return me.isAppStoreBuild ? "IOS_LOGIN_SERVER" : "ANDROID_LOGIN_SERVER";
}

std::string addressOf(std::string_view page) {
    if (!context().options.serversUrl.empty()) return resolveUrl(std::string(page));
    const auto column = std::ranges::find(columns, page, &std::pair<std::string_view, const char*>::first);
    const bool known = column != std::end(columns);
    std::string name = known ? column->second : loginServer();
    if (name == "VERSION_URL" && !connection().isPublicBuild()) name = "DEV_VERSION_URL";
    const std::string address = serverSet()[name].toString();
    return known && !address.ends_with('/') ? address : resolveUrl(address, std::string(page));
}

std::string addressOf(const RequestType& request) {
    if (request.protocol == RequestType::Statistics) {
        const std::string base = statisticsServerAddress();
        return base.empty() ? "" : resolveUrl(fmt::format("{}/{}", base, request.pagePath));
    }
    const std::string& everything = context().options.serversUrl;
    const std::string testServer = settings()["ip"].toString();
    if (everything.empty() && speaksGame(request.protocol) && !testServer.empty()) return withHttpScheme(testServer);
    if (!request.pagePath.empty()) return addressOf(request.pagePath);
    return everything.empty() ? connection().gameServerAddress : everything;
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

bool refusesByCode(int code, const Json& reply, const RequestType& request) {
    if (request.protocol == RequestType::Payment) return code < 0;
    if (!request.pagePath.empty()) return code != 0;
    for (const auto& [module, action, alsoBelowZero] : refusedByCode)
        if (module == request.module && action == request.action) return code > 0 || (alsoBelowZero && code < 0);
    return code > 0 && !reply.has("err");
}

// Game servers tell in "0" why they refuse, or nothing. Elsewhere, and where it is no text, "0" holds a value.
bool holdsErrorText(const Json& zero, const RequestType& request) {
    return request.protocol == RequestType::Game && (zero.isNull() || zero.toJson().starts_with('"'));
}

// The one rule for every reply. It refuses by a text in "err" or "0", by its code, or by anything but 0 in "success" of
// "rtnObj".
std::optional<RequestError> refusalIn(const Json& reply, const RequestType& request) {
    const Json zero = reply["0"];
    const std::string first = holdsErrorText(zero, request) ? zero.toString() : "", error = reply["err"].toString();
    int code = reply["errCode"].toInt();
    const bool numbered = refusesByCode(code, reply, request);
    const bool failed = reply["rtnObj"]["success"].toInt() != 0;
    if (error.empty() && first.empty() && !numbered && !failed) return {};
    if (code == 0) code = std::ranges::count(shopLogsInAnew, first) ? 101 : Json(first).toInt();
    const std::string text = textOf(code, error, reply["errmsg"].toString(), first);
    return RequestError{RequestError::Rejected, code, std::string(utf8::firstCharacters(text, longestText)), reply};
}

// The reply without what only tells whether it refuses. What it tells else stands in "rtnObj", beside it, or in both.
// An empty list may come as nothing in its envelope.
Json contentOf(const Json& reply, const RequestType& request) {
    if (reply.isList()) return reply;
    List<Json::Entry> beside = reply.entries();
    std::erase_if(beside, [&](const Json::Entry& entry) {
        const std::string key = entry.key.toString();
        return key == "rtnObj" || key == "err" || key == "errCode" || key == "errmsg" ||
               (key == "0" && holdsErrorText(entry.value, request));
    });
    const Json within = reply["rtnObj"];
    if (within.size() > 0)
        return beside.empty() || !within.isObject() ? within : Json::object(beside).with(within.entries());
    if (reply["errCode"].toInt() != 0) return reply;
    return beside.empty() && !within.isNull() ? within : Json::object(beside);
}

// Numbers name the parts of a reply, and within those the items of a list, in whatever form that comes.
Json partOf(const Json& reply, std::string_view path, bool within = false) {
    const std::size_t end = std::min(path.find('.'), path.size());
    const std::string_view name = path.substr(0, end);
    const bool isItem = reply.isList() || (within && name.find_first_not_of("0123456789") == name.npos);
    const Json part = isItem ? reply[Json(name).toInt()] : reply[name];
    return end == path.size() ? part : partOf(part, path.substr(end + 1), true);
}

// Without its condition; "" where that is not met.
std::string_view pathFor(const Json& reply, std::string_view path) {
    const std::size_t is = path.find('='), end = path.find('.');
    if (is >= end) return path;
    return reply[path.substr(0, is)].toString() == path.substr(is + 1, end - is - 1) ? path.substr(end + 1) : "";
}

Json fullBagsIn(const Json& reply, const RequestType& request) {
    if (!reply.isObject()) return {};
    const std::string_view path = pathFor(reply, request.replyPaths.fullBags);
    for (const Json& bags : {path.empty() ? Json() : partOf(reply, path), reply["checkBag"]})
        if (bags[0].isObject()) return bags;
    return {};
}

// A path that leads nowhere would leave the player with the money of before.
Json moneyIn(const Json& reply, std::string_view path, const RequestType& request) {
    path = pathFor(reply, path);
    if (path.empty()) return {};
    const bool always = path.back() != '?';
    const Json money = partOf(reply, path.substr(0, path.size() - !always));
    if (always && money.isNull()) logMissing("an answer to {} tells no money in \"{}\"", requestName(request), path);
    return money;
}

}  // namespace

std::string statisticsServerAddress() {
    const char* const column = connection().isPublicBuild() ? "BI_URL" : "DEV_BI_URL";
    return settings()["BI_URL"].toString(serverSet()[column].toString());
}

std::string requestName(const RequestType& type) {
    return type.pagePath.empty() ? fmt::format("{}/{}", type.module, type.action) : std::string(type.pagePath);
}

std::optional<RequestError> rangeError(const RequestType& type, const List<Json::Entry>& values) {
    for (const Json::Entry& entry : values)
        for (const RequestType::Key& key : type.keys) {
            const int value = entry.value.toInt();
            if (key.range.max > 0 && entry.key.toString() == key.name &&
                (value < key.range.min || value > key.range.max))
                return RequestError{RequestError::Rejected, 0, tr(key.range.errorTextKey)};
        }
    return {};
}

HttpRequest encodeRequest(const RequestType& type, const List<Json::Entry>& values) {
    const List<Json::Entry> entries = entriesOf(type, values);
    HttpRequest http{.url = addressOf(type), .timeoutSeconds = retryLimits[type.protocol].timeoutSeconds};
    if (speaksGame(type.protocol)) {
        http.postBody = gameBody(type, entries).toJson();
    } else if (type.protocol == RequestType::Login) {
        http.postBody = envelope(entries).toJson();
    } else {
        if (type.protocol == RequestType::Payment) http.postBody = "";
        for (const auto& [key, value] : entries) http.queryFields.emplace_back(key.toString(), value.toString());
    }
    return http;
}

DecodedReply decodeReply(const HttpReply& httpReply, const HttpRequest& httpRequest, const RequestType& type) {
    if (httpReply.isOk()) {
        const bool game = speaksGame(type.protocol);
        const std::string json = (game ? zlibDecompress(httpReply.body) : httpReply.body).value_or("");
        const Json value = game ? withSingleLineTexts(Json::parse(json), json) : Json::parse(json);
        const bool judged = game || type.protocol == RequestType::Payment;
        if (value.isObject() || value.isList() || (judged && type.isReadOnly && value.isValid() && value.isNull())) {
            if (const auto refusal = judged ? refusalIn(value, type) : std::nullopt) return {{}, refusal};
            const Json content = judged ? contentOf(value, type) : value;
            if (const Json full = fullBagsIn(content, type); judged && full.size() > 0)
                return {{}, RequestError{.reply = content, .fullBags = full}};
            const auto& [gold, silver, bags] = type.replyPaths;
            return {content, {}, moneyIn(content, gold, type), moneyIn(content, silver, type)};
        }
    }
    return {{}, transportError(httpReply, httpRequest, type.isReadOnly)};
}

RequestError transportError(const HttpReply& httpReply, const HttpRequest& httpRequest, bool isReadOnly) {
    using End = HttpReply::Outcome;
    const std::string unsure =
        tr(httpReply.mayHaveReachedServer && httpRequest.postBody && !isReadOnly ? "@netUnsure" : "@wangluoyc");
    switch (httpReply.outcome) {
        case End::NoNetwork:
            return {RequestError::NoNetwork, 0, tr("@wangluocw")};
        case End::ServerDown:
            return {RequestError::ServerDown, 0, tr("@wangluoljyc")};
        case End::TimedOut:
            return {RequestError::TimedOut, 0, unsure};
        case End::ConnectionLost:
            return {RequestError::ConnectionLost, 0, unsure};
        case End::SaveFailed:
            return {RequestError::ConnectionLost, 0, tr("@notSaved")};
        case End::TooLarge:
            return {RequestError::ConnectionLost, 0, httpRequest.downloadPath.empty() ? unsure : tr("@answerTooLong")};
        case End::Completed:
            break;
    }
    return {RequestError::InvalidReply, 0, unsure};
}

bool endsSession(const RequestError& error) {
    return sessionEnd(error.errorCode);
}

std::string resolveUrl(std::string reference) {
    const std::string& everything = context().options.serversUrl;
    if (everything.empty()) return resolveUrl(serverSet()["base"].toString(), reference);
    if (const auto host = reference.find("://"); host != reference.npos)
        reference.erase(0, std::min(reference.find('/', host + 3), reference.size()));
    return resolveUrl(everything + "/", reference);
}

std::string resolveUrl(const std::string& base, const std::string& reference) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), &curl_url_cleanup);
    curl_url_set(url.get(), CURLUPART_URL, base.c_str(), 0);
    char* text = nullptr;
    if (curl_url_set(url.get(), CURLUPART_URL, reference.c_str(), CURLU_ALLOW_SPACE | CURLU_URLENCODE) != CURLUE_OK ||
        curl_url_get(url.get(), CURLUPART_URL, &text, 0) != CURLUE_OK)
        return {};
    const std::unique_ptr<char, decltype(&curl_free)> owner(text, &curl_free);
    return text;
}

std::string withHttpScheme(const std::string& address) {
    return address.find("://") == address.npos ? "http://" + address : address;
}

std::string offeredUrl(const std::string& reference) {
    if (reference.empty()) return "";
    const std::string to = resolveUrl(serverSet()["base"].toString(), reference);
    const bool allowed = !to.empty() && !redirectTarget(addressOf("version.php"), to).empty();
    if (!allowed)
        logError("the version server leads to \"{}\": {}", reference, to.empty() ? "no address" : "not https");
    return allowed ? to : "";
}

bool isHttps(const std::string& address) {
    return resolveUrl("", address).starts_with("https:");  // which writes the scheme in small letters
}

std::string redirectTarget(const std::string& from, const std::string& reference) {
    const std::string to = resolveUrl(from, reference);
    return isHttps(from) && !isHttps(to) ? "" : to;
}
