/*
 * Answers a player's guild requests: founding, applying, handling applicants, donating, and
 * reading lists, ranks and news. The table at the end maps request names to handlers, which take
 * the asking account and, where needed, the request's fields. Handlers read and change state held
 * in the account and in a GuildAccount, then return a Value, while a failed check leaves by
 * throwing Refused. Several views call passTime first, so the guild's day is brought up to now
 * before it is listed. The function join is shared with the timed answering of applications, so
 * both routes into a guild obey the same limits.
 */
#include <algorithm>

#include "standin/Design.h"
#include "standin/Guild.h"
#include "standin/Payments.h"
#include "standin/Rivals.h"
#include "standin/Social.h"

// What members do for their guild: founding, joining, gifts, and the record of it all.
namespace {

using enum GUILD_JOB_TYPE;

using News = GuildAccount::News;

// A Refused carries either the general code 0 with a text, or a specific code with no text.
constexpr int refused = 0, leastRecharge = 50, isFull = 2900020, alreadyGiven = 2900081;

Value rules() {
    return design("data_config_union_config_union").one();
}

// The plain answer for requests with nothing to show; success 0 is the value sent when all went
// well.
Value done() {
    return Value::object({{"err", ""}, {"rtnObj", Value::object({{"success", 0}})}});
}

Value reply(const std::vector<Value::Entry>& entries) {
    return Value::object({{"err", ""}, {"rtnObj", Value::object(entries)}});
}

// The fields common to the member and applicant lists; callers add their own through with(). The
// rank counts from 1, and a name missing from the ladder gets its length plus one: with 500 names,
// the first is 1 and an absent one 501.
Value listed(const std::vector<std::string>& ladder, Account& one) {
    return Value::object({{"roleId", one["id"]},
                          {"roleAcc", one.name},
                          {"roleName", one["name"]},
                          {"roleLevel", one["level"]},
                          {"resId", one["resId"]},
                          {"rolecls", one["cls"]},
                          {"attack", one["attack"]},
                          {"rank", std::ranges::find(ladder, one.name) - ladder.begin() + 1},
                          {"hertLastTime", lastSeen(one)}});
}

// The checks that throw here all come before the gold is spent and before anything is stored, so a
// refused founding leaves no half-made guild behind.
Value create(Account& account, const Value& asked) {
    if (account["guild"].toInt() > 0) throw Refused{refused, "您已有帮派"};
    const std::string name = asked["name"].toString();
    for (GuildAccount& other : guildsOf(account))
        if (other["name"].toString() == name) throw Refused{refused, "已有同名帮派"};
    if (name.empty()) throw Refused{2900003};
    if (rechargedInAll(account) < leastRecharge) throw Refused{refused, "累充50元才可以创建公会!~!"};
    account.spend("gold", rules()["create_guild_need_gold"].toLong());
    Account::Kept ids = account.all.shared()["guilds"];
    int id = 100;
    // New ids start at 100 and go one above the highest in use: ids 11 and 100 give 101, while 11
    // alone gives 100.
    for (const Value& one : ids) id = std::max(id, one.toInt() + 1);
    ids.add(id);
    GuildAccount guild(account.all, id);
    guild["name"] = name;
    guild["funds"] = 0;
    for (int building = 1; building <= 7; ++building) guild.setLevel(GUILD_BUILD_TYPE(building), 1);
    // The founder must be taken in as leader, because ranks and passTime use guild.leader()
    // without checking that there is one.
    guild.take(account, leader);
    guild.note(account, News::Joined, {account["name"]});
    return Value::object({{"err", ""}, {"rtnObj", toldOf(guild, account).with({{"surplusGold", account["gold"]}})}});
}

Value apply(Account& account, const Value& asked) {
    enum { Apply, Withdraw };
    if (account["guild"].toInt() > 0) throw Refused{refused, "您已有帮派"};
    // Both sides are in seconds. Someone who left 82800 seconds ago, 23 hours, is still refused.
    if (seconds() - account["guildLeft"].toLong() < aDay) throw Refused{refused, "离开帮派未满一日，不能加入其他帮派"};
    for (GuildAccount& guild : guildsOf(account)) {
        if (guild.id != asked["uid"].toInt()) continue;
        // Withdrawing comes first for both request types, so applying again replaces an earlier
        // application instead of adding to it. Type 0 then applies; any other type stops at the
        // withdrawal.
        guild.withdraw(account);
        if (asked["type"].toInt() == Apply) guild.apply(account);
        return done();
    }
    throw Refused{refused, "该帮派已解散"};
}

// 0: a friend, 1: none, 2: he was asked.
int friendship(Account& account, Account& one) {
    if (account["friends"].has(one.name)) return 0;
    return one["requests"].has(account.name) ? 2 : 1;
}

Value members(Account& account) {
    GuildAccount guild = guildOf(account);
    // Must run before the rows are built, since it can add today's gifts, remove a member or
    // change the leader, all of which show in the list.
    passTime(guild);
    const std::vector<std::string> ladder = arenaLadder(account);
    std::vector<Value> all;
    for (Account* one : guild.members()) {
        const Value gift = guild.giftOf(*one), gaveAt = (*one)["guildGaveAt"];
        std::vector<Value::Entry> more = {{"jopType", (*one)["guildJob"].toInt()},
                                          {"totalContribute", (*one)["guildGiven"].toLong()},
                                          {"lastContribute", (*one)["contribution"].toLong()},
                                          {"defenseNum", (*one).today("guildDefended").toInt()},
                                          {"todayIsCon", gift.isNull() ? 0 : 1},
                                          {"conType", gift["gold"].toInt()},
                                          {"costMoney", gift["paid"].toLong()},
                                          {"isFriend", friendship(account, *one)}};
        // The field is left out altogether for a member with no recorded gift time, rather than
        // sent as null.
        if (!gaveAt.isNull()) more.push_back({"lastContributionTime", gaveAt});
        all.push_back(listed(ladder, *one).with(more));
    }
    return reply({{"nowTime", moment()}, {"jopType", account["guildJob"]}, {"roleUnionList", all}});
}

Value applicants(Account& account) {
    GuildAccount guild = guildOf(account);
    needsPost(account, elder);
    // On the first look of a day this can add new applicants, so it has to come before the list is
    // read.
    passTime(guild);
    const std::vector<std::string> ladder = arenaLadder(account);
    std::vector<Value> all;
    for (const Value& name : guild["applicants"]) {
        Account& one = account.all.of(name.toString());
        all.push_back(listed(ladder, one).with({{"createTime", one.at("appliedTo", guild.id)}}));
    }
    return reply({{"nowTime", moment()}, {"jopType", account["guildJob"]}, {"applyList", all}});
}

// Type 0 accepts the applicant and any other type turns him down. An acceptance can still be
// refused by join, when he has entered another guild meanwhile or this one is full.
Value answer(Account& account, const Value& asked) {
    GuildAccount guild = guildOf(account);
    needsPost(account, elder);
    for (const Value& name : guild["applicants"]) {
        Account& one = account.all.of(name.toString());
        if (one["id"].toString() != asked["applyRoleId"].toString()) continue;
        if (asked["type"].toInt() == 0)
            join(guild, one);
        else
            guild.withdraw(one);
        // Leaves the loop at once, because join or withdraw may have changed the very list being
        // walked.
        return done();
    }
    throw Refused{refused, "该申请已撤回"};
}

Value refuseAll(Account& account) {
    GuildAccount guild = guildOf(account);
    needsPost(account, elder);
    // Empties the guild's list only; the appliedTo times kept with the applicants are not touched
    // here.
    guild["applicants"] = Value::array({});
    return done();
}

// Rank is the position in the order guildsOf gives, counted from 1. Note that isInUnion is 0 for a
// member and 1 for an outsider: a player in the third guild gets myrank 3 and isInUnion 0, one
// without a guild gets 0 and 1.
Value ranks(Account& account) {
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
    return reply({{"isInUnion", own ? 0 : 1}, {"myrank", own}, {"mysumAttack", power}, {"unionList", all}});
}

Value hall(Account& account) {
    GuildAccount guild = guildOf(account);
    passTime(guild);
    const std::vector<Value> gifts = guild.gifts();
    std::vector<Value> log;
    // Each log entry is a bare array, so the client depends on this order of the four values.
    for (const Value& gift : gifts)
        log.push_back(Value::array({gift["name"], gift["paid"], gift["own"], gift["funds"]}));
    return reply({{"viplevel", account["vip"].toInt()},
                  {"contributed", gifts.size()},
                  {"roleMaxNum", rules()["guild_build_day_max"]},
                  {"isCon", account.today("guildGift").toInt()},
                  {"unionLevel", guild.level(GUILD_BUILD_TYPE::dadian)},
                  {"currentUnionMoney", guild["funds"]},
                  {"dynamciList", log}});
}

Value donate(Account& account, const Value& asked) {
    GuildAccount guild = guildOf(account);
    const Value tier = design("data_union_juanxian_union_juanxian").find(asked["donatetype"]);
    if (tier.isNull() || account["vip"].toInt() < tier["nedvip"].toInt()) throw Refused{refused, "VIP等级不足"};
    // Two limits share one code: a player gives once a day, and the guild takes no more than
    // guild_build_day_max gifts.
    if (account.today("guildGift").toInt() > 0 || int(guild.gifts().size()) >= rules()["guild_build_day_max"].toInt())
        throw Refused{alreadyGiven};
    account.spend(tier["type"].toInt() == 1 ? Name("silver") : "gold", tier["number"].toLong());
    // Set after the spending, so a payment that throws does not use up the day's gift.
    account.today("guildGift") = 1;
    guild.receive(account, tier, moment());
    account.did("donate", 1);
    return reply({{"success", 0}, {"surplusSliver", account["silver"]}, {"surplusGod", account["gold"]}});
}

Value news(Account& account) {
    GuildAccount guild = guildOf(account);
    passTime(guild);
    return reply({{"jopType", account["guildJob"]}, {"dynamicList", guild["log"]}});
}

Value rewrite(Account& account, const Value& asked) {
    GuildAccount guild = guildOf(account);
    needsPost(account, assistant);
    guild[asked["type"].toInt() == 0 ? Name("notice") : "declaration"] = asked["msg"].toString();
    return done();
}

}  // namespace

void join(GuildAccount& guild, Account& account) {
    constexpr int letter = 17;
    // Checked again here because an application can outlive its moment: he may have joined
    // elsewhere since. Both checks precede take, so a refusal changes nothing.
    if (account["guild"].toInt() > 0) throw Refused{refused, "他已加入其他帮派"};
    if (int(guild.members().size()) >= guild.mostMembers()) throw Refused{isFull};
    guild.take(account);
    // Accounts marked as living here are run by the program, so only players get the letter.
    if (!account["lives"].toBool()) write(account, LetterKind::System, letter, {guild["name"]});
    guild.note(account, News::Joined, {account["name"]});
}

// Both keys are the ones this code reads through today(), as counts for the current day.
const Keeps guildHouseKeeps = {"guildGift", "guildDefended"};
const Answers guildHouseAnswers = {
    {"union.createUnion", create},       {"union.applyUnion", apply},       {"union.showAllMember", members},
    {"union.showApplyList", applicants}, {"union.handleApply", answer},     {"union.refuseAll", refuseAll},
    {"union.showUnionRank", ranks},      {"union.enterMainBuilding", hall}, {"union.unionDonate", donate},
    {"union.showDynamicList", news},     {"union.modifyUnionInfo", rewrite}};
