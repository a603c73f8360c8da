#include "tests/StartTest.h"

#include <SDL_filesystem.h>

#include <cstdlib>
#include <filesystem>
#include <random>
#include <regex>

#include "data/ForbiddenWords.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Settings.h"
#include "engine/TextField.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "net/ConnectionDetails.h"
#include "net/RequestFeedback.h"
#include "standin/ReplyDamage.h"
#include "start/Reminders.h"
#include "start/RoleNames.h"
#include "start/ServerList.h"
#include "start/Start.h"
#include "start/TestAccountPopup.h"
#include "start/Updates.h"
#include "tests/UiStand.h"

using enum ScreenId;
namespace fs = std::filesystem;

TEST_F(StartTest, NewPlayersCreateARoleOnceAndEnterDirectlyAfterwards) {
    launch();
    signIn(newcomer);
    game->tap("enterGameBtn");
    until("createBtn");
    // The offered name has to be read before the tap, because this screen is gone once the role
    // exists.
    const std::string name = game->pilot.screenDescription();
    game->tap("createBtn");
    untilState(OpeningBattleScreen);
    EXPECT_NE(name.find(player().name()), name.npos) << player().name();
    EXPECT_EQ(player().characterCardId(), 2);
    EXPECT_EQ(connectionDetails().sessionKey, "k3y");

    const std::string chosen = player().name();
    // There is no signIn this time: the account must come from the settings, and the create button
    // must not be needed again.
    launch();
    until("七区");
    game->tap("selectServer");
    until("serverList");
    EXPECT_TRUE(game->sees(chosen)) << "the server list shows the player's role";
    game->tap("closeBtn").tap("enterGameBtn");
    untilState(OpeningBattleScreen);
    game->seconds(1);
    logOut();  // This happens during the opening battle.
    until("loginBtn");
}

// The role's values may come only with the next reply, which may be late.
TEST_F(StartTest, ARoleWithoutValuesInTheLoginStillReachesTheHomeScreen) {
    launch();
    signIn(veteran);
    // This login names the role but gives no level. Level 38 can come only from usr.playerInfo,
    // which is 3 seconds late, so the home screen must not be reached before that reply.
    servers.setReply("usr.login", R"({"0": "", "1": {"name": "云中客"}, "3": 2, "4": "k3y", "open": {"appstore": 1}})");
    servers.setReply("help.getGuide", R"({"0": "", "1": 0})");
    servers.setReply("usr.playerInfo", "#delay 3");
    game->tap("enterGameBtn");
    untilState(HomeScreen);
    EXPECT_EQ(player().level(), 38);
}

TEST_F(StartTest, ReturningPlayersReachTheHomeScreenWithinThreeSeconds) {
    launch();
    // The first launch only makes the account a remembered one. The clock starts after the second
    // launch and stops when the fade to the home screen is over.
    signIn(veteran);
    launch();
    const double begin = theClock().realSecondsSinceStart();
    game->pilot.waitUntilVisible("enterGameBtn", 3);
    game->tap("enterGameBtn");
    untilState(HomeScreen);
    while (scenes().isFading()) game->frames(1);
    EXPECT_LT(theClock().realSecondsSinceStart() - begin, 3);
    EXPECT_TRUE(game->reads("playerNameLabel", "云中客"));
    // The list is kept in a local because the iterator below points into it.
    const auto all = servers.receivedRequests();
    const auto news = std::ranges::find_if(all, [](const auto& one) { return one.action == "marQueeList"; });
    // A missing request must end the test here, as the next lines read through the iterator.
    ASSERT_NE(news, all.end());
    EXPECT_EQ(news->values["serverId"].toString(), connectionDetails().gameServerId.toString());
    EXPECT_EQ(news->values["channelId"].toString(), platform().packageName());
}

TEST_F(StartTest, EveryFailedStepOfTheStartCanBeRepeated) {
    for (const std::string trouble : {"#refuse 1302", "#status 500", "#cut", "#garbage"}) {
        SCOPED_TRACE(trouble);
        // A refusal is tried only with the game's own requests. The version check and login.php
        // are left out for it, here and further down.
        const bool refused = trouble.starts_with("#refuse");
        // The running game goes first, then the replies and settings, so that no round starts with
        // an account or a server chosen in the round before.
        game.reset();
        servers.reset();
        forgetSettings();
        // The launch itself asks for the version, so this trouble has to be in place earlier.
        if (!refused) servers.setReply(version, trouble);
        launch();
        if (!refused) {
            until("重试");
            servers.setReply(version, "");
            game->tap("重试");
        }
        until("btn_know");
        game->tap("btn_know");
        if (!refused) {
            servers.setReply("login.php", trouble);
            writeAccount(newcomer);
            game->seconds(0.3);
            servers.setReply("login.php", "");
        }
        // The account passes login.php but not login.login. The enter button still appears, and
        // the request is repeated from there.
        servers.setReply("login.login", trouble);
        writeAccount(newcomer);
        until("enterGameBtn");
        EXPECT_EQ(settings()["accid"].toString(), "") << "a refused account must not be remembered";

        // Lets a request fail once and then succeed with the same button. The first tap must not
        // lead to the next screen, and the second must, so a failure may leave neither a blocked
        // button nor a half-finished step.
        const auto secondTime = [&](const char* request, const char* button, const char* next) {
            SCOPED_TRACE(request);
            servers.setReply(request, trouble);
            game->tap(button).seconds(0.3);
            EXPECT_FALSE(game->sees(next));
            servers.setReply(request, "");
            game->tap(button);
            until(next);
        };
        // No server list has arrived yet, so this button first has to repeat the failed login.
        // Once that has worked, the same button depends on login.list, which is what the second
        // call tries.
        secondTime("login.login", "selectServer", "serverList");
        game->tap("closeBtn");
        secondTime("login.list", "selectServer", "serverList");
        // The choice of server 6 is made before the remaining failures and checked at the end of
        // the round, so no retry may fall back to another server.
        game->tap("六区");
        secondTime("usr.login", "enterGameBtn", "createBtn");
        servers.setReply("usr.reg", trouble);
        game->tap("createBtn").seconds(0.3);
        servers.setReply("usr.reg", "");
        servers.setReply("usr.login", trouble);  // The role exists by then, but the login fails.
        game->tap("createBtn").seconds(0.3);
        servers.setReply("usr.login", "");
        // The login now works and the failure comes one request later. The create screen is no
        // longer the place to retry from, so a message with its own retry button is expected.
        servers.setReply("help.getGuide", trouble);
        game->tap("createBtn");
        until("没能进入江湖");
        servers.setReply("help.getGuide", "");
        game->tap("重试");
        untilState(OpeningBattleScreen);
        EXPECT_EQ(connectionDetails().gameServerId.toInt(), 6);
    }
}

TEST_F(StartTest, ARoleIsNotCreatedAgainAfterALostReply) {
    launch();
    signIn(newcomer);
    game->tap("enterGameBtn");
    until("createBtn");
    // The connection breaks instead of giving an answer, so the program cannot know whether the
    // role was created.
    servers.setReply("usr.reg", "#cut");
    game->tap("createBtn").seconds(0.3);
    servers.setReply("usr.reg", "#refuse 1302");  // The role exists already.
    // The second tap has to get past the refusal and log in. The player's name must come from this
    // reply, not from the name field.
    servers.setReply("usr.login", R"({"0": "", "3": 2, "4": "k3y", "1": {"id": 5, "name": "柳随风", "level": 1}})");
    game->tap("createBtn");
    untilState(OpeningBattleScreen);
    EXPECT_EQ(player().name(), "柳随风");
}

TEST(SecondWindow, ASecondProgramSaysWhyItDoesNotStart) {
    TestGame game;
    // A busy data folder is what a second running program would meet.
    showDataFolderError(std::make_error_code(std::errc::device_or_resource_busy));
    game.seconds(1);
    EXPECT_TRUE(game.sees(tr("@openElsewhere")));
    // This must hold before the tap, or a missing button could be mistaken for a program that
    // closes.
    ASSERT_TRUE(game.sees(tr("@queding")));
    EXPECT_THROW(game.tap(tr("@queding")), Pilot::Failure) << "the button closes the program";
}

TEST_F(StartTest, AStartWithoutServersReportsTheProblem) {
    game.emplace(LaunchOptions{.dataFolder = data, .serverUrlOverride = "http://127.0.0.1:1"});
    startGame();
    until("无法连接服务器");
    game->tap("重试");
    until("无法连接服务器");
    // The start may go on without the version check, but signing in still needs a server. Its
    // failure must leave the login button for another try.
    game->tap("直接进入");
    until("loginBtn");
    writeAccount(newcomer);
    until("无法连接服务器");
    EXPECT_TRUE(game->sees("loginBtn"));
}

TEST_F(StartTest, TheStartWaitsForSlowServers) {
    // Each step is held up by itself, so the wait shows at the notices, at the sign-in and at the
    // entry. None of the delays may be treated as a failure.
    for (const char* request : {version, "login.php", "login.login", "usr.login"})
        servers.setReply(request, "#delay 0.7");
    launch();
    until("btn_know");
    game->tap("btn_know");
    writeAccount(veteran);
    until("正在连接服务器");
    EXPECT_TRUE(game->reads("chooseServerName", "正在连接服务器，请稍候"))
        << "the player need not reconnect while the connection is being made";
    until("七区");
    game->tap("enterGameBtn");
    untilState(HomeScreen);
    EXPECT_EQ(player().name(), "云中客");
}

TEST_F(StartTest, ExpiredSessionsLeadBackAndLoggingOutForgetsTheAccount) {
    launch();
    signIn(veteran);
    servers.setReply("usr.login", "#refuse 100011");
    game->tap("enterGameBtn");
    until("登录已失效");
    // The number of version requests tells whether the start was run through again: 1 before the
    // message is confirmed, 2 after it.
    EXPECT_EQ(count("version.php"), 1);
    servers.setReply("usr.login", "");
    game->tap("确定");
    until("enterGameBtn");  // The account is still remembered.
    EXPECT_EQ(count("version.php"), 2);
    game->tap("enterGameBtn");
    untilState(HomeScreen);
    logOut();
    until("loginBtn");
    EXPECT_EQ(player().loginDetails.account, "");
    EXPECT_EQ(player().id(), "") << "the old role must be forgotten, or a new player would inherit its guide";
    // A fresh launch shows whether the account is gone from the settings too, and not just from
    // memory.
    launch();
    until("loginBtn");
}

TEST_F(StartTest, ARefusedRememberedAccountCanBeReplaced) {
    launch();
    signIn(newcomer);
    // The remembered account signs in by itself during the next launch, so the refusal must be set
    // first.
    servers.setReply("login.login", "#refuse 101");
    launch();
    until("账号验证失败");
    servers.setReply("login.login", "");
    game->tap("确定");
    until("loginBtn");
    writeAccount(veteran);
    until("七区");
    EXPECT_EQ(player().loginDetails.account, veteran);
}

TEST_F(StartTest, ALateLoginIsIgnoredOnceAnotherServerWasChosen) {
    launch();
    signIn(veteran);
    // With the usual feedback the waiting login would keep the tap on the server button from
    // arriving, and the case below could not happen.
    setRequestFeedback(std::make_unique<RequestFeedback>());  // After a long wait, the screen accepts touches again.
    servers.setReply("usr.login", "#delay 2");
    game->tap("enterGameBtn").tap("selectServer");
    until("serverList");
    // Waiting 2 more seconds lets the late login arrive while server 6 is chosen. It must not fill
    // in the player.
    game->tap("六区").seconds(2);
    EXPECT_EQ(player().id(), "");
    servers.setReply("usr.login", "");
    // Now the login itself comes at once and the request after it is late, so the change of server
    // falls between the two.
    servers.setReply("help.getGuide", "#delay 2");
    game->tap("enterGameBtn");
    // Nothing on the screen marks this moment, so the player's id is watched frame by frame. The
    // limit of 200 frames keeps a failed login from hanging the test.
    for (int i = 0; i < 200 && player().id().empty(); ++i) game->frames(1);
    game->tap("selectServer");
    until("serverList");
    // The wait of 3 seconds is longer than the delay of 2, so the old guide reply has come in
    // before the check.
    game->tap("七区").seconds(3);
    EXPECT_NE(navigator().currentScreenId(), HomeScreen) << "requests after the login must not lead in either";
    servers.setReply("help.getGuide", "");
    game->tap("enterGameBtn");
    untilState(HomeScreen);
    EXPECT_EQ(connectionDetails().gameServerId.toInt(), 7);
}

TEST_F(StartTest, LoggingOutDuringALoginCancelsIt) {
    launch();
    signIn(veteran);
    servers.setReply("help.getGuide", "#delay 0.5");
    game->tap("enterGameBtn");
    for (int i = 0; i < 200 && player().id().empty(); ++i) game->frames(1);
    // This makes sure that the login has arrived and only the guide is outstanding. Otherwise the
    // logout would test a different moment.
    ASSERT_EQ(player().name(), "云中客");
    logOut();  // The platform of a phone may do this at any moment.
    until("loginBtn");
    // The guide reply, half a second late, arrives within this time and must not lead into the
    // game.
    game->seconds(1);
    EXPECT_TRUE(game->sees("loginBtn"));
}

TEST_F(StartTest, TheStartScreenResizesWithTheWindow) {
    // Compares the scene on show with the size a new one would get. They differ after a resize
    // until the scene has adapted.
    const auto fits = [] { return scenes().topScene()->size() == scenes().sizeForNewScene(); };
    launch();
    until("btn_know");
    app().resizeWindow(640, 1386);
    game->seconds(1);
    EXPECT_FALSE(fits()) << "the screen does not resize while the player reads the notices";
    game->tap("btn_know").seconds(1);
    EXPECT_TRUE(fits());
    writeAccount(veteran);
    until("七区");
    // The resize may ask for the servers again, so the loss has to be prepared before it.
    servers.setReply("login.login", "#cut");
    app().resizeWindow(640, 853);
    game->seconds(1);
    EXPECT_TRUE(fits());
    EXPECT_TRUE(game->sees("七区")) << "the chosen server stays although the reply is lost";
}

TEST_F(StartTest, ResizingKeepsTheRoleThatIsBeingCreated) {
    launch();
    signIn(newcomer);
    game->tap("enterGameBtn");
    until("createBtn");
    // The girl's card, 2, is the choice when nothing is tapped, so card 1 at the end proves that
    // this tap survived the resize.
    game->tap("boyBtn").tap("nameField");
    // A role name has at most 12 characters, so 12 deletions empty the field whatever name was
    // drawn.
    for (int i = 0; i < 12; ++i) scenes().dispatchKey(Key::Backspace);
    game->type("云中");
    // The resize comes in the middle of typing. The field must keep both its text and the focus,
    // or the last character would be lost and the name would not be complete.
    app().resizeWindow(640, 1386);
    game->seconds(1);
    // Shows that the screen really did resize; without this the test could pass with nothing
    // having happened.
    EXPECT_EQ(scenes().topScene()->size().height, 1386);
    game->type("鹤").tap("createBtn");
    untilState(OpeningBattleScreen);
    EXPECT_EQ(player().name(), "云中鹤");
    EXPECT_EQ(player().characterCardId(), 1);
}

TEST_F(StartTest, AServerThatOpensAgainLetsThePlayerIn) {
    const char* const list = R"({"errCode": 0, "rtnObj": {"servers": [{"idx": 1, "status": %, "msg": "寅时重开"}]}})";
    // Puts one digit in the place of the percent sign. Status 4 keeps the server shut and shows
    // its msg, and status 1 lets players in.
    const auto with = [&](char status) {
        return std::string(list).replace(std::string_view(list).find('%'), 1, 1, status);
    };
    servers.setReply("login.login", with('4'));
    launch();
    signIn(veteran);
    until("寅时重开");
    game->tap("enterGameBtn").seconds(0.3);
    EXPECT_EQ(player().id(), "");
    servers.setReply("login.login", with('1'));
    // The button has to fetch the list again. Going by the old one, it would still see status 4
    // and never open.
    game->tap("enterGameBtn");
    untilState(HomeScreen);
}

// Damages the replies of the start at random, plays on, then lifts the damage and expects the
// player to get in. Broken replies may stop a player for a while, but nothing they leave behind,
// such as stored settings, may do so for good.
TEST_F(StartTest, NonsensicalRepliesDoNotLockPlayersOut) {
    const char* const replies[] = {"version.php@ac=dwurl", "login.login",  "login.list",       "usr.login",
                                   "help.getGuide",        "fmt.helpLine", "usr.heart",        "gift.onLineCheck",
                                   "usr.playerInfo",       "broad.list",   "broad.marQueeList"};
    // The order matters, as the first visible button is tapped. Messages come before the buttons
    // of the screen under them: with both 重试 and enterGameBtn in sight, 重试 is chosen.
    const char* const ways[] = {"暂不更新", "直接进入",     "btn_know",  "确定",
                                "重试",     "enterGameBtn", "createBtn", "loginBtn"};
    const auto isIn = [] {
        return navigator().currentScreenId() == HomeScreen || navigator().currentScreenId() == OpeningBattleScreen;
    };
    // Taps whatever leads on, once every 0.3 seconds, and stops early when the game is reached.
    // With 12 touches that is about 4 seconds at the longest.
    const auto play = [&](int touches) {
        for (int i = 0; i < touches && !isIn(); ++i) {
            const auto* const way = std::ranges::find_if(ways, [&](const char* one) { return game->sees(one); });
            if (way != std::end(ways))
                game->pilot.runCommand(fmt::format("try tap {}", *way));  // Some buttons disappear by themselves.
            game->seconds(0.3);
        }
    };
    for (unsigned seed = 1; seed <= 9; ++seed) {
        SCOPED_TRACE(seed);
        // Seeds 1 to 4 each use the kind of damage with their own number, and seeds 5 to 9 share
        // Parts with different random choices.
        const ReplyDamage how = seed < 5 ? ReplyDamage(seed) : ReplyDamage::Parts;
        // This generator gives the same numbers for the same seed everywhere, so a failing round
        // can be repeated from the seed in the trace.
        std::mt19937 random(seed);
        for (const std::string name : replies) {
            const Json good = Json::parse(Files::readFileAt(own / "replies/" + name + ".json").value_or(""));
            // On average two of three replies are damaged, so a round mixes good and bad ones.
            servers.setReply(name, random() % 3 ? damagedReply(how, good, random).toJson() : "");
        }
        launch();
        // The account is written straight into the settings, so getting in does not hang on a
        // sign-in form.
        settings().set("accid", veteran);
        play(12);
        // Damaged replies still on their way arrive now, before the good ones are set.
        game->seconds(0.5);
        for (const char* name : replies) servers.setReply(name, "");
        // A round that got in despite the damage does nothing here, and only the checks remain.
        play(25);
        EXPECT_TRUE(isIn()) << game->pilot.screenDescription();
        EXPECT_NE(player().id(), "");
    }
}

TEST_F(StartTest, ARequiredPackageIsOfferedUntilItIsInstalled) {
    struct Phone : Platform {
        bool providesAccounts() const override { return true; }
        void openWebPage(const std::string& address) override { opened = address; }
        std::string opened;
    };
    servers.setReply(version, R"({"st": 6, "url": "https://example.com/get"})");
    launch();
    auto phone = std::make_unique<Phone>();
    // The reference is taken before the ownership passes on, and is valid only as long as this
    // platform stays set.
    const Phone& seen = *phone;
    setPlatform(std::move(phone));
    until("前往下载");
    EXPECT_FALSE(game->sees("直接进入"));
    game->tap("前往下载");
    EXPECT_EQ(seen.opened, "https://example.com/get");
    // Opening the page installs nothing, so the offer has to stay for a player who comes back
    // without the package.
    EXPECT_TRUE(game->sees("前往下载"));
}

TEST_F(StartTest, PhonesSignInThroughTheirPlatform) {
    struct Phone : Platform {
        bool providesAccounts() const override { return true; }
        // The platform answers within the call itself, so the callback must cope with running
        // before signIn has returned.
        void signIn(std::function<void(const Json&)> done) override { done(parseCredentials(shopSays)); }
        Json signedInUser() const override { return Json::object({{"sessionId", "s9"}, {"nickname", "客"}}); }
        void reportPlayerEvent(PlayerEvent role) override { reports.push_back(role); }
        std::string shopSays = "cancelled||";
        std::vector<PlayerEvent> reports;
    };
    launch();
    auto owned = std::make_unique<Phone>();
    Phone& phone = *owned;
    setPlatform(std::move(owned));
    until("btn_know");
    game->tap("btn_know").tap("loginBtn");
    EXPECT_TRUE(game->sees("账号验证失败"));
    // The fields are separated by bars. The second, third and last one come back as uid, token and
    // loginip in the request compared below.
    phone.shopSays = "success|77|t|||1.2.3.4";
    // The platform has accepted the player, but the login server has not, so the player must stay
    // at the login button.
    servers.setReply("login.php", R"({"errCode": 3, "uid": "77"})");
    game->tap("loginBtn").seconds(0.5);
    EXPECT_TRUE(game->sees("loginBtn"));
    servers.setReply("login.php", R"({"errCode": 0, "uid": "77", "rtnObj": {"token": "x"}})");
    game->tap("loginBtn");
    until("enterGameBtn");
    game->seconds(0.5);  // This waits for the reply to the account check.
    // The whole body is compared as text, so the order of the keys counts as well as their values.
    EXPECT_EQ(lastAsked("login.php").toJson(),
              R"({"reqtype":"login","uid":"77","token":"t","loginip":"1.2.3.4","productId":"20190813001",)"
              R"("platformID":"com.pak.game.qopli","deviceinfo":"40vexo"})");
    EXPECT_EQ(lastAsked("checkLogin.php")["SessionId"].toString(), "s9");
    EXPECT_EQ(lastAsked("checkLogin.php")["loginName"].toString(), "客");
    game->tap("enterGameBtn");
    until("createBtn");
    game->tap("createBtn");
    untilState(OpeningBattleScreen);
    // Each event is reported once, and the creation of the role comes before the entry.
    EXPECT_EQ(phone.reports, (std::vector{Platform::PlayerEvent::RoleCreated, Platform::PlayerEvent::GameEntered}));
}

TEST_F(StartTest, WatchedWordsAreFetchedOnlyWithAChatModerationServer) {
    // Starts anew with the given address and goes to the home screen. The address is set after the
    // launch, when the settings of this run exist, and before the entry. The last wait gives the
    // words time to arrive.
    const auto enter = [this](const char* address) {
        launch();
        settings().set("BI_URL", address);
        if (game->pilot.isVisible("btn_know")) game->tap("btn_know");
        until("enterGameBtn");
        game->tap("enterGameBtn");
        untilState(HomeScreen);
        game->seconds(0.3);
    };
    launch();
    signIn(veteran);
    enter("");
    EXPECT_EQ(count("adminchat.php"), 0);
    EXPECT_FALSE(hasWatchedWord("找代练"));

    enter("http://stats.example");
    EXPECT_EQ(count("adminchat.php"), 1);
    EXPECT_TRUE(hasWatchedWord("找代练"));
    EXPECT_EQ(settings()["ADMINCHAT_VERSION"].toInt(), 3);

    enter("http://stats.example");  // There are no new words.
    // Requests are counted across all launches of the test. The words are asked for again, but the
    // known ones stay.
    EXPECT_EQ(count("adminchat.php"), 2);
    EXPECT_TRUE(hasWatchedWord("找代练"));

    // With the stored copy unreadable, the words can only come from the server again, so the
    // stored version number must not hide the loss.
    files().writeToDataFolder("chatPingbi.json", "damaged");
    enter("http://stats.example");
    EXPECT_TRUE(hasWatchedWord("找代练"));

    servers.setReply("adminchat.php", R"([{"id": 4, "content": "陪玩"}, {"id": 2, "content": "私服"}])");
    enter("http://stats.example");
    // The count was 2 before the file was damaged. Two entries have added three requests, so one
    // of them asked more than once.
    EXPECT_EQ(count("adminchat.php"), 5) << "the whole list is requested, not only its changes";
    EXPECT_FALSE(hasWatchedWord("找代练"));
    EXPECT_TRUE(hasWatchedWord("私服"));

    // An unreadable reply must not replace the list that is already stored.
    servers.setReply("adminchat.php", "#garbage");
    enter("http://stats.example");
    EXPECT_TRUE(hasWatchedWord("私服"));
}

TEST_F(StartTest, OnlyOneNoticeIsOpenAtATime) {
    // The colour "zz" and the empty third notice are there to be tolerated: neither may keep the
    // other notices from showing.
    servers.setReply(version, R"({"noticelist": [
        {"title": "甲", "status": "normal", "showtime": "初一", "tcolor": "zz", "description": "甲文"},
        {"title": "乙", "status": "hot", "showtime": "初二", "description": "乙文"}, {}]})");
    launch();
    until("甲文");
    EXPECT_TRUE(game->sees("初一"));
    EXPECT_FALSE(game->sees("初二"));
    EXPECT_FALSE(game->sees("乙文"));
    game->tap("乙");
    EXPECT_TRUE(game->sees("乙文"));
    EXPECT_FALSE(game->sees("甲文"));
    // Tapping the open notice closes it, so it is also possible that none is open.
    game->tap("乙");
    EXPECT_FALSE(game->sees("乙文"));
}

TEST(ServerListTest, TheServerListRemembersTheServerEvenIfItHasGrown) {
    // The remembered number counts from 1, and new servers are added at the front. Number 3 of 10
    // has moved by 2 in a list of 12, which gives index 4. Without a remembered length, or with a
    // shorter list, it stays at index 2. Number 9 lies outside a list of 4 and gives the first
    // server, and an empty list gives -1.
    const struct {
        int number, length, now, place;
    } cases[] = {{0, 0, 3, 0}, {3, 10, 12, 4}, {3, 0, 12, 2}, {3, 12, 10, 2}, {9, 9, 4, 0}, {1, 0, 0, -1}};
    for (const auto& c : cases) {
        TestGame game;
        if (c.number) settings().set("dfs", c.number);
        if (c.length) settings().set("serlen", c.length);
        std::vector<Json> entries;
        // The ids start at 100, so index and id cannot be confused: index 4 must select 104.
        for (int i = 0; i < c.now; ++i) entries.push_back(Json::object({{"idx", 100 + i}, {"ip", "a"}, {"port", 81}}));
        ServerList servers;
        servers.load(Json::object({{"servers", Json::array(entries)}}));
        EXPECT_EQ(servers.rememberedOrFirstIndex(), c.place) << c.number << ' ' << c.length << ' ' << c.now;
        // This is also called with -1 for the empty list, which must leave the server id at 0.
        servers.switchTo(servers.rememberedOrFirstIndex());
        EXPECT_EQ(connectionDetails().gameServerId.toInt(), c.place < 0 ? 0 : 100 + c.place);
    }
}

TEST(ServerListTest, TheServerListKnowsAddressesAndThePlayersRoles) {
    const Context run{LaunchOptions{.isOffscreen = true}};
    // The port is added only if usePort is 1 and the ip has neither a port nor a scheme of its
    // own. It may be sent as a number or as text.
    const struct {
        const char *entry, *address;
    } cases[] = {{R"({"ip": "a.b:90", "port": 80, "usePort": 1})", "http://a.b:90"},
                 {R"({"ip": "a.b", "port": "81", "usePort": 1})", "http://a.b:81/"},
                 {R"({"ip": "a.b", "port": 81, "usePort": 0})", "http://a.b"},
                 {R"({"ip": "https://a.b", "port": 81, "usePort": 1})", "https://a.b"},
                 {R"({"ip": "https://a.b:444/game/", "port": 81})", "https://a.b:444/game/"}};
    for (const auto& c : cases) EXPECT_EQ(GameServer(Json::parse(c.entry)).address, c.address);

    ServerList servers;
    // The entries of serverList are matched to the servers by idx. Number 9 has no server and is
    // dropped, while "2" as text still finds server 2.
    servers.load(Json::parse(R"({"servers": [{"idx": 1, "name": "甲"}, {"idx": 2, "name": "乙"}],
                                 "serverList": [{"idx": 9, "roleName": "无"}, {"idx": "2", "roleName": "客"}]})"));
    ASSERT_EQ(servers.recentlyPlayed().size(), 1u);
    EXPECT_EQ(servers.recentlyPlayed()[0].name + servers.recentlyPlayed()[0].knownRoleName, "乙客");
}

TEST(RoleNamesTest, InvalidRoleNamesAreRejected) {
    TestGame game;
    const std::string blocked = table("data_pingbi_pingbi").onlyRow()["words"].toString();
    // A drawn name comes from the program's own random choice, so blocked words pass in it, but
    // signs that cannot be typed do not. Length counts characters, not bytes: 12 pass and 13 fail.
    // Three blanks are long enough and are refused for another reason.
    const struct {
        std::string name;
        bool drawn;
        const char* text;
    } cases[] = {{"云中客", false, ""},
                 {"★云中客★", false, ""},
                 {"一二三四五六七八九十甲乙", false, ""},
                 {"一二三四五六七八九十甲乙丙", false, "名号须有2到12个字"},
                 {"云", false, "名号须有2到12个字"},
                 {"", true, "@CreatePlayerName"},
                 {"   ", false, "@ContentSensitive"},
                 {"云" + blocked, false, "@ContentSensitive"},
                 {"云" + blocked, true, ""},
                 {"云中😀", true, "@HintErrorTyping"},
                 {"云中❤️", false, "@HintErrorTyping"}};
    for (const auto& c : cases) EXPECT_EQ(nameProblemText(c.name, c.drawn), *c.text ? tr(c.text) : "") << c.name;
    // The draws alternate between cards 1 and 2, and no drawn name may be one that the check
    // rejects.
    for (int i = 0; i < 200; ++i) EXPECT_EQ(nameProblemText(randomRoleName(1 + i % 2), true), "");
}

TEST(RemindersTest, RemindersComeAtTheNextOfTheirHours) {
    struct Phone : Platform {
        void replaceReminders(const List<Reminder>& all) override { given = all; }
        std::vector<Reminder> given;
    };
    // The first row of the table sets a reminder one minute before 12.
    const struct {
        int hour, minute, second;
        double seconds;
    } cases[] = {{11, 58, 30, 60}, {11, 59, 30, 86400}, {22, 0, 0, 13 * 3600 + 59 * 60}};
    for (const auto& c : cases) {
        // The fields are read as local time, so the hours hold in whatever time zone the test
        // runs.
        std::tm time{
            .tm_sec = c.second, .tm_min = c.minute, .tm_hour = c.hour, .tm_mday = 13, .tm_mon = 4, .tm_year = 114};
        TestGame game({.startUnixSecondsOverride = double(std::mktime(&time))});
        auto owned = std::make_unique<Phone>();
        const Phone& phone = *owned;
        setPlatform(std::move(owned));
        // This call only prepares the reminders; they reach the platform when the program goes
        // into the background.
        scheduleRemindersWhileInBackground();
        app().handleBackgroundChange(true);
        ASSERT_FALSE(phone.given.empty());
        EXPECT_NEAR(phone.given[0].delaySeconds, c.seconds, 1) << c.hour;
        app().handleBackgroundChange(false);
        // Coming back hands over an empty list, so a player in the game gets no reminders.
        EXPECT_TRUE(phone.given.empty());
    }
}

TEST(TestAccountPopup, TestersCanSwitchToAnAcceptedAccountAndBack) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    player().loginDetails.account = "device";
    player().loginDetails.loginOrRoleName = "行者";
    // The waits let the previous popup finish closing and the new one finish opening before
    // anything is tapped.
    const auto open = [&] {
        game.seconds(0.3);
        screen.open<TestAccountPopup>();
        game.seconds(0.3);
    };
    open();
    game.tap("deviceBtn");
    open();
    game.tap("customBtn");
    EXPECT_EQ(game.timesSent("login", "login"), 0) << "an empty account name sends nothing";
    // The refusal must leave the account as it was and the popup open with the typed name.
    game.answer("login", "login", "#refuse 1302").tap("accountField").type("138_柳叶").tap("customBtn").answered();
    EXPECT_EQ(game.sent("login", "login")["acc"].toString(), "Custom__138_柳叶");
    EXPECT_EQ(player().loginDetails.account, "device");
    EXPECT_TRUE(game.sees("138_柳叶")) << "the refused name can be corrected";

    // Only an accepted name takes effect and closes the popup. It is sent and stored with the
    // prefix Custom__, but shown without it.
    game.answer("login", "login", "").tapAndWait("customBtn").gone("customBtn");
    EXPECT_EQ(player().loginDetails.account, "Custom__138_柳叶");
    EXPECT_EQ(player().loginDetails.loginOrRoleName, "Custom__138_柳叶")
        << "the name is the one that the login server uses";
    open();
    EXPECT_TRUE(game.sees("138_柳叶"));
    game.tap("deviceBtn");
    // The account and name from before the first switch must have been kept somewhere, as the
    // switch has overwritten both.
    EXPECT_EQ(player().loginDetails.account, "device");
    EXPECT_EQ(player().loginDetails.loginOrRoleName, "行者");
    open();
    EXPECT_FALSE(game.sees("138_柳叶"));
}

TEST(Program, TheProgramUsesItsOwnAssetsFromAnyFolder) {
    const TemporaryFolder elsewhere;
    // These empty folders are decoys. A program that looked in its working folder would find them
    // and have nothing to show.
    fs::create_directories(elsewhere / "assets");
    fs::create_directories(elsewhere / "standin");
    const std::string script = elsewhere.put("start.txt", "until btn_know 5\n");
    // SDL allocates this path, so it must be given back with SDL_free. It ends with a separator,
    // which is why the program's name follows directly.
    const std::unique_ptr<char, decltype(&SDL_free)> here(SDL_GetBasePath(), SDL_free);
    // The data folder is given relative to the temporary one, so nothing is written next to the
    // program. If cd fails, the program is not started.
    const std::string command = fmt::format("cd {} && {}client --standin --offscreen --data data --pilot {}",
                                            std::string(elsewhere), here.get(), script);
    EXPECT_EQ(std::system(command.c_str()), 0);
}
