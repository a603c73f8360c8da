#include "standin/Guild.h"
#include "standin/Social.h"

// Who has a say in a guild: appointing, sending away, leaving, and handing the lead over or taking it.
namespace {

using enum GUILD_JOB_TYPE;
using News = GuildAccount::News;

constexpr int refused = 0;
constexpr long long thinksItOver = aDay;  // a leader who stays away

Value done() {
    return Value::object({{"err", ""}, {"rtnObj", Value::object({{"success", 0}})}});
}

// The member that a request means, by his role.
Account& memberOf(GuildAccount& guild, const Value& roleId) {
    for (Account* one : guild.members())
        if ((*one)["id"].toString() == roleId.toString()) return *one;
    throw Refused{refused, "他已不在帮派中"};
}

Value appoint(Account& account, const Value& asked) {
    GuildAccount guild = guildOf(account);
    needsPost(account, leader);
    Account& one = memberOf(guild, asked["appRoleId"]);
    const int job = asked["jopType"].toInt();
    if (one.name == account.name || job < int(normal) || job > int(assistant)) throw Refused{refused, "不能如此任命"};
    if (job == int(assistant))
        for (Account* other : guild.members())
            if ((*other)["guildJob"].toInt() == int(assistant)) (*other)["guildJob"] = int(normal);
    one["guildJob"] = job;
    const News event = job == int(assistant) ? News::NewAssistant
                       : job == int(elder)   ? News::NewElder
                                             : News::Dismissed;
    guild.note(one, event, {account["name"], one["name"]});
    return done();
}

Value sendAway(Account& account, const Value& asked) {
    constexpr int letter = 18;
    GuildAccount guild = guildOf(account);
    needsPost(account, assistant);
    Account& one = memberOf(guild, asked["appRoleId"]);
    if (one["guildJob"].toInt() >= account["guildJob"].toInt()) throw Refused{refused, "您的职位不足"};
    guild.dismiss(one);
    write(one, LetterKind::System, letter, {guild["name"]});
    guild.note(one, News::SentAway, {account["name"], one["name"]});
    return done();
}

Account* deputyOf(GuildAccount& guild, const Account& leaving) {
    Account* next = nullptr;
    for (Account* one : guild.members())
        if (one->name != leaving.name && (!next || (*one)["guildJob"].toInt() > (*next)["guildJob"].toInt()))
            next = one;
    return next;
}

void handOver(GuildAccount& guild, Account& account) {
    Account* next = deputyOf(guild, account);
    if (!next) throw Refused{refused, "帮中没有可以接任的人"};
    (*next)["guildJob"] = int(leader);
    account["guildJob"] = int(normal);
    guild.note(*next, News::NewLeader, {account["name"], (*next)["name"]});
}

Value stepDown(Account& account) {
    GuildAccount guild = guildOf(account);
    needsPost(account, leader);
    handOver(guild, account);
    return done();
}

Value leave(Account& account) {
    GuildAccount guild = guildOf(account);
    const bool isLast = guild.members().size() == 1;  // then the guild is no more
    if (account["guildJob"].toInt() == int(leader) && !isLast) handOver(guild, account);
    guild.dismiss(account);
    account["contribution"] = 0;
    account["guildLeft"] = seconds();
    guild.note(account, News::Left, {account["name"]});
    return done();
}

Value offerToLead(Account& account) {
    GuildAccount guild = guildOf(account);
    passTime(guild);
    const Value takeover = takeoverFor(guild, account);
    if (takeover.isNull() || account["guildJob"].toInt() == int(leader)) throw Refused{refused, "帮主已经归来"};
    if (takeover["state"].toInt() == int(GUILD_ZIJIAN_STATE::enabled)) {
        if (guild["takers"].size() == 0) guild["takeoverAt"] = seconds() + thinksItOver;
        guild["takers"].add(account.name);
    }
    return Value::object({{"err", ""}, {"rtnObj", takeoverFor(guild, account)}});
}

// Without a time it is over, whoever leads by now.
Value takeover(Account& account) {
    GuildAccount guild = guildOf(account);
    passTime(guild);
    const Value now = takeoverFor(guild, account);
    std::vector<Value::Entry> told;
    if (now["names"].size() > 0) told.push_back({"time", now["time"]});
    return Value::object({{"err", ""}, {"rtnObj", Value::object(told)}});
}

}  // namespace

const Keeps guildPostsKeeps = {"guildLeft"};
const Answers guildPostsAnswers = {{"union.setposition", appoint},     {"union.kcikRole", sendAway},
                                   {"union.abdication", stepDown},     {"union.exitUnion", leave},
                                   {"union.coverLeader", offerToLead}, {"union.updateUnionLeader", takeover}};
