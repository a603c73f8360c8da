#include "data/Player.h"
#include "data/ServerClock.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/GuildBattle/GateAssignmentScene.h"
#include "game/GuildBattle/GuildBattle.h"
#include "net/Refetch.h"
#include "net/RequestFeedback.h"
#include "standin/Guild.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"
#include "ui/NetworkFeedback.h"

using enum ScreenId;
using GuildBattleServers = ServerTest;

namespace {

struct GuildBattleTest : testing::Test {
    TestGame game;

    // Opens the city in a phase: 1 peace, 2 preparation, 3 war. Players who come for the first time during a war must
    // attack.
    void enter(int phase) { game.account("siege", phase).open(HomeScreen).open(GuildBattleScreen).seconds(0.5); }
    void visit(const char* button) { game.tapAndWait(button); }

    // Prepares the reply about the city. The end of the phase comes in seconds and is sent as
    // whole milliseconds, so 1500000000 becomes 1500000000000. Doubled braces are single ones in
    // the reply, because fmt reads a single pair as a place for a value.
    void answerCity(int phase, double until) {
        game.answer(
            "union", "cityWallList",
            fmt::format(R"({{"err": "", "rtnObj": {{"union_name": "听雨楼", "union_level": 8, "fight_status": {},)"
                        R"("boss_died": 0, "time": {}}}}})",
                        phase, std::int64_t(until * 1000)));
    }
};

// Joins the names in the order of defendersAt(), so that one comparison checks both who stands at
// a gate and in which order.
std::string namesAt(int gate) {
    std::string names;
    for (const HoldingGuildMember& one : guildBattle().defendersAt(gate)) names += one.name;
    return names;
}

}  // namespace

TEST_F(GuildBattleTest, CityDefendersMoveAsTheServersSay) {
    game.open(HomeScreen);
    guildBattle().loadHoldingGuildMembers(Json::parse(R"({"union_member": 0, "role_card": [
        {"role_id": 1, "role_name": "甲", "attack": 100, "pos": 2}, {"role_id": 2, "role_name": "乙", "attack": 300, "pos": 2},
        {"role_id": 100038, "role_name": "丙", "attack": 200, "pos": 0}]})"));
    // Stronger defenders come first: 乙 attacks with 300 and 甲 with 100, although the reply lists
    // them the other way round.
    EXPECT_EQ(namesAt(2), "乙甲");
    // Role 100038 is the player, whose position is still 0. The move below takes this role to gate
    // 2, and ownGateNumber() must follow.
    EXPECT_EQ(guildBattle().ownGateNumber(), 0);
    // Role 9 is not among the loaded defenders, so its move must leave the others as they are.
    guildBattle().moveDefenders(
        Json::parse(R"([{"role_id": 2, "pos": 0}, {"role_id": 100038, "pos": 2}, {"role_id": 9, "pos": 1}])"));
    EXPECT_EQ(namesAt(2), "丙甲");
    EXPECT_EQ(namesAt(0), "乙");
    EXPECT_EQ(guildBattle().ownGateNumber(), 2);

    guildBattle().loadHolderAndPhase(Json::parse(R"({"union_name": "听雨楼", "union_level": 8, "fight_status": 3})"));
    guildBattle().loadHolderAndPhase(Json::parse(R"({"fight_status": 1})"));
    EXPECT_EQ(guildBattle().city().holderLevel, 8) << "Values that a reply leaves out must stay.";
    EXPECT_TRUE(guildBattle().isCityAtPeace());
}

TEST_F(GuildBattleTest, TheOpenCityShowsTheBeginningOfWarDespiteALostReply) {
    // Peace ends after 6 seconds. The 10 seconds below run past that end, so the screen asks for
    // the new phase by itself and gets no usable reply.
    answerCity(1, TestGame::date + 6);
    game.open(GuildBattleScreen).seconds(0.5);
    EXPECT_TRUE(game.sees("休战中"));
    game.answer("union", "cityWallList", "#cut").seconds(10).answered();
    EXPECT_TRUE(game.sees("休战中"));
    // Nothing is tapped from here on. The war appears only if the screen repeats its failed
    // request, for which it has 20 seconds.
    answerCity(3, TestGame::date + 3000);
    game.pilot.waitUntilVisible("交战中", 20);
}

TEST_F(GuildBattleTest, TheGuildCityOpensEvenIfTheServerRefusesGatesAndBeast) {
    // This first visit loads the beast. Without it, the checks after the refused visit would hold
    // even if old data were kept.
    enter(1);
    EXPECT_GT(guildBattle().beast().maxHealth, 0);
    game.answer("union", "cityWallInfo", "#refuse 6 no").answer("union", "guardInfo", "#refuse 6 no");
    enter(3);
    EXPECT_EQ(navigator().currentScreenId(), GuildBattleScreen);
    EXPECT_FALSE(guildBattle().knowsDefenders());
    EXPECT_EQ(guildBattle().beast().maxHealth, 0) << "Nothing of the earlier visit may be shown.";
    EXPECT_FALSE(game.sees("alarmLabel")) << "It is unknown whether a gate has fallen.";
    // An empty list is knowledge too: it says that no gate has a defender, whereas a refused
    // request says nothing.
    guildBattle().loadHoldingGuildMembers(Json::parse(R"({"role_card": []})"));
    postNotice(GuildBattle::changedNotice);
    game.seconds(0.5);
    EXPECT_TRUE(game.sees("alarmLabel")) << "Now it is known that nobody defends the gates.";
}

TEST_F(GuildBattleTest, GuildLeadersPostAndReplaceDefendersDuringPeace) {
    enter(1);
    const std::size_t before = guildBattle().defendersAt(4).size();
    visit("guild_door_btn");
    visit("增派守将");
    visit("驻守");
    EXPECT_EQ(guildBattle().defendersAt(4).size(), before + 1);
    game.back().seconds(0.5);
    const std::string first = guildBattle().defendersAt(4)[0].name;
    visit("替换");
    visit("驻守");
    EXPECT_TRUE(game.sees("增派守将")) << "The gate must be shown again.";
    EXPECT_EQ(guildBattle().defendersAt(4).size(), before + 1);
    EXPECT_EQ(namesAt(4).find(first), std::string::npos);
    const std::string now = namesAt(4);

    game.tap("增派守将").seconds(0.5);
    // The phase changes on the server after the choice has been opened, so the game still believes
    // in peace when 驻守 is tapped. The server has to stop the change, and the screen must move on
    // to the preparation.
    game.account("siege", 2);
    visit("驻守");
    game.pilot.waitUntilVisible("备战中", 10);
    EXPECT_EQ(namesAt(4), now) << "It is too late for a change.";
}

TEST_F(GuildBattleTest, DefendersOfAnotherGuildCannotBePosted) {
    enter(1);
    visit("guild_door_btn");
    visit("增派守将");
    // Without this check the test would also pass if the choice had never opened, since the last
    // expectation only asks that it is not on top.
    ASSERT_TRUE(dynamic_cast<GateAssignmentScene*>(scenes().topScene()));
    guildBattle().loadHoldingGuildMembers(Json::parse(
        R"({"union_member": 4, "role_card": [{"role_id": 1, "role_name": "甲", "attack": 100, "pos": 0}]})"));
    postNotice(GuildBattle::changedNotice);
    game.seconds(0.5);
    EXPECT_FALSE(dynamic_cast<GateAssignmentScene*>(scenes().topScene()))
        << "The defenders belong to the guild that has taken the city.";
}

// The choice of a defender requests the whole city, and may be closed before the last reply.
TEST_F(GuildBattleTest, TheGateReceivesRepliesThatTheScreenAboveItRequested) {
    answerCity(1, TestGame::date + 6);
    game.open(HomeScreen).open(GuildBattleScreen).seconds(0.5);
    visit("guild_door_btn");
    visit("增派守将");
    const std::string soonWar = R"({"err": "", "rtnObj": {"fight_status": 2, "time": 1500000000000}})";
    // The reply about the gates has no delay and can close the choice first. The phase follows 0.2
    // seconds later, when the screen that asked for it is gone, and the gate below must still show
    // it.
    game.answer("union", "cityWallList", "#delay 0.2\n" + soonWar)
        .answer("union", "cityWallInfo", R"({"err": "", "rtnObj": {"union_member": 4, "role_card": []}})");
    game.pilot.waitUntilVisible("备战中", 20);
    EXPECT_FALSE(dynamic_cast<GateAssignmentScene*>(scenes().topScene()));
}

TEST_F(GuildBattleTest, GuildMembersCanPostOnlyThemselves) {
    enter(1);
    game.account("guildJob", 0);
    enter(1);
    visit("guild_door_btn");
    game.tap("替换").seconds(0.5);
    EXPECT_TRUE(game.sees("只有帮主与副帮主可以替换守将"));
    visit("增派守将");
    EXPECT_EQ(guildBattle().ownGateNumber(), 4);
    // Comparing JSON text keeps the quotes of a string, so an id sent as "5" instead of 5 fails.
    EXPECT_EQ(game.sent("union", "lineup")["bid"].toJson(), game.account("id").toJson()) << "The id must be a number.";
    const int sent = game.timesSent("union", "lineup");
    game.tap("增派守将").seconds(0.5);
    EXPECT_TRUE(game.sees("您已驻守北门"));
    EXPECT_EQ(game.timesSent("union", "lineup"), sent);
    // The second argument picks the door labelled 西门 among several buttons of the same name.
    // Leaving one's gate for another has to be confirmed.
    game.back().seconds(0.5).tap("guild_door_btn", "西门").seconds(0.5).tap("增派守将").seconds(0.5);
    visit("确定");
    EXPECT_EQ(guildBattle().ownGateNumber(), 3);
}

TEST_F(GuildBattleTest, PatrolsTakeAndGiveTheirStatedAmounts) {
    game.account("gold", 99);
    enter(1);
    visit("patrol_btn");
    game.tap("xunluo_btn_2").seconds(0.5);
    EXPECT_TRUE(game.sees("元宝不足"));
    EXPECT_EQ(game.timesSent("union", "patrol"), 0);

    // Only the first request is refused. That tap must cost no energy, and the next one must cost
    // 20 both in the game and on the account.
    game.answer("union", "patrol", "#once\n#refuse 100006");
    const int energy = player().energy().current;
    visit("xunluo_btn_1");
    EXPECT_EQ(player().energy().current, energy);
    visit("xunluo_btn_1");
    EXPECT_EQ(player().energy().current, energy - 20);
    EXPECT_EQ(game.account("resisVal").toInt(), energy - 20);

    const long long exploits = game.account("exploits").toLong();
    // Moves the end of the patrol to second 1, far in the past, so that it is over at the next
    // visit.
    game.account("patrol", game.account("patrol").with({{"until", 1}}));
    enter(1);
    visit("patrol_btn");
    EXPECT_TRUE(game.sees("巡逻归来"));
    EXPECT_EQ(game.account("exploits").toLong(), exploits + 200);
    game.tap("确定").seconds(0.5).tap("closeBtn").seconds(0.5);
    visit("patrol_btn");
    EXPECT_FALSE(game.sees("巡逻归来"));
}

TEST_F(GuildBattleTest, PatrolsAreOnlyForTheGuildThatHoldsTheCity) {
    enter(3);
    visit("patrol_btn");
    game.seconds(20);  // The screen follows the war meanwhile.
    visit("xunluo_btn_1");
    EXPECT_TRUE(game.sees("只有占领城池的帮派才能巡逻"));
    EXPECT_EQ(game.timesSent("union", "patrol"), 0);
}

TEST_F(GuildBattleTest, PatrolRewardsAreFoundEvenIfTheirReplyIsLost) {
    const std::vector<ItemKind> presents = {ItemKind::Gift};
    setRequestFeedback(std::make_unique<NetworkFeedback>([] {}));
    enter(1);
    game.answer("union", "patrolStatus", "#cut").tap("patrol_btn").answered().frames(2);
    EXPECT_TRUE(game.sees(tr("@wangluoyc"))) << "This request changes nothing, so the error must be shown.";
    game.answer("union", "patrolStatus", "").seconds(6).answered().tap("closeBtn").seconds(0.5);

    // Brings the lists of gifts up to date first. Only then does an outdated list at the end prove
    // that the patrol's rewards caused it.
    refetch(*scenes().topScene(), outdatedListRequests(presents), [] {});
    game.answered();
    game.account("patrol", Json::object({{"kind", 2}, {"until", (long long)serverClock().now() + 4}}));
    visit("patrol_btn");
    EXPECT_TRUE(game.sees("巡逻中"));
    EXPECT_TRUE(outdatedListRequests(presents).empty());
    // The server carries out the first request after the patrol's end, but its reply never
    // arrives. The next request is answered normally, and the game must still notice that rewards
    // were paid.
    game.answer("union", "patrolStatus", "#once\n#lost");
    game.seconds(6).answered().seconds(4).answered();
    EXPECT_FALSE(game.sees("巡逻中"));
    EXPECT_FALSE(outdatedListRequests(presents).empty());
    EXPECT_TRUE(game.reads("titleLabel", "巡逻归来")) << "The rewards must be shown.";
}

TEST_F(GuildBattleTest, APatrolReplyWithoutRewardsShowsNone) {
    enter(1);
    game.account("patrol", Json::object({{"kind", 2}, {"until", (long long)serverClock().now() + 4}}));
    visit("patrol_btn");
    EXPECT_TRUE(game.sees("巡逻中"));
    // An outdated list alone must therefore not count as a sign that rewards have arrived.
    requestCounter().markAllDataOutdated();  // This includes lists that the patrol does not change.
    game.answer("union", "patrolStatus", R"({"err": "", "rtnObj": {"type": 0, "time": 0, "rtnAry": []}})");
    game.seconds(6).answered().seconds(1);
    EXPECT_FALSE(game.sees("巡逻中"));
    EXPECT_FALSE(game.sees("巡逻归来"));
}

TEST_F(GuildBattleTest, APatrolOfALostCityEndsWithoutRewards) {
    enter(1);
    game.account("patrol", Json::object({{"kind", 2}, {"until", (long long)serverClock().now() + 4}}));
    visit("patrol_btn");
    EXPECT_TRUE(game.sees("巡逻中"));
    // Unlike the reply in the test above, this one has no rtnAry at all, so the game must cope
    // with the missing list.
    game.answer("union", "patrolStatus", R"({"err": "", "rtnObj": {"type": 4, "time": 0}})").seconds(6).answered();
    EXPECT_FALSE(game.sees("巡逻中"));
    EXPECT_FALSE(game.sees("巡逻归来"));
}

TEST_F(GuildBattleTest, FallenDefendersRiseAfterTheWar) {
    game.open(HomeScreen);
    guildBattle().loadHoldingGuildMembers(
        Json::parse(R"({"role_card": [{"role_id": 1, "pos": 2, "died": 1}, {"role_id": 2, "pos": 2}]})"));
    // The list is loaded once and keeps its died mark. In war only role 2 stands, giving 1; in
    // peace the mark no longer counts, giving 2.
    for (const auto& [phase, standing] : {std::pair(3, 1), std::pair(1, 2)}) {
        guildBattle().loadHolderAndPhase(Json::object({{"fight_status", phase}}));
        EXPECT_EQ(guildBattle().standingDefenderCount(2), standing) << phase;
    }
}

TEST_F(GuildBattleTest, TheBeastIsUpdatedWithThePostedDefenders) {
    const auto answerBeast = [this](int secondGate) {
        game.answer("union", "guardInfo",
                    fmt::format(R"({{"err": "", "rtnObj": {{"curLife": 5, "maxLife": 9, "guards": [1, {}, 1, 1]}}}})",
                                secondGate));
    };
    answerBeast(1);
    enter(1);
    visit("city_btn");
    EXPECT_TRUE(game.reads("stateLabel2", "已激活"));
    game.back().seconds(0.5);
    // The new reply is seen only if the game asks about the beast again when its screen is opened
    // again.
    answerBeast(0);
    visit("city_btn");
    EXPECT_TRUE(game.reads("stateLabel2", "未激活"));
}

TEST_F(GuildBattleTest, RewardsOfTheGuildWarHaveADailyLimit) {
    enter(3);
    game.account("attack", 900000);
    // The limit is 200 exploits a day. With 190 already earned the first victory adds only 10, and
    // the second adds neither exploits nor silver.
    game.account("today.siegeExploits", 190);
    for (const auto& [exploits, silver] : {std::pair(10, 50), std::pair(0, 0)}) {
        const long long before = game.account("exploits").toLong(), purse = game.account("silver").toLong();
        enter(3);
        visit("guild_door_btn");
        visit("挑战");
        visit("enterBtn");
        visit("startBtn");
        // The account is checked while the fight is still running on the screen, as the rewards
        // are paid before the player has watched it.
        game.pilot.waitUntilVisible("skipBtn", 10);
        EXPECT_EQ(game.account("exploits").toLong() - before, exploits);
        EXPECT_EQ(game.account("silver").toLong() - purse, silver * game.account("level").toInt());
        game.seconds(3).tap("skipBtn").pilot.waitUntilVisible("胜利", 30);
        game.seconds(1).tap("确定").seconds(1);
    }
}

TEST_F(GuildBattleTest, KillingTheBeastConquersTheCity) {
    enter(3);
    EXPECT_FALSE(guildBattle().ownGuildHoldsCity());
    game.account("attack", 900000);
    const int standing = guildBattle().standingDefenderCount(4);
    visit("guild_door_btn");
    visit("挑战");
    visit("enterBtn");
    visit("startBtn");
    game.pilot.waitUntilVisible("skipBtn", 10);
    game.seconds(3).tap("skipBtn").pilot.waitUntilVisible("胜利", 30);
    game.seconds(1).tap("确定").seconds(1);
    EXPECT_TRUE(game.sees("已阵亡"));
    EXPECT_EQ(guildBattle().standingDefenderCount(4), standing - 1);
    game.back().seconds(0.5);

    // Thirty blows at most, so that a beast that does not die ends in a failed expectation rather
    // than an endless loop.
    for (int blows = 0; blows < 30 && !guildBattle().isBeastDead(); ++blows) {
        enter(3);
        visit("city_btn");
        visit("confirmBtn");
        if (game.sees("上阵中 0/6")) break;
        visit("startBtn");
        game.pilot.waitUntilVisible("skipBtn", 10);
        game.seconds(2);
        // A short fight may be over within the 2 seconds, and tapping a missing button would fail
        // the test.
        if (game.sees("skipBtn")) game.tap("skipBtn");
        game.pilot.waitUntilVisible("造成伤害", 30);
        game.seconds(0.5).tap("确定").seconds(0.5);
        EXPECT_EQ(game.account("siegeRests").listSize(), 0u) << "No hero has fallen.";
        game.account("siegeTired", 0);
    }
    EXPECT_TRUE(guildBattle().isBeastDead());
    EXPECT_TRUE(game.sees("城池已破"));
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("守城神兽已被击杀"));

    game.back().seconds(0.5);
    visit("shuchuBtn");
    EXPECT_TRUE(game.sees("最后一击"));
    game.tap("closeBtn").seconds(0.5);

    enter(1);
    EXPECT_TRUE(guildBattle().ownGuildHoldsCity());
    EXPECT_GE(game.account("setAside").listSize(), 1u) << "The player's position must be rewarded.";
}

TEST_F(GuildBattleTest, FallenHeroesRecoverWhileThePlayerChooses) {
    enter(3);
    const Json heroes = Json::array({Json::object({{"id", "a"}, {"resId", 101}, {"level", 5}, {"life", 0}})});
    game.answer("union", "selfLineup", Json::object({{"err", ""}, {"rtnObj", heroes}}).toJson());
    visit("guild_door_btn");
    visit("挑战");
    visit("enterBtn");
    EXPECT_TRUE(game.sees("已阵亡"));
    // Nothing is tapped during these 12 seconds, so the open choice must ask for the heroes again
    // by itself.
    game.answer("union", "selfLineup", "").seconds(12).answered().seconds(0.5);
    EXPECT_FALSE(game.sees("已阵亡"));
}

TEST_F(GuildBattleTest, TheGateIsReloadedAfterARefusedOrLostFight) {
    enter(3);
    visit("guild_door_btn");
    visit("挑战");
    visit("enterBtn");
    game.answer("union", "cityWallFight", "#refuse 0 该守将已被击败");
    const int asked = game.timesSent("union", "cityWallInfo");
    visit("startBtn");
    EXPECT_TRUE(game.sees("startBtn")) << "The choice of heroes must stay open.";
    EXPECT_GT(game.timesSent("union", "cityWallInfo"), asked);

    // This fight takes place on the server but its reply is lost, so the game must return to the
    // gate, where the remaining defenders show the outcome.
    game.seconds(3).answer("union", "cityWallFight", "#lost").tap("startBtn");
    game.pilot.waitUntilVisible("剩余守将", 30);
}

TEST_F(GuildBattleServers, CitySiegeRewardsReachFormerMembers) {
    constexpr int forPosition = 18;
    player["siege"] = 3;  // This declares war on the guild that holds the city.
    ASSERT_GT(ask("union.cityWallFight", {{"type", 2}, {"fmt", "[[hero1,1]]"}})["5"].toLong(), 0);
    // The player leaves the guild before the war is settled. The request a day later must still
    // find one reward for the position on the account that fought.
    ownGuildOf(player).dismiss(player);
    later(86400);
    ask("gift.cList");
    EXPECT_EQ(waitingRewards(player, forPosition).size(), 1u);
}

TEST_F(GuildBattleServers, CityTaxesArePaidForEachDay) {
    constexpr int ofCity = 19;
    ask("union.cityWallList");
    std::vector<std::string> members;  // The city may change hands, so each guild has a member.
    for (GuildAccount& guild : allGuilds(player))
        guild.admit(players.account(members.emplace_back(fmt::format("m{}", guild.id))));
    later(3 * 86400);
    for (const std::string& one : members) askAs(one, "gift.cList");
    // Counted over all guilds together: three days bring three taxes, whoever held the city on
    // each of them.
    std::size_t taxes = 0;
    for (const std::string& one : members) taxes += waitingRewards(players.account(one), ofCity).size();
    EXPECT_EQ(taxes, 3u);
}
