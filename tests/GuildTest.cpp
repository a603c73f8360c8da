/*
 * Plays the client's guild screens against simulated servers and checks what is shown, what the
 * client stores and which requests it sends. The tests tap nodes by name or text, and
 * game.account() reads or changes the servers' side without telling the client, which is how the
 * two are made to disagree. With answer() a test replaces the reply to one request, refuses it or
 * loses it. The client's state lives in shared objects such as ownGuild(), purse() and player(),
 * so each test creates its TestGame before it touches them.
 */
#include "data/Player.h"
#include "data/Price.h"
#include "data/Texts.h"
#include "engine/TextField.h"
#include "game/Core/Navigator.h"
#include "game/Guild/BaseGuildScene.h"
#include "game/Guild/MemberPopup.h"
#include "game/Player/Guild.h"
#include "standin/Account.h"
#include "tests/TestGame.h"
#include "tests/UiStand.h"
#include "ui/NetworkFeedback.h"

using enum ScreenId;
using enum GuildBuilding;

namespace {

// Wraps the text of a JSON object in the form of a reply to a member and loads it as the player's
// guild. This changes only the client, so the servers may hold different values.
void setGuild(const std::string& record) {
    ownGuild().load(Json::parse(R"({"inUnion": true, "union": )" + record + "}"));
}

}  // namespace

TEST(Guild, ValuesMissingInAGuildReplyAreKept) {
    TestGame game;
    setGuild(R"({"id": 7, "name": "聚义堂", "level": 6, "workShopLevel": 5, "jopType": 3, "currentUnionMoney": 900})");
    ownGuild().applyUpdate({.id = 7});
    // A null post means that the reply did not state one, and so does a null building level. Only
    // the funds change here, from 900 to 400, while the name, the post and the workshop's level 5
    // stay.
    ownGuild().applyUpdate({.post = Json(), .funds = 400});
    ownGuild().setBuildingLevel(Workshop, Json());
    EXPECT_EQ(ownGuild().name(), "聚义堂");
    EXPECT_EQ(ownGuild().ownPost(), GuildPost::Leader);
    EXPECT_EQ(ownGuild().funds(), 400);
    EXPECT_EQ(ownGuild().buildingLevel(Workshop), 5);
}

TEST(Guild, NothingOfAGuildIsKeptAfterLeavingIt) {
    TestGame game;
    setGuild(R"({"id": 7, "name": "聚义堂", "jopType": 3})");
    // Loading replaces the whole guild, while applyUpdate() keeps whatever a reply leaves out.
    // Leaving must therefore go through load().
    ownGuild().load(Json::parse(R"({"inUnion": false})"));
    EXPECT_TRUE(ownGuild().id().isEmpty()) << "Chats and requests would still go to the old guild.";
    EXPECT_FALSE(ownGuild().canManage());
}

TEST(Guild, GuildBuildingsCannotExceedTheMainHall) {
    TestGame game;
    EXPECT_EQ(maxBuildingLevel(Workshop), 17);
    EXPECT_EQ(maxBuildingLevel(Cave), 0);
    // With hall and workshop both at level 1, the next step costs 3000 but is refused, because the
    // workshop may only reach the level of the hall. With hall 17 and workshop 16 the last step is
    // allowed. The cost is stated in both cases, so it does not tell whether the upgrade is
    // possible.
    const struct {
        int hall, workshop;
        long long cost;
        const char* needed;
    } cases[] = {{1, 0, 1500, ""},
                 {1, 1, 3000, "请先提升聚义厅等级"},
                 {16, 16, 500000, "请先提升聚义厅等级"},
                 {17, 16, 500000, ""}};
    for (const auto& c : cases) {
        setGuild(fmt::format(R"({{"level": {}, "workShopLevel": {}}})", c.hall, c.workshop));
        EXPECT_EQ(upgradeCostInGuildFunds(Workshop), c.cost) << c.workshop;
        EXPECT_EQ(buildingToUpgradeFirstOrEmpty(Workshop), c.needed) << c.workshop;
        // The main hall is bound by no other building, so nothing ever has to be upgraded before
        // it in these cases.
        EXPECT_EQ(buildingToUpgradeFirstOrEmpty(MainHall), "") << c.hall;
    }
}

TEST(Guild, GuildBuildingsAreUpgradedIfLevelAndFundsAllowIt) {
    TestGame game;
    setRequestFeedback(std::make_unique<NetworkFeedback>([] {}));
    game.open(GuildScreen);
    Stand& screen = game.show<Stand>();
    const long long funds = ownGuild().funds();
    const int hall = ownGuild().buildingLevel();
    int raised = 0;
    // Opens the question for a building and confirms it. The callback counts successful upgrades,
    // so `raised` stays the same whenever a requirement is missing or the servers refuse.
    const auto ask = [&](GuildBuilding building) {
        confirmBuildingUpgrade(screen, building, [&](const Json&) { ++raised; });
        game.seconds(1).tap("确定").seconds(1);
    };
    ask(Workshop);
    EXPECT_EQ(raised, 1);
    // The workshop was one level below the hall and has now caught up with it, which makes the
    // second attempt impossible.
    EXPECT_EQ(ownGuild().buildingLevel(Workshop), hall);
    ask(Workshop);
    EXPECT_TRUE(game.sees("请先提升聚义厅等级"));
    // The second attempt was stopped by the client, so the count is still that of the first one.
    EXPECT_EQ(game.timesSent("union", "unionLevelUp"), 1);
    game.tap("取消").seconds(1);

    // Only the client's idea of the funds is changed, so its own check is what refuses.
    ownGuild().applyUpdate({.funds = 10});
    ask(MainHall);
    EXPECT_TRUE(game.sees("帮派资金不足，无法升级聚义厅"));
    game.tap("取消").seconds(1);
    // Now the client believes in a fortune that the servers do not know of. Its check passes, the
    // request is sent, and the refusal comes from the servers.
    ownGuild().applyUpdate({.funds = 1'000'000});
    ask(MainHall);
    EXPECT_TRUE(game.sees("帮派资金不足，无法升级")) << "The server's message must be shown.";
    game.tap("取消").seconds(1);
    EXPECT_EQ(raised, 1);
    game.open(HomeScreen).open(GuildScreen);
    EXPECT_EQ(ownGuild().buildingLevel(Workshop), hall) << "The upgrade must last.";
    EXPECT_LT(ownGuild().funds(), funds);

    // Level 17 is the highest, so there is no next step to confirm and no question may open.
    setGuild(R"({"id": 7, "level": 17})");
    Scope scope;
    confirmBuildingUpgrade(scope, MainHall);
    game.seconds(1).gone("取消");
}

TEST(Guild, TheGuildBarOffersManagementOnlyToMembersWithAPost) {
    TestGame game;
    game.open(GuildScreen);
    EXPECT_TRUE(game.sees("帮务"));
    // The button must disappear with the next frame after the post changes, without the screen
    // being opened again.
    ownGuild().applyUpdate({.post = GuildPost::Member});
    game.frames(1).gone("帮务");
    game.tap("首页").seconds(1);
    EXPECT_EQ(navigator().currentScreenId(), HomeScreen);
}

TEST(Guild, TheBackKeyLeadsThroughTheGuildScreen) {
    TestGame game;
    // Replaces the log screen with a plain guild scene, since the test is about the way back and
    // not about the content of the log.
    navigator().add(GuildLogScreen, {.build = [](const Json&, const std::vector<Json>&) {
                        return std::make_unique<BaseGuildScene>(BaseScene::FrameOptions{});
                    }});
    game.open(GuildScreen).tap("动态").seconds(1);
    // Each round checks the current screen and then goes back, so the list is the expected path
    // from the log to the home screen.
    for (const ScreenId there : {GuildLogScreen, GuildScreen, HomeScreen}) {
        EXPECT_EQ(navigator().currentScreenId(), there);
        game.back().seconds(1);
    }
}

TEST(Guild, PlayersWithoutAGuildSeeNoGuildManagement) {
    TestGame game;
    game.account("guild", 0).account("guildName", "").account("level", 40).open(GuildScreen);
    EXPECT_FALSE(ownGuild().isMember());
    EXPECT_FALSE(game.sees("帮务"));
}

TEST(Guild, DonationsRaiseGuildFundsAndBuyItems) {
    TestGame game;
    game.account("silver", 900000).account("contribution", 5000).open(GuildScreen).seconds(0.5);
    const long long funds = ownGuild().funds();
    game.tapAndWait("tag_dadian_btn").tapAndWait("contributeBtn1");
    EXPECT_GT(ownGuild().funds(), funds);
    EXPECT_GT(purse()[Currency::Contribution], 5000);
    EXPECT_LT(player().silver(), 900000);
    // Both amounts are taken after the donation, so that the purchase can be judged alone: it
    // lowers the player's contribution but leaves the guild's funds as they are.
    const long long held = purse()[Currency::Contribution], given = ownGuild().funds();

    game.open(GuildScreen).seconds(0.5).tapAndWait("tag_shop_btn").tapAndWait("buyBtn");
    EXPECT_TRUE(game.sees("帮派本批剩余可兑换：4")) << "All members share a stock of five.";
    // Some purchases are made at once and others ask first, so the question is confirmed only if
    // it has appeared.
    if (game.sees("取消")) game.tapAndWait("确定");
    EXPECT_LT(purse()[Currency::Contribution], held);
    // The client's purse must agree with the servers' account, not merely have become smaller.
    EXPECT_EQ(purse()[Currency::Contribution], game.account("contribution").toLong());
    game.open(HomeScreen).open(GuildScreen);
    EXPECT_EQ(ownGuild().funds(), given);
}

TEST(Guild, TheCostOfAGuildGiftIsTakenFromThePurse) {
    TestGame game;
    game.account("contribution", 1200).open(GuildScreen).seconds(0.5).tapAndWait("fuli_btn");
    game.tapAndWait("takeBtn");
    EXPECT_LT(game.account("contribution").toInt(), 1200);
    EXPECT_EQ(purse()[Currency::Contribution], game.account("contribution").toLong());
}

TEST(Guild, GuildGiftsThatCostTooMuchAreGrey) {
    // The gift and the feast both cost 500, so 499 is just too little and 500 just enough. The
    // same number serves as the guild's funds and as the player's contribution.
    for (const int has : {499, 500}) {
        TestGame game;
        game.open(GuildScreen)
            .answer("union", "enterWelfare",
                    fmt::format(R"({{"err": "", "rtnObj": {{"jopType": 3, "unionCurrentMoney": {0},
            "lastContribute": {0}, "welfList": [{{"id": 1, "isGet": 1, "isOpen": 0, "costNum": 500}},
            {{"id": 2, "isGet": 1, "isOpen": 1, "costNum": 500}}]}}}})",
                                has));
        game.tap("fuli_btn").seconds(0.5);
        for (const char* button : {"takeBtn", "openBtn"})
            EXPECT_EQ(game.node(button).isGreyscale(), has < 500) << button;
        game.tap("takeBtn").seconds(0.2).tap("openBtn").seconds(0.2);
        // Of the two buttons only takeBtn sends getReward, hence one request with 500. Taps on
        // grey buttons must send nothing.
        EXPECT_EQ(game.timesSent("union", "getReward"), has < 500 ? 0 : 1);
    }
}

TEST(Guild, TheOpenGiftPopupShowsTheBeginningOfAFeast) {
    TestGame game;
    // Makes the reply for a feast that is still closed (1) or has begun (0).
    const auto feast = [](int open) {
        return fmt::format(R"({{"err": "", "rtnObj": {{"jopType": 1, "unionCurrentMoney": 900, "lastContribute": 0,
            "welfList": [{{"id": 2, "isGet": 1, "isOpen": {}, "leftTime": 7200, "costNum": 500}}]}}}})",
                           open);
    };
    game.open(GuildScreen).answer("union", "enterWelfare", feast(1)).tap("fuli_btn").seconds(2);
    EXPECT_FALSE(game.sees("takeBtn"));
    // Nothing is tapped after the reply changes, so the open popup must ask again by itself within
    // these six seconds.
    game.answer("union", "enterWelfare", feast(0)).seconds(6);
    EXPECT_TRUE(game.sees("takeBtn"));
}

TEST(Guild, TheServersDecideWhetherTheHallAllowsAFeast) {
    TestGame game;
    game.open(GuildScreen);
    // Only the client takes the hall to be at level 1. It may be out of date, so the request must
    // be sent all the same.
    ownGuild().setBuildingLevel(GuildBuilding::MainHall, 1);
    game.tapAndWait("fuli_btn").tap("openBtn").answered();
    EXPECT_EQ(game.timesSent("union", "openActivities"), 1);
}

TEST(Guild, AFeastNamesAllItsMissingRequirements) {
    // A feast needs a hall of level 2 and 500 in funds. The funds are 0 in both rounds, so with
    // hall 1 both requirements must be named together, and with hall 2 only the funds.
    for (const int hall : {1, 2}) {
        TestGame game;
        game.open(GuildScreen).answer("union", "enterWelfare", R"({"err": "", "rtnObj": {"jopType": 3,
            "unionCurrentMoney": 0, "welfList": [{"id": 2, "isGet": 1, "isOpen": 1, "costNum": 500}]}})");
        ownGuild().setBuildingLevel(GuildBuilding::MainHall, hall);
        game.tap("fuli_btn").seconds(0.5).tap("openBtn").seconds(0.6);
        EXPECT_EQ(game.sees("聚义厅达到2级"), hall < 2);
        EXPECT_TRUE(game.sees("帮派资金不足"));
    }
}

// The servers decide how many members there is room for, since the hall may have been upgraded.
TEST(Guild, ApplicantsCanBeAcceptedAlthoughTheGuildSeemedFull) {
    TestGame game;
    player().loginDetails.account = "yunzhong";
    game.open(GuildScreen);
    // From here on the client counts as many members as it believes the guild can hold. This must
    // not keep it from sending the acceptance.
    ownGuild().applyUpdate({.memberCount = ownGuild().maxMembers()});
    game.answer("union", "showApplyList", R"({"err": "", "rtnObj": {"jobType": 3, "nowTime": 1400000000000, "applyList":
        [{"roleId": 7, "resId": 145, "roleAcc": "x", "roleName": "韩一刀", "createTime": 1400000000000}]}})");
    game.open(GuildApplicantsScreen).seconds(0.5).tap("accept_btn").answered();
    EXPECT_EQ(game.timesSent("union", "handleApply"), 1);
}

TEST(Guild, OnlyARefusalLeadsFromTheApplicantsBackToTheMembers) {
    // The answer to an applicant is refused in both rounds, and they differ in what happens to the
    // list fetched after it. A lost reply says nothing about the player's rights, so the page
    // stays. A refusal of the list means that the page is closed to the player.
    for (const auto& [reply, staysOnPage] : {std::pair("#lost", true), {"#refuse 0 权限不足", false}}) {
        SCOPED_TRACE(reply);
        TestGame game;
        game.open(GuildScreen).open(GuildApplicantsScreen).seconds(0.5);
        // The list is fetched again after a refused answer.
        game.answer("union", "handleApply", "#refuse 0 权限不足").answer("union", "showApplyList", reply);
        game.tapAndWait("accept_btn").answered().seconds(0.5);
        EXPECT_GT(game.timesSent("union", "showApplyList"), 1);
        EXPECT_EQ(game.sees("tag_verify_node"), staysOnPage);
    }
}

TEST(Guild, ALeaderWhoLostThePostLearnsItWhenGivingItUp) {
    TestGame game;
    game.open(GuildScreen).seconds(0.5).tapAndWait("manager_btn");
    ASSERT_EQ(ownGuild().ownPost(), GuildPost::Leader);
    // The member list now says that the player has no post. Trying to give up the post asks for
    // this list first, and the client must adopt the post it states.
    game.answer("union", "showAllMember", R"({"err": "", "rtnObj": {"jobType": 0, "roleUnionList": []}})");
    game.tapAndWait("demise_btn");
    EXPECT_EQ(ownGuild().ownPost(), GuildPost::Member);
}

TEST(Guild, AFastExtraWorkshopJobNeedsTheGoldForBothItsPrices) {
    TestGame game;
    game.open(GuildScreen).seconds(0.5);
    // With two jobs already done today, the next one is an extra job and has a price of its own
    // besides the price of speed.
    game.account("today.workshopRuns", 2).tapAndWait("tag_zuofang_btn");
    const int price = std::stoi(game.node<Text>("fastPrice").text());
    // One gold less than the stated total would still cover either price alone. The request would
    // be sent if the client compared the gold with only one of them.
    purse().setAmount(Currency::Gold, price - 1);
    game.tap("fastBtn").seconds(0.3).tapAndWait("确定");
    EXPECT_EQ(game.timesSent("union", "unionWorkShopProduct"), 0);
    EXPECT_TRUE(game.sees(errorText(2900047)));
}

TEST(Guild, TheGuildWorkshopPaysTheStatedReward) {
    TestGame game;
    game.open(GuildScreen).seconds(0.5).tapAndWait("tag_zuofang_btn");
    game.tap("choose_btn_2").seconds(0.3).tapAndWait("normalBtn");
    EXPECT_TRUE(game.sees("endBtn"));
    // The amounts are read after the job has started, so the differences come from ending it: it
    // brings silver, and ending it early costs gold.
    const long long silver = player().silver(), gold = player().gold();
    game.tapAndWait("endBtn");
    EXPECT_GT(player().silver(), silver);
    EXPECT_LT(player().gold(), gold);
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
    EXPECT_EQ(player().gold(), game.account("gold").toLong());
}

TEST(Guild, WorkshopRewardsAreShownEvenIfTheirReplyIsLost) {
    // In one round the workshop stays open until the job is done, in the other it is closed and
    // opened again later. Each way uses another request to learn of the end, and the reply to that
    // one is lost.
    for (const bool away : {false, true}) {
        SCOPED_TRACE(away);
        TestGame game;
        game.open(GuildScreen).seconds(0.5).tapAndWait("tag_zuofang_btn");
        game.tap("choose_btn_2").seconds(0.3).tapAndWait("fastBtn");
        const long long before = game.account("silver").toLong();
        if (away) game.tap("closeBtn").seconds(0.5);
        // The job is finished within these 1810 seconds. Only the first reply is lost, so the
        // client can still learn the result by asking again.
        game.answer("union", away ? "enterWorkShop" : "checkWorkShopTime", "#once\n#lost").seconds(1810);
        if (away) game.tap("tag_zuofang_btn");
        game.answered().seconds(6).answered().seconds(0.5);
        const long long pay = game.account("silver").toLong() - before;
        EXPECT_GT(pay, 0);
        EXPECT_TRUE(game.sees("恭喜获得"));
        // The popup must show what the servers really paid, in the short form used for large
        // numbers.
        EXPECT_NE(game.pilot.screenDescription().find("“" + abbreviateAboveFourDigits(pay) + "”"), std::string::npos);
    }
}

TEST(Guild, ADismissedMemberIsLedOutOfTheGuildScreen) {
    TestGame game;
    // The servers no longer count the player as a member, but the client does not know it. The
    // next guild request is refused, which must lead to the page for players without a guild.
    game.open(GuildScreen).seconds(0.5).account("guild", 0).tapAndWait("tag_zuofang_btn").answered();
    game.seconds(0.5);
    EXPECT_TRUE(game.sees("createGuildBtn"));
    EXPECT_FALSE(ownGuild().isMember());
}

TEST(Guild, GuildActionsWithALostReplyAreLookedUp) {
    TestGame game;
    game.open(GuildScreen).seconds(0.5).account("silver", 900000);
    game.tapAndWait("tag_zuofang_btn");
    // The servers carry out the request, but its first reply does not arrive. The client must then
    // look up what has happened instead of reporting a failure or starting a second job.
    game.answer("union", "unionWorkShopProduct", "#once\n#lost").tapAndWait("normalBtn").answered();
    EXPECT_TRUE(game.sees("endBtn"));
    game.answer("union", "unionWorkShopGetReward", "#once\n#lost").tapAndWait("endBtn").answered();
    EXPECT_TRUE(game.sees("normalBtn"));
    game.tap("confirmBtn").seconds(0.5).tap("closeBtn").seconds(0.5).tapAndWait("tag_dadian_btn");
    const long long funds = ownGuild().funds();
    game.answer("union", "unionDonate", "#once\n#lost").tapAndWait("contributeBtn1").answered();
    // The funds must grow by one donation of 1000, and the counter must say 1 of 30. A client that
    // simply sent the request again would donate twice.
    EXPECT_EQ(ownGuild().funds(), funds + 1000);
    EXPECT_TRUE(game.reads("contribute_num_lbl", "本帮今日捐献：1/30"));
}

TEST(Guild, GuildRoomsThatAreOpenedDirectlyKnowThePlayersPost) {
    // These rooms are opened without a visit to the guild screen before. Their own replies say
    // nothing of the post, so it must be fetched separately before the buttons for officers can
    // appear.
    for (const ScreenId room : {GuildShopScreen, GuildDungeonScreen}) {
        TestGame game;
        game.answer("union", "unionShopList",
                    R"({"err": "", "rtnObj": {"surplusTime": 90, "shopLevel": 5, "shopListA": [], "shopListB": []}})")
            .answer("union", "enterUnionCopy", R"({"err": "", "type": 1, "copyLevel": 2, "fbList": []})");
        // The requests follow one another, so the test waits for replies twice.
        game.open(room).answered().seconds(0.5).answered().seconds(0.5);
        EXPECT_EQ(navigator().currentScreenId(), room);
        EXPECT_TRUE(game.sees("levelup_btn") && game.sees("manager_btn")) << int(room);
    }
}

TEST(Guild, AGuildReplyWithoutAPostRemovesThePost) {
    TestGame game;
    ownGuild().loadRecord(Json::parse(R"({"id": 7, "jopType": 3})"));
    EXPECT_TRUE(ownGuild().canManage());
    // A full record without a post means that there is none. This differs from applyUpdate(),
    // where a value left out is kept.
    ownGuild().loadRecord(Json::parse(R"({"id": 7})"));
    EXPECT_FALSE(ownGuild().canManage() || ownGuild().canAnswerApplicants());
}

TEST(Guild, AnUpgradedGuildShopLoadsItsNewGoods) {
    TestGame game;
    game.open(GuildScreen).seconds(0.5).tapAndWait("tag_shop_btn").tapAndWait("tab2");
    const int before = game.timesSent("union", "unionShopList");
    game.tap("levelup_btn").seconds(0.5).tapAndWait("确定").answered();
    EXPECT_EQ(ownGuild().buildingLevel(GuildBuilding::Shop), 6);
    // The upgrade must fetch the goods once: without it the page would show the old ones, and more
    // requests would be wasted.
    EXPECT_EQ(game.timesSent("union", "unionShopList"), before + 1);

    game.answer("union", "checkUnionShopTime", R"({"err": "", "rtnObj": {"leftTime": 5000}})");
    // The goods last for two more seconds, so the wait of five seconds below runs past their end.
    game.answer("union", "unionShopList", R"({"err": "", "rtnObj": {"surplusTime": 2, "shopLevel": 6}})");
    game.open(GuildScreen).open(GuildShopScreen).seconds(0.5).answered();
    const int first = game.timesSent("union", "unionShopList");
    game.seconds(5).answered();
    EXPECT_EQ(game.timesSent("union", "unionShopList"), first + 1)
        << "New treasures must be loaded when the time of the old ones is over.";
}

TEST(Guild, APurchaseShowsTheCurrentGoodsOfTheGuildShop) {
    TestGame game;
    game.open(GuildScreen).seconds(0.5).tapAndWait("tag_shop_btn");
    EXPECT_TRUE(game.sees("沉香木"));
    // The reply to a purchase carries the current goods, and here they differ from those on the
    // page. The page must take them over without fetching the list again.
    game.answer("union", "exchangeGoods", R"({"err": "", "rtnObj": {"lastContribute": 9, "shopListA": [
        {"id": 99, "type": 7, "itemId": 4088, "num": 1, "cost": 5, "exchange": 3, "hasBuy": 1, "had": 0}]}})");
    game.tapAndWait("buyBtn").tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("淬炼石"));
    EXPECT_FALSE(game.sees("沉香木")) << "Another member has bought this item.";
}

// Many servers add a suffix to accounts, and some rows state only the role's id.
TEST(Guild, PlayersCanLeaveAGuildButNotExpelThemselves) {
    TestGame game;
    game.open(HomeScreen);
    setGuild(R"({"id": 7, "jopType": 3})");
    player().loginDetails.gameServerAccountSuffix = "_s3";
    const std::string account = player().loginDetails.account + "_s3";
    // An id decides wherever a row has one: the third row has the player's account but another id,
    // so it is somebody else. The account, with its suffix, counts only in rows without an id.
    for (const auto& [member, self] : {std::pair(Json::object({{"roleAcc", account}}), true),
                                       {Json::object({{"roleId", player().id()}}), true},
                                       {Json::object({{"roleAcc", account}, {"roleId", "another"}}), false},
                                       {Json::object({{"roleAcc", "another_s3"}}), false}}) {
        openPopup<MemberPopup>({.memberRecord = member});
        game.seconds(0.5);
        EXPECT_EQ(game.sees("exit_btn"), self) << member.toJson();
        EXPECT_EQ(game.sees("kick_btn"), !self) << member.toJson();
        game.back().seconds(0.5);
    }
}

TEST(Guild, ALeaderWhoStepsDownStaysOnTheSameScreen) {
    TestGame game;
    player().loginDetails.account = "yunzhong";
    game.open(GuildScreen).open(GuildShopScreen).seconds(0.5).tap("manager_btn").seconds(0.5);
    game.tapAndWait("demise_btn");
    EXPECT_TRUE(game.sees("接任帮主：韩一刀"));
    game.tapAndWait("确定");
    // The player loses the post while in the shop. The screen must stay, and only the buttons that
    // need a post may go.
    EXPECT_EQ(navigator().currentScreenId(), GuildShopScreen);
    EXPECT_FALSE(game.sees("levelup_btn"));
    EXPECT_FALSE(game.sees("manager_btn"));
}

TEST(Guild, AGuildLeaderWithoutADeputyCanStepDown) {
    TestGame game;
    player().loginDetails.account = "yunzhong";
    game.open(GuildScreen).seconds(0.5);
    // In the first reply no member is a deputy, and the second refuses the list altogether. In
    // both cases the client cannot tell who will follow, so it must ask without a name.
    for (const char* members : {R"({"err": "", "rtnObj": {"jopType": 3, "roleUnionList": [
                                      {"roleAcc": "yunzhong", "jopType": 3}, {"roleName": "韩一刀", "jopType": 1}]}})",
                                "#refuse 6 no"}) {
        game.answer("union", "showAllMember", members);
        game.tap("manager_btn").seconds(0.5).tapAndWait("demise_btn");
        EXPECT_TRUE(game.sees("确定让位吗")) << members;
        EXPECT_FALSE(game.sees("韩一刀")) << "Only the server knows the successor.";
        game.tap("取消").seconds(0.5).back().seconds(0.5);
    }
    // The member list is still refused at this point, and the leader must be able to step down
    // nevertheless.
    game.tap("manager_btn").seconds(0.5).tapAndWait("demise_btn").tap("确定").answered();
    EXPECT_EQ(game.timesSent("union", "abdication"), 1);
}

TEST(Guild, GuildLeadersConfirmThatANewDeputyReplacesTheOldOne) {
    TestGame game;
    game.open(HomeScreen);
    setGuild(R"({"id": 7, "jopType": 3})");
    const Json member = Json::object({{"roleId", 8}, {"roleName", "段青山"}});
    // The name of the present deputy is what makes the popup ask. Nothing may be sent until the
    // leader has confirmed.
    openPopup<MemberPopup>({.memberRecord = member, .deputyName = "韩一刀"});
    game.seconds(0.5).tap("set_assistant_btn").seconds(0.5);
    EXPECT_TRUE(game.sees("韩一刀已是副帮主，确定改任段青山为副帮主吗？"));
    EXPECT_EQ(game.timesSent("union", "setposition"), 0);
    game.tapAndWait("确定");
    EXPECT_EQ(game.timesSent("union", "setposition"), 1);

    openPopup<MemberPopup>({.memberRecord = member});
    game.seconds(0.5).tapAndWait("set_assistant_btn");
    EXPECT_EQ(game.timesSent("union", "setposition"), 2) << "No deputy loses the post, so no question is needed.";
}

TEST(Guild, ADismissedMemberCanApplyToOrFoundAnotherGuild) {
    TestGame game;
    // The player is dismissed while the client still shows the guild. The list of guilds must
    // offer what is meant for players without one, although it was opened from a member's screen.
    game.open(GuildScreen).seconds(0.5).account("guild", 0).tapAndWait("check_guildList_btn");
    EXPECT_TRUE(game.sees("createGuildBtn"));
    EXPECT_TRUE(game.sees("applyBtn"));
}

TEST(Guild, LongGuildDeclarationsAreCutOff) {
    TestGame game;
    const Json guild = Json::object({{"id", "1"}, {"name", "听雨楼"}, {"unionOutdes", std::string(5000, 'x')}});
    const Json reply = Json::object({{"unionList", Json::array({guild})}});
    game.answer("union", "searcheUnion", reply.toJson()).open(GuildListScreen).seconds(0.5);
    EXPECT_TRUE(game.sees("听雨楼"));
    // The declaration has 5000 letters. Finding 23 in a row but not 24 shows exactly where it is
    // cut.
    EXPECT_TRUE(game.sees(std::string(23, 'x')));
    EXPECT_FALSE(game.sees(std::string(24, 'x')));
}

TEST(Guild, ADeclarationSavedWithALostReplyShowsOnlyOneMessage) {
    TestGame game;
    setRequestFeedback(std::make_unique<NetworkFeedback>([] {}));
    game.open(GuildScreen).seconds(0.5);
    player().updateServerSwitches(Json::object({{"bangpaigonggao", 1}}));
    // The switches do not redraw the screen by themselves, so the notice makes it show the button
    // that the next line taps.
    postNotice(guildChangedNotice);
    game.frames(1).tap("modify_btn").seconds(0.5).tap("textField").type("今晚烧烤");
    game.answer("union", "modifyUnionInfo", "#once\n#lost").tapAndWait("confirmBtn").answered();
    game.seconds(0.5).gone("textField");
    EXPECT_TRUE(game.sees("没有答复"));
    EXPECT_FALSE(game.sees("修改成功")) << "The two messages would contradict each other.";
}

TEST(Guild, ARunningTakeoverOfAGuildKeepsItsCandidates) {
    TestGame game;
    // The guild may be taken over, but there are no candidates yet. The leader's id is 5, which
    // the request must send as leaderId.
    const std::string entry = R"({"err": "", "rtnObj": {"inUnion": true, "changeCover": true, "union": {"id": 7,
        "jopType": 0, "bossId": 5}, "coverVO": {"state": 1, "time": 0, "names": []}}})";
    game.answer("union", "enterUnion", entry);
    // Of five candidates the first three are named, and each further one is shown as dots. The
    // four seconds make the client ask for the state again soon.
    game.answer("union", "coverLeader", R"({"err": "", "rtnObj": {"state": 2, "time": 4, "names": ["甲", "乙", "丙",
        "丁", "戊"]}})");
    // This reply has a time but no names, so the names known before must stay. Its 500 seconds are
    // 8 minutes and 20 seconds, which the short waits bring down to 8 minutes and between 10 and
    // 19 seconds.
    game.answer("union", "updateUnionLeader", R"({"err": "", "rtnObj": {"time": 500}})");
    game.open(GuildScreen).seconds(1).tap("zijian_btn").seconds(0.5).tapAndWait("确定");
    EXPECT_EQ(game.sent("union", "coverLeader")["leaderId"].toJson(), "5");
    game.tap("确定").seconds(0.5);
    EXPECT_TRUE(game.sees("甲，乙，丙，...，...自荐接任帮主"));
    EXPECT_FALSE(game.sees("zijian_btn"));
    game.seconds(5).answered().seconds(0.5);
    EXPECT_TRUE(game.sees("甲，乙，丙"));
    EXPECT_TRUE(game.sees("00:08:1"));
}

TEST(Guild, DaysSinceAnApplicationAreCountedFromItsExactTime) {
    TestGame game;
    constexpr long long day = 86'400'000, midnight = 16200 * day;
    const auto told = [](long long createTime) {
        return fmt::format(R"({{"err": "", "rtnObj": {{"nowTime": {}, "applyList": [{{"roleId": 1, "roleName": "甲",
            "resId": 1, "rolecls": 1, "createTime": {}}}]}}}})",
                           midnight + day / 24, createTime);
    };
    game.open(GuildScreen);
    // It is 01:00 for the client. An application of 23:00 the evening before is two hours old and
    // counts as today, although the date has changed. One made 25 hours ago is one day old. The
    // third is 71 hours old, which is two full days and not three.
    const struct {
        long long applied;
        const char* text;
    } cases[] = {{midnight - day / 24, "今日"}, {midnight - day, "1天前"}, {midnight - 3 * day + day / 12, "2天前"}};
    for (const auto& c : cases) {
        game.answer("union", "showApplyList", told(c.applied));
        // Going through the guild screen opens the applicants anew, so that each case fetches its
        // own reply.
        game.open(GuildScreen).open(GuildApplicantsScreen).seconds(0.5);
        EXPECT_TRUE(game.reads("timeLabel", c.text)) << c.applied;
    }
}

TEST(Guild, LoadingMoreGuildsContinuesTheSameSearch) {
    TestGame game;
    // Makes a search reply with `count` guilds numbered from `from`, while `all` states how many
    // the whole search has found.
    const auto page = [](int from, int count, int all) {
        std::vector<Json> guilds;
        for (int i = from; i < from + count; ++i)
            guilds.push_back(Json::object({{"id", i}, {"rank", i}, {"name", fmt::format("帮{}", i)}, {"roleNum", 30}}));
        return Json::object({{"err", ""}, {"rtnObj", Json::object({{"unionList", guilds}, {"totalNum", all}})}})
            .toJson();
    };
    game.account("guild", 0).account("guildName", "").open(GuildScreen).seconds(0.5);
    game.answer("union", "searcheUnion", page(1, 30, 32));
    game.tap("nameField").type("帮").tapAndWait("searchBtn");
    game.answer("union", "searcheUnion", page(31, 2, 32)).tapAndWait("getMore_tag");
    EXPECT_EQ(game.sent("union", "searcheUnion")["unionName"].toString(), "帮");
    // The next page starts after the 30 guilds already shown, and it must repeat the name of the
    // search, or other guilds would be mixed in.
    EXPECT_EQ(game.sent("union", "searcheUnion")["start"].toInt(), 30);
    EXPECT_TRUE(game.reads("nameLabel", "帮32"));
    // All 32 guilds are loaded, so there is nothing more to fetch.
    EXPECT_FALSE(game.sees("getMore_tag"));

    game.answer("union", "applyUnion", R"({"err": "", "rtnObj": {"success": 0}})");
    const auto apply = [&](const char* guild) { game.tapAndWait("applyBtn", guild); };
    // The first three applications are sent, and the fourth is stopped by the client. A second tap
    // on 帮31 then withdraws its application, which is the fourth request and makes room for 帮29 as
    // the fifth.
    for (const char* guild : {"帮32", "帮31", "帮30", "帮29"}) apply(guild);
    EXPECT_EQ(game.timesSent("union", "applyUnion"), 3) << "Only three applications may be open at a time.";
    apply("帮31");
    apply("帮29");
    EXPECT_EQ(game.timesSent("union", "applyUnion"), 5) << "One application was withdrawn.";
}

TEST(Guild, GuildTextsCanBeChangedIfTheServersAllowIt) {
    TestGame game;
    game.open(GuildScreen).seconds(0.5);
    EXPECT_TRUE(game.sees("tag_baihu_btn"));
    player().updateServerSwitches(Json::object({{"bangpaigonggao", 0}, {"gvg_battle", 0}}));
    postNotice(guildChangedNotice);
    game.frames(1);
    EXPECT_FALSE(game.sees("modify_btn"));
    EXPECT_FALSE(game.sees("tag_baihu_btn")) << "This server has no battle for the city.";
    player().updateServerSwitches(Json::object({{"bangpaigonggao", 1}}));
    postNotice(guildChangedNotice);
    game.frames(1).tap("modify_btn").seconds(0.5);
    auto& field = game.node<TextField>("textField");
    // Each text is refused by the client for a reason of its own. The text must stay in the field,
    // so that the player can correct it.
    const struct {
        std::string text;
        const char* told;
    } refused[] = {{"", "输入内容不能为空"}, {"   ", "内容含有敏感字，请重新输入"}, {"好酒😀", "名号中含有非法字符"}};
    for (const auto& one : refused) {
        field.setText(one.text);
        game.tap("confirmBtn").seconds(0.3);
        EXPECT_TRUE(game.sees(one.told)) << one.text;
        EXPECT_EQ(field.text(), one.text);
        // Lets the message disappear, so that the next round cannot mistake it for its own.
        game.seconds(3);
    }
    EXPECT_EQ(game.timesSent("union", "modifyUnionInfo"), 0);
    field.setText("今晚烧烤，人人有份");
    game.shot("text").tapAndWait("confirmBtn");
    EXPECT_TRUE(game.sees("修改成功"));
    EXPECT_TRUE(game.reads("guild_note_lbl", "今晚烧烤，人人有份"));
    // Opening the guild again shows that the servers have kept the text, not just the label.
    game.open(HomeScreen).open(GuildScreen);
    EXPECT_EQ(ownGuild().memberMessage(), "今晚烧烤，人人有份");
}

TEST(Guild, OfficersCanChooseWhenTheFeastBegins) {
    TestGame game;
    game.open(GuildScreen).seconds(0.5);
    player().updateServerSwitches(Json::object({{"bangpaizidong", 1}}));
    game.tap("manager_btn").seconds(0.5).tapAndWait("autotime_btn");
    // Three steps of ten lead past the end of the day from any hour, so the value must stop at 23.
    game.tap("hourBtn").seconds(0.5).tap("moreTenBtn").tap("moreTenBtn").tap("moreTenBtn").frames(1);
    EXPECT_TRUE(game.reads("valueLabel", "23"));
    game.tap("moreBtn").seconds(0.3);
    EXPECT_TRUE(game.sees("小时已是最大值"));
    // Five single steps lead from 23 to 18. Minutes can be changed only in tens, so three steps
    // give 30, and the request states 18 * 60 + 30 = 1110 minutes.
    for (int i = 0; i < 5; ++i) game.tap("lessBtn");
    game.tap("confirmBtn").seconds(0.5).tap("minuteBtn").seconds(0.5);
    EXPECT_FALSE(game.sees("moreBtn"));
    for (int i = 0; i < 3; ++i) game.tap("moreTenBtn");
    game.tap("confirmBtn").seconds(0.5).tap("setBtn").seconds(0.5).tapAndWait("确定");
    EXPECT_EQ(game.sent("union", "setActivity")["time"].toInt(), 18 * 60 + 30);
    EXPECT_TRUE(game.sees("18:30"));
    game.tapAndWait("cancelTimeBtn");
    EXPECT_FALSE(game.sees("18:30"));
}

TEST(Guild, GuildScreensShowTheResultOfRequestsWithALostReply) {
    TestGame game;
    // Loses the first reply to this action and taps the button that sends it. The servers have
    // done their part, so the screen must show the result as if the reply had come.
    const auto lost = [&](const char* action, const char* button) {
        game.answer("union", action, "#once\n#lost").tapAndWait(button).answered().seconds(0.5);
    };
    player().loginDetails.account = "yunzhong";
    game.open(GuildScreen).open(GuildDonationScreen).seconds(0.5);
    const int level = ownGuild().buildingLevel();
    game.tap("levelup_btn").seconds(0.5);
    lost("unionLevelUp", "确定");
    // Exactly one level more also shows that the upgrade was not sent twice.
    EXPECT_EQ(ownGuild().buildingLevel(), level + 1);
    game.gone("取消");

    game.open(GuildMembersScreen).seconds(0.5).tap("job_btn", "韩一刀").seconds(0.5);
    lost("setposition", "cancel_assistant_btn");
    game.gone("帮众管理");
    game.tap("job_btn", "韩一刀").seconds(0.5);
    EXPECT_TRUE(game.sees("set_assistant_btn")) << "This member must no longer be the deputy.";
    game.back().seconds(0.5);

    // The steps build on one another: the leader must give up the post before leaving, and must
    // have left before founding another guild.
    game.tap("manager_btn").seconds(0.5).tap("demise_btn").seconds(0.5);
    lost("abdication", "确定");
    EXPECT_NE(ownGuild().ownPost(), GuildPost::Leader);
    game.gone("帮务");

    game.account("gold", 90000).account("recharged", 500);
    game.tap("job_btn").seconds(0.5).tap("exit_btn").seconds(0.5);
    lost("exitUnion", "确定");
    game.tap("createGuildBtn").seconds(0.5).tap("nameField").type("听松阁");
    // The gold was set on the servers' side above, and the client must learn of it too, or it
    // would not offer to pay.
    player().updateMoney({.gold = 90000});
    game.tapAndWait("confirmBtn");
    EXPECT_TRUE(game.sees("花费88888元宝"));
    lost("createUnion", "确定");
    EXPECT_EQ(ownGuild().name(), "听松阁");
    // The price is taken once, which leaves 1112.
    EXPECT_EQ(player().gold(), 90000 - 88888);
}

TEST(Guild, GuildScreensShowTheSamePageAfterAResize) {
    TestGame game;
    game.open(GuildScreen);
    const struct {
        ScreenId screen;
        const char* seen;
    } cases[] = {{GuildMembersScreen, "reject_total_btn"}, {GuildShopScreen, "淬炼石"}};
    // The window grows by 100 in each round, to 1060 and then 1160, so each round is a real change
    // of size. The chosen tab must survive it.
    int height = 960;
    for (const auto& c : cases) {
        game.open(c.screen).seconds(0.5).tapAndWait("tab2");
        EXPECT_TRUE(game.sees(c.seen));
        game.pilot.resizeWindow(640, height += 100);
        game.seconds(2).answered().seconds(0.5);
        EXPECT_EQ(scenes().topScene()->size().height, float(height));
        EXPECT_TRUE(game.sees(c.seen));
    }
}

TEST(Guild, TheBadgeForApplicantsStaysWhileTheDragonIsAwake) {
    TestGame game;
    game.answer("chat", "unread", R"({"err": "", "unionBossState": 2, "unionId": 1})").open(HomeScreen);
    // The reply about unread messages mentions the boss but no applications, so the badge must
    // neither be cleared by it nor by the change of screens. Only when the post is known to be
    // that of a plain member does it go.
    player().setBadgeCount(Badge::GuildApplications, 2);
    game.open(MailScreen).open(HomeScreen).answered();
    EXPECT_EQ(player().badgeCount(Badge::GuildApplications), 2) << "The player's post is not known yet.";
    ownGuild().applyUpdate({.post = int(GuildPost::Member)});
    EXPECT_EQ(player().badgeCount(Badge::GuildApplications), 0) << "Members without a post cannot answer applications.";
}

TEST(Guild, EndlessNamesCoverNothingInTheRankingAndTheMainHall) {
    // The names are far longer than any label, so they show whether the layout limits them or lets
    // them push other nodes away.
    std::string endless;
    for (int i = 0; i < 5000; ++i) endless += "长";
    const auto replyWith = [](const char* key, const Json& list) {
        return Json::object({{"err", ""}, {"rtnObj", Json::object({{key, list}})}}).toJson();
    };
    TestGame game;
    const Json guild = Json::object({{"id", "1"}, {"name", endless}, {"leaderName", endless}, {"sumAttack", 7777}});
    game.answer("union", "showUnionRank", replyWith("unionList", Json::array({guild})));
    game.open(GuildListScreen).seconds(0.5).tapAndWait("rankBtn");
    EXPECT_LT(game.node("factsLabel").size().height, 70) << "at most two lines";

    game.answer("union", "enterMainBuilding", replyWith("dynamciList", Json::array({Json::array({endless, 0, 0, 5})})));
    game.open(GuildScreen).seconds(0.5).tapAndWait("tag_dadian_btn");
    const Node &name = game.node("name_lbl"), &funds = game.node("coin_lbl");
    // Compares the right end of the name with the left edge of the funds. Both are converted to
    // scene coordinates, since the labels may have different parents.
    EXPECT_LE(name.toScene({name.size().width, 0}).x, funds.toScene({}).x);
}
