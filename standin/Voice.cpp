/*
 * Rewrites questions and answers between our own wording and the one that VOICE asks for. A
 * question passes through heard, which turns long ids and account endings back into ours, and its
 * answer through told, which finds the promise for the request and lets formed walk promise and
 * value side by side. Both directions share ids_ and shortIds_: longId fills them while an answer
 * is told, and shortId reads them when a later question brings the id back. An id is therefore
 * understood only by the Voice that told it.
 */
#include "standin/Voice.h"

#include <spdlog/spdlog.h>

#include <cstdlib>
#include <filesystem>

#include "engine/Files.h"

namespace {

constexpr long long firstId = 7'000'000'000'000;
const std::string ending = "_s3";  // of accounts

// Looks at the first character of the JSON, so the number 12 counts, but the text "12" does not,
// as it starts with a quotation mark.
bool isNumber(const Value& value) {
    const char first = value.toJson()[0];
    return first == '-' || (first >= '0' && first <= '9');
}

// Containers are judged by their entries, recursively, so an empty list and {"a": 0, "b": ""} are
// both nothing.
bool isNothing(const Value& value) {  // an id of nobody, too
    if (value.isObject() || value.isList())
        return std::ranges::all_of(value.entries(), [](const Value::Entry& one) { return isNothing(one.value); });
    return value.toString().empty() || value.toString() == "0";
}

// Puts the ending before the server part: "bob##3" becomes "bob_s3##3", and plain "bob" becomes
// "bob_s3". An empty account, or one that starts with "##", stays as it is.
std::string withEnding(std::string account) {  // its server may stand behind it, and "##" alone is nobody
    const std::size_t end = std::min(account.find("##"), account.size());
    return account.insert(end, end == 0 ? "" : ending);
}

bool isEmptyList(const Value& value) {
    return value.isList() && value.size() == 0;
}

// Keeps the keys of an object; other values come back as a list. Entries are changed from front to
// back, on which the position counter in formed relies.
template <class Change>
Value each(const Value& value, Change change) {
    if (!value.isObject()) {
        std::vector<Value> items;
        for (const Value one : value) items.push_back(change(one));
        return Value::array(items);
    }
    std::vector<Value::Entry> entries = value.entries();
    for (Value::Entry& entry : entries) entry.value = change(entry.value);
    return Value::object(entries);
}

// The entries must come with the keys 1, 2, 3 and so on, in that order. A map with the keys 1 and
// 3 is returned unchanged, since a list would move the last entry to another place.
Value asList(const Value& map) {
    std::vector<Value> items;
    for (const Value::Entry& entry : map.entries()) {
        if (entry.key.toString() != std::to_string(items.size() + 1)) return map;  // one is missing
        items.push_back(entry.value);
    }
    return Value::array(items);
}

struct Field {
    Value kind;
    bool isSure = false, isOurs = false;
};

// The first matching entry of the promise wins. A field without one gets a null kind, which formed
// passes on untouched, and is neither sure nor ours, so that bare drops it.
Field fieldOf(const Value& promise, const std::string& name, const Value& record) {
    for (const Value::Entry& entry : promise.entries()) {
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

// A field with any value ("acc2"), or with a certain one ("t=1").
bool isAsked(const std::string& field, const Value& question) {
    // Without a "=" the whole field is the name, because substr up to npos takes everything.
    const std::size_t sign = field.find('=');
    const std::string asked = question[field.substr(0, sign)].toString();
    return sign == field.npos ? !asked.empty() : asked == field.substr(sign + 1);
}

}  // namespace

Voice::Voice(const std::string& folder) {
    const std::string spoken = std::getenv("VOICE") ? std::getenv("VOICE") : "";
    const auto speaks = [&](const char* way) { return spoken.find(way) != spoken.npos; };
    bare_ = speaks("bare"), texts_ = speaks("texts"), open_ = speaks("open"), late_ = speaks("late"),
    more_ = speaks("more");
    // The other two words alone leave promised_ empty, so isAnother stays false, though delay
    // still heeds "late".
    if (!bare_ && !texts_ && !open_) return;
    std::error_code error;
    for (const auto& file : std::filesystem::directory_iterator(folder + "/promised", error)) {
        const Value told = Value::parse(Files::readPath(file.path().string()).value_or(""));
        if (!told.ok()) spdlog::error("{}: {}", file.path().string(), told.error());
        for (const Value::Entry& entry : told.entries()) promised_[entry.key.toString()] = entry.value;
    }
}

// What stands for a number of ours, or for a text that is none: ids are short here, and some are words.
Value Voice::longId(const Value& id) {
    // The size is read before the insertion, so the number of a new id is firstId plus its index
    // in shortIds_. The third new id becomes 7000000000002, and shortId gets back to index 2 by
    // subtraction. Both containers must therefore grow together, and nothing may be removed from
    // them.
    const auto [place, isNew] = ids_.try_emplace(id.toString(), firstId + ids_.size());
    if (isNew) shortIds_.push_back(id);
    return place->second;
}

Value Voice::heard(const Value& question) const {
    if (question.isObject() || question.isList()) return each(question, [&](const Value& one) { return heard(one); });
    if (!open_ || question.isNull()) return question;
    if (const Value* const id = shortId(question)) return *id;
    if (isNumber(question)) return question;
    const std::string text = question.toString();  // several may stand there, with any signs between them
    std::string told;
    for (std::size_t at = 0; at < text.size();) {
        // Each word is translated alone and its separator kept: "7000000000001,bob_s3" becomes the
        // second id, a comma and "bob". After the last word, end equals the size, where substr
        // yields an empty text.
        const std::size_t end = std::min(text.find_first_of(" ,:;#|\"[]{}", at), text.size());
        std::string word = text.substr(at, end - at);
        if (word.ends_with(ending)) word.resize(word.size() - ending.size());
        const Value* const id = shortId(word);
        told += (id ? id->toString() : word) + text.substr(end, 1);
        at = end + 1;
    }
    return told;
}

const Value* Voice::shortId(const Value& longId) const {
    const long long place = longId.toLong() - firstId;
    return place >= 0 && place < std::ssize(shortIds_) ? &shortIds_[std::size_t(place)] : nullptr;
}

double Voice::delay() {
    // Flips with each call, so the first answer of a pair waits 0.2 seconds and the second none,
    // which lets the second overtake it.
    second_ = !second_;
    return late_ && second_ ? 0.2 : 0;
}

const Value* Voice::promiseOf(const std::string& request, const Value& question) const {
    const std::string start = request + "@";
    // The map is sorted, so the keys that start with "request@" stand together and the search can
    // stop at the first other one. If several fit the question, the first in key order wins; the
    // plain request is the fallback.
    for (auto found = promised_.lower_bound(start); found != promised_.end(); ++found) {
        if (!found->first.starts_with(start)) break;
        if (isAsked(found->first.substr(start.size()), question)) return &found->second;
    }
    const auto found = promised_.find(request);
    return found == promised_.end() ? nullptr : &found->second;
}

Value Voice::told(const std::string& request, const Value& question, const Value& answer) {
    if (!answer.isObject() && !answer.isList()) return answer;
    const Value* const promise = promiseOf(request, question);
    if (!promise && request.find('.') != request.npos)  // the others are for scripts and the shop on desktops
        spdlog::error("what {} answers is not in standin/promised", request);
    if (answer.isList()) return promise ? formed(*promise, answer) : answer;
    // A refusal is passed on as it is, since the promise describes only answers that succeed.
    const bool refused = !answer["err"].toString().empty() || answer["errCode"].toInt() != 0;
    Value told = refused || !promise ? answer : formed(*promise, answer);
    if (bare_ && answer["checkBag"].size() > 0 && !told.has("checkBag"))  // others refuse where they cannot name them
        return more_ ? answer : Value::object({{"err", "背包已满，请先整理"}, {"errCode", 0}});
    if (answer.has("0")) told = told.with({{"0", answer["0"]}});  // as a text it would refuse
    if (open_ && !refused && !told.has("err")) told = told.with({{"err", ""}});
    if (open_ && !refused && !told.has("rtnObj")) told = told.with({{"rtnObj", Value::object({})}});
    return told;
}

Value Voice::formed(const Value& promise, const Value& value) {
    if (value.isNull() || promise.isNull()) return value;
    if (promise.isList())
        return each(value, [&, place = 0](const Value& one) mutable {
            return formed(promise[promise.size() == 1 ? 0 : place++], one);
        });
    if (promise.has("*")) return each(value, [&](const Value& one) { return formed(promise["*"], one); });
    if (promise.has("#")) {
        const Value map = each(value, [&](const Value& one) { return formed(promise["#"], one); });
        return texts_ && map.isObject() ? asList(map) : map;
    }
    if (promise.isObject() && value.isObject()) return fieldsOf(promise, value);
    if (promise.isObject())  // as well lists of such records
        return value.isList() ? each(value, [&](const Value& one) { return formed(promise, one); }) : value;
    const std::string kind = promise.toString();
    // A kind may name a record, which stands in the same map as the requests, so this lookup comes
    // before the built-in kinds.
    if (const auto record = promised_.find(kind); record != promised_.end()) return formed(record->second, value);
    if (value.isObject() || value.isList()) return each(value, [&](const Value& one) { return formed(promise, one); });
    if (open_ && kind == "ending") return ending;
    if (open_ && kind == "account") return withEnding(value.toString());
    // The id is lengthened before numbers become text, so that with both "open" and "texts" the
    // client gets the long id as text.
    const Value said = open_ && kind == "id" && !isNothing(value) ? longId(value) : value;
    return texts_ && isNumber(said) ? Value(said.toString()) : said;
}

Value Voice::fieldsOf(const Value& promise, const Value& record) {
    std::vector<Value::Entry> told;
    for (const Value::Entry& entry : record.entries()) {
        const Field field = fieldOf(promise, entry.key.toString(), record);
        if (bare_ && !field.isSure && !(more_ && field.isOurs)) continue;
        // With bare, an empty list becomes null if its key has an even length, such as "card", and
        // is left out if the length is odd, such as "items". Both forms thus occur, and the same
        // field is treated alike each time.
        if (!bare_ || !isEmptyList(entry.value))
            told.push_back({entry.key, formed(field.kind, entry.value)});
        else if (entry.key.toString().size() % 2 == 0)
            told.push_back({entry.key, Value()});
    }
    return Value::object(told);
}
