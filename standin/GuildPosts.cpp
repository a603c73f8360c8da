/*
 * Changes who holds which post in a guild and ends memberships. Handlers load the caller's guild,
 * and those that act on another member find that member by id within this guild only, then write
 * guildJob or dismiss, and add a log entry. The leader's post passes on in replaceLeader, for
 * resigning and leaving, or after an absence through the list of takers, which offerToLead fills
 * and simulateNpcs settles once takeoverAt is reached.
 */
#include "standin/Guild.h"
#include "standin/Social.h"

// The posts of a guild: appointing and dismissing members, leaving, and replacing the leader.
namespace {

using enum GuildPost;
using News = GuildAccount::LogEvent;

// So long an absent leader can still return after the first member has offered to lead.
constexpr long long candidacySeconds = secondsPerDay;

// The member whom a request names by id.
Account& requestedMember(const GuildAccount& guild, const Json& roleId) {
    for (Account* one : guild.memberAccounts())
        if ((*one)["id"].toString() == roleId.toString()) return *one;
    throw RequestRefused{"他已不在帮派中"};
}

Json setPost(Account& account, const Json& parameters) {
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, Leader);
    Account& one = requestedMember(guild, parameters["appRoleId"]);
    const int job = parameters["jopType"].toInt();
    // The posts are compared as numbers that rise from Member to Deputy. Leader cannot be given
    // here; resignAsLeader hands that post on.
    if (one.name == account.name || job < int(Member) || job > int(Deputy)) throw RequestRefused{"不能如此任命"};
    // A guild has one deputy at most. This has to run before the new post is set, since it would
    // otherwise demote the new deputy too.
    if (job == int(Deputy))
        for (Account* other : guild.memberAccounts())
            if ((*other)["guildJob"].toInt() == int(Deputy)) (*other)["guildJob"] = int(Member);
    one["guildJob"] = job;
    // Member here means losing a post while staying in the guild, unlike SentAway.
    const News event = job == int(Deputy) ? News::NewDeputy : job == int(Elder) ? News::NewElder : News::Dismissed;
    guild.addLogEntry(one, event, {account["name"], one["name"]});
    return guildSuccessReply();
}

Json dismissMember(Account& account, const Json& parameters) {
    constexpr int letter = 18;
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, Deputy);
    Account& one = requestedMember(guild, parameters["appRoleId"]);
    // Equal posts are refused too, so neither a deputy nor the leader can dismiss himself.
    if (one["guildJob"].toInt() >= account["guildJob"].toInt()) throw RequestRefused{"您的职位不足"};
    guild.dismiss(one);
    sendLetter(one, LetterKind::System, letter, {guild["name"]});
    guild.addLogEntry(one, News::SentAway, {account["name"], one["name"]});
    return guildSuccessReply();
}

// The member with the highest post other than the one leaving, or null if there is none. Among
// equals the first in the member list wins.
Account* successorOf(const GuildAccount& guild, const Account& leaving) {
    Account* next = nullptr;
    for (Account* one : guild.memberAccounts())
        if (one->name != leaving.name && (!next || (*one)["guildJob"].toInt() > (*next)["guildJob"].toInt()))
            next = one;
    return next;
}

void replaceLeader(GuildAccount& guild, Account& account) {
    Account* next = successorOf(guild, account);
    if (!next) throw RequestRefused{"帮中没有可以接任的人"};
    (*next)["guildJob"] = int(Leader);
    account["guildJob"] = int(Member);
    guild.addLogEntry(*next, News::NewLeader, {account["name"], (*next)["name"]});
}

Json resignAsLeader(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, Leader);
    replaceLeader(guild, account);
    return guildSuccessReply();
}

Json leaveGuild(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    const bool isLast = guild.memberAccounts().size() == 1;  // A guild without members no longer exists.
    // The last member has no successor, and replaceLeader would refuse the request, so a lone
    // leader leaves without one.
    if (account["guildJob"].toInt() == int(Leader) && !isLast) replaceLeader(guild, account);
    guild.dismiss(account);
    account["contribution"] = 0;
    // Starts the day of waiting that changeApplication checks.
    account["guildLeft"] = nowSeconds();
    guild.addLogEntry(account, News::Left, {account["name"]});
    return guildSuccessReply();
}

Json offerToLead(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    simulateNpcs(guild);
    const Json takeover = leaderTakeoverReply(guild, account);
    if (takeover.isNull() || account["guildJob"].toInt() == int(Leader)) throw RequestRefused{"帮主已经归来"};
    if (takeover["state"].toInt() == int(LeaderCandidacy::Allowed)) {
        // Only the first offer sets the time; later ones join the same wait.
        if (guild["takers"].listSize() == 0) guild["takeoverAt"] = nowSeconds() + candidacySeconds;
        guild["takers"].append(account.name);
    }
    return guildReply(leaderTakeoverReply(guild, account));
}

// Without "time" in the reply, the client knows that a leader was chosen.
Json leaderTakeoverTimeReply(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    simulateNpcs(guild);
    const Json now = leaderTakeoverReply(guild, account);
    std::vector<Json::Entry> fields;
    if (now["names"].listSize() > 0) fields.push_back({"time", now["time"]});
    return guildReply(Json::object(fields));
}

}  // namespace

const StoredNamesRegistration guildPostsStoredNames = {"guildLeft"};
const HandlerRegistration guildPostsHandlers = {
    {"union.setposition", setPost},       {"union.kcikRole", dismissMember},
    {"union.abdication", resignAsLeader}, {"union.exitUnion", leaveGuild},
    {"union.coverLeader", offerToLead},   {"union.updateUnionLeader", leaderTakeoverTimeReply}};
