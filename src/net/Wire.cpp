/*
 * Turns a request type and its values into an HTTP request, and the HTTP reply into content, money
 * left or an error. `encodeRequest` picks and converts the values, finds the address and wraps
 * them as the protocol needs it. `decodeReply` goes the other way: it unpacks and parses the body,
 * looks for a rejection, strips the envelope, and only then looks for full bags and money in the
 * content. What can't be read as a reply goes to `transportError`. Addresses are looked up anew
 * for each request.
 */
#include "net/Wire.h"

#include <curl/curl.h>

#include "data/OptionalColumnsRegistrar.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Codec.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "engine/Utf8.h"
#include "net/ConnectionDetails.h"
#include "net/PlayerTexts.h"

namespace {

const OptionalColumnsRegistrar optionalColumns{"data_error_error", {"name", "type"}};

// Error codes with a special meaning: the message is in "err" after a prefix, or there is no message.
constexpr int messageInErr = 99, noMessage = 10000;
// An "err" of 11 bytes or fewer has no message after the prefix, so `errorMessage` then goes on to
// the error table.
constexpr std::size_t errPrefixBytes = 11;
constexpr std::size_t maxMessageCharacters = 300;
constexpr std::pair<int, const char*> sessionEnds[] = {
    {101, "@HintSDKError"}, {100011, "@chongxindl"}, {100014, "@banbencw"}};
// These errors of app stores mean the same as code 101: the player has to log in again.
constexpr int storeLoginExpired = 101;
constexpr std::string_view storeLoginErrors[] = {"91_11", "91_5", "91_0", "PP_0xE0000101"};

// Replies to these requests are errors if their code is above 0, even if "err" is there and empty. For one of them a
// negative code is an error, too.
constexpr struct {
    std::string_view module, action;
    bool negativeToo = false;
} rejectedByCode[] = {{"gong", "lvUp"},      {"gong", "propUp", true}, {"gong", "sell"},
                      {"equip", "lvUp"},     {"equip", "prop"},        {"equip", "propState"},
                      {"equip", "propRepl"}, {"pet", "upPetSkl"},      {"activity", "investPlanBuy"}};

bool isGameProtocol(RequestType::Protocol protocol) {
    return protocol == RequestType::Game || protocol == RequestType::GameZeroIsValue;
}

// Unless the form is text or as given, a list [3, 5, 8] becomes "3,5,8", and an empty list an
// empty text.
Json convert(const Json& value, RequestType::Form form) {
    if (form == RequestType::AsText) return value.toString();
    if (form == RequestType::AsGiven) return value;
    std::string joined;
    for (const Json part : value) joined += (joined.empty() ? "" : ",") + part.toString();
    return joined;
}

// Leaves out values whose key the request type lacks, and adds default values.
List<Json::Entry> entriesOf(const RequestType& request, const List<Json::Entry>& given) {
    for (const Json::Entry& entry : given) {
        const std::string name = entry.key.toString();
        // An unknown key is only logged here. It is left out because the next loop walks the keys
        // of the request type, which also sets the order of the entries.
        if (std::none_of(std::begin(request.keys), std::end(request.keys),
                         [&](const auto& key) { return key.name == name; }))
            logError("request {} has no key \"{}\"", requestName(request), name);
    }
    List<Json::Entry> entries;
    for (const RequestType::Key& key : request.keys) {
        // A null value counts as not given, so the default applies. If a key is given twice, the
        // first value that isn't null is used. A key with neither a value nor a default isn't
        // sent.
        const auto entry = std::find_if(given.begin(), given.end(), [&](const Json::Entry& one) {
            return one.key.toString() == key.name && !one.value.isNull();
        });
        if (entry != given.end())
            entries.push_back({key.name, convert(entry->value, key.form)});
        else if (key.defaultKind == RequestType::Key::DefaultNumber)
            entries.push_back({key.name, key.defaultNumber});
        else if (key.defaultKind == RequestType::Key::DefaultText)
            entries.push_back({key.name, key.defaultText});
    }
    return entries;
}

// With a given "uac" of "abc" and the suffix "_7", "uac" is sent as "abc_7", and so is "acc" if
// the player has an account.
Json gameBody(const RequestType& request, List<Json::Entry> entries) {
    const ConnectionDetails& me = connectionDetails();
    const std::string &ownAccount = player().loginDetails.account,
                      &suffix = player().loginDetails.gameServerAccountSuffix;
    std::string account = ownAccount;
    for (Json::Entry& entry : entries)
        if (entry.key.toString() == "uac" && !entry.value.toString().empty()) {
            account = entry.value.toString();  // The account to be checked need not be that of the player.
            entry.value = account + suffix;
        }
    List<Json::Entry> more = {{"m", request.module}, {"a", request.action}, {"v", me.clientVersion}};
    if (!ownAccount.empty()) more.push_back({"acc", account + suffix});
    // Pages get no session key, even those with the game protocol such as "checkLogin.php".
    if (!ownAccount.empty() && request.pagePath.empty()) more.push_back({"serverKey", me.sessionKey});
    if (!me.gameServerId.isNull()) more.push_back({"idx", me.gameServerId});
    if (!me.gameServerAddress.empty()) more.push_back({"url", me.gameServerAddress});
    return Json::object({{"Body", Json::object(entries).with(more)}});
}

Json envelope(const List<Json::Entry>& entries) {
    const Json head = Json::object({{"build", "appstore"},
                                    {"did", ""},
                                    {"name", "qzv"},
                                    {"pid", ""},
                                    {"version", "100"},
                                    {"DID", connectionDetails().deviceId},
                                    {"ReqID", 1},
                                    {"PID", ""}});
    return Json::object({{"Head", head}, {"Body", Json::object(entries)}});
}

// The row with the server addresses. A setting for developers chooses the row for the local network.
Json serverAddresses() {
    const int rowId = settings()["NET_TYPE"].toInt() == 0 ? 0 : 1;
    const Json& replacementRows = connectionDetails().updatedServerAddressRows;
    return replacementRows.isNull() ? table("data_url").find(rowId) : Table(replacementRows).find(rowId);
}

// The columns with the addresses of pages. An address that ends in a slash is a folder, to which the page is added. All
// other pages are on the login server.
constexpr std::pair<std::string_view, const char*> pageColumns[] = {{"version.php", "VERSION_URL"},
                                                                    {"login.php", "DEV_LOGIN_SERVER"},
                                                                    {"checkLogin.php", "CHECK_LOGIN_URL"},
                                                                    {"servers.php", "SERVER_LIST_URL"},
                                                                    {"generateOrder.php", "ANDROID_SHEN_SERVER"}};

const char* loginServerColumn() {
    const ConnectionDetails& me = connectionDetails();
    if (me.buildKind == ConnectionDetails::DeveloperBuild) return "DEV_LOGIN_SERVER";
    if (me.buildKind == ConnectionDetails::TesterBuild) return "YUN_LOGIN_SERVER";
    return me.isAppStoreBuild ? "IOS_LOGIN_SERVER" : "ANDROID_LOGIN_SERVER";
}

std::string addressOf(std::string_view page) {
    if (!context().options.serverUrlOverride.empty()) return resolveLoginServerUrl(std::string(page));
    const auto column = std::ranges::find(pageColumns, page, &std::pair<std::string_view, const char*>::first);
    const bool hasColumn = column != std::end(pageColumns);
    std::string name = hasColumn ? column->second : loginServerColumn();
    if (name == "VERSION_URL" && !connectionDetails().isPublicBuild()) name = "DEV_VERSION_URL";
    const std::string address = serverAddresses()[name].toString();
    // The address of the login server is always taken as a base: by the rules for relative URLs,
    // the page replaces whatever follows the last slash of its path.
    return hasColumn && !address.ends_with('/') ? address : resolveUrl(address, std::string(page));
}

std::string addressOf(const RequestType& request) {
    if (request.protocol == RequestType::ChatModeration) {
        const std::string base = chatModerationServerAddress();
        // An empty base has to stay empty. With the page added, it would become a path that is
        // resolved against the login server.
        return base.empty() ? "" : resolveLoginServerUrl(fmt::format("{}/{}", base, request.pagePath));
    }
    const std::string& standinServers = context().options.serverUrlOverride;
    const std::string testServer = settings()["ip"].toString();
    if (standinServers.empty() && isGameProtocol(request.protocol) && !testServer.empty())
        return withHttpScheme(testServer);
    if (!request.pagePath.empty()) return addressOf(request.pagePath);
    return standinServers.empty() ? connectionDetails().gameServerAddress : standinServers;
}

// The message for errors that end the session, or null.
const char* sessionEndMessage(int code) {
    for (const auto& [ending, text] : sessionEnds)
        if (code == ending) return text;
    return nullptr;
}

// The first source with a text wins, but code 10000 ends the search with an empty message before
// "errmsg" is looked at. With code 99, no "errmsg" and an "err" of 20 bytes, the last 9 bytes are
// the message.
std::string errorMessage(int code, const std::string& err, const std::string& errmsg, const std::string& zero) {
    if (const char* text = sessionEndMessage(code)) return tr(text);
    if (code == noMessage) return {};
    if (!errmsg.empty()) return errmsg;
    if (code == messageInErr && err.size() > errPrefixBytes) return err.substr(errPrefixBytes);
    const std::string prompt = table("data_error_error").find(code)["prompt"].toString();
    if (!prompt.empty()) return prompt;
    // A bare number such as "-12" tells the player nothing, so a text needs at least one character
    // besides digits and minus signs.
    for (const std::string& text : {err, zero})
        if (text.find_first_not_of("-0123456789") != text.npos) return text;
    return tr("@ServerError");
}

// Payments are tested before pages, since only a negative code is an error for them, whereas other
// pages reject with each code but 0. An unlisted game request with code 5 is rejected here only if
// the reply lacks "err"; `rejectionIn` itself finds a text in "err".
bool isRejectedByCode(int code, const Json& reply, const RequestType& request) {
    if (request.protocol == RequestType::Payment) return code < 0;
    if (!request.pagePath.empty()) return code != 0;
    for (const auto& [module, action, negativeToo] : rejectedByCode)
        if (module == request.module && action == request.action) return code > 0 || (negativeToo && code < 0);
    return code > 0 && !reply.has("err");
}

// Game servers put the error into the key "0". If that is not a text, it is a part of the content.
bool holdsErrorText(const Json& zero, const RequestType& request) {
    // The JSON of a text starts with a quote, so a number, list or object isn't taken for one.
    // Null counts too, which lets `contentOf` drop a "0" without a value.
    return request.protocol == RequestType::Game && (zero.isNull() || zero.toJson().starts_with('"'));
}

// A reply is an error if it has a text in "err" or "0", an error code, or a "success" other than 0 in "rtnObj".
std::optional<RequestError> rejectionIn(const Json& reply, const RequestType& request) {
    const std::string zero = holdsErrorText(reply["0"], request) ? reply["0"].toString() : "";
    const std::string err = reply["err"].toString();
    int code = reply["errCode"].toInt();
    const bool hasFailed = reply["rtnObj"]["success"].toInt() != 0;
    if (err.empty() && zero.empty() && !isRejectedByCode(code, reply, request) && !hasFailed) return {};
    // Without an "errCode" the code comes from the key "0": "100014" becomes 100014, and
    // "PP_0xE0000101" becomes 101. This has to happen before the message is chosen, as that
    // depends on the code.
    if (code == 0) code = std::ranges::count(storeLoginErrors, zero) ? storeLoginExpired : Json(zero).toInt();
    const std::string message = errorMessage(code, err, reply["errmsg"].toString(), zero);
    return RequestError{.kind = RequestError::Rejected,
                        .errorCode = code,
                        .message = std::string(utf8::firstCharacters(message, maxMessageCharacters)),
                        .reply = reply};
}

// Removes the keys that only tell about errors. The content is in "rtnObj", beside it, or in both. An empty list may be
// sent as null in "rtnObj".
Json contentOf(const Json& reply, const RequestType& request) {
    if (reply.isList()) return reply;
    List<Json::Entry> beside = reply.entries();
    std::erase_if(beside, [&](const Json::Entry& entry) {
        const std::string key = entry.key.toString();
        return key == "rtnObj" || key == "err" || key == "errCode" || key == "errmsg" ||
               (key == "0" && holdsErrorText(entry.value, request));
    });
    const Json inner = reply["rtnObj"];
    // If "rtnObj" is a list with items, it is returned alone, even if there are keys beside it,
    // because a list can't take them in. Two objects are merged.
    if (inner.listSize() > 0)
        return beside.empty() || !inner.isObject() ? inner : Json::object(beside).with(inner.entries());
    // Here "rtnObj" has no items but the code isn't 0, for example in a payment reply with code 2.
    // The code may be all that the reply tells, so it is kept whole.
    if (reply["errCode"].toInt() != 0) return reply;
    return beside.empty() && !inner.isNull() ? inner : Json::object(beside);
}

// Finds a part such as "1.gold". Some servers send lists as objects; a number within a part is an index in both cases.
Json partOf(const Json& reply, std::string_view path, bool isInner = false) {
    const std::size_t end = std::min(path.find('.'), path.size());
    const std::string_view name = path.substr(0, end);
    // The first name is a key even if it is a number, unless the whole reply is a list: in
    // "1.gold", "1" is a key of the reply. In "list.0", the 0 is an index.
    const bool isItem = reply.isList() || (isInner && name.find_first_not_of("0123456789") == name.npos);
    const Json part = isItem ? reply[Json(name).toInt()] : reply[name];
    return end == path.size() ? part : partOf(part, path.substr(end + 1), true);
}

// Removes the condition from a path such as "5=3.4". The result is empty if the reply doesn't meet the condition.
std::string_view pathWithoutCondition(const Json& reply, std::string_view path) {
    // For "5=3.4" the key is "5", the value "3" and the rest "4". An equals sign after the first
    // dot is no condition. Without any, `equals` is `npos` and the path comes back unchanged.
    const std::size_t equals = path.find('='), end = path.find('.');
    if (equals >= end) return path;
    const std::string_view key = path.substr(0, equals), value = path.substr(equals + 1, end - equals - 1);
    return reply[key].toString() == value ? path.substr(end + 1) : "";
}

Json fullBagsIn(const Json& reply, const RequestType& request) {
    if (!reply.isObject()) return {};
    const std::string_view path = pathWithoutCondition(reply, request.moneyAndBagPaths.fullBags);
    // The path of the request type is tried before the common key "checkBag". The first item has
    // to be an object, so that a number or text under the same key isn't taken for bags.
    for (const Json& bags : {path.empty() ? Json() : partOf(reply, path), reply["checkBag"]})
        if (bags[0].isObject()) return bags;
    return {};
}

// Logs a wrong path, since the player would see the old amount otherwise.
Json moneyIn(const Json& reply, std::string_view path, const RequestType& request) {
    path = pathWithoutCondition(reply, path);
    if (path.empty()) return {};
    // "gold?" is looked up as "gold", and a null result isn't logged. An empty path has to return
    // before this, since `back` needs a character.
    const bool isOptional = path.back() == '?';
    const Json money = partOf(reply, path.substr(0, path.size() - isOptional));
    if (!isOptional && money.isNull()) logDefect("{}: the reply has no money in \"{}\"", requestName(request), path);
    return money;
}

}  // namespace

std::string chatModerationServerAddress() {
    const char* const column = connectionDetails().isPublicBuild() ? "BI_URL" : "DEV_BI_URL";
    return settings()["BI_URL"].toString(serverAddresses()[column].toString());
}

std::string requestName(const RequestType& type) {
    return type.pagePath.empty() ? fmt::format("{}/{}", type.module, type.action) : std::string(type.pagePath);
}

// Checks only the values that are given and returns the first error. A key whose maximum is 0 has
// no range. With a range of 1 to 99, both limits pass and 0 gives the error.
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
    // The table is indexed by the protocol, so its rows must stay in the order of the enumeration.
    HttpRequest http{.url = addressOf(type), .totalTimeoutSeconds = timeoutsAndTries[type.protocol].timeoutSeconds};
    if (isGameProtocol(type.protocol)) {
        http.postBody = gameBody(type, entries).toJson();
    } else if (type.protocol == RequestType::Login) {
        http.postBody = envelope(entries).toJson();
    } else {
        // The fields of a payment go into the query, beside an empty body. That body still counts
        // as one for `transportError`, which can then say that the outcome is unsure.
        if (type.protocol == RequestType::Payment) http.postBody = "";
        for (const auto& [key, value] : entries) http.queryFields.emplace_back(key.toString(), value.toString());
    }
    return http;
}

DecodedReply decodeReply(const HttpReply& httpReply, const HttpRequest& httpRequest, const RequestType& type) {
    if (httpReply.hasStatus200()) {
        const bool isGame = isGameProtocol(type.protocol);
        const std::string json = (isGame ? zlibDecompress(httpReply.body) : httpReply.body).value_or("");
        const Json value = isGame ? withSingleLinesExceptContent(Json::parse(json), json) : Json::parse(json);
        const bool hasEnvelope = isGame || type.protocol == RequestType::Payment;
        // A well-formed null is accepted only as the reply to a request that changes nothing,
        // where it can stand for no data. For a changing request it counts as an invalid reply.
        if (value.isObject() || value.isList() ||
            (hasEnvelope && type.isReadOnly && value.isWellFormed() && value.isNull())) {
            // This has to come before `contentOf`, which removes the keys that tell of an error.
            if (const auto rejection = hasEnvelope ? rejectionIn(value, type) : std::nullopt) return {{}, rejection};
            const Json content = hasEnvelope ? contentOf(value, type) : value;
            // Full bags turn a reply without an error code or text into a rejection. Its code is 0
            // and its message empty, so `fullBags` is what tells it apart from others.
            if (const Json fullBags = fullBagsIn(content, type); hasEnvelope && fullBags.listSize() > 0)
                return {{}, RequestError{.reply = content, .fullBags = fullBags}};
            const auto& [gold, silver, bags] = type.moneyAndBagPaths;
            // An empty path, or one whose condition isn't met, leaves the amount null. That means
            // that the reply doesn't tell it, not that no money is left.
            return {content, {}, moneyIn(content, gold, type), moneyIn(content, silver, type)};
        }
    }
    return {{}, transportError(httpReply, httpRequest, type.isReadOnly)};
}

// "@netUnsure" needs three things: the request may have arrived, it has a body, and it may change
// something. If one is missing, the plain network message is used.
RequestError transportError(const HttpReply& httpReply, const HttpRequest& httpRequest, bool isReadOnly) {
    using Outcome = HttpReply::Outcome;
    const std::string message =
        tr(httpReply.mayHaveReachedServer && httpRequest.postBody && !isReadOnly ? "@netUnsure" : "@wangluoyc");
    switch (httpReply.outcome) {
        case Outcome::NoNetwork:
            return {RequestError::NoNetwork, 0, tr("@wangluocw")};
        case Outcome::ServerDown:
            return {RequestError::ServerDown, 0, tr("@wangluoljyc")};
        case Outcome::TimedOut:
            return {RequestError::TimedOut, 0, message};
        case Outcome::ConnectionLost:
            return {RequestError::ConnectionLost, 0, message};
        case Outcome::SaveFailed:
            return {RequestError::ConnectionLost, 0, tr("@notSaved")};
        case Outcome::TooLarge:
            return {RequestError::ConnectionLost, 0, httpRequest.downloadPath.empty() ? message : tr("@answerTooLong")};
        case Outcome::Completed:
            // When `decodeReply` gets here, the status or the body was unusable, hence
            // `InvalidReply`.
            break;
    }
    return {RequestError::InvalidReply, 0, message};
}

bool endsSession(const RequestError& error) {
    // A store's own login error has already become 101 in `rejectionIn`, so it ends the session as
    // well.
    return sessionEndMessage(error.errorCode);
}

std::string resolveLoginServerUrl(std::string reference) {
    const std::string& standinServers = context().options.serverUrlOverride;
    if (standinServers.empty()) return resolveUrl(serverAddresses()["base"].toString(), reference);
    if (const auto host = reference.find("://"); host != reference.npos)
        reference.erase(0, std::min(reference.find('/', host + 3), reference.size()));
    return resolveUrl(standinServers + "/", reference);
}

std::string resolveUrl(const std::string& base, const std::string& reference) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), &curl_url_cleanup);
    // libcurl resolves a second URL against the one already set, so the base goes in first. Its
    // result isn't checked: with an empty base, as `isHttps` passes it, a complete address still
    // works, and a relative one fails and gives an empty text.
    curl_url_set(url.get(), CURLUPART_URL, base.c_str(), 0);
    char* text = nullptr;
    if (curl_url_set(url.get(), CURLUPART_URL, reference.c_str(), CURLU_ALLOW_SPACE | CURLU_URLENCODE) != CURLUE_OK ||
        curl_url_get(url.get(), CURLUPART_URL, &text, 0) != CURLUE_OK)
        return {};
    // libcurl allocated the text, so `curl_free` has to release it, which happens after the
    // returned string has been copied from it.
    const std::unique_ptr<char, decltype(&curl_free)> owner(text, &curl_free);
    return text;
}

std::string withHttpScheme(const std::string& address) {
    return address.find("://") == address.npos ? "http://" + address : address;
}

std::string resolveUrlSentByVersionServer(const std::string& reference) {
    if (reference.empty()) return "";
    const std::string to = resolveUrl(serverAddresses()["base"].toString(), reference);
    // The reference is completed from "base" but compared with the address of "version.php": if
    // that is https, the result has to be https, too.
    const bool allowed = !to.empty() && !resolveUnlessLessSecure(addressOf("version.php"), to).empty();
    if (!allowed) logError("version server: \"{}\" is {}", reference, to.empty() ? "no address" : "not https");
    return allowed ? to : "";
}

bool isHttps(const std::string& address) {
    return resolveUrl("", address).starts_with("https:");  // `resolveUrl` writes the scheme in lower case.
}

std::string resolveUnlessLessSecure(const std::string& fromUrl, const std::string& reference) {
    const std::string to = resolveUrl(fromUrl, reference);
    // The scheme is read from the resolved address, since a reference without one takes over that
    // of `fromUrl`.
    return isHttps(fromUrl) && !isHttps(to) ? "" : to;
}
