/*
 * Checks the rules that are read from design tables: which features a level or VIP level opens,
 * which of them are announced, what a level-up brings, and how property values and durations are
 * written. The fixture writes a few small table rows into a temporary assets folder and starts a
 * Context on it. The tests then set the player's level and compare the answers with those rows, so
 * a changed row changes the expected numbers further down.
 */
#include <gtest/gtest.h>

#include "data/Levels.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/ServerClock.h"
#include "tests/TemporaryFolder.h"

namespace {

// The test brings its own tables, so that changes to the game's balance do not affect it.
class LevelsTest : public testing::Test {
protected:
    // The body runs after the members are initialised, so the Context already exists when these
    // files are written. The tables therefore have to be read later, when a test first asks for
    // them.
    LevelsTest() {
        package.put(
            "tables/data_open_open.jsonl",
            R"({"system": 1, "level": [10], "vip": 2, "need_all": 1, "prompt1": "both", "prama_num": 4, "arr_needLevel": [10]}
{"system": 2, "level": [30], "vip": 3, "need_all": 2, "prompt1": "either", "prama_num": 1, "arr_needLevel": [5, 12]}
{"system": 3, "level": [30], "need_all": 2}
{"system": 14, "level": [1, 4, 11], "prama_num": 0, "arr_needLevel": [5]}
{"system": 1, "level": [1], "prama_num": 1, "arr_needLevel": [5]}
)");
        package.put("tables/data_shengji_shengji.jsonl",
                    R"({"level": 1, "uplevel": 2, "naili": 20, "coin": 10, "num": 2}
{"level": 2, "uplevel": 3, "naili": 20, "coin": 10, "num": 2}
{"level": 3, "uplevel": 4, "naili": 20, "coin": 10, "num": 3}
)");
        package.put("tables/data_viplevel_viplevel.jsonl", R"({"id": 1, "vip": 0}
{"id": 2, "vip": 1, "exp": 60}
{"id": 3, "vip": 1, "exp": 70}
)");
        package.put("tables/data_item_nature.jsonl", R"({"id": 21, "nature": "生命", "type": 1}
{"id": 31, "nature": "生命", "type": 2}
)");
    }

    // The folders are declared before the Context because members are destroyed in reverse order:
    // the Context ends while its folders still exist.
    const TemporaryFolder own, package;
    const Context run{LaunchOptions{
        .dataFolder = own, .assetsFolder = package, .isOffscreen = true, .startUnixSecondsOverride = 1'400'000'000}};
};

}  // namespace

TEST_F(LevelsTest, FeaturesOpenByLevelAndVip) {
    // Feature 1 needs level and VIP level together, feature 2 just one of them. Level 9 stays
    // locked out of feature 1 although a later row for it names level 1, so the first row decides.
    // Feature 99 has no row and counts as open.
    const struct {
        int feature, level, vip;
        bool open;
        const char* message;
    } cases[] = {
        {1, 10, 2, true, ""}, {1, 9, 2, false, "both"},    {1, 10, 1, false, "both"}, {2, 10, 3, true, ""},
        {2, 30, 0, true, ""}, {2, 29, 2, false, "either"}, {3, 1, 0, true, ""},       {99, 0, 0, true, ""},
    };
    for (const auto& c : cases) {
        player().updateStats({.level = c.level, .vipLevel = c.vip});
        const FeatureAccess found = accessTo(Feature(c.feature));
        EXPECT_EQ(found.isOpen, c.open) << c.feature << ' ' << c.level << ' ' << c.vip;
        EXPECT_EQ(found.lockedText, c.message);
    }
    // The row lists the levels 1, 4 and 11. Level 4 reaches two of them, index 2 is the third
    // slot, and index 3 lies past the end and gives 0.
    EXPECT_EQ(openSlotCount(Feature::LineUpSlots, 4), 2);
    EXPECT_EQ(unlockLevelIfSlotExists(Feature::LineUpSlots, 2), 11);
    EXPECT_EQ(unlockLevelIfSlotExists(Feature::LineUpSlots, 3), 0);
}

TEST_F(LevelsTest, NewlyOpenedFeaturesAreListedInOpeningOrder) {
    using Told = std::vector<Feature>;
    player().clearModelsAndLoadRole(Json::parse(R"({"open": {"appstore": 1}, "1": {"level": 30}})"));
    // Sorted by level, then by table order: features 2 and 1 at level 5, 1 at level 10, 2 at level
    // 12. Feature 14 also names level 5 but is left out, as its prama_num is 0.
    EXPECT_EQ(newFeaturesToAnnounce(4, 12), (Told{Feature(2), Feature(1), Feature(1), Feature(2)}));
    EXPECT_EQ(newFeaturesToAnnounce(5, 5), Told());
    EXPECT_EQ(newFeaturesToAnnounce(12, 4), Told());
    EXPECT_EQ(newFeaturesToAnnounce(4, 2000000000), newFeaturesToAnnounce(4, 1000))
        << "a huge level is answered without counting up to it";
    player().clearModelsAndLoadRole(Json::parse(R"({"1": {"id": 1, "level": 24}})"));
    EXPECT_EQ(newFeaturesToAnnounce(4, 12), Told()) << "reviewers at that level are told of no features";
}

TEST_F(LevelsTest, LevelUpGainsAddUpOverSeveralLevels) {
    EXPECT_EQ(levelUpGains(1, 2).energy, 20);
    // Energy and gold are summed over the rows of the levels left behind, here three rows. The
    // slot count is a total and is taken from the last row that applies, so 2 to 4 gives 3 and not
    // 2 + 3.
    EXPECT_EQ(levelUpGains(1, 4).energy, 60);
    EXPECT_EQ(levelUpGains(1, 4).gold, 30);
    EXPECT_EQ(levelUpGains(2, 4).totalLineUpSlots, 3);
    EXPECT_EQ(levelUpGains(50, 51).gold, 0) << "levels beyond the table bring no gold";
    EXPECT_EQ(levelUpGains(50, 51).totalLineUpSlots, 3);
    EXPECT_EQ(vipLevelRow(1)["exp"].toInt(), 70) << "the later of two rows for a level counts";
    // Rows are found by their vip value; the row with id 2 does not count as VIP level 2.
    EXPECT_TRUE(vipLevelRow(2).isNull());
}

TEST_F(LevelsTest, PropertyValuesAreFormattedAsNumbersOrPercentages) {
    // Property 21 is a plain number and ignores the percent decimals. Property 31 is stored in
    // hundredths of a percent, so 155 is 1.55%. Rounding up has to overlook floating-point noise,
    // or 100 * 1.1 would become 111.
    const struct {
        int id;
        double value;
        PropertyFormat style;
        const char* text;
    } cases[] = {
        {21, 120, {}, "+120"},
        {21, 120, {.fixedPercentDecimals = 2}, "+120"},
        {21, 1061.06, {.rounding = PropertyFormat::Up}, "+1062"},
        {21, 100 * 1.1, {.rounding = PropertyFormat::Up}, "+110"},  // 110.00000000000001
        {21, 5, {.showsPlus = false}, "5"},
        {21, -5, {}, "-5"},
        {21, 0, {}, "+0"},
        {31, 1800, {}, "+18%"},
        {31, 150, {}, "+1.5%"},
        {31, 155, {}, "+1.55%"},
        {31, 150, {.fixedPercentDecimals = 2}, "+1.50%"},
        {31, 150, {.fixedPercentDecimals = 1}, "+1.5%"},
        {31, 199, {.fixedPercentDecimals = 0, .rounding = PropertyFormat::Down}, "+1%"},
        {31, 101, {.fixedPercentDecimals = 0, .rounding = PropertyFormat::Up}, "+2%"},
        {31, 100, {.fixedPercentDecimals = 0, .rounding = PropertyFormat::Up}, "+1%"},
    };
    for (const auto& c : cases) EXPECT_EQ(signedPropertyValueText(c.id, c.value, c.style), c.text);
    EXPECT_EQ(propertyText(31, 150), "生命+1.5%");
}

TEST_F(LevelsTest, DurationsAndTimesAreFormatted) {
    EXPECT_EQ(durationText(3661), "01:01:01");
    EXPECT_EQ(durationText(360000), "100:00:00");
    EXPECT_EQ(durationText(0.2), "00:00:01") << "a remaining fraction of a second is rounded up";
    EXPECT_EQ(durationText(-5), "00:00:00");
    EXPECT_EQ(durationText(3600, DurationFormat::MinutesSeconds), "60:00");
    EXPECT_EQ(durationText(59, DurationFormat::LongUnits), "00小时00分59秒");
    // The fixed start time is 16:53:20 in UTC, so the expected text is eight hours ahead of it.
    EXPECT_EQ(currentHourMinuteText(), "00:53");
}
