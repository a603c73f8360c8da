/*
 * Checks how Json values are parsed, read, built and written. Reading is lenient: a missing or
 * unsuitable value gives a default instead of an error, and a broken text gives a value that is
 * not well-formed but can still be asked. The tests also fix the limits for large numbers, long
 * maps and deep nesting. One test walks through the JSON files on disk by relative paths, so the
 * tests must run in the project's folder.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>

#include "data/Json.h"
#include "engine/AssetJson.h"
#include "engine/Files.h"
#include "engine/Log.h"

namespace {
// Several tests read this reply by its keys. It mixes ids as text and as numbers, empty values of
// several kinds, and an object whose keys are numbers but do not count from one.
const char* const reply = R"({"0": "", "1": [{"id": "101", "name": "断刀", "star": 3}, {"id": 102, "rate": 0.04}],
    "2": 7, "3": {"1001": 5, "-3": "9"}, "4": null, "5": {}, "6": "-12.5", "7": true, "8": []})";
}

TEST(Json, JsonValuesAreReadByKeyAndIndex) {
    const Json value = Json::parse(reply);
    ASSERT_TRUE(value.isWellFormed());
    EXPECT_EQ(value["1"].listSize(), 2u);
    EXPECT_EQ(value["1"][0]["name"].toString(), "断刀");
    EXPECT_DOUBLE_EQ(value["1"][1]["rate"].toDouble(), 0.04);
    std::string ids;
    for (const Json& row : value["1"]) ids += row["id"].toString() + ";";
    EXPECT_EQ(ids, "101;102;");
    int sum = 0;
    // Keys are Json values too, so "-3" converts like any other text: 5005 - 27 = 4978.
    for (const auto& [key, count] : value["3"].entries()) sum += key.toInt() * count.toInt();
    EXPECT_EQ(sum, 1001 * 5 - 3 * 9);
}

TEST(Json, MissingJsonValuesReadAsDefaults) {
    const Json value = Json::parse(reply);
    // Covers absent keys, a key asked of a list, indexes past the end and below zero, an explicit
    // null, and lookups inside a number or an empty text. value["3"][1] is missing because an
    // ordinary object is a list of one, whose only index is 0.
    const Json gone[] = {value["nothing"], value["1"]["key"], value["1"][2], value["1"][-1],
                         value["4"],       value["2"]["x"],   value["3"][1], value["0"]["a"][3]["b"],
                         Json(),           value["8"][0],     value["5"][0]};
    for (const Json& none : gone) {
        EXPECT_TRUE(none.isNull());
        EXPECT_EQ(none.listSize(), 0u);
        EXPECT_EQ(none.toInt(), 0);
        EXPECT_EQ(none.toInt(8), 8);
        EXPECT_EQ(none.toString(), "");
        EXPECT_TRUE(none.toBool(true));
        EXPECT_TRUE(none.entries().empty());
        for (const Json& item : none) ADD_FAILURE() << item;
    }
    EXPECT_EQ(value["1"].toInt(4), 4);
    EXPECT_EQ(value["3"].toString("x"), "x");
    EXPECT_FALSE(value.has("4"));
    EXPECT_TRUE(value.has("0"));
}

TEST(Json, SingleValuesAreListsOfOne) {
    // A value that is not a list stands at its own index 0, so ["3"][0]["1001"] is the same as
    // ["3"]["1001"]. An empty object is the exception and has no items.
    const Json value = Json::parse(reply);
    EXPECT_EQ(value["2"].listSize(), 1u);
    EXPECT_EQ(value["2"][0].toInt(), 7);
    EXPECT_EQ(value["3"].listSize(), 1u);
    EXPECT_EQ(value["3"][0]["1001"].toInt(), 5);
    EXPECT_EQ(value["5"].listSize(), 0u) << "some servers write an empty list as {}";
}

TEST(Json, ListsAndMapsCountedFromOneReadTheSame) {
    for (const char* json : {R"(["a", null, "c"])", R"({"3": "c", "1": "a", "2": null})"}) {
        const Json value = Json::parse(json);
        EXPECT_EQ(value.listSize(), 3u) << json;
        std::string items, entries;
        for (const Json one : value) items += one.toString("-");
        for (const auto& [key, one] : value.entries())
            if (!one.isNull()) entries += key.toString() + one.toString();
        // Sorts the characters, so that the order of the entries does not matter: "1a3c" and
        // "3c1a" both become "13ac".
        std::ranges::sort(entries);
        EXPECT_EQ(items, "a-c") << json;
        EXPECT_EQ(entries, "13ac") << json;
        // Keys count from one and indexes from zero, so "3" and 2 name the same item.
        EXPECT_EQ(value["3"].toString(), "c") << json;
        EXPECT_EQ(value[2].toString(), "c") << json;
        for (const char* none : {"0", "4", "-1", "01", "", "x"}) EXPECT_FALSE(value.has(none)) << json << none;
    }
    // These keys start at 0 or 2, have a leading zero, or stand beside another key, so none of the
    // objects counts from one.
    for (const char* json : {R"({"0": 1, "1": 2})", R"({"2": 1, "3": 2})", R"({"01": 1})", R"({"1": 1, "id": 2})"})
        EXPECT_EQ(Json::parse(json).listSize(), 1u) << json << " is one record, not a list";
}

TEST(Json, LargeMapsCountedFromOneAreReadQuickly) {
    constexpr int size = 100'000;
    std::vector<Json::Entry> entries;
    // The entries go in backwards, from 100,000 down to 1, but must come out in ascending order.
    for (int place = size; place > 0; --place) entries.push_back({place, place});
    const Json map = Json::object(entries);
    int place = 0;
    for (const Json one : map) ASSERT_EQ(one.toInt(), ++place);  // This takes minutes if each value is searched.
    EXPECT_EQ(place, size);
}

// Numbers that are too large are clamped so that they can still be added.
TEST(Json, NumbersAndTextsReadAsEachOther) {
    // Two values at this limit add up to 8e18, which still fits into a long long (about 9.22e18).
    constexpr long long most = 4'000'000'000'000'000'000;
    struct {
        const char* json;
        long long whole;
        double real;
        const char* text;
        bool yes;
    } const cases[] = {
        {"5", 5, 5, "5", true},
        {"\"5\"", 5, 5, "5", true},
        {"\" 12 \"", 12, 12, " 12 ", true},
        {"\"-3.75\"", -3, -3.75, "-3.75", true},
        {"5.0", 5, 5, "5", true},
        {"0.1", 0, 0.1, "0.1", true},
        {"\"1e3\"", 1000, 1000, "1e3", true},
        {"\"12个\"", -1, -1, "12个", true},
        {"\"\"", -1, -1, "", true},
        {"\"-\"", -1, -1, "-", true},
        {"\"nan\"", -1, -1, "nan", true},
        {"true", 1, 1, "true", true},
        {"false", 0, 0, "false", false},
        {"\"false\"", -1, -1, "false", false},
        {"\"0\"", 0, 0, "0", false},
        {"9007199254740993", 9007199254740993, 9007199254740992.0, "9007199254740993", true},
        {"\"-9223372036854775808\"", -most, -9223372036854775808.0, "-9223372036854775808", true},
        {"18446744073709551615", most, 18446744073709551615.0, "18446744073709551615", true},
        {"1e300", most, 1e300, "1e+300", true},
    };
    // The default -1 marks texts that are not numbers as a whole: "12个" gives -1, not 12, though
    // spaces around a number are accepted. Fractions are cut towards zero, so -3.75 gives -3.
    // 9007199254740993 is 2^53 + 1, which a double cannot hold, so toLong must not go through a
    // double.
    for (const auto& c : cases) {
        const Json value = Json::parse(c.json);
        EXPECT_EQ(value.toLong(-1), c.whole) << c.json;
        EXPECT_EQ(value.toDouble(-1), c.real) << c.json;
        EXPECT_EQ(value.toString(), c.text) << c.json;
        EXPECT_EQ(value.toBool(true), c.yes) << c.json;
    }
    EXPECT_EQ(Json::parse("5000000000").toInt(), 2000000000);
    EXPECT_EQ(Json::parse("-5e20").toInt(), -2000000000);
    // A default is returned as it is, even above the limit of 2,000,000,000 for values that were
    // read.
    EXPECT_EQ(Json().toInt(INT32_MAX), INT32_MAX);
}

TEST(Json, BrokenJsonIsNotWellFormed) {
    for (const char* json : {"", "{", "[1,]", "<html>", "{\"a\": 1} x", "\x78\x9c\x01"}) {
        const Json value = Json::parse(json);
        EXPECT_FALSE(value.isWellFormed()) << json;
        EXPECT_NE(value.parseError(), "") << json;
        EXPECT_TRUE(value["a"].isNull()) << json;
        EXPECT_EQ(value.toString(), "");
    }
    EXPECT_TRUE(Json::parse("null").isWellFormed());
    EXPECT_TRUE(Json::parse("\xEF\xBB\xBF{}").isWellFormed());
}

TEST(Json, JsonErrorsNameTheirLine) {
    for (const auto& [json, line] : {std::pair("{\"a\": 1\n\"b\": 2}\n", "line 1: "),
                                     {"{\"a\": \"}\\\"\",\n\"b\": [1, 2},\n\"c\": 3}", "line 2: "},
                                     {"{\n\"a\": [{}, [], -1.5e3, true],\n\"b\" 2}", "line 3: "},
                                     {"[1,\n2,\n]\n", "line 2: "},
                                     {"{\"a\":\n{\"b\": 1}\n\n", "line 2: "}})
        EXPECT_TRUE(Json::parse(json).parseError().starts_with(line)) << json << Json::parse(json).parseError();
}

TEST(Json, ShippedJsonFilesHaveNoDuplicateKeys) {
    // A key may recur in different objects, as "c" does in the first text, but not within one
    // object.
    const std::string once = R"({"a": {"c": 1}, "b": {"c": 2}})", twice = R"({"a": [{"b": 1, "c": 2, "b": 3}]})";
    EXPECT_EQ(findAssetJsonError(Json::parse(once)), "");
    EXPECT_EQ(findAssetJsonError(Json::parse(twice)), "duplicate key \"b\"");
    EXPECT_NE(findAssetJsonError(Json::parse("{")), "");

    int read = 0;
    for (const char* folder : {"assets", "standin/accounts", "standin/replies"})
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
            const std::string path = entry.path().string(), kind = entry.path().extension().string();
            if (kind != ".json" && kind != ".jsonl") continue;
            std::istringstream text(Files::readFileAt(path).value_or(""));
            std::string part;
            while (text.peek() == '#')
                std::getline(text, part);  // These lines are directives for the stand-in servers.
            // A .json file is read up to a zero byte, which means as a whole, while a .jsonl file
            // holds one value per line. The counter therefore counts values, not files.
            for (; std::getline(text, part, kind == ".json" ? '\0' : '\n'); ++read)
                EXPECT_EQ(findAssetJsonError(Json::parse(part)), "") << path;
        }
    // Guards against a walk that finds hardly any files and so passes without checking much.
    EXPECT_GT(read, 1000);
}

TEST(Json, BrokenUtf8InJsonCostsOnlyOneCharacter) {
    // E5 86 begins a character of three bytes whose last byte is missing. The quote after it must
    // not be taken for that byte, or the text would not end there and "level" would be lost.
    const Json value = Json::parse("{\"name\": \"令狐\xE5\x86\", \"level\": 5}");
    EXPECT_EQ(value["name"].toString(), "令狐\uFFFD");
    EXPECT_EQ(value["level"].toInt(), 5);
    EXPECT_EQ(Json("令\xE5\x86").toJson(), "\"令\uFFFD\"");
}

TEST(Json, DeeplyNestedJsonIsNotWellFormedAndDoesNotCrash) {
    const std::string deep(200000, '[');
    EXPECT_FALSE(Json::parse(deep).isWellFormed());
    // The brackets match here, so it is the depth that is refused.
    EXPECT_FALSE(Json::parse(deep + std::string(deep.size(), ']')).isWellFormed());
    const Json deepest = Json::parse(std::string(1000, '[') + std::string(1000, ']'));
    EXPECT_TRUE(deepest.isWellFormed());
    EXPECT_EQ(deepest.toJson().size(), 2000u);
    Json built;
    // The depth limit holds for built values too; the loop ends as soon as it is reached.
    for (int i = 0; i < 5000 && built.isWellFormed(); ++i) built = Json::array({built});
    EXPECT_FALSE(built.isWellFormed());
}

TEST(Json, CopiedJsonValuesKeepTheirDocumentAlive) {
    Json name;
    {
        const Json whole = Json::parse(reply);
        name = whole["1"][0]["name"];
    }
    EXPECT_EQ(name.toString(), "断刀");
    Json object = Json::object({{"id", 1}});
    for (int i = 0; i < 50000; ++i)
        object = object.with({{"id", i}, {"name", "x"}});  // No object keeps the previous one alive.
    EXPECT_EQ(object["id"].toInt(), 49999);
}

TEST(Json, JsonIsWrittenAsItIsRead) {
    enum class Page { Gifts = 2 };
    const std::vector<int> ids = {4, 5};
    const Json built = Json::object({{"id", 5},
                                     {"name", std::string("a\"\\\n\x01刀")},
                                     {"big", 9007199254740993},
                                     {"rate", 0.25},
                                     {"yes", true},
                                     {"none", Json()},
                                     {"broken", Json::parse("{")},
                                     {"page", Page::Gifts},
                                     {"ids", ids},
                                     {"parts", Json::array({1, "two", Json::object({})})}});
    const std::string json = built.toJson();
    EXPECT_EQ(json, R"({"id":5,"name":"a\"\\\u000a\u0001刀","big":9007199254740993,"rate":0.25,"yes":true,"none":null,)"
                    R"("broken":null,"page":2,"ids":[4,5],"parts":[1,"two",{}]})");
    EXPECT_EQ(Json::parse(json).toJson(), json);
    // A replaced key keeps its place; a new one goes to the end.
    EXPECT_EQ(Json::object({{"a", 1}, {"b", 2}}).with({{"b", "x"}, {"c", 3}}).toJson(), R"({"a":1,"b":"x","c":3})");
}
