#include "game/Player/Guild.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "net/requests/Guild.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

constexpr int atTheTop = 2900021, raised = 2900083;

constexpr std::pair<GuildBuilding, const char*> levelKeys[] = {
    {GuildBuilding::MainHall, "level"},  {GuildBuilding::Workshop, "workShopLevel"},
    {GuildBuilding::Shop, "shopLevel"},  {GuildBuilding::DragonHall, "greenDragonTempleLevel"},
    {GuildBuilding::Dungeon, "fblevel"},
};

Json rowOf(GuildBuilding building) {
    const int level = ownGuild().buildingLevel(building);
    return table("data_union_union").firstWhere([=](const Json& row) {
        return row["type"].toInt() == int(building) && row["level"].toInt() == level;
    });
}

// Returns why the building cannot be upgraded now, or "".
std::string obstacle(GuildBuilding building) {
    if (ownGuild().funds() < upgradeCost(building)) return tr("@GuildGoldNotEnough") + nameOf(building);
    if (ownGuild().buildingLevel(building) >= maxBuildingLevel(building)) return errorText(atTheTop);
    return missingRequirement(building);
}

}  // namespace

std::string nameOf(GuildPost post) {
    static constexpr const char* names[] = {"@GuildNormalMember", "@GuildSeniorMember", "@GuildViceChairman",
                                            "@GuildLeader"};
    return std::size_t(post) < std::size(names) ? tr(names[std::size_t(post)]) : "";
}

std::string nameOf(GuildBuilding building) {
    static constexpr const char* names[] = {"@GuildCenter",  "@GuildWorkshop", "@GuildShop",   "@GuildCave",
                                            "@QingLongHall", "@BaiHuHall",     "@GuildDungeon"};
    const std::size_t place = std::size_t(building) - 1;
    return place < std::size(names) ? tr(names[place]) : "";
}

void Guild::load(const Json& entry) {
    isLoaded_ = true;
    isMember_ = entry["inUnion"].toBool();
    if (entry.has("union")) loadRecord(entry["union"]);
    if (!canAnswerApplicants()) player().setBadgeCount(Badge::GuildApplications, 0);
    setLeaderChange(entry["changeCover"].toBool() ? entry["coverVO"] : Json());
}

void Guild::loadRecord(const Json& record) {
    isLoaded_ = isMember_ = true;
    record_ = {.id = record["id"],
               .maxMembers = record["roleNum"].toInt(),
               .name = record["name"].toString(),
               .leaderRoleId = record["bossId"],
               .totalPower = record["sumAttack"].toLong()};
    for (const auto& [building, key] : levelKeys) record_.buildingLevels[building] = record[key].toInt();
    purse().setAmount(Currency::Contribution, record["selfMoney"]);
    update({.post = record["jopType"],
            .funds = record["currentUnionMoney"],
            .memberCount = record["nowRoleNum"],
            .notice = record["unionIndes"],
            .declaration = record["unionOutdes"]});
}

void Guild::update(const Update& update) {
    if (!update.id.isNull()) record_.id = update.id;
    record_.post = GuildPost(update.post.toInt(int(record_.post)));
    // No real guild has more; the limit keeps sums from overflowing.
    constexpr long long mostFunds = 1'000'000'000'000'000;
    record_.funds = std::clamp(update.funds.toLong(record_.funds), 0ll, mostFunds);
    record_.memberCount = update.memberCount.toInt(record_.memberCount);
    record_.notice = update.notice.toString(record_.notice);
    record_.declaration = update.declaration.toString(record_.declaration);
    if (!update.post.isNull() && !canAnswerApplicants()) player().setBadgeCount(Badge::GuildApplications, 0);
    postNotice(guildChanged);
}

int Guild::buildingLevel(GuildBuilding building) const {
    const auto level = record_.buildingLevels.find(building);
    return level == record_.buildingLevels.end() ? 0 : level->second;
}

void Guild::setBuildingLevel(GuildBuilding building, const Json& level) {
    record_.buildingLevels[building] = level.toInt(this->buildingLevel(building));
    postNotice(guildChanged);
}

void Guild::setLeaderChange(const Json& record) {
    leaderChange_ = {.isRunning = !record.isNull(),
                     .ownState = LeaderCandidacy(record["state"].toInt()),
                     .endsAt = TimePoint::in(record["time"])};
    for (const Json& name : record["names"]) leaderChange_.supporters.push_back(name.toString());
    postNotice(guildChanged);
}

void Guild::extendLeaderChange(const Json& remainingSeconds) {
    leaderChange_.endsAt = TimePoint::in(remainingSeconds);
    postNotice(guildChanged);
}

Request ownGuildRequest() {
    const auto keep = [](const Json& reply) { ownGuild().load(reply); };
    return {request::guildState,
            {{"num", table("data_config_union_config_union").onlyRow()["guild_return_num"]}},
            {.updateModels = keep}};
}

void refetchGuild(Scope& owner, std::function<void()> then) {
    const Request question = ownGuildRequest();
    fetchWithRetries(owner, question.type, question.values, [=](const Json& reply) {
        question.handlers.updateModels(reply);
        if (then) then();
    });
}

Request guildRequest(const RequestType& request, List<Json::Entry> values) {
    const auto keep = [](const Json& reply) {
        ownGuild().update({.post = reply[reply.has("jobType") ? "jobType" : "jopType"]});
    };
    return {request, std::move(values), {.updateModels = keep}};
}

bool isSelf(const Json& member) {
    return player().isSelf(member["roleAcc"], member["roleId"]);
}

int maxBuildingLevel(GuildBuilding building) {
    int highest = 0;
    for (const Json& row : table("data_union_union").rows())
        if (row["type"].toInt() == int(building)) highest = std::max(highest, row["level"].toInt());
    return highest;
}

long long upgradeCost(GuildBuilding building) {
    return rowOf(building)["usemoney"].toLong();
}

std::string missingRequirement(GuildBuilding building) {
    const Json needed = rowOf(building)["requirements"];
    const auto other = GuildBuilding(needed[0].toInt());
    const bool rises =
        std::ranges::find(levelKeys, other, &std::pair<GuildBuilding, const char*>::first) != std::end(levelKeys);
    if (!rises || ownGuild().buildingLevel(other) >= needed[1].toInt()) return {};
    return tr("@GuildBuildingLvMax") + nameOf(other) + tr("@Level", "");
}

void confirmUpgrade(Scope& owner, GuildBuilding building, std::function<void(const Json&)> then) {
    const int level = ownGuild().buildingLevel(building);
    if (level >= maxBuildingLevel(building)) return showToast(errorText(atTheTop));

    const auto question = std::make_shared<WeakRef<QuestionPopup>>();
    const auto done = [=](const Json& reply) {
        showToast(errorText(raised));
        if (*question) (*question)->close();
        if (then) then(reply);
    };
    const auto look = [=, &owner] {
        if (*question) (*question)->close();
        refetchGuild(owner, [then] {
            if (then) then({});
        });
    };
    const auto raise = [=, &owner] {
        if (const std::string why = obstacle(building); !why.empty()) return showToast(why);
        const auto keep = [=](const Json& reply) {
            ownGuild().update({.funds = reply["currentUnionMoney"]});
            ownGuild().setBuildingLevel(building, reply["buildLevel"]);
        };
        send(owner, request::upgradeBuilding, {{"unionId", ownGuild().id()}, {"buildtype", building}},
             {.updateModels = keep, .then = done, .onLostReply = look});
    };
    *question = openPopup<QuestionPopup>(
        {.text = {tr("@GuildGoldForUpgrade"),
                  {fmt::format("{}\n", fmt::group_digits(upgradeCost(building))), paletteColor("gold")},
                  nameOf(building),
                  tr("@Hint_Upgrade"),
                  {" " + levelText(level + 1), paletteColor("good")}},
         .answers = {{.title = tr("@quxiao")},
                     {.title = tr("@queding"), .then = owner.onlyWhileAlive(raise), .closesPopup = false}}});
}
