/*
 * Answers a request for one of four leaderboards with ranked records and the asking player's own
 * record. The parameters choose the list, which is either the arena ladder or all names sorted by
 * a value computed for each account. Campaign progress feeds both that sort and each record, so
 * the estimate for NPCs shows up in both.
 */
#include <algorithm>
#include <functional>

#include "standin/DesignTables.h"
#include "standin/Opponents.h"

// The leaderboards.
namespace {

enum RankingKind { Arena = 1, Level, Power, Campaign };
constexpr int maxRows = 2000;

struct Progress {
    long long stars = 0, stage = 0;
};

// NPCs without stars count as having come as far as players of their level usually do.
Progress campaignProgress(const Account& account) {
    Progress progress;
    for (const auto& [stage, won] : account["stageStars"].entries()) {
        progress.stars += won.toLong();
        // Stage keys are turned into numbers first, since as text "9" would beat "10".
        progress.stage = std::max(progress.stage, Json(stage.toString()).toLong());
    }
    if (progress.stage || !isNpc(account)) return progress;
    const Json stages = designTable("data_battle_battle").rows();
    // At level 10 with at least 30 stages, `won` is 29: the NPC gets 58 stars and the id of the
    // row at index 29. At high levels the number of rows caps the index.
    const long long won = std::min(account["level"].toLong() * 3, (long long)stages.listSize()) - 1;
    return {won * 2, stages[std::ptrdiff_t(won)]["id"].toLong()};
}

long long rankingValue(const Account& account, int list) {
    // Experience only decides between equal levels while it stays below 100,000,000: level 30 with
    // 500 gives 3,000,000,500.
    if (list == Level) return account["level"].toLong() * 100'000'000 + account["exp"].toLong();
    if (list == Campaign) return campaignProgress(account).stars;
    return account["attack"].toLong();
}

Json rankingRecord(const Account& one, int rank) {
    const Progress progress = campaignProgress(one);
    return Json::object({{"rank", rank},
                         {"account", one.name},
                         {"roleId", one["id"]},
                         {"name", one["name"]},
                         {"grade", one["level"]},
                         {"attack", one["attack"]},
                         {"resId", one["resId"]},
                         {"cls", one["cls"]},
                         {"faction", one["guildName"].toString()},
                         {"battleStars", progress.stars},
                         {"battleId", progress.stage}});
}

Json rankingReply(Account& account, const Json& parameters) {
    const int list = parameters["type"].toInt();
    if (list < Arena || list > Campaign) throw RequestRefused{};
    // Accounts with equal values keep this order, because the sort below is stable.
    std::vector<std::string> names = accountsByPower(account);
    if (list == Arena)
        names = arenaLadder(account);
    else
        std::ranges::stable_sort(names, std::greater(), [&](const std::string& name) {
            return rankingValue(account.accounts().account(name), list);
        });
    std::vector<Json> all;
    int own = 0;  // 0 if the account is not on the list.
    for (const std::string& name : names) {
        if (int(all.size()) == maxRows) break;
        all.push_back(rankingRecord(account.accounts().account(name), int(all.size()) + 1));
        if (name == account.name) own = int(all.size());
    }
    // For a player beyond the last row sent, `own` is still 0 and the record carries rank 0.
    return Json::object(
        {{"infos", all}, {"myRank", rankingRecord(account, own).with({{"prestige", account["prestige"]}})}});
}

}  // namespace

const HandlerRegistration ranksHandlers = {{"rank.list", rankingReply}};
