#include "standin/Guild.h"
#include "standin/Social.h"

// The posts of a guild: appointing and dismissing members, leaving, and replacing the leader.
namespace {

using enum GuildPost;
using News = GuildAccount::LogEvent;

constexpr int refused = 0;
// So long an absent leader can still return after the first member has offered to lead.
constexpr long long thinksItOver = secondsPerDay;

Json done() {
    return Json::object({{"err", ""}, {"rtnObj", Json::object({{"success", 0}})}});
}

// The member whom a request names by id.
Account& memberOf(GuildAccount& guild, const Json& roleId) {
    for (Account* one : guild.memberAccounts())
        if ((*one)["id"].toString() == roleId.toString()) return *one;
    throw RequestRefused{refused, "他已不在帮派中"};
}

Json appoint(Account& account, const Json& asked) {
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, Leader);
    Account& one = memberOf(guild, asked["appRoleId"]);
    const int job = asked["jopType"].toInt();
    if (one.name == account.name || job < int(Member) || job > int(Deputy))
        throw RequestRefused{refused, "不能如此任命"};
    if (job == int(Deputy))
        for (Account* other : guild.memberAccounts())
            if ((*other)["guildJob"].toInt() == int(Deputy)) (*other)["guildJob"] = int(Member);
    one["guildJob"] = job;
    const News event = job == int(Deputy) ? News::NewAssistant : job == int(Elder) ? News::NewElder : News::Dismissed;
    guild.addLogEntry(one, event, {account["name"], one["name"]});
    return done();
}

Json sendAway(Account& account, const Json& asked) {
    constexpr int letter = 18;
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, Deputy);
    Account& one = memberOf(guild, asked["appRoleId"]);
    if (one["guildJob"].toInt() >= account["guildJob"].toInt()) throw RequestRefused{refused, "您的职位不足"};
    guild.dismiss(one);
    sendLetter(one, LetterKind::System, letter, {guild["name"]});
    guild.addLogEntry(one, News::SentAway, {account["name"], one["name"]});
    return done();
}

Account* deputyOf(GuildAccount& guild, const Account& leaving) {
    Account* next = nullptr;
    for (Account* one : guild.memberAccounts())
        if (one->name != leaving.name && (!next || (*one)["guildJob"].toInt() > (*next)["guildJob"].toInt()))
            next = one;
    return next;
}

void handOver(GuildAccount& guild, Account& account) {
    Account* next = deputyOf(guild, account);
    if (!next) throw RequestRefused{refused, "帮中没有可以接任的人"};
    (*next)["guildJob"] = int(Leader);
    account["guildJob"] = int(Member);
    guild.addLogEntry(*next, News::NewLeader, {account["name"], (*next)["name"]});
}

Json stepDown(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, Leader);
    handOver(guild, account);
    return done();
}

Json leave(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    const bool isLast = guild.memberAccounts().size() == 1;  // A guild without members no longer exists.
    if (account["guildJob"].toInt() == int(Leader) && !isLast) handOver(guild, account);
    guild.dismiss(account);
    account["contribution"] = 0;
    account["guildLeft"] = nowSeconds();
    guild.addLogEntry(account, News::Left, {account["name"]});
    return done();
}

Json offerToLead(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    simulateNpcs(guild);
    const Json takeover = leaderChangeReply(guild, account);
    if (takeover.isNull() || account["guildJob"].toInt() == int(Leader)) throw RequestRefused{refused, "帮主已经归来"};
    if (takeover["state"].toInt() == int(LeaderCandidacy::Allowed)) {
        if (guild["takers"].size() == 0) guild["takeoverAt"] = nowSeconds() + thinksItOver;
        guild["takers"].append(account.name);
    }
    return Json::object({{"err", ""}, {"rtnObj", leaderChangeReply(guild, account)}});
}

// Without "time" in the reply, the client knows that a leader was chosen.
Json takeover(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    simulateNpcs(guild);
    const Json now = leaderChangeReply(guild, account);
    std::vector<Json::Entry> told;
    if (now["names"].size() > 0) told.push_back({"time", now["time"]});
    return Json::object({{"err", ""}, {"rtnObj", Json::object(told)}});
}

}  // namespace

const StoredNamesRegistration guildPostsKeeps = {"guildLeft"};
const HandlerRegistration guildPostsAnswers = {
    {"union.setposition", appoint}, {"union.kcikRole", sendAway},       {"union.abdication", stepDown},
    {"union.exitUnion", leave},     {"union.coverLeader", offerToLead}, {"union.updateUnionLeader", takeover}};
