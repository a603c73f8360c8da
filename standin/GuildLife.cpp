#include <algorithm>

#include "standin/Design.h"
#include "standin/Endings.h"
#include "standin/Guild.h"
#include "standin/Rivals.h"
#include "standin/Social.h"

namespace {

using enum GUILD_JOB_TYPE;
using News = GuildAccount::News;

constexpr long long awayFor = 5 * aDay, second = 1000;
constexpr int welcoming = 11;  // the guild that takes everybody

// A third of them gives each day, always at the same hour. Whoever has joined today begins tomorrow.
void give(GuildAccount& guild) {
    const Value tiers = design("data_union_juanxian_union_juanxian").rows();
    std::vector<std::pair<long long, Account*>> givers;
    for (Account* one : guild.members()) {
        const long long id = (*one)["id"].toLong(), at = 6 * 3600 + id * 7919 % (15 * 3600);
        if ((*one)["lives"].toBool() && (*one)["away"].isNull() && (*one)["guildSince"].toLong() != today() &&
            (id + today()) % 3 == 0 && at <= secondOfDay() && guild.giftOf(*one).isNull())
            givers.emplace_back(at, one);
    }
    std::ranges::sort(givers);
    for (const auto& [at, one] : givers)
        guild.receive(*one, tiers[(*one)["id"].toLong() % 4 == 0 ? 1 : 0], momentOf(today(), at));
}

// Each day two wanderers ask to join those whom a player leads.
void letApply(Account& account, GuildAccount& guild) {
    int more = 2;
    for (const std::string& name : everybody(account)) {
        Account& one = account.all.of(name);
        if (more == 0) break;
        if (!one["lives"].toBool() || one["guild"].toInt() > 0 || guild.hasApplied(one)) continue;
        guild.apply(one);
        one.at("appliedTo", guild.id) = moment() - (one["id"].toLong() % 7 + 1) * 1000 * second;
        --more;
    }
}

// And every third day the newest of those who have no post moves on.
void letLeave(GuildAccount& guild) {
    constexpr std::size_t fewest = 8;
    const std::vector<Account*> all = guild.members();
    if (today() % 3 != 0 || all.size() <= fewest) return;
    for (auto one = all.rbegin(); one != all.rend(); ++one) {
        if (!(**one)["lives"].toBool() || (**one)["guildJob"].toInt() > int(normal)) continue;
        guild.dismiss(**one);
        return guild.note(**one, News::Left, {(**one)["name"]});
    }
}

// Leaders who live here have a building raised each day that the guild can pay for: one that lags behind, else the
// hall.
void letGrow(GuildAccount& guild) {
    using enum GUILD_BUILD_TYPE;
    GUILD_BUILD_TYPE next = dadian;
    for (const GUILD_BUILD_TYPE building : {fuben, qinglong, zuofang, GUILD_BUILD_TYPE::shop})
        if (guild.level(building) < guild.level(next)) next = building;
    try {
        guild.raise(next, guild.officer());
    } catch (const Refused&) {
    }
}

bool leaderIsAway(GuildAccount& guild) {
    return seconds() - lastSeen(guild.leader()) >= awayFor;
}

// Of those who offered to lead, the one with the highest post, and then who has given most.
void follow(GuildAccount& guild) {
    if (!leaderIsAway(guild)) {
        guild["takers"] = Value::array({});
        return;
    }
    if (guild["takers"].size() == 0 || guild["takeoverAt"].toLong() > seconds()) return;
    const auto worth = [](Account* one) {
        return std::pair((*one)["guildJob"].toInt(), (*one)["guildGiven"].toLong());
    };
    Account* next = nullptr;
    for (Account* one : guild.members())
        for (const Value& name : guild["takers"])
            if (name.toString() == one->name && (!next || worth(one) > worth(next))) next = one;
    guild["takers"] = Value::array({});
    if (!next) return;
    guild.leader()["guildJob"] = int(normal);
    (*next)["guildJob"] = int(leader);
    guild.note(*next, News::TookOver, {(*next)["name"]});
}

// Where somebody has offered to lead, it is decided at its hour: who looks first changes nothing.
std::vector<GuildAccount> takenOver(Account& account) {
    std::vector<GuildAccount> all;
    for (const Value& id : account.all.shared()["guilds"])
        if (GuildAccount guild(account.all, id.toInt()); guild["takers"].size() > 0 && !guild.members().empty())
            all.push_back(guild);
    return all;
}

long long nextTakeover(Account& account) {
    long long first = never;
    for (GuildAccount& guild : takenOver(account))
        if (const long long at = guild["takeoverAt"].toLong() * second; at >= moment()) first = std::min(first, at);
    return first;
}

void endTakeovers(Account& account) {
    for (GuildAccount& guild : takenOver(account)) follow(guild);
}

// Of those who live here. A player who leads has a day to see to it himself, if he is ever there.
bool someoneAnswers(GuildAccount& guild) {
    if (guild.leader()["lives"].toBool()) return true;
    return seconds() - guild.leader()["seen"].toLong() >= aDay &&
           std::ranges::any_of(guild.members(), [](Account* one) {
               return (*one)["lives"].toBool() && (*one)["guildJob"].toInt() >= int(elder);
           });
}

}  // namespace

void passTime(GuildAccount& guild) {
    follow(guild);
    if (const long long at = guild["feastAutoTime"].toLong(-1) * 60;
        at >= 0 && at <= secondOfDay() && guild["feastAutoFrom"].toLong() <= today())
        openFeast(guild, momentOf(today(), at) / second);
    if (guild["livedDay"].toLong() != today()) {
        if (!guild["livedDay"].isNull()) {
            letLeave(guild);
            if (guild.leader()["lives"].toBool()) letGrow(guild);
        }
        guild["livedDay"] = today();
        if (!guild.leader()["lives"].toBool()) letApply(guild.leader(), guild);
    }
    give(guild);
}

// Applications are answered within an hour.
void passTime(Account& account) {
    for (GuildAccount& guild : guildsOf(account)) {
        const long long waits = moment() - account.at("appliedTo", guild.id).toLong();
        if (!guild.hasApplied(account) || !someoneAnswers(guild) ||
            waits < (guild.id == welcoming ? 10 : 3600) * second || int(guild.members().size()) >= guild.mostMembers())
            continue;
        return join(guild, account);
    }
}

int applicantsWaiting(Account& account) {
    if (account["guild"].toInt() == 0 || account["guildJob"].toInt() < int(elder)) return 0;
    GuildAccount guild = guildOf(account);
    return int(guild["applicants"].size());
}

Value takeoverFor(GuildAccount& guild, Account& account) {
    if (!leaderIsAway(guild)) return {};
    std::vector<Value> names;
    auto own = GUILD_ZIJIAN_STATE::enabled;
    for (const Value& name : guild["takers"]) {
        names.push_back(account.all.of(name.toString())["name"]);
        if (name.toString() == account.name) own = GUILD_ZIJIAN_STATE::has;
    }
    return Value::object({{"state", own},
                          {"names", names},
                          {"time", names.empty() ? 0 : std::max(0ll, guild["takeoverAt"].toLong() - seconds())}});
}

const Keeps guildLifeKeeps = {"appliedTo", "takers", "takeoverAt", "livedDay"};
const Endings guildLifeEndings = {{nextTakeover, endTakeovers}};
