/*
 * Rebuilds a good answer from the inside out and damages it in the chosen way. All chance comes
 * from the caller's generator, so the same seed and answer give the same damage.
 */
#include "standin/Spoil.h"

namespace {

Value oneOf(const Value& all, std::mt19937& random) {
    return all[std::ptrdiff_t(random() % all.size())];
}

// Looks at the JSON text, where a text with digits starts with a quotation mark and so is no
// number.
bool isNumber(const Value& value) {
    const char first = value.toJson()[0];
    return first == '-' || (first >= '0' && first <= '9');
}

// Keys count from "0", as the size is read before the entry is added.
Value asMap(const std::vector<Value>& items) {
    std::vector<Value::Entry> entries;
    for (const Value& item : items) entries.push_back({std::to_string(entries.size()), item});
    return Value::object(entries);
}

}  // namespace

// Where only parts are wrong, an answer may also say that nothing was done.
Value spoilt(Spoilt how, const Value& good, std::mt19937& random) {
    static const Value anything = Value::parse(
        R"([null, true, -1, 0, 4, 1e300, -9223372036854775808, 18446744073709551615, "1e999", "", [], {}, [[[]], {"0": [1]}, null],
            "<font size=\"9e9\" color=\"#\"><img src=/>%s#v1#\u0000"])");
    static const Value numbers = Value::parse(
        R"([-1, 0, 0.5, 7, 99999, 2147483647, -2147483648, 1e300, -1e300, 9223372036854775807, "七", "12", "1e999", "", true])");
    // This is decided again at each depth, so a whole branch or the entire answer can be replaced.
    if (how == Spoilt::Parts && random() % 8 == 0) return oneOf(anything, random);
    const bool now = random() % 4 == 0, turned = how == Spoilt::Shapes && now;
    std::vector<Value> items;
    if (good.isObject()) {
        std::vector<Value::Entry> entries = good.entries();
        for (Value::Entry& entry : entries) {
            // Except with `Parts`, `errCode` stays as it was.
            if (how == Spoilt::Parts || entry.key.toString() != "errCode")
                entry.value = spoilt(how, entry.value, random);
            items.push_back(entry.value);
        }
        return turned ? Value::array(items) : Value::object(entries);
    }
    if (!good.isList()) return how == Spoilt::Numbers && now && isNumber(good) ? oneOf(numbers, random) : good;
    for (const Value item : good) items.push_back(spoilt(how, item, random));
    if (how == Spoilt::EmptyLists) items.clear();
    if (how == Spoilt::ShortLists && !items.empty()) items.pop_back();
    return turned ? asMap(items) : Value::array(items);
}
