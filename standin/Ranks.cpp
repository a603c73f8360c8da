#include <algorithm>
#include <functional>

#include "standin/Design.h"
#include "standin/Rivals.h"

// The leaderboards.
namespace {

enum List { Arena = 1, Level, Power, Campaign };
constexpr int most = 2000, noSuchList = -2;

struct Progress {
    long long stars = 0, stage = 0;
};

// NPCs without stars count as having come as far as players of their level usually do.
Progress progressOf(Account& account) {
    Progress progress;
    for (const auto& [stage, won] : account["stageStars"].entries()) {
        progress.stars += won.toLong();
        progress.stage = std::max(progress.stage, Json(stage.toString()).toLong());
    }
    if (progress.stage || !account["lives"].toBool()) return progress;
    const Json stages = designTable("data_battle_battle").rows();
    const long long won = std::min(account["level"].toLong() * 3, (long long)stages.size()) - 1;
    return {won * 2, stages[std::ptrdiff_t(won)]["id"].toLong()};
}

long long worth(Account& account, int list) {
    if (list == Level) return account["level"].toLong() * 100'000'000 + account["exp"].toLong();
    if (list == Campaign) return progressOf(account).stars;
    return account["attack"].toLong();
}

Json toldOf(Account& one, int rank) {
    const Progress progress = progressOf(one);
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

Json ranks(Account& account, const Json& asked) {
    const int list = asked["type"].toInt();
    if (list < Arena || list > Campaign) throw RequestRefused{noSuchList};
    std::vector<std::string> names = allByPower(account);
    if (list == Arena)
        names = arenaLadder(account);
    else
        std::ranges::stable_sort(names, std::greater(),
                                 [&](const std::string& name) { return worth(account.accounts.account(name), list); });
    std::vector<Json> all;
    int own = 0;  // 0 if the account is not on the list.
    for (const std::string& name : names) {
        if (int(all.size()) == most) break;
        all.push_back(toldOf(account.accounts.account(name), int(all.size()) + 1));
        if (name == account.name) own = int(all.size());
    }
    return Json::object({{"infos", all}, {"myRank", toldOf(account, own).with({{"prestige", account["prestige"]}})}});
}

}  // namespace

const HandlerRegistration ranksAnswers = {{"rank.list", ranks}};
