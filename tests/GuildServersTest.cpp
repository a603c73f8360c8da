/*
 * Sends requests in the names of several accounts to simulated servers, lets time pass with
 * later(), and checks what each player is told afterwards. The fixture's helpers cover the three
 * steps that recur: finding a row in the member list, applying to a guild by its name, and
 * founding one. Where a situation would take too long to play out, the tests write account fields
 * through players.account() or act on the guild record from ownGuildOf(). The order of requests is
 * part of what is tested, because a visit by the leader or the passing of a deadline changes what
 * the next player sees.
 */
#include "standin/Guild.h"
#include "standin/Opponents.h"
#include "tests/ServerTest.h"

// Tests the guilds of the stand-in servers, as several players share them.
namespace {

struct GuildServers : ServerTest {
    // Gives the row of the account `of` as `who` sees it, or a null value if the list has no such
    // row. Where a missing row must not pass for a zero, the tests ask for isNull() or read the
    // number with toInt(-1).
    Json member(const std::string& who, const std::string& of) {
        for (const Json& one : askAs(who, "union.showAllMember")["rtnObj"]["roleUnionList"])
            if (one["roleAcc"].toString() == of) return one;
        return {};
    }
    // The request needs the guild's id, so the name is looked up in the list that enterUnion
    // returns. A name that is not in this list sends no application and reports nothing, which
    // shows only in a later expectation.
    void applyTo(const std::string& who, const std::string& guild) {
        for (const Json& one : askAs(who, "union.enterUnion")["rtnObj"]["unionList"])
            if (one["name"].toString() == guild) askAs(who, "union.applyUnion", {{"uid", one["id"]}, {"type", 0}});
    }
    // Gives the player the gold for it, and the earlier payments without which it is refused.
    Json foundGuild(const std::string& who, const std::string& guild) {
        players.account(who)["gold"] = 1'000'000;
        players.account(who)["recharged"] = 100;
        return askAs(who, "union.createUnion", {{"name", guild}});
    }
};

}  // namespace

TEST_F(GuildServers, GuildMembersSeeWhatOthersDo) {
    // The funds are read first, so that the test depends on the increase and not on the amount the
    // guild starts with.
    const long long before = askAs("gaoshan", "union.enterMainBuilding")["rtnObj"]["currentUnionMoney"].toLong();
    EXPECT_EQ(member("gaoshan", "yunzhong")["todayIsCon"].toInt(), 0);
    askAs("yunzhong", "union.unionDonate", {{"unionid", 7}, {"donatetype", 2}});
    askAs("yunzhong", "chat.send", {{"type", 3}, {"msg", "谁来帮忙？"}});

    const Json hall = askAs("gaoshan", "union.enterMainBuilding")["rtnObj"], giver = member("gaoshan", "yunzhong");
    // A donation of type 2 adds 5000 to the guild's funds, while the giver's own row states a cost
    // of 50.
    EXPECT_EQ(hall["currentUnionMoney"].toLong(), before + 5000);
    EXPECT_EQ(hall["dynamciList"][0][0].toString(), "云中客");
    EXPECT_EQ(hall["isCon"].toInt(), 0) << "This player has not donated today.";
    EXPECT_EQ(giver["todayIsCon"].toInt(), 1);
    EXPECT_EQ(giver["costMoney"].toInt(), 50);
    EXPECT_LT(double(nowSeconds()) - giver["hertLastTime"].toDouble(), 540) << "The member must count as online.";
    EXPECT_EQ(askAs("gaoshan", "union.showDynamicList")["rtnObj"]["dynamicList"][0]["roleAcc"].toString(), "yunzhong");
    // Searches the whole chat reply as text, so the place of the message within the reply does not
    // matter. Type 3 is the channel the message was sent to, and the same question put to two
    // players shows where it ends.
    const auto hears = [&](const std::string& who) {
        return askAs(who, "chat.list", {{"type", 3}})["1"].toJson().find("谁来帮忙") != std::string::npos;
    };
    EXPECT_TRUE(hears("gaoshan"));
    EXPECT_FALSE(hears("suwanqing")) << "This player belongs to another guild.";
}

TEST_F(GuildServers, GuildApplicationsReachThoseWhoCanAnswerThem) {
    // The leader asks the servers something here, unlike in
    // ApplicationsAreAnsweredWhileTheGuildLeaderIsAway. There the same guild accepts an applicant
    // after 3600 seconds, while here the application is still open after 7200.
    askAs("yunzhong", "union.enterUnion");
    const auto waiting = [&](const std::string& who) { return askAs(who, "usr.heart")["5"]["applyNum"].toInt(); };
    const int before = waiting("yunzhong");
    applyTo("duguyan", "聚义堂");
    EXPECT_EQ(waiting("yunzhong"), before + 1);
    EXPECT_EQ(waiting("gaoshan"), 0) << "This member has no post.";
    later(7200);
    EXPECT_FALSE(askAs("duguyan", "union.enterUnion")["rtnObj"]["inUnion"].toBool())
        << "The leader is a player, who must decide.";
    // Applications are answered by the applicant's role id, not by the account name. Type 0
    // accepts.
    askAs("yunzhong", "union.handleApply", {{"applyRoleId", players.account("duguyan")["id"]}, {"type", 0}});
    EXPECT_TRUE(askAs("duguyan", "union.enterUnion")["rtnObj"]["inUnion"].toBool());
    EXPECT_FALSE(member("yunzhong", "duguyan").isNull());
    askAs("yunzhong", "union.kcikRole", {{"appRoleId", players.account("duguyan")["id"]}});
    // An expelled player gets an error code instead of an empty member list.
    EXPECT_EQ(askAs("duguyan", "union.showAllMember")["errCode"].toInt(), 1700002);
    EXPECT_EQ(askAs("duguyan", "mail.mlist", {{"type", 3}})["mailList"][0]["paras"][0]["str"].toString(), "聚义堂")
        << "The letter must name the guild.";
}

TEST_F(GuildServers, ApplicationsAreAnsweredWhileTheGuildLeaderIsAway) {
    const auto isIn = [&] { return askAs("anna", "union.enterUnion")["rtnObj"]["inUnion"].toBool(); };
    players.account("anna")["name"] = "安娜";
    applyTo("anna", "聚义堂");
    // Two waits of 1800 seconds enclose the limit: half an hour is not enough for an answer, a
    // full hour is.
    later(1800);
    EXPECT_FALSE(isIn());
    later(1800);
    EXPECT_TRUE(isIn());
}

TEST_F(GuildServers, AnAbsentGuildLeaderIsReplacedUnlessHeReturns) {
    askAs("yunzhong", "union.showAllMember");  // This is the leader's last visit.
    // This is ten seconds short of five days, so no takeover may be offered yet. The next wait of
    // ten seconds reaches the limit exactly, which must already count.
    later(5 * 86400 - 10);
    EXPECT_FALSE(askAs("gaoshan", "union.enterUnion")["rtnObj"]["changeCover"].toBool());
    // This is not a mere query: it puts the asking player forward as a candidate and so starts the
    // takeover. It must not be called before the five days are over.
    const auto offers = [&] { return askAs("gaoshan", "union.coverLeader", {{"leaderId", 1}})["rtnObj"]; };
    later(10);
    EXPECT_EQ(offers()["names"].listSize(), 1u);
    // A takeover runs for 86400 seconds, so 10 are left after 86390.
    later(86390);
    EXPECT_EQ(askAs("gaoshan", "union.updateUnionLeader")["rtnObj"]["time"].toInt(), 10);
    // Any visit by the leader before the day is over ends the takeover. The five days of absence
    // then count anew from here.
    askAs("yunzhong", "union.enterUnion");
    EXPECT_FALSE(askAs("gaoshan", "union.updateUnionLeader")["rtnObj"].has("time")) << "The leader is back.";
    EXPECT_EQ(member("gaoshan", "yunzhong")["jopType"].toInt(), 3);

    later(5 * 86400);
    EXPECT_EQ(offers()["names"].listSize(), 1u);
    later(86400);
    // The day is over, so this request finds the change made: it reports neither an error nor a
    // remaining time. The candidate then has post 3 and the old leader post 0.
    const Json told = askAs("gaoshan", "union.updateUnionLeader");
    EXPECT_EQ(told["err"].toString(), "");
    EXPECT_FALSE(told["rtnObj"].has("time"));
    EXPECT_EQ(member("gaoshan", "gaoshan")["jopType"].toInt(), 3);
    EXPECT_EQ(member("gaoshan", "yunzhong")["jopType"].toInt(), 0);
}

TEST_F(GuildServers, AGuildLeaderWhoReturnsTooLateHasLostHisPost) {
    askAs("yunzhong", "union.showAllMember");
    later(5 * 86400);
    askAs("gaoshan", "union.coverLeader", {{"leaderId", 1}});
    later(86400 + 60);
    // A visit by the leader cancels a takeover that is still running. One that is overdue by a
    // minute must therefore be settled before his visit is counted, or he would keep the post.
    EXPECT_EQ(askAs("yunzhong", "union.enterUnion")["rtnObj"]["union"]["jopType"].toInt(), 0)
        << "The post must be lost even if the old leader asks first.";
    EXPECT_EQ(member("yunzhong", "gaoshan")["jopType"].toInt(), 3);
}

TEST_F(GuildServers, TheWeeklyGuildGiftIsOnlyForMembersOfSeveralDays) {
    applyTo("duguyan", "落霞谷");
    // A minute is enough here, since this guild is led by an NPC who accepts applicants without a
    // player's decision.
    later(60);
    ASSERT_TRUE(askAs("duguyan", "union.enterUnion")["rtnObj"]["inUnion"].toBool());
    players.account("duguyan")["contribution"] = 5000;
    // Each call really tries to take the gift and pays for it on success, so the number of calls
    // matters. The final 4500 is 5000 less one payment of 500, which also shows that the refused
    // attempt cost nothing.
    const auto taken = [&] { return askAs("duguyan", "union.getReward", {{"id", 1}})["err"].toString().empty(); };
    EXPECT_FALSE(taken());
    later(5 * 86400);
    EXPECT_TRUE(taken());
    EXPECT_EQ(players.account("duguyan")["contribution"].toInt(), 4500);
}

TEST_F(GuildServers, GuildsLedByNpcsHaveAFeastEveryEvening) {
    // The second entry of the list is the feast. Its isOpen is 1 before the feast, 0 while it runs
    // and 2 when it is over, so 0 is the state in which players can eat.
    const auto state = [&] {
        return askAs("suwanqing", "union.enterWelfare")["rtnObj"]["welfList"][1]["isOpen"].toInt();
    };
    EXPECT_EQ(state(), 1);
    // Moves the clock to half a minute past 20:00. At 10:00, for example, this would be 72000 -
    // 36000 + 30 = 36030 seconds.
    later(double(20 * 3600 - secondOfDay()) + 30);
    EXPECT_EQ(state(), 0);
    // The invitation depends on the player as well as on the feast: it disappears once this player
    // has eaten, although the feast goes on.
    const auto invited = [&] { return askAs("suwanqing", "chat.unread", {{"type", 1}})["bbqState"].toInt(); };
    EXPECT_EQ(invited(), 1);
    askAs("suwanqing", "union.getReward", {{"id", 2}});
    EXPECT_EQ(invited(), 0);
    later(7200);
    EXPECT_EQ(state(), 2);
}

TEST_F(GuildServers, AFeastAcrossMidnightCanBeJoinedOnce) {
    const auto eats = [&] { return askAs("gaoshan", "union.getReward", {{"id", 2}})["err"].toString().empty(); };
    askAs("gaoshan", "union.enterUnion");
    GuildAccount guild = ownGuildOf(players.account("gaoshan"));
    // The feast begins at 23:55, and the wait of 600 seconds below leads to 00:05 of the next day.
    // If meals were counted by calendar day, the player could eat twice at this one feast.
    later(double(86400 - secondOfDay()) - 300);
    startFeast(guild, nowSeconds());
    EXPECT_TRUE(eats());
    later(600);
    EXPECT_FALSE(eats());
    later(86400);
    startFeast(guild, nowSeconds());
    EXPECT_TRUE(eats()) << "This is another feast.";
}

TEST_F(GuildServers, TheGuildLogListsTheNewestEntriesFirst) {
    GuildAccount guild = ownGuildOf(players.account("gaoshan"));
    guild.addLogEntry(players.account("gaoshan"), GuildAccount::LogEvent::Feast, {});
    // This older entry is added later.
    guild.addLogEntry(players.account("gaoshan"), GuildAccount::LogEvent::Left, {}, nowMs() - 5'000'000);
    std::vector<long long> times;
    for (const Json& one : guild["log"]) times.push_back(one["createTime"].toLong());
    // With std::greater, equal times are in order too, so entries of the same millisecond cannot
    // fail the test.
    EXPECT_TRUE(std::ranges::is_sorted(times, std::greater()));
}

TEST_F(GuildServers, FoundersOfAGuildStartWithoutContributions) {
    // The player must have contributed something to the old guild, or the zero at the end would
    // prove nothing.
    EXPECT_GT(member("gaoshan", "tiewuhen")["totalContribute"].toLong(), 0);
    askAs("tiewuhen", "union.exitUnion");
    later(86400);
    foundGuild("tiewuhen", "新人帮");
    EXPECT_EQ(member("tiewuhen", "tiewuhen")["totalContribute"].toInt(-1), 0);
}

TEST_F(GuildServers, NewGuildMembersStartWithoutContributions) {
    later(11 * 3600);
    GuildAccount guild = ownGuildOf(players.account("yunzhong"));
    std::vector<Account*> fresh;
    for (const std::string& name : accountsByPower(players.account("yunzhong")))
        if (Account& one = players.account(name); one["guild"].toInt() == 0) fresh.push_back(&one);
    // Without this check the loops below would have nothing to go through, and the test would pass
    // without testing anything.
    ASSERT_FALSE(fresh.empty());
    // These players are admitted directly, without an application, and the guild then answers a
    // request with them in it. Their contributions must still be zero after that.
    for (Account* one : fresh) guild.admit(*one);
    askAs("yunzhong", "union.showAllMember");
    for (Account* one : fresh) EXPECT_EQ((*one)["guildGiven"].toInt(), 0) << one->name;
}

TEST_F(GuildServers, AGuildEndsWithItsLastMember) {
    const auto guilds = [&] { return askAs("tiewuhen", "union.enterUnion")["rtnObj"]["totalNum"].toInt(); };
    askAs("tiewuhen", "union.exitUnion");
    const int before = guilds();
    // The second round founds a guild with the same name, which works only if the first one has
    // really ended.
    for (int time = 0; time < 2; ++time) {
        const Json founded = foundGuild("tiewuhen", "新人帮");
        EXPECT_EQ(founded["err"].toString(), "") << "The name of the guild must be free again.";
        EXPECT_EQ(guilds(), before + 1);
        askAs("tiewuhen", "union.cityWallList");
        // Makes the new guild the holder of the city. When the guild ends with its last member,
        // the city must not go on naming a holder that no longer exists.
        players.shared().storedValueFor("siege", "holder") = players.account("tiewuhen")["guild"];
        EXPECT_EQ(askAs("tiewuhen", "union.exitUnion")["rtnObj"]["success"].toInt(-1), 0);
        EXPECT_EQ(guilds(), before);
        later(86400);
        EXPECT_NE(askAs("yunzhong", "union.cityWallList")["rtnObj"]["union_name"].toString(), "新人帮");
    }
}

TEST_F(GuildServers, FoundingAGuildWithdrawsApplicationsElsewhere) {
    askAs("tiewuhen", "union.exitUnion");
    later(86400);
    // Asks as the leader of the guild applied to, because the list of applicants is his to see.
    // Ids are compared as text.
    const auto isApplying = [&] {
        const Json all = askAs("yunzhong", "union.showApplyList")["rtnObj"]["applyList"];
        const std::string id = players.account("tiewuhen")["id"].toString();
        return std::any_of(all.begin(), all.end(), [&](const Json& one) { return one["roleId"].toString() == id; });
    };
    applyTo("tiewuhen", "聚义堂");
    EXPECT_TRUE(isApplying());
    foundGuild("tiewuhen", "新人帮");
    EXPECT_FALSE(isApplying());

    // Old accounts may have joined another guild and left their own without a leader.
    players.account("tiewuhen")["guild"] = 7;
    EXPECT_GT(askAs("yunzhong", "union.showUnionRank")["rtnObj"]["unionList"].listSize(), 0u);
    players.account("yunzhong")["guildJob"] = 0;
    EXPECT_EQ(askAs("gaoshan", "union.enterUnion")["errCode"].toInt(), 0) << "Another member must lead the guild now.";
}

// Compares a member of a large guild with the founder of a guild of one.
TEST_F(GuildServers, RewardsForTheGuildBossDependOnTheHealthItLost) {
    // Plays a whole fight with a single attack by this player and returns the amount of the first
    // prize, or 0 if that prize is not of id 2. Each call moves the clock by 20 minutes.
    const auto earned = [&](const std::string& who) {
        askAs(who, "union.bossCreate");
        askAs(who, "union.bossPve");
        later(1200);  // The fight is over.
        const Json prizes = askAs(who, "union.bossResult")["rtnObj"]["awardAry"];
        return prizes[0]["id"].toInt() == 2 ? prizes[0]["n"].toLong() : 0;
    };
    EXPECT_GT(earned("gaoshan"), 60'000) << "The other members must have killed the boss.";
    players.account("anna")["name"] = "安娜";
    players.account("anna").raiseLevel(40);
    foundGuild("anna", "孤身帮");
    // Summoning the boss is paid from the guild's funds, which a new guild would have to collect
    // first.
    ownGuildOf(players.account("anna"))["funds"] = 1'000'000;
    const long long alone = earned("anna");
    EXPECT_GT(alone, 0);
    EXPECT_LT(alone, 2'000) << "One attack is a small part of the fight.";
}

TEST_F(GuildServers, AFeastOpensByItselfAtItsHour) {
    const Json hour = askAs("yunzhong", "union.enterWelfare")["rtnObj"]["welfList"][1];
    EXPECT_EQ(hour["isOpen"].toInt(), 1);
    // Times are given in minutes of the day, so 1 means 00:01. Id 1 is the feast, and id 2 is the
    // guild boss.
    askAs("yunzhong", "union.setActivity", {{"id", 1}, {"time", 1}});  // This hour has passed today.
    const auto open = [&] {
        return askAs("gaoshan", "union.enterWelfare")["rtnObj"]["welfList"][1]["isOpen"].toInt() == 0;
    };
    EXPECT_FALSE(open());
    // The clock goes to 00:00:30, before the chosen minute, and then to 00:01:30, after it. The
    // hour chosen today must neither open a feast at once nor be forgotten tomorrow.
    later(double(86400 - secondOfDay()) + 30);
    EXPECT_FALSE(open());
    later(60);
    EXPECT_TRUE(open());
}

TEST_F(GuildServers, GuildsLedByNpcsSummonTheBossAndFight) {
    players.account("duguyan")["lives"] = false;  // A person plays this account.
    applyTo("duguyan", "落霞谷");
    later(60);
    ASSERT_TRUE(askAs("duguyan", "union.enterUnion")["rtnObj"]["inUnion"].toBool());
    const auto state = [&] { return askAs("duguyan", "union.bossHistory")["rtnObj"]; };
    const auto log = [&] { return askAs("duguyan", "union.showDynamicList").toJson(); };
    EXPECT_EQ(state()["state"].toInt(), 1);
    // The servers state the hour in minutes, while the clock of the test counts seconds. The hour
    // must still lie ahead, or the wait below would be negative.
    const long long hour = state()["bossAutoTime"].toLong() * 60;
    ASSERT_GT(hour, secondOfDay());
    later(double(hour - secondOfDay()) - 1);
    EXPECT_EQ(askAs("duguyan", "chat.unread")["unionBossState"].toInt(), 1);
    // The last second before the hour is tested apart from the hour itself, so a summons that
    // comes early or late is noticed.
    later(1);
    EXPECT_EQ(askAs("duguyan", "chat.unread")["unionBossState"].toInt(), 2);
    EXPECT_GT(askAs("duguyan", "union.bossState")["rtnObj"]["stateObj"]["life"].toLong(), 0);
    EXPECT_NE(log().find("\"id\":16"), std::string::npos) << "The log must mention the summons.";
    later(1300);
    EXPECT_EQ(state()["state"].toInt(), 3) << "The boss must come once a day.";
    EXPECT_NE(log().find("\"id\":17"), std::string::npos) << "The log must mention that the boss was killed.";

    int alive = 0;
    // Each comparison adds 0 or 1, so this counts the stages in state 1. Exactly one of them may
    // be open to attack.
    for (const Json& stage : askAs("duguyan", "union.enterUnionCopy", {{"type", 0}})["fbList"])
        alive += stage["state"].toInt() == 1;
    EXPECT_EQ(alive, 1);
    const auto levels = [&] {
        const Json guild = askAs("duguyan", "union.enterUnion")["rtnObj"]["union"];
        return guild["level"].toInt() + guild["fblevel"].toInt() + guild["greenDragonTempleLevel"].toInt();
    };
    const int before = levels();
    // Five days pass with one visit on each. The sum that levels() returns is not needed here.
    for (int days = 0; days < 5; ++days, later(86400)) levels();
    EXPECT_GT(levels(), before) << "The guild must grow.";
}

TEST_F(GuildServers, GuildLeadersChooseTheHourOfTheBossAtTheGuildsCost) {
    const auto hall = [&] { return askAs("yunzhong", "union.bossHistory")["rtnObj"]; };
    askAs("yunzhong", "union.setActivity", {{"id", 2}, {"time", 1}});  // This hour has passed today.
    // Both amounts are read before the boss comes. Nobody sends bossCreate in this test, yet
    // exactly this cost must be missing from the funds afterwards.
    const long long funds = hall()["curUnionMoney"].toLong(), cost = hall()["createBossCost"].toLong();
    EXPECT_EQ(hall()["state"].toInt(), 1);
    later(double(86400 - secondOfDay()) + 90);
    EXPECT_EQ(hall()["state"].toInt(), 2);
    EXPECT_EQ(hall()["curUnionMoney"].toLong(), funds - cost);
}

TEST_F(GuildServers, GuildDungeonRewardsReachFormerMembers) {
    ask("gift.cList");
    // The damage is filed under the current week, so it must be written before the clock moves on.
    // The reward is due only when that week is over, and by then the player has left the guild.
    ownGuildOf(player).storedValueFor("damage", currentWeek()) =
        Json::object({{player.name, Json::object({{"damage", 1'000'000'000}})}});
    ownGuildOf(player).dismiss(player);
    ASSERT_EQ(player["guild"].toInt(), 0);
    later(7 * 86400);
    ask("gift.cList");
    constexpr int ofDungeon = 17;
    EXPECT_EQ(waitingRewards(player, ofDungeon).size(), 1u);
}

TEST_F(GuildServers, GuildDungeonBossesReturnWeeklyButTheirChestsDoNot) {
    constexpr int ofDungeon = 17;
    ask("gift.cList");
    for (int week = 0; week < 2; ++week) {
        // A life of 0 marks the boss as killed, and the log names the player as one who fought it.
        // After a week the life must be null again, which means a fresh boss. The waiting rewards
        // must still number one after the second kill.
        ownGuildOf(player).storedValueFor("stage", "1001.life") = 0;
        ownGuildOf(player).storedValueFor("stage", "1001.log") = Json::array({Json::object({{"acc", player.name}})});
        later(7 * 86400);
        ask("gift.cList");
        EXPECT_TRUE(ownGuildOf(player).storedValueFor("stage", "1001.life").isNull())
            << "the boss is missing in week " << week;
        EXPECT_EQ(waitingRewards(player, ofDungeon).size(), 1u) << "in week " << week;
    }
}

TEST_F(GuildServers, GuildBossRewardsAreEqualForThoseWhoLeaveAndStay) {
    askAs("gaoshan", "union.bossCreate");
    askAs("gaoshan", "union.bossPve");
    Accounts other{"standin/accounts"};
    // Copies the saved state in the middle of the fight, so that the same player can go two ways:
    // one copy asks for the result, while the other asks nothing until later and finds the reward
    // set aside. Both must get the same amount.
    other.load(players.saved());
    later(1200);
    const Json stayed = askAs("gaoshan", "union.bossResult")["rtnObj"]["awardAry"];
    ASSERT_GT(stayed.listSize(), 0u);
    later(600);
    askAs(other.account("gaoshan"), "gift.cList");
    EXPECT_EQ(other.account("gaoshan")["setAside"][0]["item"][0]["num"].toLong(), stayed[0]["n"].toLong());
}
