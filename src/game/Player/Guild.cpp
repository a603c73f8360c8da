#include "game/Player/Guild.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "net/requests/Guild.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

namespace {

constexpr int atTheTop = 2900021, raised = 2900083;

constexpr std::pair<GUILD_BUILD_TYPE, const char*> levelKeys[] = {
    {GUILD_BUILD_TYPE::dadian, "level"},   {GUILD_BUILD_TYPE::zuofang, "workShopLevel"},
    {GUILD_BUILD_TYPE::shop, "shopLevel"}, {GUILD_BUILD_TYPE::qinglong, "greenDragonTempleLevel"},
    {GUILD_BUILD_TYPE::fuben, "fblevel"},
};

Value rowOf(GUILD_BUILD_TYPE building) {
    const int level = ownGuild().level(building);
    return table("data_union_union").first([=](const Value& row) {
        return row["type"].toInt() == int(building) && row["level"].toInt() == level;
    });
}

// Why it cannot be raised now; "": it can.
std::string obstacle(GUILD_BUILD_TYPE building) {
    if (ownGuild().funds() < costOfRaising(building)) return tr("@GuildGoldNotEnough") + nameOf(building);
    if (ownGuild().level(building) >= highestLevel(building)) return errorText(atTheTop);
    return neededFor(building);
}

}  // namespace

std::string nameOf(GUILD_JOB_TYPE job) {
    static constexpr const char* names[] = {"@GuildNormalMember", "@GuildSeniorMember", "@GuildViceChairman",
                                            "@GuildLeader"};
    return std::size_t(job) < std::size(names) ? tr(names[std::size_t(job)]) : "";
}

std::string nameOf(GUILD_BUILD_TYPE building) {
    static constexpr const char* names[] = {"@GuildCenter",  "@GuildWorkshop", "@GuildShop",   "@GuildCave",
                                            "@QingLongHall", "@BaiHuHall",     "@GuildDungeon"};
    const std::size_t place = std::size_t(building) - 1;
    return place < std::size(names) ? tr(names[place]) : "";
}

void Guild::load(const Value& entry) {
    known_ = true;
    member_ = entry["inUnion"].toBool();
    if (entry.has("union")) found(entry["union"]);
    if (!answersApplicants()) player().setBadge(Badge::GuildApplications, 0);
    setTakeover(entry["changeCover"].toBool() ? entry["coverVO"] : Value());
}

void Guild::found(const Value& record) {
    known_ = member_ = true;
    record_ = {.id = record["id"],
               .mostMembers = record["roleNum"].toInt(),
               .name = record["name"].toString(),
               .leader = record["bossId"],
               .power = record["sumAttack"].toLong()};
    for (const auto& [building, key] : levelKeys) record_.levels[building] = record[key].toInt();
    purse().set(Currency::Contribution, record["selfMoney"]);
    set({.job = record["jopType"],
         .funds = record["currentUnionMoney"],
         .members = record["nowRoleNum"],
         .notice = record["unionIndes"],
         .declaration = record["unionOutdes"]});
}

void Guild::set(const Changes& now) {
    if (!now.id.isNull()) record_.id = now.id;
    record_.job = GUILD_JOB_TYPE(now.job.toInt(int(record_.job)));
    constexpr long long mostFunds = 1'000'000'000'000'000;  // more than any server can mean
    record_.funds = std::clamp(now.funds.toLong(record_.funds), 0ll, mostFunds);
    record_.members = now.members.toInt(record_.members);
    record_.notice = now.notice.toString(record_.notice);
    record_.declaration = now.declaration.toString(record_.declaration);
    if (!now.job.isNull() && !answersApplicants()) player().setBadge(Badge::GuildApplications, 0);
    post(guildChanged);
}

int Guild::level(GUILD_BUILD_TYPE building) const {
    const auto level = record_.levels.find(building);
    return level == record_.levels.end() ? 0 : level->second;
}

void Guild::setLevel(GUILD_BUILD_TYPE building, const Value& level) {
    record_.levels[building] = level.toInt(this->level(building));
    post(guildChanged);
}

void Guild::setTakeover(const Value& told) {
    takeover_ = {
        .on = !told.isNull(), .own = GUILD_ZIJIAN_STATE(told["state"].toInt()), .until = Moment::in(told["time"])};
    for (const Value& name : told["names"]) takeover_.names.push_back(name.toString());
    post(guildChanged);
}

void Guild::goOnWithTakeover(const Value& time) {
    takeover_.until = Moment::in(time);
    post(guildChanged);
}

Question askForGuild() {
    const auto keep = [](const Value& reply) { ownGuild().load(reply); };
    return {
        request::guild, {{"num", table("data_config_union_config_union").one()["guild_return_num"]}}, {.keep = keep}};
}

void renewGuild(Scope& asking, std::function<void()> then) {
    const Question question = askForGuild();
    fetch(asking, question.request, question.values, [=](const Value& reply) {
        question.answer.keep(reply);
        if (then) then();
    });
}

Question askGuild(const Request& request, List<Value::Entry> values) {
    const auto keep = [](const Value& reply) {
        ownGuild().set({.job = reply[reply.has("jobType") ? "jobType" : "jopType"]});
    };
    return {request, std::move(values), {.keep = keep}};
}

bool isSelf(const Value& member) {
    return player().isSelf(member["roleAcc"], member["roleId"]);
}

int highestLevel(GUILD_BUILD_TYPE building) {
    int highest = 0;
    for (const Value& row : table("data_union_union").rows())
        if (row["type"].toInt() == int(building)) highest = std::max(highest, row["level"].toInt());
    return highest;
}

long long costOfRaising(GUILD_BUILD_TYPE building) {
    return rowOf(building)["usemoney"].toLong();
}

std::string neededFor(GUILD_BUILD_TYPE building) {
    const Value needed = rowOf(building)["requirements"];
    const auto other = GUILD_BUILD_TYPE(needed[0].toInt());
    const bool rises =
        std::ranges::find(levelKeys, other, &std::pair<GUILD_BUILD_TYPE, const char*>::first) != std::end(levelKeys);
    if (!rises || ownGuild().level(other) >= needed[1].toInt()) return {};
    return tr("@GuildBuildingLvMax") + nameOf(other) + tr("@Level", "");
}

void raiseBuilding(Scope& asking, GUILD_BUILD_TYPE building, std::function<void(const Value&)> then) {
    const int level = ownGuild().level(building);
    if (level >= highestLevel(building)) return toast(errorText(atTheTop));

    const auto question = std::make_shared<Ref<Ask>>();
    const auto done = [=](const Value& reply) {
        toast(errorText(raised));
        if (*question) (*question)->close();
        if (then) then(reply);
    };
    const auto look = [=, &asking] {
        if (*question) (*question)->close();
        renewGuild(asking, [then] {
            if (then) then({});
        });
    };
    const auto raise = [=, &asking] {
        if (const std::string why = obstacle(building); !why.empty()) return toast(why);
        const auto keep = [=](const Value& reply) {
            ownGuild().set({.funds = reply["currentUnionMoney"]});
            ownGuild().setLevel(building, reply["buildLevel"]);
        };
        send(asking, request::upgradeBuilding, {{"unionId", ownGuild().id()}, {"buildtype", building}},
             {.keep = keep, .then = done, .doubtful = look});
    };
    *question =
        openPopup<Ask>({.text = {tr("@GuildGoldForUpgrade"),
                                 {fmt::format("{}\n", fmt::group_digits(costOfRaising(building))), palette("gold")},
                                 nameOf(building),
                                 tr("@Hint_Upgrade"),
                                 {" " + levelText(level + 1), palette("good")}},
                        .answers = {{.title = tr("@quxiao")},
                                    {.title = tr("@queding"), .then = asking.guard(raise), .closes = false}}});
}
