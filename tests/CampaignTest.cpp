/*
 * Checks campaign progress on three levels. The first tests feed replies straight into a Campaign
 * and read its state back. The screen tests run a game: they register answers to requests, mostly
 * enter chapter 1103, tap buttons by name or text, and look at what is shown and what was sent.
 * The last tests ask the servers directly and inspect the account. In a screen test an answer has
 * to be registered before the tap that sends its request, and stats are set after enter(), which
 * sets the stamina itself.
 */
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "game/Player/Campaign.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"
#include "ui/NetworkFeedback.h"

using CampaignServers = ServerTest;

namespace {

// Returns a chapter in which this many stages are won and the next one is open.
Json chapterWith(int chapter, int won, const std::string& chests = "1,1,1") {
    // Stage ids are the chapter times 100 plus 1 to 6. For chapter 1101 with 2 won, 110101 and
    // 110102 have a star, 110103 has 5 tries but no star, and the rest have 0 tries, which means
    // closed. With 6 won, no open stage follows.
    std::string stages;
    for (int i = 1; i <= 6; ++i)
        stages += fmt::format(R"({}"{}":{{"cnt":{},"max":{},"star":{}}})", i > 1 ? "," : "", chapter * 100 + i,
                              i <= won + 1 ? 5 : 0, i <= won + 1 ? 5 : 0, i <= won ? 1 : 0);
    return Json::parse(fmt::format(R"({{"0":"","1":{{{}}},"2":{{"stars":{},"box":[{}]}}}})", stages, won, chests));
}

}  // namespace

// A path holds world, chapter and stage, each id being the one before it times 100 plus a place.
// Winning 110106 therefore leads to 110201, and 110806 to 120101, where world 12 begins. 160806
// has no successor.
TEST(Campaign, AWonStageOpensTheNextStageChapterOrWorld) {
    const TestGame game;
    struct {
        const char* what;
        Campaign::StagePath before, after;
        int stage;
    } const cases[] = {
        {"the next stage", {11, 1101, 110103}, {11, 1101, 110104}, 110103},
        {"the next chapter", {11, 1101, 110106}, {11, 1102, 110201}, 110106},
        {"the next world", {11, 1108, 110806}, {12, 1201, 120101}, 110806},
        {"nothing after the last one", {16, 1608, 160806}, {16, 1608, 160806}, 160806},
        {"nothing for one long past", {12, 1203, 120302}, {12, 1203, 120302}, 110103},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Campaign campaign;
        const int chapter = c.stage / 100;
        // For stage 110103 this loads chapter 1101 with 110103 % 100 - 1 = 2 stages won. The win
        // adds the third star, which is the 110103 % 100 expected below.
        campaign.loadChapter(chapter, chapterWith(chapter, c.stage % 100 - 1));
        // The path comes from this reply and not from the loaded chapter. In the last case it is
        // far ahead of the won stage and must not move back.
        campaign.loadWorld(c.before.worldId,
                           Json::object({{"1", c.before.worldId}, {"2", c.before.chapterId}, {"3", c.before.stageId}}));
        campaign.recordWin(c.stage, 1);
        EXPECT_EQ(campaign.furthestOpenStage(), c.after);
        EXPECT_EQ(campaign.chapterStars(chapter), c.stage % 100);
    }
}

TEST(Campaign, OnlyANewGradeGivesAStar) {
    const TestGame game;
    Campaign campaign;
    // A win in a chapter that is not loaded must not create an entry that knows just one stage.
    campaign.recordWin(110103, 1);
    EXPECT_FALSE(campaign.chapter(1101)) << "The chapter has not been loaded yet.";

    campaign.loadChapter(1101, chapterWith(1101, 2));
    // The chapter had 2 stars, and the third one makes the first chest claimable. The win also
    // takes one of the 5 tries and gives tries to 110104, but not to 110105.
    campaign.recordWin(110103, 1);
    const Campaign::ChapterProgress& chapter = *campaign.chapter(1101);
    EXPECT_EQ(chapter.stagesById.at(110103).bestStars, 1);
    EXPECT_EQ(chapter.stagesById.at(110103).remainingTriesToday, 4);
    EXPECT_GT(chapter.stagesById.at(110104).remainingTriesToday, 0) << "The next stage must be open.";
    EXPECT_EQ(chapter.stagesById.at(110105).remainingTriesToday, 0);
    EXPECT_EQ(chapter.chests,
              (std::vector{Campaign::Chest::Claimable, Campaign::Chest::Closed, Campaign::Chest::Closed}));
    EXPECT_TRUE(campaign.hasClaimableChest(1101));

    // Nine more wins of the same grade add no star, and the 4 remaining tries stop at 0 instead of
    // going below it. The reference taken above must show this, so it has to refer to the
    // campaign's own record.
    campaign.recordWin(110103, 1, 9);
    EXPECT_EQ(chapter.earnedStars, 3);
    EXPECT_EQ(chapter.stagesById.at(110103).remainingTriesToday, 0);
}

// The reply to an opened chest may have been lost.
TEST(Campaign, ChestMarksOnTheMapFollowTheLoadedChapters) {
    const TestGame game;
    Campaign campaign;
    // Field 6 marks worlds and field 7 chapters with a chest to claim, before a chapter has been
    // loaded.
    campaign.loadWorld(11, Json::parse(R"({"1":11,"2":1103,"3":110301,"6":{"11":1},"7":{"1101":1}})"));
    campaign.loadChapter(1102, chapterWith(1102, 6));
    EXPECT_TRUE(campaign.worldHasClaimableChest(11)) << "Another chapter has a chest.";
    // Three claimed chests clear the old mark of 1101 and with it that of world 11. Chapter 1102
    // adds no mark: its chests came as closed and stay so in spite of six stars.
    campaign.loadChapter(1101, chapterWith(1101, 6, "3,3,3"));
    EXPECT_FALSE(campaign.hasClaimableChest(1101));
    EXPECT_FALSE(campaign.worldHasClaimableChest(11));
}

TEST(Campaign, InvalidStatesOfChestsAreIgnored) {
    const TestGame game;
    Campaign campaign;
    // The codes are 1 for closed, 2 for claimable and 3 for claimed. The second reply uses none of
    // them, so the states from the first remain.
    campaign.loadChapter(1101, chapterWith(1101, 6, "3,2,1"));
    campaign.loadChapter(1101, chapterWith(1101, 6, "9,9,0"));
    EXPECT_EQ(campaign.chapter(1101)->chests,
              (std::vector{Campaign::Chest::Claimed, Campaign::Chest::Claimable, Campaign::Chest::Closed}));
}

TEST(Campaign, ACorrectedClockDoesNotChangeACooldown) {
    const TestGame game;
    Campaign campaign;
    campaign.loadChapter(1103, Json::parse(R"({"2":{"secWait":60}})"));
    // secWait is a length of time, not a moment. Moving the server clock on by an hour must not
    // use up the 60 seconds.
    serverClock().setServerTime(serverClock().now() + 3600);
    EXPECT_NEAR(campaign.chapter(1103)->sweepCooldownEndsAt.secondsFromNow(), 60, 1);
}

namespace {

// The third chapter, whose sixth stage has three grades.
struct ChapterReply {
    // Tries and stars are those of stage 110306; rest is the cooldown in seconds.
    int tries = 5, stars = 1, rest = 0;
    // The bags without room go into full as JSON objects separated by commas. Empty means that no
    // bag is reported.
    const char *chests = "1,1,1", *full = "";
    // This goes into the world reply made by enter(); answer() does not use it.
    int furthestStage = 110306;
};

// Sets the reply for the chapter. Stage 110305 is fixed as won and 110307 as closed, so the cases
// differ in 110306, the chests, the cooldown and the bags.
void answer(TestGame& game, const ChapterReply& chapter) {
    game.answer("battle", "field",
                fmt::format(R"({{"0":"","1":{{"110305":{{"cnt":10,"star":2}},"110306":{{"cnt":{},"star":{}}},)"
                            R"("110307":{{"cnt":0,"star":0}}}},"2":{{"stars":6,"box":[{}],"secWait":{},)"
                            R"("cdClrCnt":30}},"3":[{}]}})",
                            chapter.tries, chapter.stars, chapter.chests, chapter.rest, chapter.full));
}

// Registers the replies before the screen opens, because opening it already sends the requests.
// Stamina is set to 60 afterwards, so a test that needs another amount must set it after this
// call.
TestGame& enter(TestGame& game, const ChapterReply& chapter = {}) {
    answer(game, chapter);
    game.answer("battle", "world",
                fmt::format(R"({{"0":"","1":11,"2":1103,"3":{},"4":{{"1103":6}}}})", chapter.furthestStage))
        .answer("help", "getUserParam", R"({"0":"","1":[99,9999,999999]})")
        .answer("usr", "playerInfo", R"({"0":"","1":{},"3":1})")
        .open(ScreenId::ChapterScreen, Json::object({{"submapID", 1103}}));
    player().updateStats({.stamina = 60});
    return game.seconds(0.3);
}

// The bag has 80 slots, and 10 more cost 50 gold. The replies to packet.extend below therefore
// tell of 90.
constexpr const char* fullBag = R"({"type":7,"curCnt":80,"cost":50,"size":10})";

}  // namespace

TEST(CampaignScreens, CampaignBattlesStartOnlyIfNothingIsMissing) {
    // A battle costs 5 stamina, so 5 is just enough and 4 is not. A sweep uses all 5 tries and
    // needs 25, which is why 24 fails. If a cooldown and missing stamina both stand in the way,
    // the cooldown is asked about first.
    const struct {
        const char* what;
        ChapterReply chapter;
        int stamina;
        const char *button, *seen;
    } cases[] = {
        {"all is there", {}, 5, "grade1Fight", "回合"},
        {"the next grade", {}, 60, "grade2Fight", "回合"},
        {"no tries", {.tries = 0}, 60, "grade1Fight", "重置当前关卡的挑战次数？"},
        {"no stamina", {}, 4, "grade1Fight", "体力不足"},
        {"no stamina for all of them", {}, 24, "grade1Sweep", "体力不足"},
        {"a rest, and no stamina after it", {.rest = 61}, 24, "grade1Sweep", "立刻结束休整，继续连战？"},
        {"no room", {.full = fullBag}, 60, "grade1Fight", "扩展空间"},
        {"no room for so much", {.full = fullBag}, 60, "grade1Sweep", "扩展空间"},
        {"tired", {.rest = 61}, 60, "grade1Sweep", "立刻结束休整，继续连战？"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        TestGame game;
        game.answer("battle", "batBuy", R"({"0":"","spend":20,"gold":100,"num":0})");
        enter(game, c.chapter).tap("6-").seconds(0.3);
        // Level 40 is above the 19 from which sweeps are open, so the level cannot be what stops a
        // case.
        player().updateStats({.level = 40, .stamina = c.stamina});
        game.tap(c.button).seconds(1);
        EXPECT_TRUE(game.sees(c.seen)) << game.pilot.screenDescription();
        EXPECT_EQ(game.timesSent("battle", "pves"), 0);
    }
}

// Some servers refuse each battle while any bag is full. The stand-in servers do not.
TEST(CampaignScreens, BattlesRefusedForAFullBagContinueAfterItsExtension) {
    // A full bag of type 7 stops this stage before a request is sent, as in the test above. One of
    // type 8 does not, so here the refusal arrives as a reply.
    for (const auto& [button, action] : {std::pair{"grade1Fight", "pve"}, {"grade1Sweep", "pves"}}) {
        SCOPED_TRACE(action);
        TestGame game;
        enter(game, {.full = R"({"type":8,"curCnt":80,"cost":50,"size":10})"}).tap("6-").seconds(0.3);
        player().updateStats({.level = 38, .stamina = 60});
        player().updateMoney({.gold = 500});
        setRequestFeedback(std::make_unique<NetworkFeedback>([] {}));  // It shows why a request is refused.
        // 500 gold less the cost of 50 gives the 450 in the reply. The refusal stays registered,
        // so the second attempt fails as well and would bring up another offer if the game made
        // one.
        game.answer("packet", "extend", R"({"0":"","1":90,"3":450,"4":60,"5":10})")
            .answer("battle", action, "#refuse 0 行囊沉重");
        game.tap(button).pilot.waitUntilVisible("扩展空间", 10);
        EXPECT_TRUE(game.sees("行囊沉重"));
        game.tapAndWait("扩展空间").tapAndWait("确定");
        EXPECT_EQ(game.timesSent("battle", action), 2) << "There are free slots now.";
        EXPECT_FALSE(game.sees("扩展空间")) << "Extending the bag again would not help.";
    }
}

TEST(CampaignScreens, GradesOfAStageOpenOneAfterTheOther) {
    TestGame game;
    // Without a star grade 1 has not been won, so it cannot be swept and grade 2 stays closed.
    enter(game, {.stars = 0}).tap("6-").seconds(0.3);
    EXPECT_FALSE(game.node("grade1Sweep").isVisible());
    EXPECT_THROW(game.tap("grade2Fight"), Pilot::Failure) << "The button must be disabled.";
}

TEST(CampaignScreens, StagesAfterTheFurthestOpenOneAreHidden) {
    TestGame game;
    // The chapter reply still gives 110306 five tries. The furthest stage in the world reply alone
    // has to hide it.
    enter(game, {.furthestStage = 110305});
    EXPECT_TRUE(game.sees("5-"));
    EXPECT_FALSE(game.sees("6-"));
}

TEST(CampaignScreens, TheSweepButtonShowsItsLevelUntilItIsReached) {
    TestGame game;
    enter(game);
    player().updateStats({.level = 18});
    game.tap("6-").seconds(0.3);
    EXPECT_TRUE(game.sees("19级开放"));
    // The stage is closed and opened again between the two levels, so an update while it is open
    // is not asked for.
    game.tap("closeBtn").seconds(0.3);
    player().updateStats({.level = 19});
    game.tap("6-").seconds(0.3);
    EXPECT_TRUE(game.sees("grade1Sweep"));
    EXPECT_FALSE(game.sees("19级开放"));
}

TEST(CampaignScreens, ASweepIsShownOnceAndCanBeRepeatedAfterAFailure) {
    TestGame game;
    enter(game, {.tries = 3}).tap("6-").seconds(0.3);
    player().updateStats({.level = 38, .experience = 10, .stamina = 60});
    player().markLevelAnnouncedAndGainsIncluded();
    // A refusal and a broken connection. After closing at most three dialogs the sweep button has
    // to be there again for the next attempt.
    for (const char* trouble : {"#refuse 99999 驿路不通", "#cut"}) {
        game.answer("battle", "pves", trouble).tap("grade1Sweep").seconds(3);
        for (int i = 0; i < 3 && game.sees("确定"); ++i) game.tap("确定").seconds(0.5);
    }
    player().updateStats({.level = 38, .stamina = 60});  // The last reply may have changed them.
    // The first battle gives 70 and 7 of the same id, which are shown as one sum of 77 coins.
    // Field 4 holds the new level.
    game.answer("battle", "pves",
                R"({"0":"","1":2,"2":[[{"id":2,"n":70},{"id":2,"n":7},{"id":212,"n":3,"t":12}],[{"id":6,"n":5}]],)"
                R"("3":[{"lv":38,"exp":5,"limit":10}],"4":39,"5":15})")
        .tap("grade1Sweep")
        .seconds(1);
    // Compares the request with itself after n and type are overwritten. The two are equal just
    // when they were 3 and 1 already; other parameters are not checked.
    EXPECT_EQ(game.sent("battle", "pves").toJson(),
              game.sent("battle", "pves").with({{"n", "3"}, {"type", "1"}}).toJson());
    // Three tries at 5 stamina each: 60 - 15 = 45. The tries are used up too, although the reply
    // lists just two battles.
    EXPECT_EQ(player().stamina().current, 45);
    EXPECT_EQ(campaign().chapter(1103)->stagesById.at(110306).remainingTriesToday, 0);
    EXPECT_TRUE(game.reads("levelLabel", "LV.39")) << "The new level must be shown first.";
    game.tap("确定").seconds(0.5);
    while (game.sees("goBtn") || game.sees("新功能")) game.tap("确定").seconds(0.5);
    EXPECT_TRUE(game.reads("coinLabel2", "银币 +77"));
    EXPECT_TRUE(game.sees("第二次"));
    game.tap("确定").seconds(0.5);
    EXPECT_FALSE(game.sees("grade1Fight")) << "The list of stages must be open again.";
}

// Other stages of the chapter may give books.
TEST(CampaignScreens, ABattleNeedsFreeSlotsOnlyForItsOwnRewards) {
    TestGame game;
    game.account("bag7", Json::parse(R"([{"itemId": 4001, "itemCnt": 1}])")).account("gold", 5000);
    game.fill(BagKind::Prop).fill(BagKind::Book);
    // The reply reports both bags as full. Extending the prop bag alone has to be enough to start
    // the battle, while the book bag stays full.
    enter(game, {.full = R"({"type":7,"curCnt":1,"cost":50,"size":10},{"type":4,"curCnt":12,"cost":50,"size":10})"});
    game.tap("6-").seconds(0.3).tapAndWait("grade1Fight");
    EXPECT_TRUE(game.sees("道具背包已满")) << game.pilot.screenDescription();
    game.tapAndWait("扩展空间").tapAndWait("确定");
    EXPECT_TRUE(game.sees("回合")) << game.pilot.screenDescription();
}

TEST(CampaignScreens, ACampaignChestNeedsFreeSlotsAndASuccessfulReply) {
    TestGame game;
    game.account("bag7", Json::parse(R"([{"itemId": 201, "itemCnt": 1}])"));  // The chest holds other items.
    game.fill(BagKind::Prop);
    // The codes 3, 2, 1 make the first chest claimed, the second claimable and the third closed,
    // so one chapter covers all three dialogs.
    enter(game, {.chests = "3,2,1", .full = fullBag}).tap("box_1").seconds(0.3);
    EXPECT_FALSE(game.sees("rewardBtn")) << "The first chest was already opened.";
    game.tap("closeBtn").seconds(0.3).tap("box_3").seconds(0.3);
    EXPECT_THROW(game.tap("rewardBtn"), Pilot::Failure) << "The third chest is closed.";
    game.tap("closeBtn").seconds(0.3).tap("box_2").seconds(0.3).tap("rewardBtn").seconds(0.3);
    EXPECT_EQ(game.timesSent("battle", "award"), 0) << "The bag is full.";
    // From here on the chapter reply names no full bag. It is registered before the extension, so
    // that a reload after it cannot report the old state.
    answer(game, {.chests = "3,2,1"});
    game.answer("packet", "extend", R"({"0":"","1":90,"3":1000,"4":60,"5":10})").tap("扩展空间").seconds(0.5);
    player().updateMoney({.gold = 100});
    game.tap("确定").seconds(1);

    game.answer("battle", "award", "#refuse 99999 驿路不通").tap("rewardBtn").seconds(1);
    for (int i = 0; i < 3 && game.sees("驿路不通") && game.sees("确定"); ++i) game.tap("确定").seconds(0.5);
    game.answer("battle", "award", R"({"0":"","3":2})").tap("rewardBtn").seconds(1);
    EXPECT_EQ(game.sent("battle", "award")["t"].toInt(), 2);
    EXPECT_FALSE(game.sees("rewardBtn"));
    // This matches the 2 in field 3 of the reply. The chapter itself has no claimable chest left,
    // so the badge is not counted from it.
    EXPECT_EQ(player().badgeCount(Badge::CampaignChests), 2);
    EXPECT_FALSE(campaign().hasClaimableChest(1103));
}

TEST(CampaignScreens, KnownStagesAreShownAtOnceButOpenOnlyWithNewData) {
    TestGame game;
    enter(game).tap("backBtn").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), ScreenId::CampaignScreen);
    // The first visit left chapter 1103 in memory. This visit gets no reply, so the stages that
    // appear are the remembered ones.
    game.answer("battle", "field", "#cut").tap("东郡渡口").seconds(1);
    EXPECT_TRUE(game.sees("6-"));
    game.tap("6-").seconds(1);
    EXPECT_FALSE(game.sees("grade1Fight"));
    game.answer("battle", "field", R"({"0":"","1":{"110306":{"cnt":4,"star":3}},"2":{"stars":9,"box":[1,1,1]}})");
    // Taps until the new count of 4 tries appears, at most 20 times. The tap after the loop then
    // opens the stage.
    for (int i = 0; i < 20 && !game.sees("4/"); ++i) game.tap("6-").seconds(0.5);
    game.tap("6-").seconds(0.5);
    EXPECT_TRUE(game.sees("grade1Fight"));
}

TEST(CampaignScreens, AnOpenStageIsUpdatedWithItsChapter) {
    TestGame game;
    enter(game).tap("backBtn").seconds(1);
    // The remembered chapter has no cooldown. battleId opens the stage from it at once, and the
    // later reply with 60 seconds has to reach the stage that is already open.
    answer(game, {.rest = 60});
    game.open(ScreenId::ChapterScreen, Json::object({{"submapID", 1103}, {"battleId", 110306}})).seconds(1);
    EXPECT_TRUE(game.sees("grade1Rest")) << "The stage was opened with older data.";
}

TEST(CampaignScreens, PayingForTheEndOfACooldownStartsTheSweep) {
    TestGame game;
    enter(game, {.rest = 61}).tap("6-").seconds(0.3);
    player().updateStats({.level = 40, .stamina = 60});
    player().updateMoney({.gold = 100});
    // 100 gold less the 30 in cdClrCnt gives the 70 in this reply. The sweep must follow without
    // another tap; its connection may break, because just the sending is counted.
    game.answer("battle", "cdClear", R"({"0":"","1":70})").answer("battle", "pves", "#cut").tap("grade1Sweep");
    game.seconds(0.5).tapAndWait("确定");
    EXPECT_EQ(player().gold(), 70);
    EXPECT_EQ(game.timesSent("battle", "pves"), 1);
}

TEST(CampaignScreens, BuyingTriesOutdatesTheBag) {
    TestGame game;
    game.answer("battle", "batBuy", R"({"0":"","spend":20,"gold":0,"num":1})");
    enter(game, {.tries = 0}).tap("6-").seconds(0.3).tap("grade1Fight").seconds(0.5);
    // Loading an empty list makes the bag current, so the mark checked at the end can come just
    // from the purchase. The reply to it says nothing about items.
    player().bagItems(BagKind::Prop).load({});
    ASSERT_FALSE(player().bagItems(BagKind::Prop).isOutdated());
    game.tap("确定").answered();
    EXPECT_TRUE(player().bagItems(BagKind::Prop).isOutdated());
}

TEST(CampaignScreens, TheCampaignShowsTheSamePlaceAfterAResize) {
    TestGame game;
    const auto resize = [&](int height) {
        game.pilot.resizeWindow(640, height);
        game.seconds(1).answered().seconds(1);
    };
    game.open(ScreenId::ChapterScreen, Json::object({{"submapID", 1202}, {"battleId", 120201}})).seconds(1);
    // The screen was opened with stage 120201 as a parameter. Opening it anew after a resize must
    // not bring back the stage that was closed since.
    game.tap("closeBtn").seconds(0.5);
    resize(1386);
    EXPECT_TRUE(game.sees("6-"));
    EXPECT_FALSE(game.sees("grade1Fight")) << "The stage had been closed.";
    // Chapter 1202 belongs to world 12. The tap changes to world 11, which must outlast the next
    // resize.
    game.tap("backBtn").seconds(1).tap("兖州").answered();
    resize(960);
    EXPECT_EQ(campaign().lastShownWorldId, 11);
}

TEST(CampaignScreens, TheCampaignMapOpensOnlyUnlockedPlaces) {
    TestGame game;
    game.answer("battle", "world", R"({"0":"","1":11,"2":1103,"3":110301,"4":{"1101":10,"1102":13}})")
        .answer("help", "getUserParam", R"({"0":"","1":[99,9999,999999]})")
        .open(ScreenId::CampaignScreen);
    player().updateStats({.level = 6});
    // Level 7 and the chapter before it are both missing here, and the level is named first. At
    // level 9 the unfinished chapter is what remains.
    game.tap("濮阳城").frames(3);
    EXPECT_TRUE(game.sees("[濮阳城] 7级开启"));
    player().updateStats({.level = 9});
    game.seconds(3).tap("濮阳城").frames(3);
    EXPECT_TRUE(game.sees("打通东郡渡口，前路才会开启"));
    game.tap("青州").frames(3);
    EXPECT_TRUE(game.sees("走遍豫州，才能前往此地"));
    EXPECT_EQ(campaign().lastShownWorldId, 11);
    game.tap("东郡渡口").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), ScreenId::ChapterScreen);
}

TEST(CampaignScreens, TheCampaignMapMarksThePreviousChapterWhileTheNextIsLocked) {
    TestGame game;
    game.answer("battle", "world", R"({"0":"","1":11,"2":1103,"3":110301,"4":{"1101":10,"1102":13}})")
        .answer("help", "getUserParam", R"({"0":"","1":[99,9999,999999]})")
        .open(ScreenId::HomeScreen);
    // By progress chapter 1103 is open, but it needs level 5. At level 4 the arrow has to lead to
    // 1102.
    for (const auto& [level, chapter] : {std::pair{4, 1102}, {5, 1103}}) {
        player().updateStats({.level = level});
        game.open(ScreenId::CampaignScreen).seconds(1).tap("dangqianguankatexiao_jiantou").seconds(1);
        EXPECT_EQ(game.sent("battle", "field")["id"].toInt(), chapter) << level;
    }
}

// The battle may have been won, and then the next chapter is open.
TEST(CampaignScreens, TheProgressIsReloadedAfterALostBattleReply) {
    TestGame game;
    enter(game, {.stars = 0}).answer("battle", "pve", "#cut").tap("6-").seconds(0.3);
    player().updateStats({.stamina = 60});
    game.tap("grade1Fight").pilot.waitUntilVisible("离开", 10);
    // Counted after the failure, so that requests made on entering do not matter and exactly one
    // more has to come from leaving the battle.
    const int asked = game.timesSent("battle", "world");
    game.answer("battle", "world", R"({"0":"","1":11,"2":1104,"3":110401,"4":{"1103":7}})").tap("离开").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), ScreenId::ChapterScreen);
    EXPECT_EQ(game.timesSent("battle", "world"), asked + 1);
    EXPECT_TRUE(game.sees("新战场开启"));
}

TEST_F(CampaignServers, StageTriesCannotBeBoughtWhileSomeAreLeft) {
    constexpr int charm = 4016;
    const auto use = [&] { return ask("packet.use", {{"id", charm}, {"num", 1}}); };
    // Looks for a charm marked idle, which it is while there is no used try to give back.
    const auto isIdle = [](const Json& things) {
        return std::ranges::any_of(
            things, [](const Json& thing) { return thing["itemId"].toInt() == charm && thing["idle"].toBool(); });
    };
    player.addRewards(itemRecord(ItemKind::Prop, charm, 2));
    player["triesUsed"] = Json::object({});
    // The account may own charms already, so later counts are compared with this number.
    const long long held = player.itemCount(charm);
    // No try has been used yet. Neither the charm nor the purchase may go through, and no charm
    // may be lost.
    use();
    EXPECT_TRUE(isRefusal(ask("battle.batBuy", {{"act", 2}, {"id", 110101}})));
    EXPECT_EQ(player.itemCount(charm), held);
    EXPECT_TRUE(isIdle(ask("packet.list", {{"t", 7}})["1"]));
    player["triesDay"] = currentDay();
    // One used try gives the charm something to restore. The first use spends a charm and makes
    // the rest idle again, so the second must spend none: held - 1.
    player["triesUsed"] = Json::object({{"110101", 1}});
    EXPECT_FALSE(isIdle(ask("packet.list", {{"t", 7}})["1"]));
    EXPECT_TRUE(isIdle(use()["1"][0]));
    use();
    EXPECT_EQ(player.itemCount(charm), held - 1);
}

TEST_F(CampaignServers, OnlyTheFirstFightForAStageUsesTheStoredReply) {
    // In this stored reply hero 3 fights, while the player registered below has hero 2. The hero
    // therefore tells which reply was used.
    const Json written = Json::parse(R"({"2": [{"d": [{"f1": [{"id": 3}]}]}]})");
    // Each call fights a battle for the account, so the order of the two expectations below
    // matters.
    const auto fights = [&](const Json& who) {
        const Json asked = Json::object({{"id", 110101}, {"type", 1}});
        const Json own =
            handleAsTransaction(players.account("xingzhe"), "battle.pve", asked, written)["2"][0]["d"][0]["f1"];
        return own.listSize() == 1 && own[0]["id"].toInt() == who.toInt();
    };
    askAs("xingzhe", "usr.reg", {{"name", "行者"}, {"rid", 2}});
    EXPECT_TRUE(fights(3));
    EXPECT_TRUE(fights(2)) << "Later fights must be fought by the player's own heroes.";
}

TEST_F(CampaignServers, WonStagesGiveExperienceAndLevels) {
    const Json won = ask("battle.pve", {{"id", 110201}, {"type", 1}});
    EXPECT_EQ(won["5"].toInt(), 38);
    EXPECT_GT(won["6"].toInt(), 11400);
    const Json info = ask("usr.playerInfo")["1"];
    // One point short of the next level, so that the smallest gain is enough to rise from 38 to
    // 39.
    player["exp"] = info["exp"][1].toLong() - 1;
    EXPECT_EQ(ask("battle.pve", {{"id", 110201}, {"type", 1}})["5"].toInt(), 39);
    // info was read between the two battles. The differences of 20 energy and 10 gold are
    // therefore what the second battle leaves after its costs.
    const Json risen = ask("usr.playerInfo")["1"];
    EXPECT_EQ(risen["level"].toInt(), 39);
    EXPECT_EQ(risen["resisVal"][0].toInt(), info["resisVal"][0].toInt() + 20) << "A new level must restore energy.";
    EXPECT_EQ(risen["gold"].toInt(), info["gold"].toInt() + 10);
    EXPECT_GT(risen["attack"].toLong(), info["attack"].toLong());
}
