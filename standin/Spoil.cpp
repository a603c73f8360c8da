#include "standin/Spoil.h"

Value spoilt(const Value& good, std::mt19937& random) {
    static const Value nonsense = Value::parse(
        R"([null, true, -1, 0, 4, 1e300, -9223372036854775808, 18446744073709551615, "", [], {}, [[[]], {"0": [1]}, null],
            "<font size=\"9e9\" color=\"#\"><img src=/>%s#v1#\u0000"])");
    if (random() % 8 == 0) return nonsense[std::ptrdiff_t(random() % nonsense.size())];
    if (good.isObject()) {
        std::vector<Value::Entry> entries = good.entries();
        for (Value::Entry& entry : entries) entry.value = spoilt(entry.value, random);
        return Value::object(entries);
    }
    if (!good.isList()) return good;
    std::vector<Value> items;
    for (const Value item : good) items.push_back(spoilt(item, random));
    return Value::array(items);
}

Value withLists(Spoilt how, const Value& good) {
    if (good.isObject()) {
        std::vector<Value::Entry> entries = good.entries();
        for (Value::Entry& entry : entries) entry.value = withLists(how, entry.value);
        return Value::object(entries);
    }
    if (!good.isList()) return good;
    std::vector<Value> items;
    const std::size_t left = how == Spoilt::EmptyLists || good.size() == 0 ? 0 : good.size() - 1;
    for (std::size_t i = 0; i < left; ++i) items.push_back(withLists(how, good[std::ptrdiff_t(i)]));
    return Value::array(items);
}
