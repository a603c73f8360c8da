/*
 * Makes our answers look like those of other servers, in the ways that the variable VOICE switches
 * on, and turns the ids in requests back into ours. translatedReply looks up the description of a
 * request and walks through the answer along it. On the way, foreignId hands out long ids, which
 * translatedRequest later resolves from the list that foreignId filled. The same object therefore
 * has to serve replies and requests.
 */
#include "standin/ServerDialect.h"

#include <spdlog/spdlog.h>

#include <cstdlib>
#include <filesystem>

#include "data/Activities.h"
#include "engine/Files.h"

namespace {

constexpr long long firstId = 7'000'000'000'000;
const std::string accountSuffix = "_s3";

// Records and lists are empty if everything in them is, at any depth: {"a": 0, "b": [""]} counts
// as empty, and so does {}.
bool isEmptyValue(const Json& value) {  // This is also true for ids that name nobody.
    if (value.isObject() || value.isList())
        return std::ranges::all_of(value.entries(), [](const Json::Entry& one) { return isEmptyValue(one.value); });
    return value.toString().empty() || value.toString() == "0";
}

std::string withAccountSuffix(std::string account) {  // The server may follow after "##", and "##" alone names nobody.
    // "abc" becomes "abc_s3" and "abc##3" becomes "abc_s3##3". If nothing stands before the end,
    // nothing is added.
    const std::size_t end = std::min(account.find("##"), account.size());
    return account.insert(end, end == 0 ? "" : accountSuffix);
}

bool isEmptyList(const Json& value) {
    return value.isList() && value.listSize() == 0;
}

// This goes one level deep; for deeper ones, the change calls back into the caller's function. It
// is applied in the order of the entries, on which formattedValue relies when it counts places.
// Anything but an object comes back as a list.
template <class PropertyChange>
Json transformed(const Json& value, PropertyChange change) {
    if (!value.isObject()) {
        std::vector<Json> items;
        for (const Json one : value) items.push_back(change(one));
        return Json::array(items);
    }
    std::vector<Json::Entry> entries = value.entries();
    for (Json::Entry& entry : entries) entry.value = change(entry.value);
    return Json::object(entries);
}

// The keys must run 1, 2, 3 in this order: {"1": a, "2": b} becomes [a, b], while a map with only
// 1 and 3 is returned as it was.
Json listFromMap(const Json& map) {
    std::vector<Json> items;
    for (const Json::Entry& entry : map.entries()) {
        if (entry.key.toString() != std::to_string(items.size() + 1)) return map;  // A number is missing.
        items.push_back(entry.value);
    }
    return Json::array(items);
}

struct PromisedField {
    // If this is null, formattedValue leaves the value unchanged.
    Json kind;
    bool isAlwaysSent = false, isOnlyOurs = false;
};

// The ending of a key tells when the field is due: none means always, "?" optional, "?0" unless
// its value is empty, "+" from our server alone, and "gold if vip" only in records whose vip is
// above 0. The first entry that fits decides. A field without any gets a null kind.
PromisedField promisedFieldOf(const Json& promise, const std::string& name, const Json& record) {
    for (const Json::Entry& entry : promise.entries()) {
        const std::string key = entry.key.toString();
        if (key == name) return {entry.value, true};
        if (key == name + "?") return {entry.value};
        if (key == name + "?0") return {entry.value, !isEmptyValue(record[name])};
        if (key == name + "+") return {.kind = entry.value, .isOnlyOurs = true};
        const std::string condition = name + " if ";
        if (key.starts_with(condition)) return {entry.value, record[key.substr(condition.size())].toInt() > 0};
    }
    return {};
}

// Whether the request has the field ("acc2"), or has it with this value ("t=1").
bool matchesCondition(const std::string& field, const Json& question) {
    const std::size_t sign = field.find('=');
    const std::string value = question[field.substr(0, sign)].toString();
    return sign == field.npos ? !value.empty() : value == field.substr(sign + 1);
}

}  // namespace

bool isNumber(const Json& value) {
    // In JSON, text starts with a quotation mark, so the text "12" is no number here.
    const char first = value.toJson()[0];
    return first == '-' || (first >= '0' && first <= '9');
}

ServerDialect::ServerDialect(const std::string& folder) {
    // Each word is looked for anywhere in the text, so several can be combined in any order.
    // "more" makes a difference only together with "bare".
    const std::string spoken = std::getenv("VOICE") ? std::getenv("VOICE") : "";
    const auto speaks = [&](const char* way) { return spoken.find(way) != spoken.npos; };
    sendsOnlyPromised_ = speaks("bare"), sendsNumbersAsText_ = speaks("texts"), usesLongIds_ = speaks("open"),
    delaysFirstReply_ = speaks("late"), sendsOwnFields_ = speaks("more");
    if (!sendsOnlyPromised_ && !sendsNumbersAsText_ && !usesLongIds_) return;
    // With this error object, a missing folder gives no files instead of an exception.
    std::error_code error;
    for (const auto& file : std::filesystem::directory_iterator(folder + "/promised", error)) {
        const Json promises = Json::parse(Files::readFileAt(file.path().string()).value_or(""));
        if (!promises.isWellFormed())
            spdlog::error("{} is not valid JSON: {}", file.path().string(), promises.parseError());
        // All files fill one table. If two describe the same name, the one read last wins, and the
        // file system decides which that is.
        for (const Json::Entry& entry : promises.entries()) promised_[entry.key.toString()] = entry.value;
    }
    // Shortcuts that not all servers know are told by ours alone.
    Json& news = promised_["chat.unread"];
    for (const HomeShortcut& shortcut : homeShortcuts) {
        const std::string key(shortcut.statusKey);
        if (!news.has(key) && !news.has(key + "?0")) news = news.with({{key + "+", "number"}});
    }
}

// The foreign id for one of ours. Our own ids can be short numbers or words.
Json ServerDialect::foreignId(const Json& id) {
    // Both containers grow together, so that an id minus firstId is its index in ownIds_: the
    // third new id becomes 7000000000002 and lies at index 2. Nothing may be removed from either.
    // Ids are compared as text, so 5 and "5" share one long id.
    const auto [place, isNew] = foreignIds_.try_emplace(id.toString(), firstId + foreignIds_.size());
    if (isNew) ownIds_.push_back(id);
    return place->second;
}

Json ServerDialect::translatedRequest(const Json& question) const {
    if (question.isObject() || question.isList())
        return transformed(question, [&](const Json& one) { return translatedRequest(one); });
    if (!usesLongIds_ || question.isNull()) return question;
    // The whole value is tried first, because this returns our id in its own type, while the
    // splitting below can only give text.
    if (const Json* const id = ownId(question)) return *id;
    if (isNumber(question)) return question;
    const std::string text = question.toString();  // It may hold several ids, with any separators.
    std::string translated;
    // If 7000000000000 stands for 12, "7000000000000,abc_s3" becomes "12,abc". Each separator is
    // copied along with the word before it; at the end of the text, substr gives an empty one.
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t end = std::min(text.find_first_of(" ,:;#|\"[]{}", at), text.size());
        std::string word = text.substr(at, end - at);
        if (word.ends_with(accountSuffix)) word.resize(word.size() - accountSuffix.size());
        const Json* const id = ownId(word);
        translated += (id ? id->toString() : word) + text.substr(end, 1);
        at = end + 1;
    }
    return translated;
}

const Json* ServerDialect::ownId(const Json& longId) const {
    // Ordinary numbers such as 12 give a negative place and so no id. The pointer leads into
    // ownIds_, so it must be used before foreignId adds another id.
    const long long place = longId.toLong() - firstId;
    return place >= 0 && place < std::ssize(ownIds_) ? &ownIds_[std::size_t(place)] : nullptr;
}

double ServerDialect::nextDelaySeconds() {
    // The flag flips at each call, with or without "late", so there must be exactly one call for
    // each reply.
    isSecondReply_ = !isSecondReply_;
    return delaysFirstReply_ && isSecondReply_ ? 0.2 : 0;
}

const Json* ServerDialect::promisedFields(const std::string& request, const Json& question) const {
    const std::string start = request + "@";
    // A description with a condition, such as "a.b@t=1", goes before the plain "a.b". If several
    // conditions fit, the first in the order of the table wins.
    for (auto found = promised_.lower_bound(start); found != promised_.end(); ++found) {
        if (!found->first.starts_with(start)) break;
        if (matchesCondition(found->first.substr(start.size()), question)) return &found->second;
    }
    const auto found = promised_.find(request);
    return found == promised_.end() ? nullptr : &found->second;
}

Json ServerDialect::translatedReply(const std::string& request, const Json& question, const Json& answer) {
    if (!answer.isObject() && !answer.isList()) return answer;
    const Json* const promise = promisedFields(request, question);
    // Requests without a point come from scripts and from the desktop version of the shop.
    if (!promise && request.find('.') != request.npos)
        spdlog::error("standin/promised has no description of request {}", request);
    if (answer.isList()) return promise ? formattedValue(*promise, answer) : answer;
    // A refusal is recognised by a text in err or by an errCode other than 0, and it is not
    // formatted.
    const bool refused = !answer["err"].toString().empty() || answer["errCode"].toInt() != 0;
    Json result = refused || !promise ? answer : formattedValue(*promise, answer);
    // Other servers refuse requests without naming the full bags.
    if (sendsOnlyPromised_ && answer["checkBag"].listSize() > 0 && !result.has("checkBag"))
        return sendsOwnFields_ ? answer : Json::object({{"err", "背包已满，请先整理"}, {"errCode", 0}});
    if (answer.has("0")) result = result.with({{"0", answer["0"]}});  // As text, it would count as a refusal.
    // Both fields are added after the formatting and only if they are absent, so that those in the
    // answer itself are kept.
    if (usesLongIds_ && !refused && !result.has("err")) result = result.with({{"err", ""}});
    if (usesLongIds_ && !refused && !result.has("rtnObj")) result = result.with({{"rtnObj", Json::object({})}});
    return result;
}

Json ServerDialect::formattedValue(const Json& promise, const Json& value) {
    if (value.isNull() || promise.isNull()) return value;
    // A list describes values by their place: ["id", "number"] takes the first as an id and the
    // second as a number. A list with a single entry describes all values alike.
    if (promise.isList())
        return transformed(value, [&, place = 0](const Json& one) mutable {
            return formattedValue(promise[promise.listSize() == 1 ? 0 : place++], one);
        });
    if (promise.has("*")) return transformed(value, [&](const Json& one) { return formattedValue(promise["*"], one); });
    if (promise.has("#")) {
        const Json map = transformed(value, [&](const Json& one) { return formattedValue(promise["#"], one); });
        return sendsNumbersAsText_ && map.isObject() ? listFromMap(map) : map;
    }
    if (promise.isObject() && value.isObject()) return formattedFields(promise, value);
    if (promise.isObject())  // or a list of such records
        return value.isList() ? transformed(value, [&](const Json& one) { return formattedValue(promise, one); })
                              : value;
    // A name from the table stands for the description stored there, and it is looked up before
    // the simple kinds below.
    const std::string kind = promise.toString();
    if (const auto record = promised_.find(kind); record != promised_.end())
        return formattedValue(record->second, value);
    if (value.isObject() || value.isList())
        return transformed(value, [&](const Json& one) { return formattedValue(promise, one); });
    if (usesLongIds_ && kind == "ending") return accountSuffix;
    if (usesLongIds_ && kind == "account") return withAccountSuffix(value.toString());
    // Empty ids such as 0 stay as they are, because they name nobody. The change to text comes
    // last, so that it also covers the long ids.
    const Json said = usesLongIds_ && kind == "id" && !isEmptyValue(value) ? foreignId(value) : value;
    return sendsNumbersAsText_ && isNumber(said) ? Json(said.toString()) : said;
}

Json ServerDialect::formattedFields(const Json& promise, const Json& record) {
    std::vector<Json::Entry> fields;
    for (const Json::Entry& entry : record.entries()) {
        const PromisedField field = promisedFieldOf(promise, entry.key.toString(), record);
        // With "bare", fields without a description drop out here; otherwise they pass unchanged.
        // Of the empty lists that remain with "bare", one called "roles" (5 letters) is left out
        // and one called "reward" (6 letters) is sent as null.
        if (sendsOnlyPromised_ && !field.isAlwaysSent && !(sendsOwnFields_ && field.isOnlyOurs)) continue;
        // Other servers send null for some empty lists and leave out the others. Here the length of the key decides.
        if (!sendsOnlyPromised_ || !isEmptyList(entry.value))
            fields.push_back({entry.key, formattedValue(field.kind, entry.value)});
        else if (entry.key.toString().size() % 2 == 0)
            fields.push_back({entry.key, Json()});
    }
    return Json::object(fields);
}
