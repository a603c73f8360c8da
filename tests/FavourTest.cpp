/*
 * Tests the book of famous heroes, both its rules and its screen. The fixture fills the account
 * and opens the book, so each test starts on 赵云 with the same levels. Tests then tap presents or
 * replace the account's favours, and compare the screen with favours() and with the account behind
 * it. After such a replacement the screen must be left and opened again, as it reads the favours
 * on opening.
 */
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "game/Favour/Favours.h"
#include "tests/TestGame.h"

using enum ScreenId;

namespace {

// The player has opened the book of famous heroes. 赵云, whom it shows first, has favour level 3.
struct FavourTest : testing::Test {
    FavourTest() {
        game.account("favours",
                     Json::parse(R"({"107": {"level": 3, "curExp": 0}, "104": {"level": 1, "curExp": 20}})"));
        game.account("favourLuck", 0).open(FavourScreen).seconds(0.5);
    }

    // The card must be in the book: indexOf gives -1 for others, which as an unsigned index would
    // lie far outside the list.
    const Favour& hero(int card) { return favours().all()[std::size_t(favours().indexOf(card))]; }
    // A present that is used up may have no entry left, which counts as 0.
    int held(int present) {
        for (const BagItem& one : favours().ownedPresents())
            if (one.id == present) return int(one.count);
        return 0;
    }

    TestGame game;
};

}  // namespace

// Otherwise newcomers would spend their first presents on a hero who does not fight for them.
TEST_F(FavourTest, WithoutAnyFavourTheBookOpensAtAHeroOfTheLineUp) {
    game.account("favours", Json::object({})).open(HomeScreen).open(FavourScreen);
    const Json heroes = game.account("bag8");
    EXPECT_TRUE(std::any_of(heroes.begin(), heroes.end(), [](const Json& hero) {
        return hero["resId"].toInt() == favours().firstShownHeroId() && hero["pos"].toInt() > 0;
    })) << Item::hero(favours().firstShownHeroId()).name();
}

TEST_F(FavourTest, FavourLevelsOfFamousHeroesNeedMoreExperience) {
    // Without experience the chance fits 100 / (level + 2): 50 at level 0, 33.33 at level 1 and
    // 100 / 52 = 1.92 at level 50. It does not follow the experience needed, since 100 and 120
    // both give 50. With all the experience gathered, 100 of 100, it is 100.
    const struct {
        int card, level;
        long long exp;
        double needed;
        double chance;
    } cases[] = {{121, 0, 0, 100, 50},
                 {101, 0, 0, 120, 50},
                 {121, 0, 100, 100, 100},
                 {121, 1, 0, 200, 33.33},
                 {153, 50, 0, 73860, 1.92}};
    for (const auto& c : cases) {
        const Favour one{c.card, c.level, c.exp};
        EXPECT_EQ(one.progress().experienceOfWholeLevel, c.needed) << c.card << ' ' << c.level;
        EXPECT_NEAR(one.luckyLevelUpChancePercent(), c.chance, 0.01) << c.card << ' ' << c.level;
        EXPECT_EQ(one.isMaxLevel(), c.level == 50);
    }
    EXPECT_TRUE(favourLevelBonuses(1).empty()) << "The tables list no bonuses for this hero.";
}

TEST_F(FavourTest, TheBookOfFamousHeroesHasThreeGroups) {
    favours().load(
        Json::parse(R"({"1": [{"resId": 121}, {"resId": 153}, {"resId": 101, "level": 2}, {"resId": 145}]})"));
    ASSERT_EQ(favours().all().size(), 3u) << "Heroes with few stars must be left out.";
    EXPECT_EQ(favours().favoursOf(Favour::Legends).front().heroId, 101);
    EXPECT_EQ(favours().favoursOf(Favour::Masters).front().heroId, 153);
    EXPECT_EQ(favours().favoursOf(Favour::Rising).front().heroId, 121);
    // The list follows the groups and not the data: 121 is loaded first but, as the hero of the
    // last group, has the last index of 0 to 2.
    EXPECT_EQ(favours().indexOf(121), 2);
    EXPECT_EQ(favours().indexOf(145), -1);
    game.misses("武将星级有误: hero 145");
}

TEST_F(FavourTest, APresentIsUsedUpAndRaisesFavour) {
    EXPECT_TRUE(game.reads("heroNameLabel", "赵云"));
    const int before = held(4901);
    game.tap("好感度+10").seconds(0.5);
    EXPECT_EQ(held(4901), before - 1);
    EXPECT_EQ(hero(107).experienceSinceLevelUp, 10);
    EXPECT_EQ(game.account("favours")["107"]["curExp"].toInt(), 10);
    // Just one present is used up although multi is 2, so multi is not the number of presents.
    EXPECT_EQ(game.sent("road", "use")["multi"].toInt(), 2);
    // The label is read only after the bar has had time to reach its new value.
    game.seconds(2);
    EXPECT_TRUE(game.reads("shareLabel", "10/420"));
}

TEST_F(FavourTest, ANewFavourLevelShowsItsBonusAndStrengthensTheLineUp) {
    const long long power = player().power();
    // The reply jumps from level 3 to 5 and names 900 experience for a present of 10. The screen
    // must show these figures, not its own sum.
    game.answer("road", "use", R"({"0": "", "1": {"level": 5, "curExp": 7, "addExp": 900}, "2": [1, 1], "3": 25})");
    game.tap("好感度+10").seconds(0.3);
    EXPECT_TRUE(game.sees("好感度+900"));
    game.seconds(1);
    EXPECT_TRUE(game.sees("达成新的成就"));
    game.seconds(3);
    EXPECT_EQ(hero(107).level, 5);
    game.answer("road", "use", "").tap("sendAllBtn").seconds(0.5).tap("确定").seconds(5);
    EXPECT_GT(player().power(), power) << "This hero is in the line-up.";
    EXPECT_TRUE(favours().ownedPresents().empty());
    EXPECT_TRUE(game.sees("没有可以赠送的礼物"));
    const int sent = game.timesSent("road", "use");
    game.tap("sendAllBtn").seconds(0.5);
    EXPECT_EQ(game.timesSent("road", "use"), sent);
}

TEST_F(FavourTest, BonusesOfTheLastFavourLevelsAreInView) {
    // The list must open scrolled to the bonuses reached last. 生命+36 is in view at level 3 and
    // already gone at level 4.
    const struct {
        int level;
        const char* top;
    } cases[] = {{3, "生命+36"}, {4, "攻击+8"}, {50, "攻击+98"}};
    for (const auto& c : cases) {
        game.account("favours", Json::object({{"107", Json::object({{"level", c.level}})}}));
        game.open(HomeScreen).open(FavourScreen).seconds(0.5);
        EXPECT_TRUE(game.sees(c.top)) << c.level;
        EXPECT_EQ(game.sees("生命+36"), c.level == 3) << "The bonus of the first levels must scroll out of view.";
    }
}

TEST_F(FavourTest, FavourAchievementsAreCountedFromTheFirstLevel) {
    EXPECT_EQ(reachedAchievementCount(0), 0);
    EXPECT_EQ(reachedAchievementCount(1), 1);
    // The second achievement needs 25 levels in all, so 24 still count as one; the count ends at
    // 15 however many levels there are.
    EXPECT_EQ(reachedAchievementCount(24), 1);
    EXPECT_EQ(reachedAchievementCount(25), 2);
    EXPECT_EQ(reachedAchievementCount(5000), 15);
}

TEST_F(FavourTest, HeroesAtTheHighestFavourLevelGetNoPresents) {
    game.account("favours", Json::parse(R"({"107": {"level": 50, "curExp": 0}})"));
    game.open(HomeScreen).open(FavourScreen).seconds(0.5).tap("好感度+10").seconds(0.3);
    EXPECT_TRUE(game.sees("好感度已达上限"));
    EXPECT_TRUE(game.reads("shareLabel", "已满级"));
    EXPECT_FALSE(game.node("chanceLabel").isVisible()) << "There is no next level.";
    EXPECT_EQ(game.timesSent("road", "use"), 0);
}

TEST_F(FavourTest, ARefusedPresentIsKeptAndALostReplyIsLookedUp) {
    const int before = held(4901);
    game.answer("road", "use", "#refuse 300001").tap("好感度+10").seconds(1);
    EXPECT_EQ(held(4901), before);
    // Unlike a refusal, a lost reply leaves the present used up, and the screen must find this out
    // by asking again.
    game.answer("road", "use", "#lost").tap("好感度+10").seconds(2);
    EXPECT_EQ(held(4901), before - 1) << "The present was accepted although the reply was lost.";
    EXPECT_EQ(hero(107).experienceSinceLevelUp, 10);
}

TEST_F(FavourTest, TheHeroPickerAndSwipesChangeTheShownHero) {
    game.tap("heroShowBtn").seconds(0.7);
    EXPECT_TRUE(game.sees("关羽"));
    game.tap("tab3").seconds(0.3);
    EXPECT_FALSE(game.sees("关羽"));
    // headIcon_4 stands for 关羽 only in the first group, so the picker goes back there before the
    // tap.
    game.tap("tab1").seconds(0.3).tap("headIcon_4").seconds(0.7);
    EXPECT_TRUE(game.reads("heroNameLabel", "关羽"));
    // A drag of 350 to the left turns to the next hero, while the one of 200 to the right below is
    // too short to turn back.
    game.drag({500, 560}, {150, 560}).seconds(0.7);
    EXPECT_TRUE(game.reads("heroNameLabel", "吕布"));
    game.drag({300, 560}, {500, 560}).seconds(0.7);
    EXPECT_TRUE(game.reads("heroNameLabel", "吕布")) << "The swipe was too short.";
    app().resizeWindow(640, 1200);
    game.seconds(1.5);
    EXPECT_TRUE(game.reads("heroNameLabel", "吕布")) << "The resized screen must show the same hero.";
    // The window changes while the picker is open, so the choice has to reach a book that was laid
    // out for another size.
    game.tap("heroShowBtn").seconds(0.7);
    app().resizeWindow(640, 960);
    game.seconds(1.5);
    EXPECT_EQ(scenes().topScene()->size().height, 960);
    game.tap("headIcon_4").seconds(1.5);
    EXPECT_TRUE(game.reads("heroNameLabel", "关羽")) << "A choice must count although the window has changed.";
}

TEST_F(FavourTest, FavourAchievementsShowTheirProgress) {
    game.tap("heroTargetBtn").seconds(0.7);
    EXPECT_TRUE(game.reads("reachedLabel", "已达成", "初识江湖"));
    // The fixture's levels 3 and 1 add up to 4.
    EXPECT_TRUE(game.reads("expLabel", "4/25", "小有名声"));
    app().resizeWindow(640, 1200);
    game.seconds(1.5);
    EXPECT_EQ(scenes().topScene()->size().height, 1200);
    EXPECT_TRUE(game.reads("expLabel", "4/25", "小有名声"));
    game.tap("backBtn").seconds(0.7);
    EXPECT_TRUE(game.reads("heroNameLabel", "赵云"));
}
