#include <gtest/gtest.h>

#include "standin/Account.h"
#include "standin/DesignTables.h"
#include "standin/Guild.h"
#include "standin/Opponents.h"

// Tests the guilds of the stand-in servers, as several players share them.
namespace {

// 1400040000 leaves 14400 when divided by 86400, which is 04:00 UTC and noon at UTC+8.
constexpr double noon = 1'400'040'000;  // UTC

struct GuildLife : testing::Test {
    GuildLife() {
        setDesignFolder("assets");
        setMachineDate(noon);
    }
    ~GuildLife() override { setMachineDate(0); }

    Json ask(const std::string& who, const std::string& request, const std::vector<Json::Entry>& values = {}) {
        return handleAsTransaction(all.account(who), request, Json::object(values));
    }
    // Gives the row about one member from the list that another player sees, or a null value if
    // the list does not name that member. The request counts as a visit of the player who asks.
    Json member(const std::string& who, const std::string& of) {
        for (const Json& one : ask(who, "union.showAllMember")["rtnObj"]["roleUnionList"])
            if (one["roleAcc"].toString() == of) return one;
        return {};
    }
    void later(double seconds) { setMachineDate(now += seconds); }
    // Finds the guild by name in the list offered to this player and applies there. It returns 0
    // without applying if no guild in the list has the name, so a misspelt name shows only in
    // later checks.
    int applyTo(const std::string& who, const std::string& guild) {
        for (const Json& one : ask(who, "union.enterUnion")["rtnObj"]["unionList"]) {
            if (one["name"].toString() != guild) continue;
            ask(who, "union.applyUnion", {{"uid", one["id"]}, {"type", 0}});
            return one["id"].toInt();
        }
        return 0;
    }

    double now = noon;
    // As a member it is built before the constructor body sets the design folder and the date.
    // Both folders are relative paths, so the tests must run where assets and standin lie.
    Accounts all{"standin/accounts"};
};

}  // namespace

TEST_F(GuildLife, GuildMembersSeeWhatOthersDo) {
    const long long before = ask("gaoshan", "union.enterMainBuilding")["rtnObj"]["currentUnionMoney"].toLong();
    EXPECT_EQ(member("gaoshan", "yunzhong")["todayIsCon"].toInt(), 0);
    ask("yunzhong", "union.unionDonate", {{"unionid", 7}, {"donatetype", 2}});
    ask("yunzhong", "chat.send", {{"type", 3}, {"msg", "谁来帮忙？"}});

    const Json hall = ask("gaoshan", "union.enterMainBuilding")["rtnObj"], giver = member("gaoshan", "yunzhong");
    // Donation type 2 is recorded as 50 for the giver and brings the guild 5000. Another member
    // reads both, so the two players share one guild.
    EXPECT_EQ(hall["currentUnionMoney"].toLong(), before + 5000);
    EXPECT_EQ(hall["dynamciList"][0][0].toString(), "云中客");
    EXPECT_EQ(hall["isCon"].toInt(), 0) << "This player has not donated today.";
    EXPECT_EQ(giver["todayIsCon"].toInt(), 1);
    EXPECT_EQ(giver["costMoney"].toInt(), 50);
    EXPECT_LT(now - giver["hertLastTime"].toDouble(), 540) << "The member must count as online.";
    EXPECT_EQ(ask("gaoshan", "union.showDynamicList")["rtnObj"]["dynamicList"][0]["roleAcc"].toString(), "yunzhong");
    const auto hears = [&](const std::string& who) {
        return ask(who, "chat.list", {{"type", 3}})["1"].toJson().find("谁来帮忙") != std::string::npos;
    };
    EXPECT_TRUE(hears("gaoshan"));
    EXPECT_FALSE(hears("suwanqing")) << "This player belongs to another guild.";
}

TEST_F(GuildLife, GuildApplicationsReachThoseWhoCanAnswerThem) {
    // The leader has visited, so the application waits for a decision even after 7200 seconds. In
    // the next test the leader never asks, and an hour is enough.
    ask("yunzhong", "union.enterUnion");
    const auto waiting = [&](const std::string& who) { return ask(who, "usr.heart")["5"]["applyNum"].toInt(); };
    const int before = waiting("yunzhong");
    applyTo("duguyan", "聚义堂");
    EXPECT_EQ(waiting("yunzhong"), before + 1);
    EXPECT_EQ(waiting("gaoshan"), 0) << "This member has no post.";
    later(7200);
    EXPECT_FALSE(ask("duguyan", "union.enterUnion")["rtnObj"]["inUnion"].toBool())
        << "The leader is a player, who must decide.";
    ask("yunzhong", "union.handleApply", {{"applyRoleId", all.account("duguyan")["id"]}, {"type", 0}});
    EXPECT_TRUE(ask("duguyan", "union.enterUnion")["rtnObj"]["inUnion"].toBool());
    EXPECT_FALSE(member("yunzhong", "duguyan").isNull());
    ask("yunzhong", "union.kcikRole", {{"appRoleId", all.account("duguyan")["id"]}});
    EXPECT_EQ(ask("duguyan", "union.showAllMember")["errCode"].toInt(), 1700002);
    EXPECT_EQ(ask("duguyan", "mail.mlist", {{"type", 3}})["mailList"][0]["paras"][0]["str"].toString(), "聚义堂")
        << "The letter must name the guild.";
}

TEST_F(GuildLife, ApplicationsAreAnsweredWhileTheGuildLeaderIsAway) {
    const auto isIn = [&] { return ask("anna", "union.enterUnion")["rtnObj"]["inUnion"].toBool(); };
    all.account("anna")["name"] = "安娜";
    applyTo("anna", "聚义堂");
    // Half an hour is too short and a full hour is enough: 1800 + 1800 = 3600 seconds.
    later(1800);
    EXPECT_FALSE(isIn());
    later(1800);
    EXPECT_TRUE(isIn());
}

TEST_F(GuildLife, AnAbsentGuildLeaderIsReplacedUnlessHeReturns) {
    ask("yunzhong", "union.showAllMember");  // This is the leader's last visit.
    // The leader can be replaced after 5 days, checked 10 seconds before and exactly at that
    // moment. Only gaoshan asks in between, as a request by the leader would start the time again.
    later(5 * 86400 - 10);
    EXPECT_FALSE(ask("gaoshan", "union.enterUnion")["rtnObj"]["changeCover"].toBool());
    const auto offers = [&] { return ask("gaoshan", "union.coverLeader", {{"leaderId", 1}})["rtnObj"]; };
    later(10);
    EXPECT_EQ(offers()["names"].size(), 1u);
    // The leader has one more day to return: after 86390 of 86400 seconds, 10 are left. The visit
    // below then ends the replacement.
    later(86390);
    EXPECT_EQ(ask("gaoshan", "union.updateUnionLeader")["rtnObj"]["time"].toInt(), 10);
    ask("yunzhong", "union.enterUnion");
    EXPECT_FALSE(ask("gaoshan", "union.updateUnionLeader")["rtnObj"].has("time")) << "The leader is back.";
    EXPECT_EQ(member("gaoshan", "yunzhong")["jopType"].toInt(), 3);

    later(5 * 86400);
    EXPECT_EQ(offers()["names"].size(), 1u);
    later(86400);
    const Json told = ask("gaoshan", "union.updateUnionLeader");
    EXPECT_EQ(told["err"].toString(), "");
    EXPECT_FALSE(told["rtnObj"].has("time"));
    EXPECT_EQ(member("gaoshan", "gaoshan")["jopType"].toInt(), 3);
    EXPECT_EQ(member("gaoshan", "yunzhong")["jopType"].toInt(), 0);
}

TEST_F(GuildLife, AGuildLeaderWhoReturnsTooLateHasLostHisPost) {
    ask("yunzhong", "union.showAllMember");
    later(5 * 86400);
    ask("gaoshan", "union.coverLeader", {{"leaderId", 1}});
    // The day ended 60 seconds ago, but nobody has asked since. The servers must settle the change
    // before they count the old leader's request as a return.
    later(86400 + 60);
    EXPECT_EQ(ask("yunzhong", "union.enterUnion")["rtnObj"]["union"]["jopType"].toInt(), 0)
        << "The post must be lost even if the old leader asks first.";
    EXPECT_EQ(member("yunzhong", "gaoshan")["jopType"].toInt(), 3);
}

TEST_F(GuildLife, TheWeeklyGuildGiftIsOnlyForMembersOfSeveralDays) {
    applyTo("duguyan", "落霞谷");
    later(60);
    ASSERT_TRUE(ask("duguyan", "union.enterUnion")["rtnObj"]["inUnion"].toBool());
    all.account("duguyan")["contribution"] = 5000;
    const auto taken = [&] { return ask("duguyan", "union.getReward", {{"id", 1}})["err"].toString().empty(); };
    EXPECT_FALSE(taken());
    later(5 * 86400);
    EXPECT_TRUE(taken());
    // One gift costs 500, so 5000 becomes 4500. The refused attempt before must have cost nothing.
    EXPECT_EQ(all.account("duguyan")["contribution"].toInt(), 4500);
}

TEST_F(GuildLife, GuildsLedByNpcsHaveAFeastEveryEvening) {
    const auto state = [&] {
        return ask("suwanqing", "union.enterWelfare")["rtnObj"]["welfList"][1]["isOpen"].toInt();
    };
    EXPECT_EQ(state(), 1);
    // From noon this is 72000 - 43200 + 30 = 28830 seconds, half a minute after 20:00. isOpen goes
    // from 1 before the feast to 0 while it lasts and 2 when it is over.
    later(double(20 * 3600 - secondOfDay()) + 30);
    EXPECT_EQ(state(), 0);
    const auto invited = [&] { return ask("suwanqing", "chat.unread", {{"type", 1}})["bbqState"].toInt(); };
    EXPECT_EQ(invited(), 1);
    ask("suwanqing", "union.getReward", {{"id", 2}});
    EXPECT_EQ(invited(), 0);
    later(7200);
    EXPECT_EQ(state(), 2);
}

TEST_F(GuildLife, AFeastAcrossMidnightCanBeJoinedOnce) {
    const auto eats = [&] { return ask("gaoshan", "union.getReward", {{"id", 2}})["err"].toString().empty(); };
    ask("gaoshan", "union.enterUnion");
    GuildAccount guild = ownGuildOf(all.account("gaoshan"));
    // Five minutes before midnight. The 600 seconds below lead into the next day, yet the feast is
    // still the same, so a check by date alone would let the player eat twice.
    later(double(86400 - secondOfDay()) - 300);
    startFeast(guild, nowSeconds());
    EXPECT_TRUE(eats());
    later(600);
    EXPECT_FALSE(eats());
    later(86400);
    startFeast(guild, nowSeconds());
    EXPECT_TRUE(eats()) << "This is another feast.";
}

TEST_F(GuildLife, TheGuildLogListsTheNewestEntriesFirst) {
    GuildAccount guild = ownGuildOf(all.account("gaoshan"));
    guild.addLogEntry(all.account("gaoshan"), GuildAccount::LogEvent::Feast, {});
    // This older entry is added later.
    guild.addLogEntry(all.account("gaoshan"), GuildAccount::LogEvent::Left, {}, nowMs() - 5'000'000);
    // The older entry lies 5000 seconds back. It must be sorted in by its time, not put in front
    // as the last one added.
    std::vector<long long> times;
    for (const Json& one : guild["log"]) times.push_back(one["createTime"].toLong());
    EXPECT_TRUE(std::ranges::is_sorted(times, std::greater()));
}

TEST_F(GuildLife, FoundersOfAGuildStartWithoutContributions) {
    EXPECT_GT(member("gaoshan", "tiewuhen")["totalContribute"].toLong(), 0);
    ask("tiewuhen", "union.exitUnion");
    later(86400);
    all.account("tiewuhen")["gold"] = 1'000'000;
    all.account("tiewuhen")["recharged"] = 100;
    ask("tiewuhen", "union.createUnion", {{"name", "新人帮"}});
    // The default of -1 keeps a missing row or field from passing as 0.
    EXPECT_EQ(member("tiewuhen", "tiewuhen")["totalContribute"].toInt(-1), 0);
}

TEST_F(GuildLife, NewGuildMembersStartWithoutContributions) {
    // At 23:00 most of the day has passed, and nothing given during it may be credited to those
    // who join only now.
    later(11 * 3600);
    GuildAccount guild = ownGuildOf(all.account("yunzhong"));
    std::vector<Account*> fresh;
    for (const std::string& name : accountsByPower(all.account("yunzhong")))
        if (Account& one = all.account(name); one["guild"].toInt() == 0) fresh.push_back(&one);
    for (Account* one : fresh) guild.admit(*one);
    ask("yunzhong", "union.showAllMember");
    for (Account* one : fresh) EXPECT_EQ((*one)["guildGiven"].toInt(), 0) << one->name;
}

TEST_F(GuildLife, AGuildEndsWithItsLastMember) {
    const auto guilds = [&] { return ask("tiewuhen", "union.enterUnion")["rtnObj"]["totalNum"].toInt(); };
    ask("tiewuhen", "union.exitUnion");
    all.account("tiewuhen")["gold"] = 1'000'000;
    all.account("tiewuhen")["recharged"] = 100;
    const int before = guilds();
    // The second round founds a guild of the same name, which works only if the first one has gone
    // entirely.
    for (int time = 0; time < 2; ++time) {
        const Json founded = ask("tiewuhen", "union.createUnion", {{"name", "新人帮"}});
        EXPECT_EQ(founded["err"].toString(), "") << "The name of the guild must be free again.";
        EXPECT_EQ(guilds(), before + 1);
        ask("tiewuhen", "union.cityWallList");
        // The guild is made the holder of the city just before it ends, so its end must also free
        // the city.
        all.shared().storedValueFor("siege", "holder") = all.account("tiewuhen")["guild"];
        EXPECT_EQ(ask("tiewuhen", "union.exitUnion")["rtnObj"]["success"].toInt(-1), 0);
        EXPECT_EQ(guilds(), before);
        later(86400);
        EXPECT_NE(ask("yunzhong", "union.cityWallList")["rtnObj"]["union_name"].toString(), "新人帮");
    }
}

TEST_F(GuildLife, FoundingAGuildWithdrawsApplicationsElsewhere) {
    ask("tiewuhen", "union.exitUnion");
    later(86400);
    applyTo("tiewuhen", "聚义堂");
    all.account("tiewuhen")["gold"] = 1'000'000;
    all.account("tiewuhen")["recharged"] = 100;
    ask("tiewuhen", "union.createUnion", {{"name", "新人帮"}});
    const Json id = all.account("tiewuhen")["id"];
    for (const Json& one : ask("yunzhong", "union.showApplyList")["rtnObj"]["applyList"])
        EXPECT_NE(one["roleId"].toString(), id.toString());

    // Old accounts may have joined another guild and left their own without a leader.
    all.account("tiewuhen")["guild"] = 7;
    // Guild 7 is yunzhong's. The founder was moved there by hand, without exitUnion, so the guild
    // founded above has lost its only member, and the ranking must cope with that.
    EXPECT_GT(ask("yunzhong", "union.showUnionRank")["rtnObj"]["unionList"].size(), 0u);
    all.account("yunzhong")["guildJob"] = 0;
    EXPECT_EQ(ask("gaoshan", "union.enterUnion")["errCode"].toInt(), 0) << "Another member must lead the guild now.";
}

// Compares a member of a large guild with the founder of a guild of one.
TEST_F(GuildLife, RewardsForTheGuildDragonDependOnTheHealthItLost) {
    // Summons the dragon, attacks once and reads the first prize 20 minutes later. A first prize
    // with another id than 2 counts as 0.
    const auto earned = [&](const std::string& who) {
        ask(who, "union.bossCreate");
        ask(who, "union.bossPve");
        later(1200);  // The fight is over.
        const Json prizes = ask(who, "union.bossResult")["rtnObj"]["awardAry"];
        return prizes[0]["id"].toInt() == 2 ? prizes[0]["n"].toLong() : 0;
    };
    EXPECT_GT(earned("gaoshan"), 60'000) << "The other members must have killed the dragon.";
    all.account("anna")["name"] = "安娜";
    all.account("anna").raiseLevel(40);
    all.account("anna")["gold"] = 1'000'000;
    all.account("anna")["recharged"] = 100;
    ask("anna", "union.createUnion", {{"name", "孤身帮"}});
    ownGuildOf(all.account("anna"))["funds"] = 1'000'000;
    const long long alone = earned("anna");
    EXPECT_GT(alone, 0);
    EXPECT_LT(alone, 2'000) << "One attack is a small part of the fight.";
}

TEST_F(GuildLife, AFeastOpensByItselfAtItsHour) {
    const Json hour = ask("yunzhong", "union.enterWelfare")["rtnObj"]["welfList"][1];
    EXPECT_EQ(hour["isOpen"].toInt(), 1);
    ask("yunzhong", "union.setActivity", {{"id", 1}, {"time", 1}});  // This hour has passed today.
    const auto open = [&] {
        return ask("gaoshan", "union.enterWelfare")["rtnObj"]["welfList"][1]["isOpen"].toInt() == 0;
    };
    EXPECT_FALSE(open());
    // The time set above counts minutes after midnight. At 00:00:30 the feast is still closed, and
    // 60 seconds later, past 00:01, it is open.
    later(double(86400 - secondOfDay()) + 30);
    EXPECT_FALSE(open());
    later(60);
    EXPECT_TRUE(open());
}

TEST_F(GuildLife, GuildsLedByNpcsSummonTheDragonAndFight) {
    all.account("duguyan")["lives"] = false;  // A person plays this account.
    applyTo("duguyan", "落霞谷");
    later(60);
    ASSERT_TRUE(ask("duguyan", "union.enterUnion")["rtnObj"]["inUnion"].toBool());
    const auto state = [&] { return ask("duguyan", "union.bossHistory")["rtnObj"]; };
    const auto log = [&] { return ask("duguyan", "union.showDynamicList").toJson(); };
    EXPECT_EQ(state()["state"].toInt(), 1);
    // The hour is given in minutes of the day. It must lie ahead, or the wait below would be
    // negative.
    const long long hour = state()["bossAutoTime"].toLong() * 60;
    ASSERT_GT(hour, secondOfDay());
    later(double(hour - secondOfDay()) - 1);
    EXPECT_EQ(ask("duguyan", "chat.unread")["unionBossState"].toInt(), 1);
    later(1);
    EXPECT_EQ(ask("duguyan", "chat.unread")["unionBossState"].toInt(), 2);
    EXPECT_GT(ask("duguyan", "union.bossState")["rtnObj"]["stateObj"]["life"].toLong(), 0);
    EXPECT_NE(log().find("\"id\":16"), std::string::npos) << "The log must mention the summons.";
    later(1300);
    EXPECT_EQ(state()["state"].toInt(), 3) << "The dragon must come once a day.";
    EXPECT_NE(log().find("\"id\":17"), std::string::npos) << "The log must mention that the dragon was killed.";

    int alive = 0;
    for (const Json& stage : ask("duguyan", "union.enterUnionCopy", {{"type", 0}})["fbList"])
        alive += stage["state"].toInt() == 1;
    EXPECT_EQ(alive, 1);
    // Adds three levels, so that growth in one of them is enough.
    const auto levels = [&] {
        const Json guild = ask("duguyan", "union.enterUnion")["rtnObj"]["union"];
        return guild["level"].toInt() + guild["fblevel"].toInt() + guild["greenDragonTempleLevel"].toInt();
    };
    const int before = levels();
    // The sum is not used here: the call is made so that the servers are asked on each of the
    // days.
    for (int days = 0; days < 5; ++days, later(86400)) levels();
    EXPECT_GT(levels(), before) << "The guild must grow.";
}

TEST_F(GuildLife, GuildLeadersChooseTheDragonsHourAtTheGuildsCost) {
    const auto hall = [&] { return ask("yunzhong", "union.bossHistory")["rtnObj"]; };
    ask("yunzhong", "union.setActivity", {{"id", 2}, {"time", 1}});  // This hour has passed today.
    const long long funds = hall()["curUnionMoney"].toLong(), cost = hall()["createBossCost"].toLong();
    EXPECT_EQ(hall()["state"].toInt(), 1);
    later(double(86400 - secondOfDay()) + 90);
    EXPECT_EQ(hall()["state"].toInt(), 2);
    // The exact difference shows that the dragon was summoned once and paid for by the guild,
    // though nobody sent a summons.
    EXPECT_EQ(hall()["curUnionMoney"].toLong(), funds - cost);
}
