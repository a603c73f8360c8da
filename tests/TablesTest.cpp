/*
 * Checks how tables are read from text with one JSON row per line, and then whether the game's own
 * tables hold together. The first tests write small tables into a temporary package and look at
 * both the rows found and the lines logged. For the real tables, flawsOf() first counts the kinds
 * of value in each column and then measures each row against the majority; a test with a made-up
 * text pins down its reports.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "data/OptionalColumnsRegistrar.h"
#include "data/Tables.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "tests/TemporaryFolder.h"

class TablesTest : public testing::Test {
protected:
    const TemporaryFolder own, package;
    const Context run{LaunchOptions{.dataFolder = own, .assetsFolder = package, .isOffscreen = true}};
};

TEST_F(TablesTest, TableRowsAreFoundById) {
    package.put("tables/error.jsonl",
                "{\"id\": 5, \"prompt\": \"五\"}\r\n\n{\"id\": \"-2\", \"prompt\": \"负二\"}\n"
                "{\"id\": 7, \"prompt\": }\n{\"prompt\": \"无\"}\n{\"id\": 5, \"prompt\": \"又\"}\n{\"id\": 1}");
    // Seven lines give five rows: the empty second and the broken fourth drop out, yet the empty
    // one counts for the line number in the log. The row without an id stays.
    const Table& errors = table("error");
    EXPECT_EQ(errors.size(), 5) << "the broken line is ignored";
    EXPECT_TRUE(theLog().recentLinesContain("error: line 4"));
    // Of two rows with the id 5 the first wins, and number and text are the same id. The second
    // can still be reached by firstWhere().
    EXPECT_EQ(errors.find(5)["prompt"].toString(), "五");
    EXPECT_EQ(errors.find("5")["prompt"].toString(), "五");
    EXPECT_EQ(errors.find(-2)["prompt"].toString(), "负二");
    EXPECT_EQ(errors.find(errors.rows()[1]["id"])["prompt"].toString(), "负二");
    EXPECT_EQ(errors.find(1)["id"].toInt(), 1);
    for (const Json& none : {errors.find(0), errors.find("x"), errors.find(Json()), errors.find(7)})
        EXPECT_TRUE(none.isNull());
    EXPECT_EQ(errors.firstWhere([](const Json& row) { return row["prompt"].toString() == "又"; }).toJson(),
              R"({"id":5,"prompt":"又"})");
    EXPECT_TRUE(errors.firstWhere([](const Json&) { return false; }).isNull());
    EXPECT_EQ(errors.onlyRow()["id"].toInt(), 5);
    EXPECT_EQ(&errors, &table("error")) << "a table is read once";
}

TEST_F(TablesTest, TableRowsWithDuplicateKeysAreIgnored) {
    package.put("tables/prices.jsonl", "{\"id\": 1, \"price\": 5, \"price\": 50}\n{\"id\": 2, \"price\": 7}\n");
    // The whole row goes, not just one of its two prices.
    EXPECT_EQ(table("prices").size(), 1);
    EXPECT_TRUE(theLog().recentLinesContain("prices: line 1 ignored: duplicate key \"price\""));
}

TEST_F(TablesTest, MissingTablesAreEmptyAndLoggedOnce) {
    EXPECT_EQ(table("nothing").size(), 0);
    EXPECT_TRUE(table("nothing").onlyRow()["x"].isNull());
    EXPECT_TRUE(table("nothing").find(1).isNull());
    EXPECT_TRUE(table("../../etc").onlyRow().isNull());
    // One line for each missing name, though the first was asked for three times.
    EXPECT_EQ(theLog().recentLines().size(), 2u);
}

TEST_F(TablesTest, MisspeltColumnNamesAreLogged) {
    package.put("tables/hero.jsonl",
                "{\"id\": 1, \"name\": \"a\", \"base\": {\"life\": 5}}\n{\"id\": 2, \"star\": 3}\n");
    const Json hero = table("hero").find(1);
    // Row 1 has no star, but row 2 has, so the column is known and its absence stays quiet. nmae
    // is in no row and is logged once for three reads.
    EXPECT_EQ(hero["star"].toInt(), 0);
    EXPECT_EQ(hero["base"]["lief"].toInt(), 0);
    EXPECT_TRUE(theLog().recentLines().empty()) << "empty cells and keys within a cell are not logged";
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(hero["nmae"].isNull());
    EXPECT_TRUE(theLog().recentLinesContain("nmae"));
    EXPECT_EQ(theLog().recentLines().size(), 1u);
}

namespace {

const char* kindOf(const Json& value) {
    // A text is told by the quote that opens its JSON form; what is left counts as a number.
    return value.isNull()                    ? "nothing"
           : value.isList()                  ? "a list"
           : value.isObject()                ? "an object"
           : value.toJson().starts_with('"') ? "a text"
                                             : "a number";
}

struct Row {
    int line;
    Json told;
};

// Lists the rows whose columns differ from those of most rows. Columns in `some` may be missing.
std::vector<std::string> flawsOf(const std::string& file, const std::string& text, const std::set<std::string>& some) {
    std::vector<std::string> flaws;
    std::vector<Row> rows;
    std::map<std::string, std::map<std::string, int>> columns;  // how many rows have which kind of value
    std::istringstream lines(text);
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        const Json row = Json::parse(line);
        if (!row.isWellFormed()) flaws.push_back(fmt::format("{}:{}: {}", file, number, row.parseError()));
        if (row.isObject()) rows.push_back({number, row});
        for (const auto& [key, value] : row.entries()) ++columns[key.toString()][kindOf(value)];
    }
    // An optional column that no row has is a flaw too, so a leftover or misspelt exception comes
    // to light.
    for (const std::string& column : some)
        if (!columns.contains(column)) flaws.push_back(fmt::format("{}: no row has {}", file, column));
    for (const auto& [column, kinds] : columns) {
        if (some.contains(column)) continue;
        const auto usual = std::ranges::max_element(kinds, {}, [](const auto& kind) { return kind.second; });
        // The column is expected if its commonest kind fills at least half the rows. Doubling
        // avoids rounding: 2 of 4 is enough, 2 of 5 is not.
        const bool most = usual->second * 2 >= int(rows.size());
        for (const auto& [number, row] : rows) {
            const Json value = row[column];
            // An expected column passes if the value has the usual kind; an unexpected one passes
            // only where it is missing.
            if (row.has(column) ? most && kindOf(value) == usual->first : !most) continue;
            flaws.push_back(fmt::format("{}:{}: row {}: {} is {}, in most rows {}", file, number, row["id"].toString(),
                                        column, kindOf(value), most ? usual->first : "nothing"));
        }
    }
    return flaws;
}

}  // namespace

TEST(TableRows, InconsistentTableRowsAreReportedWithTheirLine) {
    const std::string text =
        "{\"id\": 1, \"weight\": 5}\n{\"id\": 2, \"wieght\": 6}\n{\"id\": 3 \"weight\": 7}\n"
        "{\"id\": 4, \"weight\": \"8\", \"season\": [1]}\n{\"id\": 5, \"weight\": 9}\n";
    // Four rows parse. weight is a number in two of them, just enough to be expected, so rows 2
    // and 4 stand out. wieght is in one row, which is therefore the odd one. season is excused.
    const std::vector<std::string> flaws = flawsOf("activities", text, {"season", "until"});
    ASSERT_EQ(flaws.size(), 5u) << fmt::format("{}", fmt::join(flaws, "\n"));
    EXPECT_TRUE(flaws[0].starts_with("activities:3: ")) << flaws[0];
    EXPECT_EQ(flaws[1], "activities: no row has until");
    EXPECT_EQ(flaws[2], "activities:2: row 2: weight is nothing, in most rows a number");
    EXPECT_EQ(flaws[3], "activities:4: row 4: weight is a text, in most rows a number");
    EXPECT_EQ(flaws[4], "activities:2: row 2: wieght is a number, in most rows nothing");
}

TEST(TableRows, TheTablesOfTheGameAreConsistent) {
    constexpr std::string_view unread[] = {"data_npc_npc"};
    int tables = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator("assets")) {
        const std::string path = file.path().string(), table = file.path().stem().string();
        if (!path.ends_with(".jsonl") || std::ranges::count(unread, table)) continue;
        const auto some = OptionalColumnsRegistrar::registered().find(table);
        for (const std::string& flaw :
             flawsOf(path, Files::readFileAt(path).value_or(""),
                     some == OptionalColumnsRegistrar::registered().end() ? std::set<std::string>() : some->second))
            ADD_FAILURE() << flaw;
        ++tables;
    }
    // Without this, a filter that lets nothing through would pass by checking nothing.
    EXPECT_GT(tables, 100);
}
