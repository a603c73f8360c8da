/*
 * Checks that the world shared by several accounts comes out the same whoever returns first and
 * whenever that is. The tests prepare accounts, take a snapshot with saved(), then load it into a
 * fresh Accounts for each variant, move the machine date and send requests as different players.
 * Comparing the variants shows any dependence on order or time.
 */
#include <map>
#include <set>

#include "standin/Guild.h"
#include "standin/Payments.h"
#include "tests/ServerTest.h"

using SharedWorld = ServerTest;

TEST_F(SharedWorld, EveryAccountHasAnIdOfItsOwn) {
    const std::string first = players.account("anna")["id"].toString(),
                      second = players.account("bert")["id"].toString();
    EXPECT_NE(first, second);
    players.account("anna")["id"] = 100112;  // Formerly, all new accounts got this id.
    // Loading has to replace the overwritten id with the very one the account had before, not just
    // with another unique one.
    players.load(players.saved());
    EXPECT_EQ(players.account("anna")["id"].toString(), first);
}

// Two players take part in everything, and one has earned rewards but claims none. Whenever he returns, the same
// rewards must wait for him, and nobody else may have his rank.
TEST_F(SharedWorld, RewardsDoNotDependOnWhenAPlayerReturns) {
    players.shared()["players"] = Json::object({{"yunzhong", 1}, {"gaoshan", 1}});
    for (const char* who : {"yunzhong", "gaoshan"}) {
        for (const char* request : {"arena.list", "tournament.getInfo", "cross.battleResult", "usr.playerInfo"})
            askAs(who, request);
        for (int draw = 0; draw < 6; ++draw) askAs(who, "activity.LimitDraw", {{"isFree", int(draw == 0)}});
        // Both players get equal scores, so the ranking has to break the tie in the same way each
        // time.
        players.account(who)["tournamentScore"] = 900;
        players.account(who)["crossPoints"] = 800;
        players.account(who)["crossFought"] = 1;
        deliverPurchase(players.account(who), "1_5");
    }
    for (const Json& stage : ask("union.enterUnionCopy", {{"type", 1}})["fbList"])
        ask("union.unionFBfight", {{"id", stage["id"]}, {"fmt", "[[hero1,1],]"}});
    const Json before = players.saved();
    // Rewards from this day on are left out of the comparison, since a return after nine days may
    // find newer ones than a return after five.
    constexpr long long nextMonday = 16'209;
    const auto comesAfter = [&](int days) {
        Accounts world{"standin/accounts"};
        world.load(before);
        setMachineDate(noon + days * 86400.);
        askAs(world.account("gaoshan"), "gift.cList");  // The other player returns first.
        // Sets make the order of the rewards irrelevant. Each entry begins with its type and a
        // space, which the checks below rely on.
        std::map<std::string, std::set<std::string>> waiting;
        for (const char* who : {"yunzhong", "gaoshan"})
            for (const Json& one : askAs(world.account(who), "gift.cList")["1"])
                if (one["day"].toLong() < nextMonday)
                    waiting[who].insert(one["type"].toString() + " " + one["otherData"].toJson() +
                                        one["item"].toJson());
        return waiting;
    };
    const auto atOnce = comesAfter(5);
    EXPECT_EQ(atOnce, comesAfter(9));
    // Equal results alone could also mean that nothing was handed out, so each of these types must
    // really occur.
    for (const int reason : {1, 8, 12, 14, 17, 22, 24})
        EXPECT_TRUE(std::ranges::any_of(atOnce.at("yunzhong"), [=](const std::string& one) {
            // The space keeps type 1 from matching 12, 14 or 17.
            return one.starts_with(std::to_string(reason) + " ");
        })) << reason;
    // For types 8 and 24 an identical entry means a shared rank; entries of other types may be the
    // same for both players.
    for (const std::string& one : atOnce.at("yunzhong"))
        EXPECT_FALSE((one.starts_with("8 ") || one.starts_with("24 ")) && atOnce.at("gaoshan").contains(one))
            << "both players have the same rank: " << one;
}

TEST_F(SharedWorld, TheSharedWorldDoesNotDependOnWhoAsksFirst) {
    const std::vector<const char*> requests = {"usr.playerInfo",     "bossbattle.state",  "union.enterUnion",
                                               "union.cityWallList", "union.bossState",   "arena.list",
                                               "tournament.getInfo", "cross.battleResult"};
    players.shared()["players"] = Json::object({{"yunzhong", 1}, {"gaoshan", 1}});
    for (const char* who : {"yunzhong", "gaoshan"}) askAs(who, "union.cityWallList");
    // The move to the first guild in the list happens before the snapshot, so both orders start
    // from the same membership.
    ownGuildOf(players.account("gaoshan")).dismiss(players.account("gaoshan"));
    allGuilds(player).front().admit(players.account("gaoshan"));
    const Json before = players.saved();
    constexpr double hour = 3600;
    // Seconds after noon: 9.2 hours lead to 21:12 on the same day, the second value to 21:12 five
    // days later, the third to noon a week later.
    for (const double until : {9.2 * hour, 5 * 86400 + 9.2 * hour, 7 * 86400.}) {
        // Each call builds its own world from the snapshot and sets the date itself, so neither
        // call in the comparison below affects the other. One player sends all his requests before
        // the next begins.
        const auto worldOf = [&](std::vector<const char*> order) {
            Accounts world{"standin/accounts"};
            world.load(before);
            setMachineDate(noon + until);
            for (const char* who : order)
                for (const char* request : requests) askAs(world.account(who), request);
            std::map<std::string, std::string> shared;
            // Entries whose key starts with "guild" are not compared, so this test says nothing
            // about them.
            for (const auto& [key, value] : world.shared().record().entries())
                if (!key.toString().starts_with("guild")) shared[key.toString()] = value.toJson();
            return shared;
        };
        EXPECT_EQ(worldOf({"yunzhong", "gaoshan"}), worldOf({"gaoshan", "yunzhong"})) << until;
    }
}
