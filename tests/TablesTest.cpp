#include <gtest/gtest.h>

#include "data/Tables.h"
#include "engine/Log.h"
#include "tests/TemporaryFolder.h"

class TablesTest : public testing::Test {
protected:
    const TemporaryFolder own, package;
    const Context run{Options{.data = own, .assets = package, .offscreen = true}};
};

TEST_F(TablesTest, FindRowsById) {
    package.put("tables/error.jsonl",
                "{\"id\": 5, \"prompt\": \"五\"}\r\n\n{\"id\": \"-2\", \"prompt\": \"负二\"}\n"
                "{\"id\": 7, \"prompt\": }\n{\"prompt\": \"无\"}\n{\"id\": 5, \"prompt\": \"又\"}\n{\"id\": 1}");
    const Table& errors = table("error");
    EXPECT_EQ(errors.size(), 5) << "the broken line is left out";
    EXPECT_TRUE(theLog().has("error: line 4"));
    EXPECT_EQ(errors.find(5)["prompt"].toString(), "五");
    EXPECT_EQ(errors.find("5")["prompt"].toString(), "五");
    EXPECT_EQ(errors.find(-2)["prompt"].toString(), "负二");
    EXPECT_EQ(errors.find(errors.rows()[1]["id"])["prompt"].toString(), "负二");
    EXPECT_EQ(errors.find(1)["id"].toInt(), 1);
    for (const Value& none : {errors.find(0), errors.find("x"), errors.find(Value()), errors.find(7)})
        EXPECT_TRUE(none.isNull());
    EXPECT_EQ(errors.first([](const Value& row) { return row["prompt"].toString() == "又"; }).toJson(),
              R"({"id":5,"prompt":"又"})");
    EXPECT_TRUE(errors.first([](const Value&) { return false; }).isNull());
    EXPECT_EQ(errors.one()["id"].toInt(), 5);
    EXPECT_EQ(&errors, &table("error")) << "read once";
}

TEST_F(TablesTest, ARowThatSaysSomethingTwiceIsLeftOut) {
    package.put("tables/prices.jsonl", "{\"id\": 1, \"price\": 5, \"price\": 50}\n{\"id\": 2, \"price\": 7}\n");
    EXPECT_EQ(table("prices").size(), 1);
    EXPECT_TRUE(theLog().has("prices: line 1 is left out: it says twice what price is"));
}

TEST_F(TablesTest, MissingOnesAreEmptyAndSaidOnce) {
    EXPECT_EQ(table("nothing").size(), 0);
    EXPECT_TRUE(table("nothing").one()["x"].isNull());
    EXPECT_TRUE(table("nothing").find(1).isNull());
    EXPECT_TRUE(table("../../etc").one().isNull());
    EXPECT_EQ(theLog().lines().size(), 2u);
}

TEST_F(TablesTest, AMisspeltColumnIsNoticed) {
    package.put("tables/hero.jsonl",
                "{\"id\": 1, \"name\": \"a\", \"base\": {\"life\": 5}}\n{\"id\": 2, \"star\": 3}\n");
    const Value hero = table("hero").find(1);
    EXPECT_EQ(hero["star"].toInt(), 0);
    EXPECT_EQ(hero["base"]["lief"].toInt(), 0);
    EXPECT_TRUE(theLog().lines().empty()) << "an empty cell is none, nor are the keys within a cell columns";
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(hero["nmae"].isNull());
    EXPECT_TRUE(theLog().has("nmae"));
    EXPECT_EQ(theLog().lines().size(), 1u);
}
