#include "data/Activities.h"
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "standin/Account.h"
#include "tests/TestGame.h"

using enum HubPageId;

namespace {

// Builds the account's record of deeds, counted per day: "pay" and 60 give {"pay": {"<today>":
// 60}}.
Json doneToday(const std::string& deed, int times) {
    return Json::object({{deed, Json::object({{std::to_string(currentDay()), times}})}});
}

}  // namespace

TEST(RechargeGifts, RechargeGiftsShowTheStepsThatTheServerSends) {
    TestGame game;
    // The goal and the things are inserted as raw JSON members, so a step can have one number or a
    // list as its "prams".
    const auto step = [](int id, int order, const std::string& goal, const std::string& things) {
        return fmt::format(R"({{"id": {}, "name": "档位{}", "renWuPaiXu": {}, {}, {}}})", id, id, order, goal, things);
    };
    const std::string silver = R"("rewardIds": [2], "rewardTypes": [7], "rewardNums": [1234])";
    // The ids and the sort order differ on purpose: sorted by "renWuPaiXu", the steps come as 2,
    // 3, 1, 4.
    const std::string steps = step(1, 3, R"("property": 1001, "prams": 900)", silver) + "," +
                              step(2, 1, R"("property": 1008, "prams": [1, 500])", silver) + "," +
                              step(3, 2, R"("property": 1001, "prams": 300)", silver) + "," +
                              step(4, 4, R"("property": 1001, "prams": 700)", silver);
    // Both replies share the steps and differ in the states alone. Step 3 goes from 1, claimable,
    // to 2, claimed.
    const auto reply = [&](const std::string& states) {
        return R"({"0": "", "result": 1, "countDown": 90061000, "rechargeCnt": 300, "recharge": [)" + steps +
               R"(], "roleStatus": {"receiveRewardList": {)" + states + "}}}";
    };
    game.answer("activity", "rechargeStatus", reply(R"("1": 0, "2": 0, "3": 1)"));
    game.answer("activity", "rechargeGet", reply(R"("1": 0, "2": 0, "3": 2)"));
    game.open(RechargeGifts);
    EXPECT_TRUE(game.sees("档位2，")) << "for this kind of step, the goal is the second number";
    EXPECT_TRUE(game.sees("(300/500)"));
    // Step 1 has a single number as its goal, and the same count of 300 is measured against it.
    EXPECT_TRUE(game.reads("progressLabel", "(300/900)"));
    EXPECT_FALSE(game.sees("档位4")) << "the reply has no state for this step, so it is not for this player";
    // The countdown is in milliseconds: 90061000 are 90061 seconds, or 25 hours, 1 minute and 1
    // second.
    EXPECT_TRUE(game.sees("25时01分"));
    game.tap("rewardBtn").seconds(1);
    // Step 3 is the one in state 1, so the tapped button must belong to it.
    EXPECT_EQ(game.sent("activity", "rechargeGet")["activityId"].toInt(), 3);
    EXPECT_TRUE(game.sees("恭喜获得"));
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("tag_has_get"));
    EXPECT_EQ(game.timesSent("activity", "rechargeStatus"), 1) << "the claim's reply contains the new state";
}

TEST(RechargeGifts, RechargeGiftsCountPurchasesAndAreClaimedOnce) {
    TestGame game;
    game.account("deeds", doneToday("pay", 60));
    game.open(RechargeGifts);
    // The 60 recorded for today count as 60000 here, enough for the goal of 50000.
    EXPECT_TRUE(game.sees("(60000/50000)"));
    const long long silver = player().silver();
    game.tap("rewardBtn").seconds(1).tap("confirmBtn").seconds(0.5);
    EXPECT_EQ(player().silver(), silver + 50'000);
    game.tap("rewardBtn").seconds(1).tap("confirmBtn").seconds(0.5);
    // The second claim adds 100,000 to the 50,000 of the first.
    EXPECT_EQ(player().silver(), silver + 150'000);
    // The game's own count must match the account on the server's side.
    EXPECT_EQ(game.account("silver").toLong(), player().silver());
    EXPECT_THROW(game.tap("rewardBtn"), Pilot::Failure) << "no further step has been reached";
}

TEST(LoginGifts, LoginGiftsOpenAtTheFirstUnclaimedDay) {
    // With days 1, 2 and 4 taken out of 5, the page starts at day 3. If each day reached is taken,
    // or none is reached, it starts at day 1.
    const struct {
        const char* taken;
        int come;
        const char* top;
    } cases[] = {{"[1, 2, 4]", 5, "第3天登录奖励"}, {"[1, 2, 3]", 3, "第1天登录奖励"}, {"[]", 0, "第1天登录奖励"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.taken);
        TestGame game;
        std::string gifts;  // One day is missing; the others must still show.
        // Day 8 is the gap.
        for (const int day : {1, 2, 3, 4, 5, 6, 7, 9, 10, 11, 12})
            gifts += fmt::format(R"({}"{}": [{{"id": 2, "t": 7, "n": {}}}])", gifts.empty() ? "" : ",", day, day * 10);
        game.answer("activity", "happyGift", R"({"0": "", "listObj": {)" + gifts + "}}");
        game.answer("activity", "happyStatus",
                    fmt::format(R"({{"0": "", "hasGet": {}, "days": {}, "activeTime": ["2014-05-12", "2014-05-18"]}})",
                                c.taken, c.come));
        game.open(LoginGifts);
        EXPECT_TRUE(game.sees(c.top));
        // Day 1 may be visible just when the page starts there; otherwise it must have been
        // scrolled away.
        EXPECT_EQ(game.sees("第1天登录奖励"), std::string_view(c.top) == "第1天登录奖励");
        EXPECT_TRUE(game.reads("periodLabel", "活动时间2014-05-12至2014-05-18"));
        // Four long drags are enough to reach the end of the list, where day 12 must appear
        // despite the gap.
        for (int i = 0; i < 4; ++i) game.drag({320, 200}, {320, 700});
        EXPECT_TRUE(game.reads("titleLabel", "第12天登录奖励"));
    }
}

TEST(LoginGifts, LoginGiftsAreClaimedOnce) {
    TestGame game;
    game.open(LoginGifts);
    const long long silver = player().silver();
    game.tap("rewardBtn").seconds(1);
    EXPECT_TRUE(game.sees("恭喜获得"));
    EXPECT_GT(player().silver(), silver);
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("tag_has_get"));
    EXPECT_THROW(game.tap("rewardBtn"), Pilot::Failure) << "the next day's gift cannot be claimed yet";
}

TEST(ActivityTasks, ActivityTasksCountWhatIsDoneElsewhere) {
    TestGame game;
    // Twelve deeds exceed the goal of ten.
    game.account("deeds", doneToday("elite", 12));
    game.open(ActivityTasks);
    EXPECT_TRUE(game.sees("(10/10)")) << "progress never exceeds the goal";
    EXPECT_FALSE(game.sees("(0/60)")) << "the page opens at the reward that can be claimed";
    // This drag runs against the direction used for the login gifts, so it leads back towards the
    // start of the list.
    game.drag({320, 600}, {320, 300}).seconds(1);
    EXPECT_TRUE(game.sees("(0/60)"));
    game.tap("rewardBtn").seconds(1);
    EXPECT_TRUE(game.sees("恭喜您获得如下奖励："));
    game.tap("confirmBtn").seconds(0.5);
    EXPECT_TRUE(game.sees("tag_has_get"));
}
