#include <algorithm>

#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/Guild.h"
#include "standin/Opponents.h"
#include "standin/Social.h"

namespace {

using enum GuildPost;
using News = GuildAccount::LogEvent;

constexpr long long awaySeconds = 5 * secondsPerDay, msPerSecond = 1000;
// This guild accepts all applicants.
constexpr int openGuildId = 11;

// Each day a third of the NPCs donate, each always at the same time. New members begin on the next day.
void simulateDonations(GuildAccount& guild) {
    const Json tiers = designTable("data_union_juanxian_union_juanxian").rows();
    std::vector<std::pair<long long, Account*>> givers;
    for (Account* one : guild.memberAccounts()) {
        const long long id = (*one)["id"].toLong(), at = 6 * 3600 + id * 7919 % (15 * 3600);
        if (isNpc(*one) && (*one)["away"].isNull() && (*one)["guildSince"].toLong() != currentDay() &&
            (id + currentDay()) % 3 == 0 && at <= secondOfDay() && guild.todaysDonationOf(*one).isNull())
            givers.emplace_back(at, one);
    }
    std::ranges::sort(givers);
    for (const auto& [at, one] : givers)
        guild.addDonation(*one, tiers[(*one)["id"].toLong() % 4 == 0 ? 1 : 0], timeOfDayMs(currentDay(), at));
}

// Each day two NPCs apply to guilds whose leader is a player.
void simulateApplications(Account& account, GuildAccount& guild) {
    int more = 2;
    for (const std::string& name : accountsByPower(account)) {
        Account& one = account.accounts().account(name);
        if (more == 0) break;
        if (!isNpc(one) || one["guild"].toInt() > 0 || guild.hasApplied(one)) continue;
        guild.addApplication(one);
        one.storedValueFor("appliedTo", guild.id) = nowMs() - (one["id"].toLong() % 7 + 1) * 1000 * msPerSecond;
        --more;
    }
}

// Every third day the newest NPC without a post leaves.
void simulateLeaving(GuildAccount& guild) {
    constexpr std::size_t fewest = 8;
    const std::vector<Account*> all = guild.memberAccounts();
    if (currentDay() % 3 != 0 || all.size() <= fewest) return;
    for (auto one = all.rbegin(); one != all.rend(); ++one) {
        if (!isNpc(**one) || (**one)["guildJob"].toInt() > int(Member)) continue;
        guild.dismiss(**one);
        return guild.addLogEntry(**one, News::Left, {(**one)["name"]});
    }
}

// NPCs as leaders upgrade one building a day if the funds suffice: one with a lower level than the main hall, or else
// the hall.
void simulateUpgrade(GuildAccount& guild) {
    using enum GuildBuilding;
    GuildBuilding next = MainHall;
    for (const GuildBuilding building : {Dungeon, DragonHall, Workshop, GuildBuilding::Shop})
        if (guild.level(building) < guild.level(next)) next = building;
    try {
        guild.upgradeBuilding(next, guild.actingLeader());
    } catch (const RequestRefused&) {
    }
}

bool isLeaderAway(GuildAccount& guild) {
    return nowSeconds() - lastSeen(guild.leader()) >= awaySeconds;
}

// Replaces an absent leader by the candidate with the highest post. Among equals the largest donations decide.
void replaceAbsentLeader(GuildAccount& guild) {
    if (!isLeaderAway(guild)) {
        guild["takers"] = Json::array({});
        return;
    }
    if (guild["takers"].listSize() == 0 || guild["takeoverAt"].toLong() > nowSeconds()) return;
    const auto worth = [](Account* one) {
        return std::pair((*one)["guildJob"].toInt(), (*one)["guildGiven"].toLong());
    };
    Account* next = nullptr;
    for (Account* one : guild.memberAccounts())
        for (const Json& name : guild["takers"])
            if (name.toString() == one->name && (!next || worth(one) > worth(next))) next = one;
    guild["takers"] = Json::array({});
    if (!next) return;
    guild.leader()["guildJob"] = int(Member);
    (*next)["guildJob"] = int(Leader);
    guild.addLogEntry(*next, News::TookOver, {(*next)["name"]});
}

// The guilds with candidates, whose new leaders are chosen at a fixed time.
std::vector<GuildAccount> guildsWithCandidates(Account& account) {
    std::vector<GuildAccount> all;
    for (const Json& id : account.accounts().shared()["guilds"])
        if (GuildAccount guild(account.accounts(), id.toInt());
            guild["takers"].listSize() > 0 && !guild.memberAccounts().empty())
            all.push_back(guild);
    return all;
}

long long nextLeaderChangeMs(Account& account) {
    long long first = never;
    for (const GuildAccount& guild : guildsWithCandidates(account))
        if (const long long at = guild["takeoverAt"].toLong() * msPerSecond; at >= nowMs()) first = std::min(first, at);
    return first;
}

void replaceAbsentLeaders(Account& account) {
    for (GuildAccount& guild : guildsWithCandidates(account)) replaceAbsentLeader(guild);
}

// Whether an NPC can answer applications. If a player leads, NPCs answer only after the player has been away for a day.
bool canNpcAnswerApplications(GuildAccount& guild) {
    if (isNpc(guild.leader())) return true;
    return nowSeconds() - guild.leader()["seen"].toLong() >= secondsPerDay &&
           std::ranges::any_of(guild.memberAccounts(),
                               [](Account* one) { return isNpc(*one) && (*one)["guildJob"].toInt() >= int(Elder); });
}

}  // namespace

void simulateNpcs(GuildAccount& guild) {
    replaceAbsentLeader(guild);
    if (const long long at = guild["feastAutoTime"].toLong(noAutoTime) * 60;
        at >= 0 && at <= secondOfDay() && guild["feastAutoFrom"].toLong() <= currentDay())
        startFeast(guild, timeOfDayMs(currentDay(), at) / msPerSecond);
    if (guild["livedDay"].toLong() != currentDay()) {
        if (!guild["livedDay"].isNull()) {
            simulateLeaving(guild);
            if (isNpc(guild.leader())) simulateUpgrade(guild);
        }
        guild["livedDay"] = currentDay();
        if (!isNpc(guild.leader())) simulateApplications(guild.leader(), guild);
    }
    simulateDonations(guild);
}

// Applications are accepted within an hour.
void simulateNpcs(Account& account) {
    for (GuildAccount& guild : allGuilds(account)) {
        const long long waits = nowMs() - account.storedValueFor("appliedTo", guild.id).toLong();
        if (!guild.hasApplied(account) || !canNpcAnswerApplications(guild) ||
            waits < (guild.id == openGuildId ? 10 : 3600) * msPerSecond ||
            int(guild.memberAccounts().size()) >= guild.maxMembers())
            continue;
        return joinGuild(guild, account);
    }
}

int waitingApplicantCount(Account& account) {
    if (account["guild"].toInt() == 0 || account["guildJob"].toInt() < int(Elder)) return 0;
    const GuildAccount guild = ownGuildOf(account);
    return int(guild["applicants"].listSize());
}

Json leaderTakeoverReply(GuildAccount& guild, const Account& account) {
    if (!isLeaderAway(guild)) return {};
    std::vector<Json> names;
    auto own = LeaderCandidacy::Allowed;
    for (const Json& name : guild["takers"]) {
        names.push_back(account.accounts().account(name.toString())["name"]);
        if (name.toString() == account.name) own = LeaderCandidacy::Declared;
    }
    return Json::object({{"state", own},
                         {"names", names},
                         {"time", names.empty() ? 0 : std::max(0ll, guild["takeoverAt"].toLong() - nowSeconds())}});
}

const StoredNamesRegistration guildNpcsStoredNames = {"appliedTo", "takers", "takeoverAt", "livedDay"};
const DeadlineRegistration guildNpcsDeadlines = {{nextLeaderChangeMs, replaceAbsentLeaders}};
