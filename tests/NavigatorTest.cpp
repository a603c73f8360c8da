/*
 * Sets up small games with scripted server replies, asks the navigator to change screens, tabs or
 * popups, and checks what is shown afterwards. A test first registers screens with
 * navigator().add, then sets replies with answer, starts a change, and lets frames or seconds pass
 * before it looks, because a change may wait for replies and does not finish inside the call.
 * navigator() knows the current screen while scenes() holds the stack of scenes, so many tests
 * check both. The later tests about pages put one screen with three tabs in the place of the
 * rankings and follow which tab is selected and which page is visible.
 */
#include "data/FighterDefinition.h"
#include "data/GuildTypes.h"
#include "data/Player.h"
#include "engine/ListView.h"
#include "engine/Text.h"
#include "game/Core/LeaveOrGoHome.h"
#include "game/Core/Navigator.h"
#include "game/Core/RunningActivities.h"
#include "net/requests/Account.h"
#include "net/requests/Welfare.h"
#include "tests/PlainGame.h"
#include "ui/QuestionPopup.h"

using enum ScreenId;

namespace {

// Turns the argument of goToScreen into the requests of the screen: goToScreen(RankingsScreen, 3)
// asks for the rankings of type 3 and for the player's information. Tests that use it therefore
// prepare replies for both.
std::vector<Request> ranks(const Json& arg) {
    return {{request::rankings, {{"type", arg}}}, {request::playerInfo}};
}

}  // namespace

TEST(Navigator, RefusedScreenChangesKeepTheCurrentScreen) {
    PlainGame game;
    game.open(HomeScreen);
    // This scene is pushed without the navigator, so the top scene and the navigator's current
    // screen differ. A refused change must leave both as they are: the pushed scene stays on top
    // and the current screen is still HomeScreen.
    scenes().push(*scenes().topScene(), PlainGame::screen());
    game.frames(20);
    const Scene* shown = scenes().topScene();

    player().updateStats({.level = 2});
    // Level 2 is below the level 14 named in the expected message, so this change is refused by
    // the feature and not by its builder.
    navigator().add(ArenaScreen, {.sufficientFeatures = {Feature::Arena}, .build = PlainGame::screen});
    navigator().goToScreen(ArenaScreen);
    game.frames(2);
    EXPECT_TRUE(game.sees("需14级开启")) << "a message says at which level the screen opens";
    // A builder that returns nullptr is the second way to refuse a change. The navigator must
    // notice it before it takes away what is shown.
    navigator().add(ChallengesScreen, {.build = [](const Json&, const std::vector<Json>&) { return nullptr; }});
    navigator().goToScreen(ChallengesScreen);
    game.frames(20);
    EXPECT_EQ(scenes().topScene(), shown);
    EXPECT_EQ(navigator().currentScreenId(), HomeScreen);

    player().updateStats({.level = 15});
    // At level 15 just one of the two features is open, so the screen opens only if a single
    // sufficient feature is enough.
    const std::vector eitherWillDo{Feature::ActivityDungeons,
                                   Feature::EliteDungeons};  // These features open at levels 25 and 15.
    navigator().add(DungeonsScreen, {.sufficientFeatures = eitherWillDo, .build = PlainGame::screen});
    game.open(DungeonsScreen);
    // Before this change the stack held the home screen and the pushed scene. A change that
    // succeeds replaces both, which leaves one scene.
    EXPECT_EQ(scenes().sceneCount(), 1);
}

TEST(Navigator, ScreensWhoseRequestsFailedCanBeOpenedAgain) {
    PlainGame game;
    navigator().add(RankingsScreen, {.requests = ranks, .build = PlainGame::screen});
    // The player's information arrives while the rankings are refused, so a single failed request
    // must be enough to keep the screen closed.
    game.open(HomeScreen).answer("usr", "playerInfo", R"({"0": ""})").answer("rank", "list", "#refuse 1302");
    navigator().goToScreen(RankingsScreen, 3);
    game.frames(20);
    EXPECT_EQ(navigator().currentScreenId(), HomeScreen);
    game.answer("rank", "list", "#status 502");
    // The same screen is asked for again with the same argument. If the failed change still
    // counted as under way, this call would do nothing and no new request would be sent.
    navigator().goToScreen(RankingsScreen, 3);
    game.pilot.waitUntilVisible("网络异常", 5);

    game.answer("rank", "list", R"({"0": "", "1": []})").open(RankingsScreen, 3);
    // One request for each attempt: the refusal, the status 502 and the success. The argument 3
    // has to arrive in the request of the last attempt too.
    EXPECT_EQ(game.timesSent("rank", "list"), 3);
    EXPECT_EQ(game.sent("rank", "list")["type"].toInt(), 3);
}

TEST(Navigator, LeavingAScreenLeadsHomeIfTheNextOneIsRefused) {
    PlainGame game;
    navigator().add(TournamentScreen, {.sufficientFeatures = {Feature::Tournament}, .build = PlainGame::screen});
    navigator().add(RankingsScreen, {.requests = ranks, .build = PlainGame::screen});
    game.answer("usr", "playerInfo", R"({"0": ""})");
    // Each case names the target, the reply to the rankings request and the screen where the
    // player ends. The tournament is refused because of level 2, and its empty answer plays no
    // part in that.
    const struct {
        ScreenId to;
        const char* answer;
        ScreenId end;
    } cases[] = {{TournamentScreen, "", HomeScreen},
                 {RankingsScreen, "#refuse 1302", HomeScreen},
                 {RankingsScreen, "#cut", ArenaScreen},  // A lost connection may come back, so the player stays.
                 {RankingsScreen, R"({"0": ""})", RankingsScreen}};
    for (const auto& [to, answer, end] : cases) {
        // Each round starts in the arena, which makes staying there distinguishable from being led
        // home.
        game.open(ArenaScreen).answer("rank", "list", answer);
        player().updateStats({.level = 2});
        // The tournament has no requests, so its refusal needs no reply, whereas the rankings are
        // refused only when their reply arrives. Both must lead home, so the check cannot end when
        // the callback returns.
        leaveOrGoHomeIfRefused([to] { navigator().goToScreen(to); });
        game.seconds(3);
        EXPECT_EQ(navigator().currentScreenId(), end) << int(to) << answer;
    }
}

TEST(Navigator, OnlyTheLatestScreenChangeIsCarriedOut) {
    PlainGame game;
    navigator().add(RankingsScreen, {.requests = ranks, .build = PlainGame::screen});
    game.open(HomeScreen)
        .answer("usr", "playerInfo", R"({"0": ""})")
        .answer("rank", "list", "#delay 0.2\n{\"0\": \"\"}");
    // Starts a change that waits for the slow rankings reply and asks for another screen one frame
    // later. The 60 frames give the late reply time to arrive, so that an outdated change would
    // show itself in the result.
    const auto leaveAndThen = [&](ScreenId state) {
        navigator().goToScreen(RankingsScreen);
        game.frames(1);
        navigator().goToScreen(state);
        game.frames(60);
        return navigator().currentScreenId();
    };
    // The first call begins at home and the second on ChallengesScreen itself, where the last
    // goToScreen names the screen that is already shown.
    EXPECT_EQ(leaveAndThen(ChallengesScreen), ChallengesScreen);
    EXPECT_EQ(leaveAndThen(ChallengesScreen), ChallengesScreen)
        << "returning to the current screen cancels the other change";

    // A screen that goes to another one while it is built does not cover that one.
    navigator().add(GuildScreen, {.build = [](const Json& arg, const std::vector<Json>& replies) {
                        // This change begins before the builder has returned. The screen returned
                        // by the next line then belongs to a change that has been overtaken, and
                        // it must be dropped.
                        navigator().goToScreen(GuildListScreen);
                        return PlainGame::screen(arg, replies);
                    }});
    navigator().goToScreen(GuildScreen);
    game.frames(2);
    EXPECT_EQ(navigator().currentScreenId(), GuildListScreen);
}

TEST(Navigator, PopupsOpenedWhileAScreenIsBuiltLieOverIt) {
    PlainGame game;
    navigator().add(RankingsScreen, {.build = [](const Json& arg, const std::vector<Json>& replies) {
                        // The popup opens while the old screen is still shown. It must not
                        // disappear together with that screen when the new one takes its place.
                        showAlert("你好");
                        return PlainGame::screen(arg, replies);
                    }});
    game.open(HomeScreen).open(RankingsScreen).seconds(1);
    EXPECT_TRUE(game.sees("你好"));
}

TEST(Navigator, GoingToTheCurrentScreenClosesWhatCoversIt) {
    PlainGame game;
    game.open(HomeScreen);
    // The pointer is kept to tell whether the very same scene comes back or a newly built one.
    const Scene* home = scenes().topScene();
    openPopup(std::make_unique<QuestionPopup>(QuestionPopup::Options{.text = "你好"}));
    game.seconds(0.5);
    EXPECT_TRUE(game.sees("你好"));
    scenes().push(*scenes().topScene(), PlainGame::screen());
    game.frames(20);
    // Two things cover the home screen now, a popup and a pushed scene. Going to the current
    // screen removes both and does not build the screen again, so the top scene is the old object.
    navigator().goToScreen(HomeScreen);
    game.frames(20);
    EXPECT_EQ(scenes().topScene(), home);
    EXPECT_FALSE(game.sees("你好"));

    // Unlike goToScreen, openNewScreen builds the screen again even if it is the current one.
    navigator().openNewScreen(HomeScreen);
    game.frames(2);
    EXPECT_NE(scenes().topScene(), home) << "a new screen replaces the old one";

    navigator().add(PetCollectionScreen, {.build = PlainGame::screen, .opensAbove = true});
    game.open(PetCollectionScreen);
    // The scene is popped directly and not through the navigator, which must still find out that
    // HomeScreen is current again. Otherwise opening the pet collection once more below would be
    // taken for a change to the current screen.
    scenes().pop(scenes().topScene());
    game.frames(20);
    EXPECT_EQ(navigator().currentScreenId(), HomeScreen);
    game.open(PetCollectionScreen);
}

TEST(Navigator, ResizingDoesNotCancelAScreenChange) {
    PlainGame game;
    navigator().add(RankingsScreen, {.requests = ranks, .build = PlainGame::screen});
    game.open(HomeScreen).answer("usr", "playerInfo", R"({"0": ""})").answer("rank", "list", "#delay 1\n{\"0\": \"\"}");
    // The new size is set just before the change starts, so both are under way together. The 2
    // seconds cover the reply's delay of 1 second, and the new screen must come out with the new
    // height.
    app().resizeWindow(640, 1200);
    navigator().goToScreen(RankingsScreen);
    game.seconds(2);
    EXPECT_EQ(navigator().currentScreenId(), RankingsScreen);
    EXPECT_EQ(scenes().topScene()->size().height, 1200);
}

TEST(Navigator, ScreensResizeWithTheWindowUnlessAPopupIsOpen) {
    PlainGame game;
    navigator().goToScreen(ScreenId::MailScreen);
    game.seconds(0.5);
    const auto height = [] { return scenes().topScene()->size().height; };
    app().resizeWindow(640, 1200);
    game.seconds(1);
    EXPECT_EQ(height(), 1200);
    EXPECT_EQ(navigator().currentScreenId(), ScreenId::MailScreen);

    // With a popup open the screen keeps its height of 1200 although the window is now 960 high.
    // The popup and its text must survive, since the player may be in the middle of something.
    openPopup(std::make_unique<QuestionPopup>(QuestionPopup::Options{.text = "unfinished"}));
    app().resizeWindow(640, 960);
    game.seconds(1);
    EXPECT_EQ(height(), 1200);
    EXPECT_TRUE(game.sees("unfinished"));
}

TEST(Navigator, CoveredScreensResizeWhenTheyAreUncovered) {
    PlainGame game;
    navigator().add(PetCollectionScreen, {.build = PlainGame::screen, .opensAbove = true});
    game.open(MailScreen).open(PetCollectionScreen);
    const auto height = [] { return scenes().topScene()->size().height; };
    app().resizeWindow(640, 1200);
    game.seconds(1);
    EXPECT_EQ(height(), 1200);
    // Resizing must treat the upper screen alone and keep the covered one in the stack, or there
    // would be nothing to return to.
    EXPECT_EQ(scenes().sceneCount(), 2);

    // MailScreen was covered when the window grew. It has to catch up with the height of 1200 once
    // it is on top, and later changes of size must reach it as usual.
    scenes().pop(scenes().topScene());
    game.seconds(1);
    EXPECT_EQ(height(), 1200);
    EXPECT_EQ(navigator().currentScreenId(), MailScreen);
    app().resizeWindow(640, 960);
    game.seconds(1);
    EXPECT_EQ(height(), 960);
}

namespace {

// Shows one word in its centre, by which the tests recognize the visible page.
struct WordPage : Page {
    WordPage(Size size, const std::string& word) : Page(size) {
        makeChild<Text>(word).place({.parentAnchor = Point{0.5f, 0.5f}});
    }
};

// The first page needs no data, the second needs a request, and the third opens at a higher level.
struct Paged : BaseScene {
    // Tabs are counted from 1, so first = 2 opens the page that needs a request. An entry of
    // addPages holds the tab's label, its requests, its builder and, for the third page, the
    // feature that unlocks it.
    explicit Paged(int first) : BaseScene({.contentLayout = "public/tabs"}) {
        addPages({{"甲", {}, pageBuilder<WordPage>(std::string("first"))},
                  {"乙", {{request::playerInfo}}, pageBuilder<WordPage>(std::string("second"))},
                  {"丙", {}, pageBuilder<WordPage>(std::string("third")), Feature::LimitedHero}},
                 first);
    }
};

// Registers Paged as the rankings screen and opens it. The screen's argument is the number of the
// tab, and without an argument toInt(1) falls back to the first.
struct PagedGame : PlainGame {
    PagedGame() {
        navigator().add(RankingsScreen, {.build = [](const Json& page, const std::vector<Json>&) {
                            return std::make_unique<Paged>(page.toInt(1));
                        }});
        answer("usr", "playerInfo", R"({"0": ""})").open(RankingsScreen);
    }
    // The cast to a reference throws std::bad_cast if another kind of scene is on top, so this is
    // for moments when Paged is the top scene.
    int tab() const { return dynamic_cast<Paged&>(*scenes().topScene()).locationInScreen().toInt(); }
};

}  // namespace

TEST(Navigator, ResizingKeepsTheScrollPositionOfLists) {
    // Looks the list up at each call instead of keeping a pointer, because resizing may replace
    // the nodes of the screen.
    const auto place = [&] { return findNode<ListView>(*scenes().topScene())->offset().y; };
    TestGame game;
    game.rich().open(BagScreen).seconds(1);
    game.drag({300, 400}, {300, 700}).seconds(2);
    const float left = place();
    // Without this check the test would prove nothing if the drag had failed: an offset of 0 would
    // equal the offset of 0 after resizing.
    ASSERT_GT(left, 100);
    for (const int height : {1000, 960}) {
        app().resizeWindow(640, height);
        game.seconds(2).answered();
        EXPECT_EQ(scenes().topScene()->size().height, height);
        EXPECT_EQ(place(), left);
    }
    // Going through another screen makes this an ordinary opening, in contrast to resizing, so the
    // old offset must not be restored.
    game.open(MailScreen).open(BagScreen).seconds(1);
    EXPECT_EQ(place(), 0) << "a list that is opened again begins at its top";
}

TEST(Navigator, ResizingKeepsTheTextFieldThatIsBeingEdited) {
    TestGame game;
    game.rich().open(FriendsScreen, 2).answered().seconds(1);
    game.tap("search_2").tap("ed_box").type("叶知");
    app().resizeWindow(640, 1200);
    game.seconds(1).answered().seconds(1);
    EXPECT_EQ(scenes().topScene()->size().height, 1200);
    // The field is not tapped again. The third character is added to the first two only if the
    // field kept both its text and the input focus.
    game.type("秋");
    EXPECT_TRUE(game.sees("叶知秋"));
}

TEST(Navigator, ResizingDoesNotReopenTheFirstPopupOfAScreen) {
    TestGame game;
    // The argument makes the guild screen open with the workshop's popup. Resizing must not apply
    // this argument again after the popup has been closed.
    game.open(GuildScreen, int(GuildBuilding::Workshop)).answered().seconds(1);
    EXPECT_TRUE(game.sees("choose_btn_1"));
    game.tap("closeBtn").seconds(0.5);
    app().resizeWindow(640, 1200);
    game.seconds(1).answered().seconds(1);
    EXPECT_EQ(scenes().topScene()->size().height, 1200);
    game.gone("choose_btn_1");
}

TEST(Pages, TabsShowTheirPageOnceItsDataHasLoaded) {
    PagedGame game;
    // Replaces the immediate reply set by PagedGame, so that there is a moment in which the second
    // tab is chosen but its data is missing. The old page and the old tab number must last until
    // the reply.
    game.answer("usr", "playerInfo", "#delay 0.3\n{\"0\": \"\"}");
    dynamic_cast<BaseScene&>(*scenes().topScene()).goToLocationInScreen(2);
    game.frames(1);
    EXPECT_TRUE(game.sees("first"));
    EXPECT_EQ(game.tab(), 1);
    game.pilot.waitUntilVisible("second", 5);
    EXPECT_FALSE(game.sees("first"));
    EXPECT_EQ(game.tab(), 2);

    game.tap("tab1").frames(2);
    for (const char* reply : {"#refuse 1302", "#cut"}) {
        game.answer("usr", "playerInfo", reply).tap("tab2").seconds(3);
        EXPECT_TRUE(game.sees("first")) << reply;
        EXPECT_EQ(game.tab(), 1) << "the old tab stays selected, so that the other can be tapped again";
    }
    // The message names level 20 for the third page, so at level 2 the tap shows that message and
    // leaves the first page in place.
    player().updateStats({.level = 2});
    game.tap("tab3").frames(2);
    EXPECT_TRUE(game.sees("first"));
    EXPECT_TRUE(game.sees("20级开启限时名将"));
}

TEST(Pages, TheLatestSelectedTabIsShown) {
    PagedGame game;
    player().updateStats({.level = 30});
    // The second tab waits half a second for its reply while the third needs none. After one
    // second the reply has come in, and it must not switch back from tab 3 to tab 2.
    game.answer("usr", "playerInfo", "#delay 0.5\n{\"0\": \"\"}").tap("tab2").frames(2);
    game.tap("tab3").seconds(1);
    EXPECT_TRUE(game.sees("third"));
    EXPECT_EQ(game.tab(), 3);
}

TEST(Pages, LinksToAnOpenScreenSwitchItsTab) {
    PagedGame game;
    const Scene* before = scenes().topScene();
    openPopup(std::make_unique<QuestionPopup>(QuestionPopup::Options{.text = "你好"}));
    game.seconds(0.5);
    EXPECT_TRUE(game.sees("你好"));
    // The link names the open screen with another argument. It closes the popup and switches to
    // tab 2 within the same scene instead of building a new one.
    navigator().goToScreen(RankingsScreen, 2);
    game.seconds(1);
    EXPECT_EQ(scenes().topScene(), before);
    EXPECT_TRUE(game.sees("second"));
    EXPECT_FALSE(game.sees("你好"));

    // The screen was opened at tab 1 and switched later. Resizing must carry over the present tab
    // and not the one from the first opening.
    app().resizeWindow(640, 1200);
    game.seconds(1);
    EXPECT_EQ(scenes().topScene()->size().height, 1200);
    EXPECT_TRUE(game.sees("second"));
}

TEST(Pages, LinksSwitchTabsAfterACoveringScreenHasClosed) {
    PagedGame game;
    navigator().add(PetCollectionScreen, {.build = PlainGame::screen, .opensAbove = true});
    game.open(PetCollectionScreen);
    scenes().pop(scenes().topScene());
    game.frames(20);
    // After the pop the rankings are current again, so the link has to act on them and not on the
    // closed screen that was opened last.
    navigator().goToScreen(RankingsScreen, 2);
    game.seconds(1);
    EXPECT_TRUE(game.sees("second"));
}

TEST(Navigator, PopupsOpenOnlyWithASuccessfulReply) {
    PlainGame game;
    // The day comes from the first reply: {"0": "", "1": 5} gives 签到第5天. A refused request must
    // not get this far, because the text would then be built from a reply without a day.
    const auto build = [](const Json&, const std::vector<Json>& replies) {
        return std::make_unique<QuestionPopup>(
            QuestionPopup::Options{.text = fmt::format("签到第{}天", replies[0]["1"].toInt())});
    };
    const auto fetchSignIn = [](const Json&) { return List<Request>{{request::dailySignInState}}; };
    const auto fetchLevelGifts = [](const Json&) {
        // This request handles its failure itself with a popup, while the one for the daily
        // sign-in leaves the message to the default handling. Both must prevent the requested
        // popup.
        const auto showErrorPopup = [](const RequestError& error) { showRequestError(error); };
        return List<Request>{{request::levelGifts, {}, {.onFailure = showErrorPopup}}};
    };
    navigator().add(PopupId::DailySignIn, {.requests = fetchSignIn, .build = build});
    navigator().add(PopupId::LevelGifts, {.requests = fetchLevelGifts, .build = build});
    // Each case goes home first, so that whatever the case before left behind does not take part.
    const auto open = [&](PopupId kind, const std::string& action, const std::string& reply) {
        game.open(HomeScreen).answer("gift", action, reply);
        navigator().open(kind);
    };
    open(PopupId::DailySignIn, "signCheck", R"({"0": "", "1": 5})");
    game.pilot.expectVisible("签到第5天");
    game.tap("确定");

    open(PopupId::DailySignIn, "signCheck", R"({"0": "今日不开门"})");
    game.pilot.expectVisible("今日不开门");
    open(PopupId::LevelGifts, "lvCheck", R"({"0": "尚未升级"})");
    game.tap("确定").gone("尚未升级");  // The refusal stays until it is confirmed.
    EXPECT_FALSE(game.sees("签到第"));

    open(PopupId::DailySignIn, "signCheck", "#delay 0.2\n{\"0\": \"\", \"1\": 6}");
    // The reply takes 0.2 seconds, so the screen changes while the popup's request is still under
    // way.
    navigator().goToScreen(ChallengesScreen);
    game.seconds(1);
    EXPECT_FALSE(game.sees("签到第")) << "the popup must not open over another screen";

    navigator().open(PopupId(99));
    game.pilot.expectVisible("敬请期待");
    navigator().goToScreen(ScreenId(99));
    game.misses("unknown popup 99").misses("unknown screen 99");
}

TEST(Screens, OnlyTheLimitedHeroIsLockedAmongTheActivities) {
    TestGame game;
    game.open(CollectionScreen).answer("activity", "status", R"({"err": "", "5": 1, "6": 0, "17": {"31": 1}})");
    player().updateStats({.level = 19});
    navigator().goToScreen(ActivityHubScreen, int(HubPageId::LimitedHero));
    game.frames(20);
    EXPECT_TRUE(game.sees("20级开启限时名将"));
    // Level 19 is one below the required level. The refusal must come before the screen's own
    // requests, so the status of the activities is not asked for.
    EXPECT_EQ(game.timesSent("activity", "status"), 0);
    game.open(HubPageId::Inn);
    EXPECT_TRUE(runningActivities().isOpen(HubPageId::Inn));
    for (const auto closed : {HubPageId::RockPaperScissors, HubPageId::MonthCard, HubPageId::RechargeGifts})
        EXPECT_FALSE(runningActivities().isOpen(closed)) << int(closed);

    player().updateStats({.level = 20});
    game.open(HomeScreen).open(HubPageId::LimitedHero);
}

TEST(Screens, TheServersDecideWhatGuildAndContestLinksOpen) {
    TestGame game;
    game.account("level", 60).open(HomeScreen);
    for (const bool member : {true, false}) {
        // The doubled braces are literal ones for fmt::format, and the single pair takes true or
        // false. The guild screen opens in both cases, but 创建帮派 appears just for players without a
        // guild.
        game.answer("union", "enterUnion", fmt::format(R"({{"err": "", "rtnObj": {{"inUnion": {}}}}})", member));
        game.open(GuildScreen);
        EXPECT_EQ(game.sees("创建帮派"), !member);
        game.open(HomeScreen);
    }
    game.answer("cross", "checkOpen", R"({"err": "", "stateId": 0})");
    navigator().goToScreen(CrossContestScreen);
    game.seconds(0.5);
    EXPECT_TRUE(game.sees("跨服争霸尚未开启"));
    EXPECT_EQ(navigator().currentScreenId(), HomeScreen);
    game.answer("cross", "checkOpen", R"({"err": "", "stateId": 3})").open(CrossContestScreen);
}

TEST(Screens, UnknownCardsAreReportedOnce) {
    PlainGame game;
    navigator().openNewScreen(HomeScreen);
    for (const bool first : {true, false}) {
        FighterDefinition(99999);
        EXPECT_EQ(game.seconds(0.5).sees("卡牌不存在_id: 99999"), first);
        // The wait lets the first message disappear. Otherwise the second round would still see it
        // and could not show that no new one came.
        game.seconds(9);
    }
    game.misses("unknown card 99999");
}

TEST(Screens, TheCollectionOfPetsOpensOverTheScreenBefore) {
    TestGame game;
    game.open(CollectionScreen).open(PetCollectionScreen).tap("返回").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), CollectionScreen);
}

TEST(Navigator, ScreensOpenEvenIfOptionalRequestsAreRefused) {
    const struct {
        ScreenId screen;
        const char *module, *action;
        ItemKind outdated;
    } cases[] = {{ScreenId::EquipmentScreen, "fmt", "list", ItemKind::Hero},
                 {ScreenId::TemperingScreen, "fmt", "list", ItemKind::Hero},
                 {ScreenId::TemperingScreen, "packet", "list@t=1", ItemKind::Equipment},
                 {ScreenId::RoamingScreen, "packet", "list@t=8", ItemKind::Hero},
                 {ScreenId::CampaignBattleScreen, "fmt", "list", ItemKind::Hero},
                 {ScreenId::BagScreen, "packet", "list@t=7", ItemKind::Prop},
                 {ScreenId::SpiritsScreen, "packet", "list@t=6", ItemKind::Spirit},
                 {ScreenId::HeroesScreen, "packet", "list@t=8", ItemKind::Hero},
                 {ScreenId::EquipmentScreen, "packet", "list@t=1", ItemKind::Equipment},
                 {ScreenId::PetsScreen, "packet", "list@t=12", ItemKind::Pet},
                 {ScreenId::ManualsScreen, "packet", "list@t=15", ItemKind::Manual},
                 {ScreenId::GuildListScreen, "union", "enterUnion", ItemKind::Hero}};
    for (const auto& c : cases) {
        TestGame game;
        game.account("level", 90).open(ScreenId::GuildScreen).open(ScreenId::HomeScreen).answered();
        // The lists are marked as outdated so that the screen has a reason to request them. With
        // fresh lists there might be no request to refuse.
        player().markItemsOutdated(c.outdated);
        player().lineUpFreshness().markOutdated();
        game.answer(c.module, c.action, "#refuse 6 no");
        navigator().goToScreen(c.screen);
        game.answered().seconds(0.5);
        EXPECT_EQ(navigator().currentScreenId(), c.screen) << c.module << '.' << c.action;
        // Makes sure that the refused request was really sent. The part from @ on only selects
        // among replies, so list@t=7 is counted as list; without an @ the whole name is used.
        EXPECT_GT(game.timesSent(c.module, std::string_view(c.action).substr(0, std::string(c.action).find('@'))), 0);
    }
}

TEST(Navigator, ScreensStayClosedIfOptionalRepliesAreLost) {
    TestGame game;
    game.open(ScreenId::HomeScreen).answered();
    // No reply comes at all here. In contrast to a refusal, which the screen tolerates, this keeps
    // it closed.
    game.answer("packet", "list", "#cut");
    navigator().goToScreen(ScreenId::BagScreen);
    game.answered().seconds(0.5);
    EXPECT_EQ(navigator().currentScreenId(), ScreenId::HomeScreen);
    EXPECT_TRUE(game.sees("网络")) << game.pilot.screenDescription();
}
