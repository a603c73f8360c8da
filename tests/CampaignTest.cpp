#include "game/Campaign/Campaign.h"
#include "tests/TestGame.h"

namespace {

// A field of which so many stages are won, and the next one can be fought.
Value fieldWith(int field, int won, const std::string& chests = "1,1,1") {
    std::string stages;
    for (int i = 1; i <= 6; ++i)
        stages += fmt::format(R"({}"{}":{{"cnt":{},"max":{},"star":{}}})", i > 1 ? "," : "", field * 100 + i,
                              i <= won + 1 ? 5 : 0, i <= won + 1 ? 5 : 0, i <= won ? 1 : 0);
    return Value::parse(fmt::format(R"({{"0":"","1":{{{}}},"2":{{"stars":{},"box":[{}]}}}})", stages, won, chests));
}

}  // namespace

TEST(Campaign, AWinOpensWhatComesNext) {
    const TestGame game;
    struct {
        const char* what;
        Campaign::Place before, after;
        int stage;
    } const cases[] = {
        {"the next stage", {11, 1101, 110103}, {11, 1101, 110104}, 110103},
        {"the next field", {11, 1101, 110106}, {11, 1102, 110201}, 110106},
        {"the next world", {11, 1108, 110806}, {12, 1201, 120101}, 110806},
        {"nothing after the last one", {16, 1608, 160806}, {16, 1608, 160806}, 160806},
        {"nothing for one long past", {12, 1203, 120302}, {12, 1203, 120302}, 110103},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Campaign campaign;
        const int field = c.stage / 100;
        campaign.loadField(field, fieldWith(field, c.stage % 100 - 1));
        campaign.loadWorld(c.before.world,
                           Value::object({{"1", c.before.world}, {"2", c.before.field}, {"3", c.before.stage}}));
        campaign.won(c.stage, 1);
        EXPECT_EQ(campaign.furthest(), c.after);
        EXPECT_EQ(campaign.stars(field), c.stage % 100);
    }
}

TEST(Campaign, OnlyANewGradeBringsAStar) {
    const TestGame game;
    Campaign campaign;
    campaign.won(110103, 1);
    EXPECT_FALSE(campaign.field(1101)) << "nothing is known of it yet";

    campaign.loadField(1101, fieldWith(1101, 2));
    campaign.won(110103, 1);
    const Campaign::Field& field = *campaign.field(1101);
    EXPECT_EQ(field.stages.at(110103).stars, 1);
    EXPECT_EQ(field.stages.at(110103).tries, 4);
    EXPECT_GT(field.stages.at(110104).tries, 0) << "the next one is open";
    EXPECT_EQ(field.stages.at(110105).tries, 0);
    EXPECT_EQ(field.chests, (std::vector{Campaign::Chest::Waiting, Campaign::Chest::Closed, Campaign::Chest::Closed}));
    EXPECT_TRUE(campaign.hasWaitingChest(1101));

    campaign.won(110103, 1, 9);
    EXPECT_EQ(field.stars, 3);
    EXPECT_EQ(field.stages.at(110103).tries, 0);
}
