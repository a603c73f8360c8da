/*
 * Compares what players are told about VIP levels with what the game grants them. The first test
 * asks the servers for their limits, builds the promised sentences from the replies and looks for
 * them in the popup; the others compare prepared accounts, level texts and unlock rules with the
 * design tables. A limit that is changed in one place therefore has to be changed in the others as
 * well.
 */
#include "data/Feature.h"
#include "data/Levels.h"
#include "data/Tables.h"
#include "game/Recharge/VipPrivilegesPopup.h"
#include "standin/Payments.h"
#include "standin/Unlocks.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using VipPrivileges = ServerTest;

TEST_F(VipPrivileges, VipPrivilegesMatchWhatTheServersAllow) {
    const struct {
        const char* line;  // {} stands for the number in the reply.
        const char* request;
        std::vector<Json::Entry> values;
        // Picks the limit out of the reply, since its place in the reply depends on the request.
        std::function<Json(const Json& reply)> number;
    } cases[] = {
        {"每日可购买{}枚体力丹", "shop.oList", {{"id", 4007}}, [](const Json& reply) { return reply["1"]["cnt"]; }},
        {"每日可购买{}张神行符", "shop.oList", {{"id", 4016}}, [](const Json& reply) { return reply["1"]["cnt"]; }},
        {"每日可购买{}个金宝箱", "shop.oList", {{"id", 4002}}, [](const Json& reply) { return reply["1"]["cnt"]; }},
        {"每日可购买{}枚驯兽丹", "shop.oList", {{"id", 60}}, [](const Json& reply) { return reply["1"]["cnt"]; }},
        {"每日可购买{}次精英副本挑战", "actbattle.elite", {}, [](const Json& reply) { return reply["2"]["limit"]; }},
        {"每个活动副本每日可购买{}次挑战",
         "actbattle.actPveState",
         {},
         [](const Json& reply) { return reply["1"]["2"]["limit"]; }},
        {"每日可免费重置{}次试练塔",
         "swordfight.enterSword",
         {},
         [](const Json& reply) { return reply["resetTimes"]; }},
        {"神秘商店可积存{}次免费刷新", "shenmi.list", {}, [](const Json& reply) { return reply["7"]; }},
        {"每日可用元宝刷新{}次神秘商店", "shenmi.list", {}, [](const Json& reply) { return reply["8"]; }},
        {"每日可与酒剑仙猜拳{}次", "activity.guessinfo", {}, [](const Json& reply) { return reply["guessCount"]; }},
        {"武将背包共{}格", "packet.list", {{"t", int(BagKind::Hero)}}, [](const Json& reply) { return reply["3"]; }},
    };
    TestGame game;
    game.open(ScreenId::HomeScreen);
    Account& guest = players.account("guibin");
    // The empty name stands for a round without a purchase, which checks the level that the
    // account starts with.
    for (const char* pack : {"", "1_4", "1_7", "1_9"}) {  // Each purchase leads to a higher VIP level.
        if (*pack) deliverPurchase(guest, pack);
        // Read again in each round, because the purchase before it changes the level, and the
        // popup must open at the new one.
        const int vip = guest["vip"].toInt();
        openPopup<VipPrivilegesPopup>(vip, 0, 0);
        game.seconds(0.5);
        for (const auto& [line, request, values, number] : cases) {
            // The pattern is known only at run time, so fmt needs fmt::runtime to accept it. If
            // the reply says 5, the first pattern becomes 每日可购买5枚体力丹, and exactly that must be on
            // the screen.
            const std::string privilege =
                fmt::format(fmt::runtime(line), number(askAs(guest, request, values)).toString("?"));
            EXPECT_TRUE(game.sees(privilege)) << "VIP " << vip << ": " << privilege;
        }
        // Closes the popup so that the next round does not open another on top of it.
        game.tap("closeBtn").seconds(0.5);
    }
}

TEST_F(VipPrivileges, VipPrivilegesApplyToPreparedAccounts) {
    for (const char* who : {"yunzhong", "gaoshan"}) {
        const Account& account = players.account(who);
        EXPECT_EQ(account.capacityReply(BagKind::Hero)["places"].toInt(), vipLimit(account, "heroes")) << who;
    }
}

TEST_F(VipPrivileges, VipPrivilegeTextsMatchTheTables) {
    for (const Json& level : table("data_viplevel_viplevel").rows()) {
        const int vip = level["vip"].toInt();
        const Json row =
            table("data_viplimit_viplimit").firstWhere([=](const Json& one) { return one["vip"].toInt() == vip; });
        std::string all;
        // The line break keeps a promise from being found across the end of one line and the start
        // of the next.
        for (const Json& line : row["limit"]) all += line.toString() + "\n";
        // Expects rather than asserts, so one run reports all missing promises of all levels.
        const auto tells = [&](const std::string& promise) {
            EXPECT_NE(all.find(promise), all.npos) << "VIP " << vip << ": " << promise;
        };
        if (vip > 0) tells(fmt::format("累计充值{}元", level["exp"].toInt()));
        if (vip > 0) tells(fmt::format("{}银币", level["arr_num2"][0].toInt()));
        for (const Json& rule : table("data_open_open").rows()) {
            const std::string prompt = rule["prompt1"].toString();
            // Compares only the end of the prompt: VIP3可跳过战斗 would be cut to 可跳过战斗. Prompts
            // without these words are passed over.
            const std::size_t may = prompt.find("可跳过");
            if (rule["vip"].toInt() == vip && may != prompt.npos) tells(prompt.substr(may));
        }
    }
    EXPECT_EQ(table("data_config_config").onlyRow()["max_friend_num"].toInt(), 100)
        << "the limit must match the text for VIP 0";
}

// VIP players may use these features earlier. That is worth something only if the feature itself opens before everybody
// may.
TEST_F(VipPrivileges, VipPrivilegesOpenForOthersOnlyAfterTheirFeature) {
    using enum Feature;
    // Maps each privilege to the feature that it speeds up. A new rule in the table that opens by
    // level or VIP needs an entry here, or the test stops at the assertion below.
    const std::map<Feature, Feature> belongsTo = {{SkipCampaignBattle, LineUpEditing},
                                                  {SkipEliteDungeonBattle, EliteDungeons},
                                                  {SkipActivityDungeonBattle, ActivityDungeons},
                                                  {SkipTrueBodyDungeonBattle, TrueBodyDungeons},
                                                  {SkipTowerBattle, Tower},
                                                  {SkipGuildDungeonBattle, Guild},
                                                  {GatherTenSpirits, Spirits}};
    for (const Json& rule : table("data_open_open").rows()) {
        constexpr int levelOrVip = 2;
        if (rule["need_all"].toInt() != levelOrVip) continue;
        const std::string prompt = rule["prompt1"].toString();
        const auto feature = belongsTo.find(Feature(rule["system"].toInt()));
        // Must be an assertion that ends the test, because the next line reads through the
        // iterator.
        ASSERT_NE(feature, belongsTo.end()) << prompt;
        // Equal levels fail too: if the tower opened at level 20, skipping its battles at 20 would
        // leave VIP players no advantage, while 21 would pass.
        EXPECT_GT(rule["level"][0].toInt(), unlockLevelIfSlotExists(feature->second, 0)) << prompt;
    }
}
