/*
 * Checks which buttons, badges and messages the home screen shows, where they lead and how it
 * copes with slow, refused or lost replies, along with the player info popup and the servers' rule
 * for red packets. Many tests enter through home(), which scripts the two replies that the screen
 * is built from and then opens it; tests of the login call enterGameAfterLogin() instead. After
 * that a test changes player() or a scripted reply, lets a few frames pass so that the screen can
 * follow, and reads controls by name. Scripted replies stay in force until they are replaced, so a
 * new one has to be set before the request that should receive it.
 */
#include "data/ItemStack.h"
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/ServerClock.h"
#include "engine/AudioPlayer.h"
#include "engine/Files.h"
#include "engine/Picture.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/EnterGame.h"
#include "game/Home/AnnouncementsPopup.h"
#include "game/Home/HomeScene.h"
#include "game/Player/Guild.h"
#include "game/Player/OwnLineUp.h"
#include "game/Player/SupportLineUp.h"
#include "tests/PlainGame.h"
#include "tests/ServerTest.h"
#include "tests/UiStand.h"
#include "ui/QuestionPopup.h"

using enum ScreenId;
using HomeServers = ServerTest;

namespace {

// After this reply the home screen shows only what a test adds.
constexpr const char* nothingNew = R"({"0": "", "1": {}, "2": [], "3": 1})";

// Gives the number on a button's badge. A missing or hidden badge counts as 0. The number is part
// of the picture's name after the equals sign, so a name ending in "=3" gives 3, and a badge
// without a number counts as 1.
int badgeOn(const TestGame& game, std::string_view name) {
    const auto* picture = dynamic_cast<const Picture*>(findNode(game.node(name), "badge"));
    if (!picture || !picture->isVisible()) return 0;
    const std::string& asked = picture->pictureName();
    return asked.find('=') == asked.npos ? 1 : Json(asked.substr(asked.find('=') + 1)).toInt();
}

// The replies are set before the screen opens, since opening it sends the requests. Other screens
// are replaced by plain ones, so a test can follow a button without the needs of the screen behind
// it. The last call waits for replies that are still under way.
void home(TestGame& game, const std::string& info = nothingNew, const std::string& unread = R"({"err": ""})") {
    game.answer("usr", "playerInfo", info).answer("chat", "unread", unread);
    PlainGame::allBut(HomeScreen);
    game.open(HomeScreen).seconds(0.3);
    game.answered();
}

}  // namespace

TEST(Home, TheHomeScreenHasDayAndNight) {
    // The times lie on both sides of each change, so they fix the limits to the minute: day begins
    // at 6:00 and night at 19:00.
    for (const auto& [hour, minute, night] : {std::tuple{5, 59, true}, {6, 0, false}, {18, 59, false}, {19, 0, true}}) {
        // The value -1 leaves it to mktime to find out about daylight saving time, so that the
        // hour is the local hour in any time zone.
        std::tm time{.tm_min = minute, .tm_hour = hour, .tm_mday = 13, .tm_mon = 4, .tm_year = 114, .tm_isdst = -1};
        // The clock is fixed when the game is created, so each time of day needs a game of its
        // own.
        TestGame game({.startUnixSecondsOverride = double(std::mktime(&time))});
        home(game);
        EXPECT_EQ(audio().requestedMusicName(), night ? "sound/title_night.mp3" : "sound/title_day.mp3")
            << hour << ':' << minute;
        EXPECT_TRUE(game.reads("nowTimeLabel", fmt::format("{:02}:{:02}", hour, minute)));
    }
}

TEST(Home, HomeScreenOffersFollowTheServerAndLeaveNoGaps) {
    TestGame game;
    // In a pair, the first number tells whether the offer is running and the second how much waits
    // there. The fifth entry [1, 0] shows tag_kaifu without a badge, and the seventh [1, 3] gives
    // tag_lingjiang a 3. The plain 2 in fourth place is the badge of tag_qiandao.
    home(game, R"({"0": "", "1": {}, "2": [0, 0, 0, 2, [1, 0], [0, 0], [1, 3], 0, [0, 0]], "3": 0})");
    player().loadOnlineGift(Json::parse(R"({"3": 0, "4": false})"));
    game.frames(2);

    for (const char* hidden : {"tag_zaixian", "tag_dengji", "tag_kaifukuanghuan"})
        EXPECT_FALSE(game.node(hidden).isVisible()) << hidden;
    EXPECT_EQ(badgeOn(game, "tag_kaifu"), 0);
    EXPECT_EQ(badgeOn(game, "tag_qiandao"), 2);
    EXPECT_EQ(badgeOn(game, "tag_lingjiang"), 3);
    EXPECT_TRUE(game.sees("tag_shouchong"));
    // The first visible offer has to move to the left edge, and its neighbour must be one step of
    // about 107 away. A hidden offer that kept its place would widen these distances.
    const float first = game.node("tag_kaifu").position().x;
    EXPECT_LT(first, 100) << "The place of the online gift must be free.";
    EXPECT_NEAR(game.node("tag_chengzhangzhilu").position().x, first + 106.7f, 1) << "Hidden offers must take no room.";

    player().updateStats({.hasEverRecharged = 1});
    // The gift is due in two seconds. No badge may appear at first, and after 2.2 seconds it must
    // appear without a further reply.
    player().loadOnlineGift(Json::parse(R"({"3": 2, "4": true})"));
    game.frames(2);
    EXPECT_FALSE(game.sees("tag_shouchong"));
    EXPECT_TRUE(game.sees("tag_zaixian"));
    EXPECT_EQ(badgeOn(game, "tag_zaixian"), 0);
    game.seconds(2.2);
    EXPECT_EQ(badgeOn(game, "tag_zaixian"), 1) << "The gift can be claimed now.";
    player().loadOnlineGift(Json::parse(R"({"3": 600, "4": true})"));
    game.frames(2);
    EXPECT_EQ(badgeOn(game, "tag_zaixian"), 0) << "The gift was claimed, and the next one must wait.";
    // The label may already have counted down by one second, so both texts are right.
    EXPECT_TRUE(game.reads("tag_onlineTimeLbl", "10:00") || game.reads("tag_onlineTimeLbl", "09:59"));
}

TEST(Home, CompleteFragmentsAreMarkedUntilTheyAreUsed) {
    TestGame game;
    PlainGame::allBut(HomeScreen);
    // Each bag holds exactly one complete set: 80, 20 and 60 pieces. The third button stays
    // without a badge until its feature is unlocked by level.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"tag_xiake", "bag5", R"([{"itemId": 107, "itemCnt": 80}])"},
        {"tag_pet", "bag13", R"([{"itemId": 10002, "itemCnt": 20}])"},
        {"tag_miji", "bag16", R"([{"itemId": 9004, "itemCnt": 60}])"}};
    // Changes the account and opens the screen anew so that the bags are looked at again, then
    // adds up the three badges. The helper home() is not used, because it would script the reply
    // about the player and hide what the account says.
    const auto count = [&](bool waiting) {
        for (const auto& [button, bag, parts] : cases)
            game.account(bag, waiting ? Json::parse(parts) : Json::array({}));
        navigator().openNewScreen(HomeScreen);
        game.seconds(0.3);
        game.answered();
        int shown = 0;
        for (const auto& [button, bag, parts] : cases) shown += badgeOn(game, button);
        return shown;
    };
    game.open(HomeScreen);
    EXPECT_EQ(count(true), 2) << "Manuals are still locked.";
    game.account("level", 60);
    EXPECT_EQ(count(true), 3);
    EXPECT_EQ(count(false), 0);
}

TEST(Home, EachCarnivalShopHasItsHomeScreenButton) {
    TestGame game;
    const auto shops = [&](const char* list) {
        // These 17 entries are all at rest and fill the places before the list of shops, which is
        // the 18th.
        const std::string none = "0, 0, 0, 0, [0, 0], [0, 0], [0, 0], 0, [0, 0], 0, 0, 0, 0, [0, 0], 0, 0, [0, 0], ";
        player().loadBadges(Json::parse("[" + none + list + "]"));
        game.frames(2);
        // Every shop's button has the same name, so they are counted among the neighbours of a
        // button that is known to be there.
        const auto& all = game.node("tag_zaixian").parent()->children();
        return std::ranges::count_if(all, [](const auto& node) { return node->name() == "tag_kuanghuangou"; });
    };
    home(game);
    EXPECT_EQ(shops("[{\"t\": 1, \"n\": 2}, {\"t\": 3, \"n\": 0}]"), 2);
    EXPECT_EQ(badgeOn(game, "tag_kuanghuangou"), 1);
    // The address is kept to tell an unchanged button from a new one that looks the same. The
    // change of level makes the screen refresh without touching the shops.
    const Node* const first = &game.node("tag_kuanghuangou");
    player().updateStats({.level = player().level() + 1});
    game.frames(2);
    EXPECT_EQ(&game.node("tag_kuanghuangou"), first)
        << "An unchanged button must stay, since it may be pressed just now.";
    EXPECT_EQ(shops("[]"), 0);
}

TEST(Home, AllHomeScreenOffersFitOnTheScreen) {
    TestGame game;
    // Reads a stored reply of a busy day. A missing file makes value() throw, so the test cannot
    // pass with an empty screen.
    const auto told = [](const std::string& what) {
        return Files::readFileAt("tests/pilot/home_busy/" + what + ".json").value();
    };
    home(game, told("usr.playerInfo"), told("chat.unread"));
    player().loadOnlineGift(Json::parse(told("gift.onLineCheck")));
    game.frames(2);
    const Node& all = *game.node("tag_zaixian").parent();
    int shown = 0;
    for (const auto& offer : all.children()) {
        shown += offer->isVisible();
        // An offer at or below zero would have been pushed out at the bottom. Hidden offers may
        // lie anywhere.
        EXPECT_TRUE(!offer->isVisible() || offer->position().y > 0) << offer->name();
    }
    // The screen has to be crowded for the check above to mean anything.
    EXPECT_GT(shown, 18);
}

TEST(Home, ReviewersSeeNoCarnivals) {
    for (const bool inReview : {true, false}) {
        TestGame game;
        // A value of 0 for appstore means that the game is in review, hence the negation. Without
        // review, the same busy reply has to show the carnivals, which proves that they were
        // hidden and not just absent.
        player().clearModelsAndLoadRole(Json::parse(fmt::format(
            R"({{"1": {{"id": 1, "level": 30}}, "open": {{"kaifu": 1, "appstore": {}}}}})", int(!inReview))));
        home(game, Files::readFileAt("tests/pilot/home_busy/usr.playerInfo.json").value());
        for (const char* carnival : {"tag_kaifukuanghuan", "tag_hefukuanghuan", "tag_cjqitianle", "tag_kuanghuangou"})
            EXPECT_EQ(game.sees(carnival), !inReview) << carnival;
        EXPECT_TRUE(game.sees("highShop"));
    }
}

TEST(Home, AFestivalGivesItsNameToTheCarnivalButton) {
    TestGame game;
    player().clearModelsAndLoadRole(
        Json::parse(R"({"1": {"id": 1, "level": 30}, "open": {"appstore": 1, "seven_day": 4}})"));
    // These 16 entries put the pair [1, 2] in 17th place, where it opens the carnival and gives
    // its badge a 2. The festival's name comes from seven_day in the role.
    const std::string none = "0, 0, 0, 0, [0, 0], [0, 0], [0, 0], 0, [0, 0], 0, 0, 0, 0, [0, 0], 0, 0";
    home(game, R"({"0": "", "1": {}, "2": [)" + none + R"(, [1, 2]], "3": 1})");
    EXPECT_TRUE(game.reads("festivalLabel", "端午同乐"));
    EXPECT_EQ(badgeOn(game, "tag_cjqitianle"), 2);
}

TEST(Home, TheGuildBossButtonFollowsTheStateOfTheBoss) {
    // State 0 hides the button, 1 shows it asleep and 2 shows it awake. The guild's id is part of
    // all three replies but may be taken over in state 2 alone.
    for (const auto& [state, there, awake, id] :
         {std::tuple{0, false, false, ""}, {1, true, false, ""}, {2, true, true, "70000000001"}}) {
        TestGame game;
        home(game, nothingNew, fmt::format(R"({{"err": "", "unionBossState": {}, "unionId": 70000000001}})", state));
        EXPECT_EQ(game.sees("tag_guildboss"), there) << state;
        EXPECT_EQ(game.sees("unionBossState"), awake) << state;
        EXPECT_EQ(ownGuild().id().text(), id) << state;
    }
}

TEST(Home, TheHomeScreenLoadsLineUpAndEquipmentForOtherScreens) {
    TestGame game;
    // This one reply serves every bag that is asked for, so the costume it contains must be found
    // when the equipment is loaded.
    game.answer("packet", "list", R"({"0": "", "1": [{"_id": "e1", "resId": 1201, "type": 2, "pos": 1}]})");
    home(game);
    EXPECT_EQ(player().costumeId(), 1201);
    EXPECT_GT(ownLineUp().heroes().size(), 0u);
    game.tap("formSettingBtn").seconds(0.5);
    EXPECT_EQ(navigator().currentScreenId(), LineUpScreen);
    // The line-up was loaded by the home screen, and the screen opened by the button has to use it
    // and not ask again.
    EXPECT_EQ(game.timesSent("fmt", "list"), 1);
}

TEST(Home, TheHomeScreenOpensEvenWithoutTheSupportLineUp) {
    // A good reply gives slot 1 level 3. A refusal and a broken connection both leave it at 0, but
    // neither may keep the player from entering.
    for (const auto& [reply, level] :
         {std::pair{R"({"0": "", "supports": {"1": {"level": 3}}})", 3}, {"#refuse 6 no", 0}, {"#cut", 0}}) {
        TestGame game;
        game.answer("fmt", "helpLine", reply);
        player().clearModelsAndLoadRole(Json::parse(R"({"1": {"id": 1, "level": 30}})"));
        enterGameAfterLogin();
        game.pilot.waitUntilVisible("tag_xiake", 5);
        EXPECT_EQ(supportLineUp().slot(1).slotLevel, level) << reply;
    }
}

TEST(Home, TheHomeScreenOpensWithAllItsOffersInPlace) {
    TestGame game;
    // All three replies are late, so an offer that was added only after the screen appeared would
    // be noticed.
    game.answer("usr", "playerInfo",
                "#delay 0.3\n"
                R"({"0": "", "1": {}, "2": [0, 0, 0, 0, [1, 2]], "3": 1})")
        .answer("chat", "unread",
                "#delay 0.3\n"
                R"({"err": "", "yabiao": 1})")
        .answer("activity", "status",
                "#delay 0.3\n"
                R"({"err": "", "23": 1})");
    player().clearModelsAndLoadRole(
        Json::parse(R"({"1": {"id": 1, "level": 30}, "open": {"kaifu": 1, "shouchong": 1}})"));
    enterGameAfterLogin();
    // Advances one frame at a time to stop at the very first frame of the home screen. Waiting
    // longer would hide buttons that appear late. The limit keeps the test from running forever.
    for (int i = 0; i < 1000 && navigator().currentScreenId() != HomeScreen; ++i) game.frames(1);
    EXPECT_EQ(badgeOn(game, "tag_kaifu"), 2);
    EXPECT_TRUE(game.node("yabiao").isVisible() && game.node("fishOpenState").isVisible());
    // The role allows this offer, but the 1 in field 3 of the reply says that there was a payment,
    // and that decides.
    EXPECT_FALSE(game.node("tag_shouchong").isVisible()) << "The player has paid before.";
}

TEST(Home, TheHomeScreenDoesNotWaitForNews) {
    TestGame game;
    // These replies take a minute and the screen has to appear within five seconds, so it cannot
    // be waiting for them.
    game.answer("activity", "status", "#delay 60").answer("broad", "list", "#delay 60");
    player().clearModelsAndLoadRole(Json::parse(R"({"1": {"id": 1, "level": 30}})"));
    enterGameAfterLogin();
    game.pilot.waitUntilVisible("tag_xiake", 5);
    game.seconds(2);
    EXPECT_GT(game.timesSent("usr", "heart"), 0);
    EXPECT_GT(ownLineUp().heroes().size(), 0u) << "The line-up must not wait for the news, either.";
}

TEST(Home, ARefusalOnTheHomeScreenIsShownAndBlocksNothing) {
    TestGame game;
    // A text in field 0 is a refusal meant for the player. The screen has to show it and still
    // react to the next tap.
    home(game, R"({"0": "江湖风大，请稍后再试"})");
    EXPECT_TRUE(game.sees("江湖风大"));
    game.tap("tag_xiake").seconds(0.5);
    EXPECT_EQ(navigator().currentScreenId(), HeroesScreen) << "The message must not block the screen.";
}

TEST(Home, ReviewersSeeAnAdvertisementInsteadOfPets) {
    // The counter belongs to the test and not to this object, because the game takes over the
    // platform and the test can no longer ask it.
    struct Phone : Platform {
        explicit Phone(int& count) : shown(count) {}
        bool hasAdvertisementForReviewers() const override { return true; }
        void openAdvertisement() override { ++shown; }
        int& shown;
    };
    // The advertisement replaces the pets under two conditions at once, a platform that has one
    // and a game in review. The second round keeps the platform and drops the review, and the pets
    // must open as usual.
    for (const bool inReview : {true, false}) {
        TestGame game;
        int shown = 0;
        setPlatform(std::make_unique<Phone>(shown));
        player().clearModelsAndLoadRole(Json::parse(fmt::format(
            R"({{"1": {{"id": 1, "level": 50}}, "open": {{"chongwu": 1, "appstore": {}}}}})", int(!inReview))));
        home(game);
        game.tap("tag_pet").seconds(0.5);
        EXPECT_EQ(shown, inReview);
        EXPECT_EQ(navigator().currentScreenId(), inReview ? HomeScreen : PetsScreen);
    }
}

TEST(Home, LockedFeaturesStateTheirRequiredLevel) {
    TestGame game;
    home(game);
    // Level 4 is below all the limits used here. The badge set next must stay hidden, since a
    // locked feature has nothing to collect.
    player().updateStats({.level = 4});
    player().setBadgeCount(Badge::SignIn, 1);
    game.frames(2);
    EXPECT_EQ(badgeOn(game, "tag_qiandao"), 0);
    game.tap("moreFunc_btn");
    for (const auto& [what, rule] :
         {std::pair{"tag_qiandao", "需8级开启"}, {"tag_miji", "50级开启"}, {"tag_rank_list", "10级开启"}}) {
        EXPECT_TRUE(game.tap(what).sees(rule)) << what;
        EXPECT_EQ(navigator().currentScreenId(), HomeScreen) << what;
    }
    EXPECT_TRUE(game.node("tag_miji").isGreyscale());
    // The level equals the limit exactly, which must be enough.
    player().updateStats({.level = 50});
    game.frames(2);
    EXPECT_FALSE(game.node("tag_miji").isGreyscale());
    game.node<Button>("tag_miji").triggerTap();  // Popups about the new level cover the button.
    game.frames(20);
    EXPECT_EQ(navigator().currentScreenId(), ManualsScreen);
}

TEST(Home, AnnouncementsAppearOnceAndLeadToTheirSubject) {
    TestGame game;
    PlainGame::allBut(HomeScreen);
    // Loads a player together with one announcement. The level is also used as the id, so the
    // players with level 1 and level 50 are different ones. The announcement opens because
    // showNote is passed to the screen.
    const auto login = [&](int level, const char* target) {
        player().clearModelsAndLoadRole(Json::parse(fmt::format(
            R"({{"1": {{"id": {0}, "level": {0}}}, "2": [{{"title": "武圣临世", "content": "速来{1}客栈", "tcolor": "8f2a"}}]}})",
            level, target)));
        game.answer("usr", "playerInfo", nothingNew).answer("chat", "unread", R"({"err": ""})");
        navigator().openNewScreen(HomeScreen, Json::object({{"showNote", true}}));
        game.seconds(0.5);
    };
    struct Case {
        int level;
        const char* target;
        ScreenId screen;
    };
    for (const Case& it : {Case{50, "<@23-11@>", ActivityHubScreen}, {50, "<@24@>", MailScreen}}) {
        SCOPED_TRACE(it.target);
        login(it.level, it.target);
        // The marker stood between 速来 and 客栈. It must be cut out without a trace and turned into
        // the button that is tapped next.
        EXPECT_TRUE(game.reads("textLabel", "速来客栈"));
        game.tap("前往").seconds(0.5);
        EXPECT_EQ(navigator().currentScreenId(), it.screen);
    }
    for (const auto& [target, rule] : {std::pair{"<@23-11@>", "20级开启限时名将"}, {"<@18@>", "需14级开启"}}) {
        login(1, target);
        EXPECT_TRUE(game.sees(rule)) << "A locked feature must state its level and offer no link.";
        EXPECT_FALSE(game.sees("前往"));
    }
    login(50, "");
    EXPECT_TRUE(game.sees("武圣临世"));
    EXPECT_FALSE(game.sees("前往"));
    game.tap("confirmBtn").seconds(0.5);
    // This time the screen is opened without showNote, as when the player returns from another
    // screen, so the announcement must stay away.
    navigator().openNewScreen(HomeScreen);
    game.seconds(0.5);
    EXPECT_FALSE(game.sees("武圣临世"));
}

TEST(Home, ANewLevelIsCelebratedOnceNoPopupIsOpen) {
    TestGame game;
    player().clearModelsAndLoadRole(Json::parse(R"({"1": {"id": 1, "level": 7}})"));
    home(game);
    // An open question has to hold back the celebration of level 8, which may start only after the
    // question is answered.
    scenes().topScene()->makeChild<QuestionPopup>(QuestionPopup::Options{.text = "一份厚礼"});
    player().updateStats({.level = 8});
    game.seconds(2);
    EXPECT_FALSE(game.sees("energyGainLabel"));
    game.tap("确定").seconds(2);
    EXPECT_TRUE(game.sees("energyGainLabel"));
}

TEST(Home, NightFallsWhileTheHomeScreenIsOpen) {
    constexpr double seven = 1'400'065'200;  // This is seven in the evening.
    // The game begins 20 seconds early and runs for more than 25, so the change falls into the
    // middle and has to happen without opening the screen again.
    TestGame game{{.startUnixSecondsOverride = seven - 20}};
    home(game);
    // The sky is a picture placed directly in the scene and is recognised by the beginning of its
    // name.
    const auto sky = [](std::string_view name) {
        return std::ranges::any_of(scenes().topScene()->children(), [=](const auto& child) {
            const auto* picture = dynamic_cast<const Picture*>(child.get());
            return picture && picture->pictureName().starts_with(name);
        });
    };
    EXPECT_TRUE(sky("scene/home_day"));
    game.seconds(25);
    EXPECT_TRUE(sky("scene/home_night"));
}

// Only the first marker in a text is a link, and only if it leads to a screen.
TEST(Home, AnnouncementsKeepMarkersThatAreNoLinks) {
    TestGame game;
    player().updateStats({.level = 50});
    // Removed are a complete marker with numbers and nothing else. A second marker, one that is
    // not closed, one whose ends are in the wrong order and one with a word in it all stay in the
    // text. A line break of two characters becomes one.
    const struct {
        const char *told, *shown;
        bool leads;
    } cases[] = {
        {"来<@23-7@>吧", "来吧", true},      {"来<@5-3@>吧<@24@>", "来吧<@24@>", true}, {"来<@23", "来<@23", false},
        {"来@>吧<@23", "来@>吧<@23", false}, {"来<@home@>吧", "来<@home@>吧", false},   {"来\r\n吧", "来\n吧", false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.told);
        // The font size of 0 and the colour zz are unusable on purpose: the text must still be
        // readable with them.
        const Json news = Json::object({{"title", "告示"}, {"content", c.told}, {"cfont", "0"}, {"tcolor", "zz"}});
        game.show<Stand>().open<AnnouncementsPopup>(Json::array({news}));
        game.seconds(0.5);
        EXPECT_TRUE(game.sees(c.shown));
        EXPECT_EQ(game.sees("goBtn"), c.leads);
    }
}

TEST(Home, HomeScreenShortcutsLeadToWhatCanBeDoneNow) {
    TestGame game;
    int page = 0;
    // Stands in for the activity screen and notes which page it was asked to open. Shortcuts that
    // lead to other screens leave page at 0.
    const auto activities = [&](const Json& arg, const auto&) {
        page = arg.toInt();
        return PlainGame::screen();
    };
    struct Case {
        const char* state;  // The button has the same name.
        ScreenId screen;
        int page = 0;
    };
    for (const Case& it : {Case{"bossState", WorldBossScreen},
                           {"caiquan", ActivityHubScreen, 6},
                           {"yabiao", EscortScreen},
                           {"rouletteStatus", ActivityHubScreen, 14},
                           {"luckOpenState", ActivityHubScreen, 22}}) {
        // The first visit uses state 2, which must hide the shortcut, and the second uses state 1,
        // which must show it.
        home(game, nothingNew, fmt::format(R"({{"err": "", "{}": 2}})", it.state));
        EXPECT_FALSE(game.sees(it.state)) << "2 means that there is nothing to do.";
        game.answer("chat", "unread", fmt::format(R"({{"err": "", "{}": 1}})", it.state));
        page = 0;
        // This has to follow home(), since that call sets up plain screens for everything but the
        // home screen and would displace this one.
        navigator().add(ActivityHubScreen, {.build = activities});
        navigator().openNewScreen(HomeScreen);
        game.seconds(0.5).tap(it.state).frames(20);
        EXPECT_EQ(navigator().currentScreenId(), it.screen) << it.state;
        EXPECT_EQ(page, it.page) << it.state;
    }
}

TEST(Home, TheHomeScreenShowsOnlyWholeShortcuts) {
    TestGame game;
    home(game, nothingNew,
         R"({"err": "", "bossState": 1, "caiquan": 1, "yabiao": 1, "rouletteStatus": 1, "luckOpenState": 1})");
    const Node& strip = game.node("quickAccessNode");
    // The right edge of the strip is converted to the scene's coordinates, because the shortcuts
    // have another parent and their positions could not be compared directly.
    const float right = strip.toScene({strip.size().width, 0}).x;
    int shownCount = 0, wholeCount = 0;
    for (const auto& shortcut : game.node("bossState").parent()->children()) {
        if (!shortcut->isVisible()) continue;
        ++shownCount;
        const float end = shortcut->toScene({shortcut->size().width, 0}).x;
        wholeCount += end <= right + 1;
        // A shortcut must end inside the strip or begin behind it. One that crosses the edge would
        // be cut through. The tolerance of one unit absorbs rounding.
        EXPECT_TRUE(end <= right + 1 || shortcut->toScene({}).x >= right - 1) << shortcut->name();
    }
    EXPECT_GT(shownCount, wholeCount) << "This test needs more shortcuts than the strip can show.";
}

TEST(Home, TheLuckyPoolIsOfferedWhileItsActivityRuns) {
    for (const bool runs : {true, false}) {
        TestGame game;
        // Entry 22 belongs to the lucky pool. The shortcut for fishing depends on another entry
        // and must not appear with it.
        game.answer("activity", "status", fmt::format(R"({{"err": "", "22": {}}})", int(runs)));
        home(game);
        EXPECT_EQ(game.sees("luckOpenState"), runs);
        EXPECT_FALSE(game.node("fishOpenState").isVisible());
    }
}

TEST(Home, TheInnIsOfferedAtNoonUnlessItIsSwitchedOff) {
    // Half past twelve lies within the time of the inn's midday offer, so whether it is shown
    // depends on the switch alone.
    std::tm noon{.tm_min = 30, .tm_hour = 12, .tm_mday = 13, .tm_mon = 4, .tm_year = 114, .tm_isdst = -1};
    for (const bool on : {true, false}) {
        TestGame game({.startUnixSecondsOverride = double(std::mktime(&noon))});
        player().clearModelsAndLoadRole(
            Json::parse(fmt::format(R"({{"1": {{"id": 1, "level": 30}}, "open": {{"kezhan": {}}}}})", int(on))));
        home(game, nothingNew, R"({"err": "", "sleepState": 0})");
        EXPECT_EQ(game.sees("sleepState"), on);
    }
}

TEST(Home, UnreadMailIsMarkedInOnePlaceUntilTheMenuUnfolds) {
    TestGame game;
    home(game);
    // Three letters wait, but the badge carries no number and therefore counts as 1.
    player().setBadgeCount(Badge::SystemMail, 3);
    game.frames(2);
    EXPECT_FALSE(game.sees("tag_mail_bottom"));
    EXPECT_EQ(badgeOn(game, "tag_mail"), 1);
    EXPECT_EQ(badgeOn(game, "moreFunc_btn"), 0) << "Nothing else waits in the menu.";
    // While the menu is folded, its own mail button is hidden and the mark stands outside. Once
    // the menu is open, the button inside has to carry it.
    game.tap("moreFunc_btn").frames(2);
    EXPECT_EQ(badgeOn(game, "tag_mail_bottom"), 1);
}

TEST(Home, RedPacketsCountDownAndCanBeOpenedOnce) {
    TestGame game;
    const char* running = R"({"err": "", "redPacketState": 1})";
    game.answer("activity", "redPacketView", R"({"0": "", "rtnObj": {"endTime": 3, "residueRewardTime": 0}})");
    home(game, nothingNew, running);
    game.pilot.waitUntilVisible("tag_hongbaoTimeLbl", 5);
    EXPECT_TRUE(game.reads("tag_hongbaoTimeLbl", "00:03") || game.reads("tag_hongbaoTimeLbl", "00:02"));
    EXPECT_EQ(game.timesSent("activity", "redPacketView"), 1);

    // The new reply is set while the three seconds are still running, so it answers the request
    // sent when they are over. The wait of six seconds would reveal a screen that goes on asking.
    game.answer("activity", "redPacketView", R"({"0": "", "rtnObj": {"endTime": 0, "residueRewardTime": 30}})")
        .seconds(6);
    game.answered();
    EXPECT_EQ(game.timesSent("activity", "redPacketView"), 2) << "It must be requested once when its time has come.";

    const long long gold = player().gold();
    // The packet holds 100 gold, and its reply announces the next one in 60 seconds.
    game.answer(
        "activity", "redPackets",
        R"({"0": "", "rtnObj": {"endTime": 60, "residueRewardTime": -1, "errorCode": 0, "proList": [{"id": 1, "n": 100, "t": 7}]}})");
    game.tap("tag_hongbao");
    // The gold is checked as soon as the reply is there and before the message appears. A client
    // that added it only with the message would show an old amount in between.
    game.answered();
    EXPECT_EQ(player().gold(), gold + 100) << "The gold must count before it is shown.";
    EXPECT_FALSE(game.sees("confirmBtn"));
    game.pilot.waitUntilVisible("抢到红包啦", 3);
    // The second tap is answered from what the client remembers, so the number of opening requests
    // stays at one.
    game.tap("confirmBtn").tap("tag_hongbao");
    EXPECT_TRUE(game.sees("您已抢过这个红包"));
    EXPECT_EQ(game.timesSent("activity", "redPackets"), 1);

    // After 61 seconds the wait of 60 is over and the client asks again. The negative endTime says
    // that the series has ended, and the button must go.
    game.answer("activity", "redPacketView", R"({"0": "", "rtnObj": {"endTime": -2, "residueRewardTime": 30}})")
        .seconds(61);
    game.answered();
    EXPECT_FALSE(game.sees("tag_hongbao")) << "No other red packet will come.";
}

TEST(PlayerInfoPopup, PlayerInfoCountsDownToTheNextPointAndIsReloaded) {
    TestGame game;
    home(game);
    // Scripts how long the recovery takes: the first time leads to the next point and the second
    // to the full value. The other pair is zero, so that value is already full.
    const auto recovery = [&](const char* times) {
        game.answer(
            "card", "uinfo",
            fmt::format(
                R"({{"0": "", "1": {{"physVal": 150, "physValLimit": 100, "physValTime": [{}], "resisValTime": [0, 0]}}}})",
                times));
    };
    // The first request fails on purpose. The popup must open anyway with what the client knows.
    game.answer("card", "uinfo", "#cut").tap("head_icon").seconds(1);
    EXPECT_TRUE(game.sees("侠客名帖"));
    EXPECT_TRUE(game.reads("text_silver", abbreviateAboveFiveDigits(player().silver())))
        << "Known values must be shown without a reply.";
    game.tap("confirmBtn").seconds(0.3);
    const int before = game.timesSent("card", "uinfo");

    // The times are sent as text here and as numbers further below, and both have to be
    // understood. The 300 seconds to the full value read as five minutes.
    recovery("\"2\", \"300\"");
    game.tap("head_icon").seconds(0.4);
    EXPECT_TRUE(game.reads("tag_tili", "150/100"));
    EXPECT_TRUE(game.reads("tilihuiman_time", "00:05:00") || game.reads("tilihuiman_time", "00:04:59"));
    EXPECT_TRUE(game.reads("nailihuiman_time", "已满"));

    // The next point is due after two seconds, which sends a second request since the count was
    // taken. It meets a server error.
    game.answer("card", "uinfo", "#status 502").seconds(3);
    EXPECT_EQ(game.timesSent("card", "uinfo"), before + 2);
    // The popup has to try again within five seconds and then continue from the new 240 seconds.
    // Up to two of them may have passed by the time of the check.
    recovery("60, 240");
    game.seconds(5).answered();
    EXPECT_TRUE(game.sees("00:03:59") || game.sees("00:04:00") || game.sees("00:03:58"))
        << "A failure must not stop the countdown for good.";

    // The popup is asked for and closed again before its reply arrives after 0.3 seconds.
    game.answer("card", "uinfo", "#delay 0.3\n{\"0\": \"\", \"1\": {}}")
        .tap("confirmBtn")
        .tap("head_icon")
        .tap("closeBtn")
        .seconds(1);
    EXPECT_FALSE(game.sees("侠客名帖")) << "A late reply must not open the popup.";
}

TEST(PlayerInfoPopup, PlayerInfoShowsTheGoldOfAPayment) {
    TestGame game;
    home(game);
    // The gold changes in the account alone. The notice is what makes the open popup ask for it
    // again.
    game.tapAndWait("head_icon").account("gold", 4321);
    postNotice(NoticeKey::offersChanged);
    game.answered().seconds(0.5);
    EXPECT_TRUE(game.reads("text_gold", "4321"));
}

TEST_F(HomeServers, ARedPacketCanBeOpenedOnceADay) {
    const auto gold = [&] { return ask("usr.playerInfo")["1"]["gold"].toLong(); };
    // A positive time means that a packet can still be opened. Asking twice in a row shows that
    // the question itself changes nothing.
    const auto waits = [&] { return ask("activity.redPacketView")["rtnObj"]["residueRewardTime"].toInt() > 0; };
    const long long before = gold();
    EXPECT_TRUE(waits());
    EXPECT_TRUE(waits()) << "Looking at the red packet must not use it up.";
    ask("activity.redPackets");
    EXPECT_EQ(gold(), before + 88);
    EXPECT_FALSE(waits());
    // The second attempt has to be turned down with an error code, and the gold must still show a
    // single gain of 88.
    EXPECT_NE(ask("activity.redPackets")["rtnObj"]["errorCode"].toInt(), 0);
    EXPECT_EQ(gold(), before + 88);
}
