/*
 * Checks how the meridian state is turned into point levels, and how the screen takes steps,
 * refuses them and resets a path. The first test builds the state directly from JSON; the others
 * set the account on the test server, open the screen and look at both the labels and the requests
 * sent. The account has to be set before open(). Only the first step on a path names that path in
 * the request, so the tests use its "t" to see which path was selected.
 */
#include "data/Player.h"
#include "game/Meridian/Meridians.h"
#include "game/Player/OwnLineUp.h"
#include "tests/TestGame.h"

namespace {

struct MeridiansTest : testing::Test {
    // Sets the state on the server's side; the tests call it before they open the screen.
    void setMeridian(int path, int next, int level) {
        game.account("meridian", Json::object({{"path", path}, {"next", next}, {"level", level}}));
    }
    // Without a tab, the screen keeps the path that it selects by itself.
    void open(const char* tab = nullptr) {
        game.open(ScreenId::MeridiansScreen).seconds(0.5);
        if (tab) game.tap(tab).seconds(0.3);
    }
    // Counts from the start of the test, so 0 means that no step was sent at all.
    int steps() const { return game.timesSent("channel", "lvUp"); }

    TestGame game;
};

}  // namespace

TEST_F(MeridiansTest, MeridianPointLevelsFollowTheServersState) {
    // Points before `next` have reached `level`, the others are one level behind: next 3 at level
    // 1 gives 1, 1 and then zeros. With next 1 at level 2, the whole path is at 1. On a chosen
    // path, next 0 means that it is complete, with 50 everywhere. If another path or none is
    // chosen, this one is at 0 and would begin at point 1.
    const struct {
        int path, next, level;
        std::vector<int> levels;  // of the points on the first path
        int nextHere;
    } cases[] = {{0, 1, 1, {0, 0, 0, 0, 0, 0, 0, 0}, 1},         {1, 3, 1, {1, 1, 0, 0, 0, 0, 0, 0}, 3},
                 {1, 1, 2, {1, 1, 1, 1, 1, 1, 1, 1}, 1},         {1, 8, 50, {50, 50, 50, 50, 50, 50, 50, 49}, 8},
                 {1, 0, 0, {50, 50, 50, 50, 50, 50, 50, 50}, 0}, {2, 3, 4, {0, 0, 0, 0, 0, 0, 0, 0}, 1},
                 {0, 0, 0, {0, 0, 0, 0, 0, 0, 0, 0}, 1}};
    for (const auto& c : cases) {
        const Meridians state(Json::object({{"6", c.path}, {"2", c.next}, {"5", c.level}}));
        std::vector<int> levels;
        // Points count from 1. Comparing whole vectors also checks that a path has eight of them.
        for (int point = 1; point <= Meridians::pointsPerPath; ++point) levels.push_back(state.pointLevel(1, point));
        EXPECT_EQ(levels, c.levels) << c.path << ' ' << c.next << ' ' << c.level;
        EXPECT_EQ(state.nextPointNumberIfAny(1), c.nextHere);
    }
    EXPECT_EQ(MeridianPointDefinition(1, 1).totalValue(50), 1000) << "the total includes all levels";
}

TEST_F(MeridiansTest, TheFirstMeridianStepChoosesThePath) {
    open("jingmaiBtn_2");
    const long long silver = player().silver(), power = player().power();
    game.tap("upgradeBgn").seconds(0.5);
    EXPECT_EQ(game.sent("channel", "lvUp")["t"].toInt(), 2);
    EXPECT_EQ(player().silver(), silver - 1000);
    EXPECT_GT(player().power(), power);
    EXPECT_TRUE(game.reads("1_tellLabel", "生命 +60\nLv1"));
    EXPECT_TRUE(ownLineUp().isOutdated());

    // The path is settled now, so the second request leaves out "t". Both steps together cost 6 of
    // the 175 stars, which leaves 169.
    game.tap("upgradeBgn").seconds(0.5);
    EXPECT_EQ(steps(), 2);
    EXPECT_FALSE(game.sent("channel", "lvUp").has("t"));
    EXPECT_TRUE(game.reads("2_tellLabel", "物防 +6\nLv1"));
    EXPECT_TRUE(game.reads("starCountLabel", "x169"));
}

TEST_F(MeridiansTest, ImpossibleMeridianStepsAreExplainedAndNotSent) {
    // Tries one step that the client must refuse by itself, then leaves the screen so that the
    // next case opens it anew.
    const auto refused = [this](const char* tab, const char* text) {
        open(tab);
        game.tap("upgradeBgn").seconds(0.3);
        EXPECT_TRUE(game.sees(text)) << text;
        EXPECT_EQ(steps(), 0);
        game.back().seconds(2.5);
    };
    setMeridian(1, 3, 1);
    refused("jingmaiBtn_2", "您正在修习御气篇");
    // One less than the 1000 that a step costs.
    game.account("silver", 999);
    refused("jingmaiBtn_1", "银币不足");
    // This leaves one star of 175. The silver is still short too, yet the stars are what the
    // player is told about.
    game.account("starsSpent", 174);
    refused("jingmaiBtn_1", "星数不足");
    setMeridian(1, 0, 0);
    refused("jingmaiBtn_3", "您正在修习");  // A completed path locks the others, too.
}

TEST_F(MeridiansTest, LostMeridianRepliesLeadToTheActualState) {
    open();
    // The reply is lost but the step counted, so the label must show level 1. The refused step
    // after it must leave the second point at 0.
    game.answer("channel", "lvUp", "#lost").tap("upgradeBgn").seconds(1);
    EXPECT_TRUE(game.reads("1_tellLabel", "攻击 +10\nLv1"));
    game.answer("channel", "lvUp", "#refuse 2200005").tap("upgradeBgn").seconds(1);
    EXPECT_TRUE(game.reads("2_tellLabel", "物伤加成 0\nLv0"));
    game.answer("channel", "lvUp", "").tap("upgradeBgn").seconds(0.5);
    EXPECT_TRUE(game.reads("2_tellLabel", "物伤加成 +6\nLv1")) << "the next step is possible";
}

TEST_F(MeridiansTest, ResizingKeepsTheSelectedMeridianPath) {
    open("jingmaiBtn_3");
    app().resizeWindow(640, 1200);
    // The first step names its path, which shows that tab 3 is still selected after the resize.
    game.seconds(1.5).tap("upgradeBgn").seconds(0.5);
    EXPECT_EQ(game.sent("channel", "lvUp")["t"].toInt(), 3);
}

TEST_F(MeridiansTest, ResettingTheMeridiansCostsGoldAndReturnsTheStars) {
    // Path 3 is complete, so there is nothing to upgrade and its button is missing.
    setMeridian(3, 0, 0);
    game.account("starsSpent", 100).account("gold", 60);
    open("jingmaiBtn_3");
    EXPECT_TRUE(game.reads("1_tellLabel", "攻击 +1000\nLv50"));
    EXPECT_FALSE(game.sees("upgradeBgn"));

    game.answer("channel", "reset", R"({"0": "不行"})").tap("resetBtn").seconds(0.5).tap("确定").seconds(0.5);
    EXPECT_TRUE(game.sees("不行"));
    // Dismisses the server's message, which would otherwise cover the screen.
    game.tap("确定").seconds(0.5);
    EXPECT_FALSE(game.sees("upgradeBgn")) << "a refused reset changes nothing";

    game.answer("channel", "reset", "").tap("resetBtn").seconds(0.5).tap("确定").seconds(0.5);
    // A reset costs 50 gold: 60 becomes 10, too little for the second reset tried below. The 100
    // spent stars come back, which makes 175 again.
    EXPECT_EQ(player().gold(), 10);
    EXPECT_TRUE(game.reads("starCountLabel", "x175"));
    EXPECT_TRUE(game.reads("1_tellLabel", "攻击 0\nLv0"));
    game.tap("upgradeBgn").seconds(0.5);
    // No path is chosen after the reset, so the step has to name one again.
    EXPECT_EQ(game.sent("channel", "lvUp")["t"].toInt(), 3);
    game.tap("resetBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("元宝不足"));
}
