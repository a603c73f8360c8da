#include "standin/Guild.h"

#include <algorithm>

#include "standin/Design.h"
#include "standin/Rivals.h"

namespace {

using enum GUILD_BUILD_TYPE;
using enum GUILD_JOB_TYPE;

constexpr int refused = 0, noGuild = 1700002, atTheTop = 2900021;
constexpr int dragonHour = 18 * 60, feastHour = 20 * 60;  // in minutes

// The guilds of those whom one meets in contests. Without a leader the strongest has become it.
struct Start {
    int id;
    const char* name;
    int level;
    long long funds;
    const char *leader, *notice, *declaration;
    int away = 0;  // for how many days its leader was not seen
};
constexpr Start starts[] = {
    {3, "听雨楼", 8, 64000, "", "楼外听雨，楼内练功。", "诚邀二十级以上侠客，同听江湖夜雨"},
    {5, "青竹帮", 7, 38000, "", "每晚烧烤大会，管饱。", "来者是客，进门便是兄弟"},
    {7, "聚义堂", 6, 92600, "yunzhong", "酉时青龙堂集合，莫要迟到。", "聚四方豪杰，共闯江湖"},
    {11, "落霞谷", 3, 5200, "", "谷中清静，切磋请点到为止。", "新帮初立，虚位以待", 6},
};

void join(GuildAccount guild, const Start& start, Account& account, std::vector<std::string> names) {
    std::erase_if(names, [&](const std::string& name) {
        return name.empty() || account.all.of(name)["guildName"].toString() != start.name;
    });
    const auto first = std::ranges::find(names, start.leader);
    if (first != names.end()) std::rotate(names.begin(), first, first + 1);
    constexpr GUILD_JOB_TYPE posts[] = {leader, assistant, elder, elder};
    for (std::size_t i = 0; i < names.size(); ++i) {
        Account& one = account.all.of(names[i]);
        guild.take(one, i < std::size(posts) ? posts[i] : normal);
        one["guildGiven"] = one["level"].toLong() * 1000 - one["level"].toLong() % 7 * 1000;
        one["guildGaveAt"] = moment() - (1 + one["id"].toLong() % 3) * 1000 * aDay;
        one["guildSince"] = today() - 30;
        guild.note(one, GuildAccount::News::Joined, {one["name"]}, moment() - 30 * 1000 * aDay);
    }
    if (start.away) guild.leader()["away"] = start.away;
}

// All of them, once somebody asks.
void found(Account& account) {
    Account::Kept ids = account.all.shared()["guilds"];
    if (!ids.isNull()) return;
    ids = Value::array({});
    std::vector<std::string> people = everybody(account);
    for (const Start& start : starts)
        if (std::ranges::find(people, start.leader) == people.end()) people.push_back(start.leader);
    for (const Start& start : starts) {
        GuildAccount guild(account.all, start.id);
        ids.add(start.id);
        guild["name"] = start.name;
        guild["notice"] = start.notice;
        guild["declaration"] = start.declaration;
        guild["funds"] = start.funds;
        guild.setLevel(dadian, start.level);
        for (const GUILD_BUILD_TYPE building : {zuofang, GUILD_BUILD_TYPE::shop, qinglong, fuben})
            guild.setLevel(building, start.level - 1);
        guild["bossAutoTime"] = dragonHour;
        if (!*start.leader) guild["feastAutoTime"] = feastHour;  // who plays gives it himself
        join(guild, start, account, people);
    }
}

Value listed(GuildAccount& guild, Account& account, int rank) {
    Account& first = guild.leader();
    return Value::object({{"id", guild.id},
                          {"rank", rank},
                          {"name", guild["name"]},
                          {"level", guild.level(dadian)},
                          {"leaderName", first["name"]},
                          {"leaderLevel", first["level"]},
                          {"nowRoleNum", guild.members().size()},
                          {"roleNum", guild.mostMembers()},
                          {"sumAttack", guild.power()},
                          {"unionOutdes", guild["declaration"]},
                          {"apply", guild.hasApplied(account)}});
}

std::vector<Value> list(Account& account, const std::string& name = "") {
    std::vector<Value> all;
    int rank = 0;
    for (GuildAccount& guild : guildsOf(account)) {
        ++rank;
        if (guild["name"].toString().find(name) != std::string::npos) all.push_back(listed(guild, account, rank));
    }
    return all;
}

Value enter(Account& account) {
    found(account);
    if (account["guild"].toInt() == 0) passTime(account);
    const Value told = Value::object({{"totalNum", guildsOf(account).size()}});
    const auto reply = [&](const std::vector<Value::Entry>& more) {
        return Value::object({{"err", ""}, {"rtnObj", told.with(more)}});
    };
    if (account["guild"].toInt() > 0) {
        GuildAccount guild = guildOf(account);
        passTime(guild);
        const Value takeover = takeoverFor(guild, account);
        return reply({{"inUnion", true},
                      {"applyNum", 0},
                      {"changeCover", !takeover.isNull()},
                      {"coverVO", takeover},
                      {"union", toldOf(guild, account)}});
    }
    const std::vector<Value> all = list(account);
    const auto applied = std::ranges::count_if(all, [](const Value& one) { return one["apply"].toBool(); });
    return reply({{"inUnion", false}, {"changeCover", false}, {"applyNum", applied}, {"unionList", all}});
}

Value search(Account& account, const Value& asked) {
    std::vector<Value> all = list(account, asked["unionName"].toString());
    const std::size_t count = all.size(), from = std::min(count, std::size_t(std::max(0, asked["start"].toInt())));
    all.erase(all.begin(), all.begin() + std::ptrdiff_t(from));
    all.resize(std::min(all.size(), std::size_t(std::max(0, asked["total"].toInt()))));
    return Value::object(
        {{"err", ""},
         {"rtnObj", Value::object({{"unionList", all}, {"totalNum", count}, {"jopType", account["guildJob"]}})}});
}

Value raise(Account& account, const Value& asked) {
    GuildAccount guild = guildOf(account);
    needsPost(account, assistant);
    const auto building = GUILD_BUILD_TYPE(asked["buildtype"].toInt());
    guild.raise(building, account);
    return Value::object({{"err", ""},
                          {"buildLevel", guild.level(building)},
                          {"currentUnionMoney", guild["funds"]},
                          {"roleMaxNum", design("data_config_union_config_union").one()["guild_build_day_max"]},
                          {"typeList", workshopLines(guild)}});
}

}  // namespace

Account::Kept GuildAccount::at(Name kind, const Value& which) {
    return all_.shared().at("guild", fmt::format("{}.{}{}", id, kind.text(), which.toString()));
}

void GuildAccount::spend(long long funds, const std::string& tooFew) {
    Account::Kept held = (*this)["funds"];
    if (held.toLong() < funds) throw Refused{refused, tooFew};
    held = held.toLong() - funds;
}

int GuildAccount::level(GUILD_BUILD_TYPE building) {
    return at("level", int(building)).toInt();
}

void GuildAccount::setLevel(GUILD_BUILD_TYPE building, int level) {
    at("level", int(building)) = level;
}

void GuildAccount::raise(GUILD_BUILD_TYPE building, Account& by) {
    const int level = this->level(building);
    const auto rowOf = [=](int wanted) {
        return design("data_union_union").first([=](const Value& row) {
            return row["type"].toInt() == int(building) && row["level"].toInt() == wanted;
        });
    };
    const Value row = rowOf(level), needed = row["requirements"];
    if (rowOf(level + 1).isNull()) throw Refused{atTheTop};
    if (needed[0].toInt() > 0 && this->level(GUILD_BUILD_TYPE(needed[0].toInt())) < needed[1].toInt())
        throw Refused{refused, "请先提升聚义厅等级"};
    spend(row["usemoney"].toLong(), "帮派资金不足，无法升级");
    setLevel(building, level + 1);
    constexpr std::pair<GUILD_BUILD_TYPE, GuildAccount::News> events[] = {{dadian, News::RaisedHall},
                                                                          {zuofang, News::RaisedWorkshop},
                                                                          {GUILD_BUILD_TYPE::shop, News::RaisedShop},
                                                                          {qinglong, News::RaisedDragon},
                                                                          {fuben, News::RaisedDungeon}};
    for (const auto& [kind, event] : events)
        if (kind == building) note(by, event, {by["name"], level + 1});
}

std::vector<Account*> GuildAccount::members() {
    std::vector<Account*> all;
    for (const Value& name : (*this)["members"])
        if (Account& one = all_.of(name.toString()); one["guild"].toInt() == id) all.push_back(&one);
    return all;
}

long long GuildAccount::power() {
    long long sum = 0;
    for (Account* member : members()) sum += (*member)["attack"].toLong();
    return sum;
}

// Without one, whoever has the highest post leads from now on.
Account& GuildAccount::leader() {
    Account* first = nullptr;
    for (Account* member : members())
        if (!first || (*member)["guildJob"].toInt() > (*first)["guildJob"].toInt()) first = member;
    if (!first) throw Refused{refused, "该帮派已解散"};
    if ((*first)["guildJob"].toInt() != int(GUILD_JOB_TYPE::leader)) (*first)["guildJob"] = int(GUILD_JOB_TYPE::leader);
    return *first;
}

Account& GuildAccount::officer() {
    if (!leader()["away"].isNull())
        for (Account* member : members())
            if ((*member)["guildJob"].toInt() == int(assistant) && (*member)["lives"].toBool()) return *member;
    return leader();
}

void GuildAccount::take(Account& account, GUILD_JOB_TYPE job) {
    for (const Value& guild : all_.shared()["guilds"]) GuildAccount(all_, guild.toInt()).withdraw(account);
    (*this)["members"].add(account.name);
    account["guild"] = id;
    account["guildName"] = (*this)["name"];
    account["guildJob"] = job;
    account["guildSince"] = today();
    account["guildGiven"] = 0;
}

void GuildAccount::dismiss(Account& account) {
    const Value all = (*this)["members"];
    std::vector<Value> left(all.begin(), all.end());
    std::erase_if(left, [&](const Value& name) { return name.toString() == account.name; });
    (*this)["members"] = left;
    account["guild"] = 0;
    account["guildName"] = "";
    account["guildJob"] = normal;
}

void GuildAccount::apply(Account& account) {
    (*this)["applicants"].add(account.name);
    account.at("appliedTo", id) = moment();
}

void GuildAccount::withdraw(const Account& account) {
    const Value all = (*this)["applicants"];
    std::vector<Value> left(all.begin(), all.end());
    std::erase_if(left, [&](const Value& name) { return name.toString() == account.name; });
    (*this)["applicants"] = left;
}

bool GuildAccount::hasApplied(const Account& account) {
    return std::ranges::any_of((*this)["applicants"],
                               [&](const Value& name) { return name.toString() == account.name; });
}

std::vector<Value> GuildAccount::gifts() {
    if ((*this)["giftsDay"].toLong() != today()) return {};
    const Value all = (*this)["gifts"];
    return {all.begin(), all.end()};
}

Value GuildAccount::giftOf(const Account& account) {
    for (const Value& gift : gifts())
        if (gift["who"].toString() == account.name) return gift;
    return {};
}

void GuildAccount::receive(Account& giver, const Value& tier, long long when) {
    const long long own = tier["requirements"].toLong(), funds = tier["addmoney"].toLong();
    const bool silver = tier["type"].toInt() == 1;
    std::vector<Value> all = gifts();
    all.insert(all.begin(), Value::object({{"who", giver.name},
                                           {"name", giver["name"]},
                                           {"gold", !silver},
                                           {"paid", tier["number"]},
                                           {"own", own},
                                           {"funds", funds}}));
    (*this)["gifts"] = all;
    (*this)["giftsDay"] = today();
    (*this)["funds"] = (*this)["funds"].toLong() + funds;
    giver["contribution"] = giver["contribution"].toLong() + own;
    giver["guildGiven"] = giver["guildGiven"].toLong() + own;
    giver["guildGaveAt"] = when;
    note(giver, silver ? News::GaveSilver : News::GaveGold, {giver["name"], tier["number"], own, funds}, when);
}

void GuildAccount::note(Account& about, News event, const std::vector<Value>& values, long long when) {
    constexpr std::size_t remembered = 40;
    std::vector<Value> all = {Value::object({{"id", int(event)},
                                             {"createTime", when},
                                             {"desList", values},
                                             {"roleLevel", about["level"]},
                                             {"resId", about["resId"]},
                                             {"cls", about["cls"]},
                                             {"roleAcc", about.name}})};
    for (const Value& old : (*this)["log"]) all.push_back(old);
    // What happened while nobody looked may be told late.
    std::ranges::stable_sort(all, std::greater(), [](const Value& one) { return one["createTime"].toLong(); });
    all.resize(std::min(all.size(), remembered));
    (*this)["log"] = all;
}

GuildAccount guildOf(Account& account) {
    found(account);
    if (account["guild"].toInt() == 0) throw Refused{noGuild};
    GuildAccount guild(account.all, account["guild"].toInt());
    // His own account began in it, but he had not been here when the guild was founded.
    if (std::ranges::none_of(guild["members"], [&](const Value& name) { return name.toString() == account.name; })) {
        guild.take(account);
        account["guildSince"] = today() - 30;
    }
    return guild;
}

void needsPost(Account& account, GUILD_JOB_TYPE least) {
    if (account["guildJob"].toInt() < int(least)) throw Refused{refused, "您的职位不足"};
}

std::vector<GuildAccount> guildsOf(Account& account) {
    found(account);
    std::vector<std::pair<long long, int>> order;
    for (const Value& id : account.all.shared()["guilds"])
        if (GuildAccount guild(account.all, id.toInt()); !guild.members().empty())
            order.emplace_back(-guild.power(), guild.id);
    std::ranges::sort(order);
    std::vector<GuildAccount> all;
    for (const auto& [power, id] : order) all.emplace_back(account.all, id);
    return all;
}

Value toldOf(GuildAccount& guild, Account& account) {
    return Value::object({{"id", guild.id},
                          {"name", guild["name"]},
                          {"level", guild.level(dadian)},
                          {"workShopLevel", guild.level(zuofang)},
                          {"shopLevel", guild.level(GUILD_BUILD_TYPE::shop)},
                          {"greenDragonTempleLevel", guild.level(qinglong)},
                          {"fblevel", guild.level(fuben)},
                          {"nowRoleNum", guild.members().size()},
                          {"roleNum", guild.mostMembers()},
                          {"sumAttack", guild.power()},
                          {"bossId", guild.leader()["id"]},
                          {"leaderName", guild.leader()["name"]},
                          {"unionIndes", guild["notice"]},
                          {"unionOutdes", guild["declaration"]},
                          {"currentUnionMoney", guild["funds"]},
                          {"selfMoney", account["contribution"].toLong()},
                          {"jopType", account["guildJob"].toInt()}});
}

const Keeps guildKeeps = {"guild",  "guilds",      "guildName", "guildJob", "guildSince", "guildGiven", "guildGaveAt",
                          "notice", "declaration", "funds",     "members",  "applicants", "log",        "giftsDay"};
const Answers guildAnswers = {
    {"union.enterUnion", enter}, {"union.searcheUnion", search}, {"union.unionLevelUp", raise}};
