#include "standin/ServerDialect.h"

#include <spdlog/spdlog.h>

#include <cstdlib>
#include <filesystem>

#include "data/Activities.h"
#include "engine/Files.h"

namespace {

constexpr long long firstId = 7'000'000'000'000;
const std::string ending = "_s3";  // The suffix of account names.

bool isNumber(const Json& value) {
    const char first = value.toJson()[0];
    return first == '-' || (first >= '0' && first <= '9');
}

bool isNothing(const Json& value) {  // This is also true for ids that name nobody.
    if (value.isObject() || value.isList())
        return std::ranges::all_of(value.entries(), [](const Json::Entry& one) { return isNothing(one.value); });
    return value.toString().empty() || value.toString() == "0";
}

std::string withEnding(std::string account) {  // The server may follow after "##", and "##" alone names nobody.
    const std::size_t end = std::min(account.find("##"), account.size());
    return account.insert(end, end == 0 ? "" : ending);
}

bool isEmptyList(const Json& value) {
    return value.isList() && value.size() == 0;
}

template <class PropertyChange>
Json each(const Json& value, PropertyChange change) {
    if (!value.isObject()) {
        std::vector<Json> items;
        for (const Json one : value) items.push_back(change(one));
        return Json::array(items);
    }
    std::vector<Json::Entry> entries = value.entries();
    for (Json::Entry& entry : entries) entry.value = change(entry.value);
    return Json::object(entries);
}

Json asList(const Json& map) {
    std::vector<Json> items;
    for (const Json::Entry& entry : map.entries()) {
        if (entry.key.toString() != std::to_string(items.size() + 1)) return map;  // A number is missing.
        items.push_back(entry.value);
    }
    return Json::array(items);
}

struct Field {
    Json kind;
    bool isSure = false, isOurs = false;
};

Field fieldOf(const Json& promise, const std::string& name, const Json& record) {
    for (const Json::Entry& entry : promise.entries()) {
        const std::string key = entry.key.toString();
        if (key == name) return {entry.value, true};
        if (key == name + "?") return {entry.value};
        if (key == name + "?0") return {entry.value, !isNothing(record[name])};
        if (key == name + "+") return {.kind = entry.value, .isOurs = true};
        const std::string condition = name + " if ";
        if (key.starts_with(condition)) return {entry.value, record[key.substr(condition.size())].toInt() > 0};
    }
    return {};
}

// Whether the request has the field ("acc2"), or has it with this value ("t=1").
bool isAsked(const std::string& field, const Json& question) {
    const std::size_t sign = field.find('=');
    const std::string asked = question[field.substr(0, sign)].toString();
    return sign == field.npos ? !asked.empty() : asked == field.substr(sign + 1);
}

}  // namespace

ServerDialect::ServerDialect(const std::string& folder) {
    const std::string spoken = std::getenv("VOICE") ? std::getenv("VOICE") : "";
    const auto speaks = [&](const char* way) { return spoken.find(way) != spoken.npos; };
    bare_ = speaks("bare"), texts_ = speaks("texts"), open_ = speaks("open"), late_ = speaks("late"),
    more_ = speaks("more");
    if (!bare_ && !texts_ && !open_) return;
    std::error_code error;
    for (const auto& file : std::filesystem::directory_iterator(folder + "/promised", error)) {
        const Json told = Json::parse(Files::readFileAt(file.path().string()).value_or(""));
        if (!told.isValid()) spdlog::error("{}: {}", file.path().string(), told.parseError());
        for (const Json::Entry& entry : told.entries()) promised_[entry.key.toString()] = entry.value;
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
    const auto [place, isNew] = ids_.try_emplace(id.toString(), firstId + ids_.size());
    if (isNew) shortIds_.push_back(id);
    return place->second;
}

Json ServerDialect::translatedRequest(const Json& question) const {
    if (question.isObject() || question.isList())
        return each(question, [&](const Json& one) { return translatedRequest(one); });
    if (!open_ || question.isNull()) return question;
    if (const Json* const id = ownId(question)) return *id;
    if (isNumber(question)) return question;
    const std::string text = question.toString();  // It may hold several ids, with any separators.
    std::string told;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t end = std::min(text.find_first_of(" ,:;#|\"[]{}", at), text.size());
        std::string word = text.substr(at, end - at);
        if (word.ends_with(ending)) word.resize(word.size() - ending.size());
        const Json* const id = ownId(word);
        told += (id ? id->toString() : word) + text.substr(end, 1);
        at = end + 1;
    }
    return told;
}

const Json* ServerDialect::ownId(const Json& longId) const {
    const long long place = longId.toLong() - firstId;
    return place >= 0 && place < std::ssize(shortIds_) ? &shortIds_[std::size_t(place)] : nullptr;
}

double ServerDialect::nextDelaySeconds() {
    second_ = !second_;
    return late_ && second_ ? 0.2 : 0;
}

const Json* ServerDialect::promisedFields(const std::string& request, const Json& question) const {
    const std::string start = request + "@";
    for (auto found = promised_.lower_bound(start); found != promised_.end(); ++found) {
        if (!found->first.starts_with(start)) break;
        if (isAsked(found->first.substr(start.size()), question)) return &found->second;
    }
    const auto found = promised_.find(request);
    return found == promised_.end() ? nullptr : &found->second;
}

Json ServerDialect::translatedReply(const std::string& request, const Json& question, const Json& answer) {
    if (!answer.isObject() && !answer.isList()) return answer;
    const Json* const promise = promisedFields(request, question);
    if (!promise && request.find('.') !=
                        request.npos)  // Other requests come from scripts and from the desktop version of the shop.
        spdlog::error("what {} answers is not in standin/promised", request);
    if (answer.isList()) return promise ? formattedValue(*promise, answer) : answer;
    const bool refused = !answer["err"].toString().empty() || answer["errCode"].toInt() != 0;
    Json told = refused || !promise ? answer : formattedValue(*promise, answer);
    if (bare_ && answer["checkBag"].size() > 0 &&
        !told.has("checkBag"))  // Other servers refuse requests without naming the full bags.
        return more_ ? answer : Json::object({{"err", "背包已满，请先整理"}, {"errCode", 0}});
    if (answer.has("0")) told = told.with({{"0", answer["0"]}});  // As text, it would count as a refusal.
    if (open_ && !refused && !told.has("err")) told = told.with({{"err", ""}});
    if (open_ && !refused && !told.has("rtnObj")) told = told.with({{"rtnObj", Json::object({})}});
    return told;
}

Json ServerDialect::formattedValue(const Json& promise, const Json& value) {
    if (value.isNull() || promise.isNull()) return value;
    if (promise.isList())
        return each(value, [&, place = 0](const Json& one) mutable {
            return formattedValue(promise[promise.size() == 1 ? 0 : place++], one);
        });
    if (promise.has("*")) return each(value, [&](const Json& one) { return formattedValue(promise["*"], one); });
    if (promise.has("#")) {
        const Json map = each(value, [&](const Json& one) { return formattedValue(promise["#"], one); });
        return texts_ && map.isObject() ? asList(map) : map;
    }
    if (promise.isObject() && value.isObject()) return formattedFields(promise, value);
    if (promise.isObject())  // or a list of such records
        return value.isList() ? each(value, [&](const Json& one) { return formattedValue(promise, one); }) : value;
    const std::string kind = promise.toString();
    if (const auto record = promised_.find(kind); record != promised_.end())
        return formattedValue(record->second, value);
    if (value.isObject() || value.isList())
        return each(value, [&](const Json& one) { return formattedValue(promise, one); });
    if (open_ && kind == "ending") return ending;
    if (open_ && kind == "account") return withEnding(value.toString());
    const Json said = open_ && kind == "id" && !isNothing(value) ? foreignId(value) : value;
    return texts_ && isNumber(said) ? Json(said.toString()) : said;
}

Json ServerDialect::formattedFields(const Json& promise, const Json& record) {
    std::vector<Json::Entry> told;
    for (const Json::Entry& entry : record.entries()) {
        const Field field = fieldOf(promise, entry.key.toString(), record);
        if (bare_ && !field.isSure && !(more_ && field.isOurs)) continue;
        if (!bare_ || !isEmptyList(entry.value))
            told.push_back({entry.key, formattedValue(field.kind, entry.value)});
        else if (entry.key.toString().size() % 2 == 0)
            told.push_back({entry.key, Json()});
    }
    return Json::object(told);
}
