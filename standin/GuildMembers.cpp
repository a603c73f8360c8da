/*
 * Answers the requests by which players found guilds, apply to them, answer applications, donate,
 * and read the member list, the ranking and the log. The table at the end maps request names to
 * handlers. Handlers for the own guild load it with ownGuildOf and check the caller's post where
 * one is needed before they change stored values. Those that show lists of the own guild first
 * call simulateNpcs, so that what NPCs have done since the last call is included. joinGuild also
 * serves the NPC code, which accepts applications itself.
 */
#include <algorithm>

#include "standin/DesignTables.h"
#include "standin/Guild.h"
#include "standin/Opponents.h"
#include "standin/Payments.h"
#include "standin/Social.h"

// What members do for their guild: founding, joining, donating, and the log.
namespace {

using enum GuildPost;

using News = GuildAccount::LogEvent;

// Exactly this sum is enough. The refusal text in foundGuild repeats the number, so both must
// change together.
constexpr int minRechargedYuan = 50;

Json guildRules() {
    return designTable("data_config_union_config_union").onlyRow();
}

// The fields that the member list and the applicant list share; each caller adds its own by with.
// The rank is the place in the ladder counted from 1. An account missing from a ladder of 200
// names gets 201, since find then returns the end.
Json accountRecord(const std::vector<std::string>& ladder, const Account& one) {
    return Json::object({{"roleId", one["id"]},
                         {"roleAcc", one.name},
                         {"roleName", one["name"]},
                         {"roleLevel", one["level"]},
                         {"resId", one["resId"]},
                         {"rolecls", one["cls"]},
                         {"attack", one["attack"]},
                         {"rank", std::ranges::find(ladder, one.name) - ladder.begin() + 1},
                         {"hertLastTime", lastSeen(one)}});
}

// Nothing is stored before the payment, so a refusal up to there leaves neither a guild nor an
// entry in the list of ids.
Json foundGuild(Account& account, const Json& parameters) {
    if (account["guild"].toInt() > 0) throw RequestRefused{"您已有帮派"};
    const std::string name = parameters["name"].toString();
    for (const GuildAccount& other : allGuilds(account))
        if (other["name"].toString() == name) throw RequestRefused{"已有同名帮派"};
    if (name.empty()) throw RequestRefused{ErrorCode::GuildNameIsEmpty};
    if (totalRechargedYuan(account) < minRechargedYuan) throw RequestRefused{"累充50元才可以创建公会!~!"};
    account.pay("gold", guildRules()["create_guild_need_gold"].toLong());
    Account::StoredValue ids = account.accounts().shared()["guilds"];
    // New ids start at 100 and lie one above the highest in the list: 11, 100 and 104 give 105,
    // while 11 alone gives 100.
    int id = 100;
    for (const Json& one : ids) id = std::max(id, one.toInt() + 1);
    ids.append(id);
    GuildAccount guild(account.accounts(), id);
    guild["name"] = name;
    guild["funds"] = 0;
    for (int building = 1; building <= 7; ++building) guild.setLevel(GuildBuilding(building), 1);
    guild.admit(account, Leader);
    guild.addLogEntry(account, News::Joined, {account["name"]});
    return guildReply(ownGuildReply(guild, account).with({{"surplusGold", account["gold"]}}));
}

// Applies to a guild or withdraws the application. The old application is removed in both cases,
// so applying twice does not list the account twice.
Json changeApplication(Account& account, const Json& parameters) {
    enum { Apply, Withdraw };
    if (account["guild"].toInt() > 0) throw RequestRefused{"您已有帮派"};
    // leaveGuild stores the time. The wait is 24 hours from that moment, not until the next date.
    if (nowSeconds() - account["guildLeft"].toLong() < secondsPerDay)
        throw RequestRefused{"离开帮派未满一日，不能加入其他帮派"};
    for (GuildAccount& guild : allGuilds(account)) {
        if (guild.id != parameters["uid"].toInt()) continue;
        guild.removeApplication(account);
        if (parameters["type"].toInt() == Apply) guild.addApplication(account);
        return guildSuccessReply();
    }
    throw RequestRefused{"该帮派已解散"};
}

// listMembers sends these values as isFriend, so their order is part of the reply: 0, 1 and 2.
enum Friendship { Friend, Stranger, Requested };
Friendship friendshipWith(const Account& one, const Account& account) {
    if (account["friends"].has(one.name)) return Friend;
    return one["requests"].has(account.name) ? Requested : Stranger;
}

Json listMembers(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    // This can replace the leader, let a member leave and add donations, so the members and the
    // caller's own post are read only afterwards.
    simulateNpcs(guild);
    const std::vector<std::string> ladder = arenaLadder(account);
    std::vector<Json> all;
    for (const Account* one : guild.memberAccounts()) {
        const Json gift = guild.todaysDonationOf(*one), gaveAt = (*one)["guildGaveAt"];
        std::vector<Json::Entry> more = {{"jopType", (*one)["guildJob"].toInt()},
                                         {"totalContribute", (*one)["guildGiven"].toLong()},
                                         {"lastContribute", (*one)["contribution"].toLong()},
                                         {"defenseNum", (*one).todaysValue("guildDefended").toInt()},
                                         {"todayIsCon", gift.isNull() ? 0 : 1},
                                         {"conType", gift["gold"].toInt()},
                                         {"costMoney", gift["paid"].toLong()},
                                         {"isFriend", friendshipWith(*one, account)}};
        // Members without a stored time get no such field at all, instead of a zero.
        if (!gaveAt.isNull()) more.push_back({"lastContributionTime", gaveAt});
        all.push_back(accountRecord(ladder, *one).with(more));
    }
    return guildReply(Json::object({{"nowTime", nowMs()}, {"jopType", account["guildJob"]}, {"roleUnionList", all}}));
}

Json listApplicants(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, Elder);
    simulateNpcs(guild);
    const std::vector<std::string> ladder = arenaLadder(account);
    std::vector<Json> all;
    for (const Json& name : guild["applicants"]) {
        const Account& one = account.accounts().account(name.toString());
        // Each account keeps one time per guild, since it can have applications at several guilds.
        all.push_back(accountRecord(ladder, one).with({{"createTime", one.storedValueFor("appliedTo", guild.id)}}));
    }
    return guildReply(Json::object({{"nowTime", nowMs()}, {"jopType", account["guildJob"]}, {"applyList", all}}));
}

// Type 0 accepts, any other refuses. The return inside the loop matters, because both branches can
// change the list of applicants that the loop is walking through.
Json answerApplication(Account& account, const Json& parameters) {
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, Elder);
    for (const Json& name : guild["applicants"]) {
        Account& one = account.accounts().account(name.toString());
        if (one["id"].toString() != parameters["applyRoleId"].toString()) continue;
        if (parameters["type"].toInt() == 0)
            joinGuild(guild, one);
        else
            guild.removeApplication(one);
        return guildSuccessReply();
    }
    throw RequestRefused{"该申请已撤回"};
}

Json refuseAllApplications(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, Elder);
    guild["applicants"] = Json::array({});
    return guildSuccessReply();
}

Json listGuildRanking(Account& account) {
    std::vector<Json> all;
    int own = 0;
    long long power = 0;
    for (GuildAccount& guild : allGuilds(account)) {
        all.push_back(Json::object({{"name", guild["name"]},
                                    {"level", guild.level(GuildBuilding::MainHall)},
                                    {"leaderName", guild.leader()["name"]},
                                    {"leaderLevel", guild.leader()["level"]},
                                    {"sumAttack", guild.power()}}));
        // The guild was just appended, so the size is its place counted from 1, in the order that
        // allGuilds gives. Zero remains for an account outside the listed guilds, and isInUnion
        // then becomes 1.
        if (guild.id == account["guild"].toInt()) own = int(all.size()), power = guild.power();
    }
    return guildReply(
        Json::object({{"isInUnion", own ? 0 : 1}, {"myrank", own}, {"mysumAttack", power}, {"unionList", all}}));
}

Json donationHallReply(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    simulateNpcs(guild);
    const std::vector<Json> gifts = guild.todaysDonations();
    std::vector<Json> log;
    for (const Json& gift : gifts) log.push_back(Json::array({gift["name"], gift["paid"], gift["own"], gift["funds"]}));
    return guildReply(Json::object({{"viplevel", account["vip"].toInt()},
                                    {"contributed", gifts.size()},
                                    {"roleMaxNum", guildRules()["guild_build_day_max"]},
                                    {"isCon", account.todaysValue("guildGift").toInt()},
                                    {"unionLevel", guild.level(GuildBuilding::MainHall)},
                                    {"currentUnionMoney", guild["funds"]},
                                    {"dynamciList", log}}));
}

Json donateFunds(Account& account, const Json& parameters) {
    GuildAccount guild = ownGuildOf(account);
    const Json tier = designTable("data_union_juanxian_union_juanxian").find(parameters["donatetype"]);
    if (tier.isNull() || account["vip"].toInt() < tier["nedvip"].toInt()) throw RequestRefused{"VIP等级不足"};
    // Two limits with one error: one donation a day for each player, and guild_build_day_max
    // donations a day for the whole guild, NPCs included.
    if (account.todaysValue("guildGift").toInt() > 0 ||
        int(guild.todaysDonations().size()) >= guildRules()["guild_build_day_max"].toInt())
        throw RequestRefused{ErrorCode::AlreadyDonatedToday};
    account.pay(tier["type"].toInt() == 1 ? StoredName("silver") : "gold", tier["number"].toLong());
    // Marked only after pay, so that a payment that throws does not use up the day's donation.
    account.todaysValue("guildGift") = 1;
    guild.addDonation(account, tier, nowMs());
    account.recordDeed("donate", 1);
    return guildReply(
        Json::object({{"success", 0}, {"surplusSliver", account["silver"]}, {"surplusGod", account["gold"]}}));
}

Json listLog(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    simulateNpcs(guild);
    return guildReply(Json::object({{"jopType", account["guildJob"]}, {"dynamicList", guild["log"]}}));
}

Json changeText(Account& account, const Json& parameters) {
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, Deputy);
    guild[parameters["type"].toInt() == 0 ? StoredName("notice") : "declaration"] = parameters["msg"].toString();
    return guildSuccessReply();
}

}  // namespace

// Serves answerApplication and the NPCs that accept applications. An applicant may have joined
// another guild in the meantime, so this is checked again before admit changes anything. NPCs get
// no letter.
void joinGuild(GuildAccount& guild, Account& account) {
    constexpr int letter = 17;
    if (account["guild"].toInt() > 0) throw RequestRefused{"他已加入其他帮派"};
    if (int(guild.memberAccounts().size()) >= guild.maxMembers()) throw RequestRefused{ErrorCode::GuildIsFull};
    guild.admit(account);
    if (!isNpc(account)) sendLetter(account, LetterKind::System, letter, {guild["name"]});
    guild.addLogEntry(account, News::Joined, {account["name"]});
}

const StoredNamesRegistration guildMembersStoredNames = {"guildGift", "guildDefended"};
const HandlerRegistration guildMembersHandlers = {
    {"union.createUnion", foundGuild},         {"union.applyUnion", changeApplication},
    {"union.showAllMember", listMembers},      {"union.showApplyList", listApplicants},
    {"union.handleApply", answerApplication},  {"union.refuseAll", refuseAllApplications},
    {"union.showUnionRank", listGuildRanking}, {"union.enterMainBuilding", donationHallReply},
    {"union.unionDonate", donateFunds},        {"union.showDynamicList", listLog},
    {"union.modifyUnionInfo", changeText}};
