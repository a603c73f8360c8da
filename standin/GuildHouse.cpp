#include <algorithm>

#include "standin/Design.h"
#include "standin/Guild.h"
#include "standin/Rivals.h"

// What members do for their guild and with each other: founding, joining, posts, gifts, and the record of it all.
namespace {

using enum GUILD_JOB_TYPE;

constexpr int refused = -2, priceOfGuild = 88888, isFull = 2900001, alreadyGiven = 2900081;
constexpr int welcoming = 11, mostGifts = 30, remembered = 40;
enum Event { Joined = 1, Left, GaveSilver, GaveGold, NewAssistant, NewElder, Dismissed, SentAway, NewLeader };

Value done() {
    return Value::object({{"err", ""}, {"rtnObj", Value::object({{"success", 0}})}});
}

Value told(const std::vector<Value::Entry>& entries) {
    return Value::object({{"err", ""}, {"rtnObj", Value::object(entries)}});
}

void note(GuildAccount& guild, Account& about, Event event, const std::vector<Value>& values) {
    std::vector<Value> all = {Value::object({{"id", int(event)},
                                             {"createTime", moment()},
                                             {"desList", values},
                                             {"roleLevel", about["level"]},
                                             {"resId", about["resId"]},
                                             {"cls", about["cls"]},
                                             {"roleAcc", about.name}})};
    for (const Value& old : guild["log"])
        if (all.size() < remembered) all.push_back(old);
    guild["log"] = all;
}

// Whoever lives here only was seen some time ago, always the same for the same person.
long long lastSeen(Account& account, Account& one) {
    if (one.name == account.name) return seconds();
    return seconds() - one["id"].toLong() * 7919 % 97 * 1500;
}

Value listed(Account& account, Account& one) {
    return Value::object({{"roleId", one["id"]},
                          {"roleAcc", one.name},
                          {"roleName", one["name"]},
                          {"roleLevel", one["level"]},
                          {"resId", one["resId"]},
                          {"rolecls", one["cls"]},
                          {"attack", one["attack"]},
                          {"hertLastTime", lastSeen(account, one)}});
}

// The member that a request means, by his role.
Account& memberOf(GuildAccount& guild, const Value& roleId) {
    for (Account* one : guild.members())
        if ((*one)["id"].toString() == roleId.toString()) return *one;
    throw Refused{refused, "他已不在帮派中"};
}

Value create(Account& account, const Value& asked, const Value&) {
    if (account["guild"].toInt() > 0) throw Refused{refused, "您已有帮派"};
    const std::string name = asked["name"].toString();
    for (GuildAccount& other : guildsOf(account))
        if (other["name"].toString() == name) throw Refused{refused, "已有同名帮派"};
    if (name.empty()) throw Refused{2900003};
    account.spend("gold", priceOfGuild);
    Value& ids = account.all.shared()["guilds"];
    int id = 100;
    for (const Value& one : ids) id = std::max(id, one.toInt() + 1);
    append(ids, id);
    GuildAccount guild(account.all, id);
    guild["name"] = name;
    guild["funds"] = 0;
    for (int building = 1; building <= 7; ++building) guild.setLevel(GUILD_BUILD_TYPE(building), 1);
    guild.take(account, leader);
    note(guild, account, Joined, {account["name"]});
    return Value::object({{"err", ""}, {"rtnObj", toldOf(guild, account).with({{"surplusGold", account["gold"]}})}});
}

void withdraw(GuildAccount& guild, const std::string& name) {
    std::vector<Value> left;
    for (const Value& one : guild["applicants"])
        if (one.toString() != name) left.push_back(one);
    guild["applicants"] = left;
}

void join(GuildAccount& guild, Account& account) {
    if (int(guild.members().size()) >= guild.mostMembers()) throw Refused{isFull};
    for (GuildAccount& other : guildsOf(account)) withdraw(other, account.name);
    guild.take(account);
    note(guild, account, Joined, {account["name"]});
}

// One guild takes everybody at once; the others look at applications when their leaders are there.
Value apply(Account& account, const Value& asked, const Value&) {
    enum { Apply, Withdraw };
    if (account["guild"].toInt() > 0) throw Refused{refused, "您已有帮派"};
    for (GuildAccount& guild : guildsOf(account)) {
        if (guild.id != asked["uid"].toInt()) continue;
        withdraw(guild, account.name);
        if (asked["type"].toInt() == Withdraw) return done();
        if (guild.id == welcoming)
            join(guild, account);
        else
            append(guild["applicants"], account.name);
        return done();
    }
    throw Refused{refused, "该帮派已解散"};
}

Value members(Account& account, const Value&, const Value&) {
    GuildAccount guild = guildOf(account);
    std::vector<Value> all;
    for (Account* one : guild.members()) {
        const bool gave = one == &account ? account.today("guildGift").toInt() > 0 : (*one)["id"].toLong() % 3 == 0;
        all.push_back(listed(account, *one)
                          .with({{"jopType", (*one)["guildJob"].toInt()},
                                 {"rank", all.size() + 1},
                                 {"totalContribute", (*one)["guildGiven"].toLong()},
                                 {"lastContribute", (*one)["contribution"].toLong()},
                                 {"defenseNum", 0},
                                 {"todayIsCon", gave ? 1 : 0},
                                 {"conType", 0},
                                 {"costMoney", 200000},
                                 {"lastContributionTime", moment() - 86'400'000},
                                 {"isFriend", 1}}));
    }
    return told({{"nowTime", moment()}, {"jopType", account["guildJob"]}, {"roleUnionList", all}});
}

// Wanderers ask to join whoever leads a guild, two a day.
void letAsk(Account& account, GuildAccount& guild) {
    if (guild["askedDay"].toLong() == today()) return;
    guild["askedDay"] = today();
    int more = 2;
    for (const std::string& name : everybody(account)) {
        Account& one = account.all.of(name);
        if (more == 0 || !one["lives"].toBool() || one["guild"].toInt() > 0 || isAmong(guild["applicants"], name))
            continue;
        append(guild["applicants"], name);
        --more;
    }
}

Value applicants(Account& account, const Value&, const Value&) {
    GuildAccount guild = guildOf(account);
    needsPost(account, elder);
    letAsk(account, guild);
    std::vector<Value> all;
    for (const Value& name : guild["applicants"])
        all.push_back(listed(account, account.all.of(name.toString())).with({{"createTime", moment() - 3'600'000}}));
    return told({{"nowTime", moment()}, {"jopType", account["guildJob"]}, {"applyList", all}});
}

Value answer(Account& account, const Value& asked, const Value&) {
    GuildAccount guild = guildOf(account);
    needsPost(account, elder);
    for (const Value& name : guild["applicants"]) {
        Account& one = account.all.of(name.toString());
        if (one["id"].toString() != asked["applyRoleId"].toString()) continue;
        if (asked["type"].toInt() == 0)
            join(guild, one);
        else
            withdraw(guild, one.name);
        return done();
    }
    throw Refused{refused, "该申请已撤回"};
}

Value refuseAll(Account& account, const Value&, const Value&) {
    GuildAccount guild = guildOf(account);
    needsPost(account, elder);
    guild["applicants"] = Value::array({});
    return done();
}

Value appoint(Account& account, const Value& asked, const Value&) {
    GuildAccount guild = guildOf(account);
    needsPost(account, leader);
    Account& one = memberOf(guild, asked["appRoleId"]);
    const int job = asked["jopType"].toInt();
    if (one.name == account.name || job < int(normal) || job > int(assistant)) throw Refused{refused, "不能如此任命"};
    if (job == int(assistant))
        for (Account* other : guild.members())
            if ((*other)["guildJob"].toInt() == int(assistant)) (*other)["guildJob"] = int(normal);
    one["guildJob"] = job;
    const Event event = job == int(assistant) ? NewAssistant : job == int(elder) ? NewElder : Dismissed;
    note(guild, one, event, {account["name"], one["name"]});
    return done();
}

Value sendAway(Account& account, const Value& asked, const Value&) {
    GuildAccount guild = guildOf(account);
    needsPost(account, assistant);
    Account& one = memberOf(guild, asked["appRoleId"]);
    if (one["guildJob"].toInt() >= account["guildJob"].toInt()) throw Refused{refused, "您的职位不足"};
    guild.dismiss(one);
    note(guild, one, SentAway, {account["name"], one["name"]});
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
    note(guild, *next, NewLeader, {account["name"], (*next)["name"]});
}

Value stepDown(Account& account, const Value&, const Value&) {
    GuildAccount guild = guildOf(account);
    needsPost(account, leader);
    handOver(guild, account);
    return done();
}

Value leave(Account& account, const Value&, const Value&) {
    GuildAccount guild = guildOf(account);
    if (account["guildJob"].toInt() == int(leader)) handOver(guild, account);
    guild.dismiss(account);
    account["contribution"] = 0;
    note(guild, account, Left, {account["name"]});
    return done();
}

Value ranks(Account& account, const Value&, const Value&) {
    std::vector<Value> all;
    int own = 0;
    long long power = 0;
    for (GuildAccount& guild : guildsOf(account)) {
        all.push_back(Value::object({{"name", guild["name"]},
                                     {"level", guild.level(GUILD_BUILD_TYPE::dadian)},
                                     {"leaderName", guild.leader()["name"]},
                                     {"leaderLevel", guild.leader()["level"]},
                                     {"sumAttack", guild.power()}}));
        if (guild.id == account["guild"].toInt()) own = int(all.size()), power = guild.power();
    }
    return told({{"isInUnion", own ? 0 : 1}, {"myrank", own}, {"mysumAttack", power}, {"unionList", all}});
}

Value hall(Account& account, const Value&, const Value&) {
    GuildAccount guild = guildOf(account);
    const bool sameDay = guild["giftsDay"].toLong() == today();
    return told({{"viplevel", account["vip"].toInt()},
                 {"contributed", sameDay ? guild["gifts"].toInt() : 0},
                 {"roleMaxNum", mostGifts},
                 {"isCon", account.today("guildGift").toInt()},
                 {"unionLevel", guild.level(GUILD_BUILD_TYPE::dadian)},
                 {"currentUnionMoney", guild["funds"]},
                 {"dynamciList", sameDay && guild["givers"].size() ? guild["givers"] : Value::array({})}});
}

Value donate(Account& account, const Value& asked, const Value&) {
    GuildAccount guild = guildOf(account);
    const Value row = design("data_union_juanxian_union_juanxian").find(asked["donatetype"]);
    if (row.isNull() || account["vip"].toInt() < row["nedvip"].toInt()) throw Refused{refused, "VIP等级不足"};
    if (account.today("guildGift").toInt() > 0) throw Refused{alreadyGiven};
    const bool silver = row["type"].toInt() == 1;
    account.spend(silver ? "silver" : "gold", row["number"].toLong());
    account.today("guildGift") = 1;
    const long long own = row["requirements"].toLong(), funds = row["addmoney"].toLong();
    account["contribution"] = account["contribution"].toLong() + own;
    account["guildGiven"] = account["guildGiven"].toLong() + own;
    guild["funds"] = guild["funds"].toLong() + funds;
    if (guild["giftsDay"].toLong() != today()) {
        guild["giftsDay"] = today();
        guild["gifts"] = 0;
        guild["givers"] = Value::array({});
    }
    guild["gifts"] = guild["gifts"].toInt() + 1;
    std::vector<Value> givers = {Value::array({account["name"], row["number"], own, funds})};
    for (const Value& one : guild["givers"]) givers.push_back(one);
    guild["givers"] = givers;
    account.did("donate");
    note(guild, account, silver ? GaveSilver : GaveGold, {account["name"], row["number"], own, funds});
    return told({{"success", 0}, {"surplusSliver", account["silver"]}, {"surplusGod", account["gold"]}});
}

Value news(Account& account, const Value&, const Value&) {
    GuildAccount guild = guildOf(account);
    if (guild["log"].size() == 0)
        for (Account* one : guild.members()) note(guild, *one, Joined, {(*one)["name"]});
    return told({{"jopType", account["guildJob"]}, {"dynamicList", guild["log"]}});
}

Value rewrite(Account& account, const Value& asked, const Value&) {
    GuildAccount guild = guildOf(account);
    needsPost(account, assistant);
    guild[asked["type"].toInt() == 0 ? "notice" : "declaration"] = asked["msg"].toString();
    return done();
}

}  // namespace

const Answers modules::GuildHouse = {
    {"union.createUnion", create},       {"union.applyUnion", apply},     {"union.showAllMember", members},
    {"union.showApplyList", applicants}, {"union.handleApply", answer},   {"union.refuseAll", refuseAll},
    {"union.setposition", appoint},      {"union.kcikRole", sendAway},    {"union.abdication", stepDown},
    {"union.exitUnion", leave},          {"union.showUnionRank", ranks},  {"union.enterMainBuilding", hall},
    {"union.unionDonate", donate},       {"union.showDynamicList", news}, {"union.modifyUnionInfo", rewrite}};
