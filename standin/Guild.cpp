/*
 * Keeps the guilds in values shared by all accounts; a GuildAccount is only a view of one guild by
 * its id, so copies of it see the same data. The initial guilds are created on first use, which is
 * why requests come in through createInitialGuilds, ownGuildOf or allGuilds. Membership is
 * recorded on both sides, as a name in the guild's list and as guild, guildName and guildJob in
 * the account, and admit and dismiss change both. Guilds are ranked by the summed attack of their
 * members, and the leader is found from the members' posts whenever it is needed.
 */
#include "standin/Guild.h"

#include <algorithm>

#include "standin/DesignTables.h"
#include "standin/Opponents.h"

namespace {

using enum GuildBuilding;
using enum GuildPost;

// In minutes since midnight.
constexpr int dragonMinute = 18 * 60, feastMinute = 20 * 60;

// The initial guilds, whose members are the accounts with the same `guildName`. Without a named leader the strongest
// member leads.
struct InitialGuild {
    int id;
    const char* name;
    int level;
    long long funds;
    // The leader is the name of an account, and an empty one leaves the place to the strongest
    // member.
    const char *leader, *notice, *declaration;
    // Above 0 it is stored as "away" in the leader's account, which lets an NPC deputy act in the
    // leader's place.
    int daysLeaderAway = 0;
};
constexpr InitialGuild initialGuilds[] = {
    {3, "听雨楼", 8, 64000, "", "楼外听雨，楼内练功。", "诚邀二十级以上侠客，同听江湖夜雨"},
    {5, "青竹帮", 7, 38000, "", "每晚烧烤大会，管饱。", "来者是客，进门便是兄弟"},
    {7, "聚义堂", 6, 92600, "yunzhong", "酉时青龙堂集合，莫要迟到。", "聚四方豪杰，共闯江湖"},
    {11, "落霞谷", 3, 5200, "", "谷中清静，切磋请点到为止。", "新帮初立，虚位以待", 6},
};

void addInitialMembers(GuildAccount guild, const InitialGuild& start, Account& account,
                       std::vector<std::string> names) {
    // Keeps the accounts that name this guild as theirs. The list can contain an empty name, as
    // createInitialGuilds adds the leader of each guild even where none is set. It is tested
    // first, so that no account is looked up for it.
    std::erase_if(names, [&](const std::string& name) {
        return name.empty() || account.accounts().account(name)["guildName"].toString() != start.name;
    });
    const auto first = std::ranges::find(names, start.leader);
    // Brings the named leader to the front and keeps the others in order: A, B, C, D with leader C
    // becomes C, A, B, D. If the leader is not among the names, the strongest stays first.
    if (first != names.end()) std::rotate(names.begin(), first, first + 1);
    constexpr GuildPost posts[] = {Leader, Deputy, Elder, Elder};
    for (std::size_t i = 0; i < names.size(); ++i) {
        Account& one = account.accounts().account(names[i]);
        // Posts go by position, and from the fifth name on everyone is a plain member. This call
        // sets guildGiven to 0 and guildSince to today, so the values below must be written after
        // it.
        guild.admit(one, i < std::size(posts) ? posts[i] : Member);
        // Comes to the level rounded down to a multiple of 7, times 1000: level 23 gives 23000 -
        // 2000 = 21000.
        one["guildGiven"] = one["level"].toLong() * 1000 - one["level"].toLong() % 7 * 1000;
        // Spreads the last donations over one to three days ago: id 4 gives 1 + 4 % 3 = 2 days.
        one["guildGaveAt"] = nowMs() - (1 + one["id"].toLong() % 3) * 1000 * secondsPerDay;
        one["guildSince"] = currentDay() - 30;
        guild.addLogEntry(one, GuildAccount::LogEvent::Joined, {one["name"]}, nowMs() - 30 * 1000 * secondsPerDay);
    }
    // Must follow the loop, since leader() refuses a guild without members. A guild with this
    // setting needs at least one member.
    if (start.daysLeaderAway) guild.leader()["away"] = start.daysLeaderAway;
}

// Creates the initial guilds when they are needed for the first time.
void createInitialGuilds(Account& account) {
    // A missing list means that no guild was created yet. The empty list is stored before the
    // guilds are filled, so from then on a further call returns at once, and admit has a list to
    // walk.
    Account::StoredValue ids = account.accounts().shared()["guilds"];
    if (!ids.isNull()) return;
    ids = Json::array({});
    // Sorted by power, which later decides the posts. Named leaders who are missing are put at the
    // end; their place there doesn't matter, because addInitialMembers moves them to the front of
    // their own guild.
    std::vector<std::string> people = accountsByPower(account);
    for (const InitialGuild& start : initialGuilds)
        if (std::ranges::find(people, start.leader) == people.end()) people.push_back(start.leader);
    for (const InitialGuild& start : initialGuilds) {
        GuildAccount guild(account.accounts(), start.id);
        ids.append(start.id);
        guild["name"] = start.name;
        guild["notice"] = start.notice;
        guild["declaration"] = start.declaration;
        guild["funds"] = start.funds;
        // The other buildings start one level below the main hall, so a guild of level 8 has them
        // at 7.
        guild.setLevel(MainHall, start.level);
        for (const GuildBuilding building : {Workshop, GuildBuilding::Shop, DragonHall, Dungeon})
            guild.setLevel(building, start.level - 1);
        guild["bossAutoTime"] = dragonMinute;
        if (!*start.leader) guild["feastAutoTime"] = feastMinute;  // A player as leader starts the feast.
        addInitialMembers(guild, start, account, people);
    }
}

// The guild can't be const, because leader() may promote a member. It also throws for a guild
// without members, so pass only guilds that have some, as allGuilds returns them.
Json guildRecord(GuildAccount& guild, const Account& account, int rank) {
    const Account& first = guild.leader();
    return Json::object({{"id", guild.id},
                         {"rank", rank},
                         {"name", guild["name"]},
                         {"level", guild.level(MainHall)},
                         {"leaderName", first["name"]},
                         {"leaderLevel", first["level"]},
                         {"nowRoleNum", guild.memberAccounts().size()},
                         {"roleNum", guild.maxMembers()},
                         {"sumAttack", guild.power()},
                         {"unionOutdes", guild["declaration"]},
                         {"apply", guild.hasApplied(account)}});
}

std::vector<Json> guildRecords(Account& account, const std::string& name = "") {
    std::vector<Json> all;
    int rank = 0;
    for (GuildAccount& guild : allGuilds(account)) {
        // Counted before the filter, so a search shows a guild's rank among all guilds and not
        // among the hits. The empty default name is found in every name and keeps the whole list.
        ++rank;
        if (guild["name"].toString().find(name) != std::string::npos) all.push_back(guildRecord(guild, account, rank));
    }
    return all;
}

Json enterGuild(Account& account) {
    createInitialGuilds(account);
    // Runs before the guilds are counted and listed, so that the reply shows what the NPCs have
    // done. For a member the same is done below, for the own guild, before the takeover is looked
    // at.
    if (account["guild"].toInt() == 0) simulateNpcs(account);
    const Json totals = Json::object({{"totalNum", allGuilds(account).size()}});
    const auto reply = [&](const std::vector<Json::Entry>& more) { return guildReply(totals.with(more)); };
    if (account["guild"].toInt() > 0) {
        GuildAccount guild = ownGuildOf(account);
        simulateNpcs(guild);
        const Json takeover = leaderTakeoverReply(guild, account);
        return reply({{"inUnion", true},
                      {"applyNum", 0},
                      {"changeCover", !takeover.isNull()},
                      {"coverVO", takeover},
                      {"union", ownGuildReply(guild, account)}});
    }
    const std::vector<Json> all = guildRecords(account);
    // Counts the listed guilds to which this account has applied.
    const auto applied = std::ranges::count_if(all, [](const Json& one) { return one["apply"].toBool(); });
    return reply({{"inUnion", false}, {"changeCover", false}, {"applyNum", applied}, {"unionList", all}});
}

Json searchGuilds(Account& account, const Json& parameters) {
    std::vector<Json> all = guildRecords(account, parameters["unionName"].toString());
    // Cuts out one page. With 4 hits, a start of 3 and a total of 10, three are erased and one
    // remains. Negative numbers count as 0, a start past the end gives an empty page, and the
    // count sent along is that of all hits.
    const std::size_t count = all.size(), from = std::min(count, std::size_t(std::max(0, parameters["start"].toInt())));
    all.erase(all.begin(), all.begin() + std::ptrdiff_t(from));
    all.resize(std::min(all.size(), std::size_t(std::max(0, parameters["total"].toInt()))));
    return Json::object(
        {{"err", ""},
         {"rtnObj", Json::object({{"unionList", all}, {"totalNum", count}, {"jopType", account["guildJob"]}})}});
}

Json upgradeRequestedBuilding(Account& account, const Json& parameters) {
    // Must come before the check of the post, because it may admit the account and so write its
    // guildJob.
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, Deputy);
    // The number is not compared with the known buildings here. One without rows in the design
    // table is refused in upgradeBuilding, like a building at its highest level.
    const auto building = GuildBuilding(parameters["buildtype"].toInt());
    guild.upgradeBuilding(building, account);
    // These fields stand next to "err" and not inside "rtnObj", unlike those of guildReply.
    return Json::object({{"err", ""},
                         {"buildLevel", guild.level(building)},
                         {"currentUnionMoney", guild["funds"]},
                         {"roleMaxNum", designTable("data_config_union_config_union").onlyRow()["guild_build_day_max"]},
                         {"typeList", workshopRecipes(guild)}});
}

}  // namespace

Json guildReply(const Json& content) {
    return Json::object({{"err", ""}, {"rtnObj", content}});
}

Json guildSuccessReply() {
    return guildReply(Json::object({{"success", 0}}));
}

// Builds the key for one value of one guild: id 3, kind "level" and building 2 give "3.level2".
// The id in front keeps the guilds apart, as all of them share one set of values.
static std::string valueName(int guildId, StoredName kind, const Json& which) {
    return fmt::format("{}.{}{}", guildId, kind.text(), which.toString());
}

Account::StoredValue GuildAccount::storedValueFor(StoredName kind, const Json& which) {
    return all_.shared().storedValueFor("guild", valueName(id, kind, which));
}

const Json GuildAccount::storedValueFor(StoredName kind, const Json& which) const {
    // std::as_const selects the overloads for reading, so this version hands out a plain value and
    // can't change anything.
    return std::as_const(all_).shared().storedValueFor("guild", valueName(id, kind, which));
}

void GuildAccount::pay(long long funds, const std::string& refusalText) {
    // This is a handle to the stored value, so assigning to it below changes the guild's funds. If
    // they are too low, the refusal comes before the change; funds that match the price exactly go
    // down to 0.
    Account::StoredValue held = (*this)["funds"];
    if (held.toLong() < funds) throw RequestRefused{refusalText};
    held = held.toLong() - funds;
}

int GuildAccount::level(GuildBuilding building) const {
    return storedValueFor("level", int(building)).toInt();
}

void GuildAccount::setLevel(GuildBuilding building, int level) {
    storedValueFor("level", int(building)) = level;
}

void GuildAccount::upgradeBuilding(GuildBuilding building, const Account& requester) {
    const int level = this->level(building);
    const auto rowOf = [=](int wanted) {
        return designTable("data_union_union").firstWhere([=](const Json& row) {
            return row["type"].toInt() == int(building) && row["level"].toInt() == wanted;
        });
    };
    // The row of the current level holds the price and the requirements for the next step, and the
    // row after it only has to exist. Going from 4 to 5 costs the usemoney of row 4.
    const Json row = rowOf(level), needed = row["requirements"];
    if (rowOf(level + 1).isNull()) throw RequestRefused{ErrorCode::BuildingAtMaxLevel};
    // The requirements are a building and the level it must have. A building of 0 means that there
    // are none.
    if (needed[0].toInt() > 0 && this->level(GuildBuilding(needed[0].toInt())) < needed[1].toInt())
        throw RequestRefused{"请先提升聚义厅等级"};
    // The last step that can refuse, so the level rises only once the funds are paid, and a
    // refusal above costs nothing.
    pay(row["usemoney"].toLong(), "帮派资金不足，无法升级");
    setLevel(building, level + 1);
    constexpr std::pair<GuildBuilding, GuildAccount::LogEvent> events[] = {{MainHall, LogEvent::RaisedHall},
                                                                           {Workshop, LogEvent::RaisedWorkshop},
                                                                           {GuildBuilding::Shop, LogEvent::RaisedShop},
                                                                           {DragonHall, LogEvent::RaisedDragon},
                                                                           {Dungeon, LogEvent::RaisedDungeon}};
    for (const auto& [kind, event] : events)
        if (kind == building) addLogEntry(requester, event, {requester["name"], level + 1});
}

std::vector<Account*> GuildAccount::memberAccounts() const {
    std::vector<Account*> all;
    // A name counts only if its account points back to this guild. An account that has since moved
    // to another guild is skipped, even if its name is still in the list.
    for (const Json& name : (*this)["members"])
        if (Account& one = all_.account(name.toString()); one["guild"].toInt() == id) all.push_back(&one);
    return all;
}

long long GuildAccount::power() const {
    long long sum = 0;
    for (const Account* member : memberAccounts()) sum += (*member)["attack"].toLong();
    return sum;
}

Account& GuildAccount::leader() {
    Account* first = nullptr;
    // The highest post wins, and on a tie the member who stands first in the list. If the guild
    // lost its leader, the best of the rest, say a deputy, is made leader here for good, so even a
    // call that only wants to read may change an account.
    for (Account* member : memberAccounts())
        if (!first || (*member)["guildJob"].toInt() > (*first)["guildJob"].toInt()) first = member;
    if (!first) throw RequestRefused{"该帮派已解散"};
    if ((*first)["guildJob"].toInt() != int(GuildPost::Leader)) (*first)["guildJob"] = int(GuildPost::Leader);
    return *first;
}

Account& GuildAccount::actingLeader() {
    // An NPC deputy stands in only while the leader is marked as away. Without such a deputy the
    // leader is returned all the same.
    if (!leader()["away"].isNull())
        for (Account* member : memberAccounts())
            if ((*member)["guildJob"].toInt() == int(Deputy) && isNpc(*member)) return *member;
    return leader();
}

void GuildAccount::admit(Account& account, GuildPost post) {
    // Joining ends the applications to every guild, this one included. The name is then appended
    // without a look at who is already in the list, so callers must not admit a member twice.
    for (const Json& guild : all_.shared()["guilds"]) GuildAccount(all_, guild.toInt()).removeApplication(account);
    (*this)["members"].append(account.name);
    account["guild"] = id;
    account["guildName"] = (*this)["name"];
    account["guildJob"] = post;
    account["guildSince"] = currentDay();
    account["guildGiven"] = 0;
}

void GuildAccount::dismiss(Account& account) {
    // The list is copied, filtered and stored again as a whole. If the leader is dismissed, no
    // successor is named here; the next call of leader() does that.
    const Json all = (*this)["members"];
    std::vector<Json> left(all.begin(), all.end());
    std::erase_if(left, [&](const Json& name) { return name.toString() == account.name; });
    (*this)["members"] = left;
    account["guild"] = 0;
    account["guildName"] = "";
    account["guildJob"] = Member;
}

void GuildAccount::addApplication(Account& account) {
    (*this)["applicants"].append(account.name);
    // The guild's list decides whether an application is open, and this time is kept besides.
    // removeApplication takes the name off the list but leaves the time in place.
    account.storedValueFor("appliedTo", id) = nowMs();
}

void GuildAccount::removeApplication(const Account& account) {
    const Json all = (*this)["applicants"];
    std::vector<Json> left(all.begin(), all.end());
    std::erase_if(left, [&](const Json& name) { return name.toString() == account.name; });
    (*this)["applicants"] = left;
}

bool GuildAccount::hasApplied(const Account& account) const {
    const Json all = (*this)["applicants"];
    return std::ranges::any_of(all, [&](const Json& name) { return name.toString() == account.name; });
}

std::vector<Json> GuildAccount::todaysDonations() const {
    // A list from an earlier day counts as empty. It isn't deleted here; the next donation
    // overwrites it.
    if ((*this)["giftsDay"].toLong() != currentDay()) return {};
    const Json all = (*this)["gifts"];
    return {all.begin(), all.end()};
}

Json GuildAccount::todaysDonationOf(const Account& account) const {
    // New donations are put in front, so this finds the latest one of the account. The result is
    // null if there is none today.
    for (const Json& gift : todaysDonations())
        if (gift["who"].toString() == account.name) return gift;
    return {};
}

// Books a donation but doesn't charge for it: the tier's number is only recorded as paid, so the
// caller has to take the money from the donor. The guild gains addmoney, and the donor gains the
// tier's requirements as contribution.
void GuildAccount::addDonation(Account& donor, const Json& tier, long long timeMs) {
    const long long own = tier["requirements"].toLong(), funds = tier["addmoney"].toLong();
    const bool silver = tier["type"].toInt() == 1;
    // Has to be read before giftsDay is set to today, or the donations of an earlier day would
    // pass for today's.
    std::vector<Json> all = todaysDonations();
    all.insert(all.begin(), Json::object({{"who", donor.name},
                                          {"name", donor["name"]},
                                          {"gold", !silver},
                                          {"paid", tier["number"]},
                                          {"own", own},
                                          {"funds", funds}}));
    (*this)["gifts"] = all;
    (*this)["giftsDay"] = currentDay();
    (*this)["funds"] += funds;
    donor["contribution"] += own;
    donor["guildGiven"] += own;
    donor["guildGaveAt"] = timeMs;
    addLogEntry(donor, silver ? LogEvent::GaveSilver : LogEvent::GaveGold, {donor["name"], tier["number"], own, funds},
                timeMs);
}

void GuildAccount::addLogEntry(const Account& member, LogEvent event, const std::vector<Json>& values,
                               long long timeMs) {
    constexpr std::size_t remembered = 40;
    // The new entry goes in front, and the stable sort keeps it ahead of others with the same
    // time. Once 40 are stored, the oldest is dropped, which can be the new one if its time lies
    // before all the others.
    std::vector<Json> all = {Json::object({{"id", int(event)},
                                           {"createTime", timeMs},
                                           {"desList", values},
                                           {"roleLevel", member["level"]},
                                           {"resId", member["resId"]},
                                           {"cls", member["cls"]},
                                           {"roleAcc", member.name}})};
    for (const Json& old : (*this)["log"]) all.push_back(old);
    // What NPCs did is added later, with its own time.
    std::ranges::stable_sort(all, std::greater(), [](const Json& one) { return one["createTime"].toLong(); });
    all.resize(std::min(all.size(), remembered));
    (*this)["log"] = all;
}

GuildAccount ownGuildOf(Account& account) {
    createInitialGuilds(account);
    if (account["guild"].toInt() == 0) throw RequestRefused{ErrorCode::NotInGuild};
    GuildAccount guild(account.accounts(), account["guild"].toInt());
    // The player's account may say that it belongs to a guild that was founded without it.
    if (std::ranges::none_of(guild["members"], [&](const Json& name) { return name.toString() == account.name; })) {
        guild.admit(account);
        // Replaces the date of today that admit has just written.
        account["guildSince"] = currentDay() - 30;
    }
    return guild;
}

void requirePost(const Account& account, GuildPost minPost) {
    // Relies on the numbers of the posts rising with their rank, as leader() does too. The
    // required post itself is enough.
    if (account["guildJob"].toInt() < int(minPost)) throw RequestRefused{"您的职位不足"};
}

std::vector<GuildAccount> allGuilds(Account& account) {
    createInitialGuilds(account);
    std::vector<std::pair<long long, int>> order;
    for (const Json& id : account.accounts().shared()["guilds"])
        if (GuildAccount guild(account.accounts(), id.toInt()); !guild.memberAccounts().empty())
            order.emplace_back(-guild.power(), guild.id);
    std::ranges::sort(order);
    std::vector<GuildAccount> all;
    for (const auto& [power, id] : order) all.emplace_back(account.accounts(), id);
    return all;
}

// The entries are evaluated in order. If leader() promotes this account while "bossId" is filled
// in, "jopType" at the end already shows the new post.
Json ownGuildReply(GuildAccount& guild, const Account& account) {
    return Json::object({{"id", guild.id},
                         {"name", guild["name"]},
                         {"level", guild.level(MainHall)},
                         {"workShopLevel", guild.level(Workshop)},
                         {"shopLevel", guild.level(GuildBuilding::Shop)},
                         {"greenDragonTempleLevel", guild.level(DragonHall)},
                         {"fblevel", guild.level(Dungeon)},
                         {"nowRoleNum", guild.memberAccounts().size()},
                         {"roleNum", guild.maxMembers()},
                         {"sumAttack", guild.power()},
                         {"bossId", guild.leader()["id"]},
                         {"leaderName", guild.leader()["name"]},
                         {"unionIndes", guild["notice"]},
                         {"unionOutdes", guild["declaration"]},
                         {"currentUnionMoney", guild["funds"]},
                         {"selfMoney", account["contribution"].toLong()},
                         {"jopType", account["guildJob"].toInt()}});
}

// The name "guild" has two uses: in an account it holds the id of its guild, and in the shared
// values it holds the data of all guilds under the keys from valueName.
const StoredNamesRegistration guildStoredNames = {"guild",      "guilds",      "guildName", "guildJob",    "guildSince",
                                                  "guildGiven", "guildGaveAt", "notice",    "declaration", "funds",
                                                  "members",    "applicants",  "log",       "giftsDay"};
const HandlerRegistration guildHandlers = {{"union.enterUnion", enterGuild},
                                           {"union.searcheUnion", searchGuilds},
                                           {"union.unionLevelUp", upgradeRequestedBuilding}};
