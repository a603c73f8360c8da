/*
 * Keeps the model of the player's own guild and runs building upgrades on it. Replies enter
 * through `load` or `loadRecord` as a complete state, or through `applyUpdate` and the smaller
 * setters as single values, and each path posts a notice for those who show `ownGuild()`. The
 * request builders attach a handler that feeds the reply into this shared model. Costs, limits and
 * requirements come from one table, and `confirmBuildingUpgrade` checks them against the model
 * before it sends the upgrade.
 */
#include "game/Player/Guild.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Player/GuildTexts.h"
#include "net/requests/Guild.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

constexpr int maxLevelError = 2900021, upgradedMessage = 2900083;

// Maps a building to the field of the guild record that holds its level. The list also decides
// which levels are tracked: `loadRecord` reads no level for a building that is missing here, and
// `buildingToUpgradeFirstOrEmpty` passes over requirements that name it.
constexpr std::pair<GuildBuilding, const char*> buildingLevelKeys[] = {
    {GuildBuilding::MainHall, "level"},  {GuildBuilding::Workshop, "workShopLevel"},
    {GuildBuilding::Shop, "shopLevel"},  {GuildBuilding::DragonHall, "greenDragonTempleLevel"},
    {GuildBuilding::Dungeon, "fblevel"},
};

// Finds the row for the building's present level, so the cost and requirements in it concern the
// step to the next one. For a building at level 3, the row of level 3 holds the price of level 4.
Json buildingRow(GuildBuilding building) {
    const int level = ownGuild().buildingLevel(building);
    return table("data_union_union").firstWhere([=](const Json& row) {
        return row["type"].toInt() == int(building) && row["level"].toInt() == level;
    });
}

// Returns why the building cannot be upgraded now, or "".
std::string upgradeObstacle(GuildBuilding building) {
    if (ownGuild().funds() < upgradeCostInGuildFunds(building)) return tr("@GuildGoldNotEnough") + nameOf(building);
    if (ownGuild().buildingLevel(building) >= maxBuildingLevel(building)) return errorText(maxLevelError);
    return buildingToUpgradeFirstOrEmpty(building);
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
    // Buildings count from 1. A value of 0 wraps around to the largest `std::size_t`, so the
    // single comparison below rejects it along with values that are too high.
    const std::size_t index = std::size_t(building) - 1;
    return index < std::size(names) ? tr(names[index]) : "";
}

void Guild::load(const Json& reply) {
    isMembershipKnown_ = true;
    isMember_ = reply["inUnion"].toBool();
    if (!isMember_) state_ = {};
    if (reply.has("union")) loadRecord(reply["union"]);
    if (!canAnswerApplicants()) player().setBadgeCount(Badge::GuildApplications, 0);
    setLeaderTakeover(reply["changeCover"].toBool() ? reply["coverVO"] : Json());
}

// Starts from a fresh state, so that nothing of an earlier guild remains. Membership is set first
// because `applyUpdate` asks `canAnswerApplicants`, which is false for a player without a guild
// and would clear the badge.
void Guild::loadRecord(const Json& record) {
    isMembershipKnown_ = isMember_ = true;
    state_ = {.id = record["id"],
              .maxMembers = record["roleNum"].toInt(),
              .name = record["name"].toString(),
              .leaderRoleId = record["bossId"],
              .totalPower = record["sumAttack"].toLong()};
    for (const auto& [building, key] : buildingLevelKeys) state_.buildingLevels[building] = record[key].toInt();
    purse().setAmount(Currency::Contribution, record["selfMoney"]);
    applyUpdate({.post = record["jopType"],
                 .funds = record["currentUnionMoney"],
                 .memberCount = record["nowRoleNum"],
                 .memberMessage = record["unionIndes"],
                 .publicDeclaration = record["unionOutdes"]});
}

// A null field keeps its present value, which is passed as the fallback of the conversion. Callers
// can thus fill in just the fields that their reply carries.
void Guild::applyUpdate(const PartialUpdate& update) {
    if (!update.id.isNull()) state_.id = update.id;
    state_.post = GuildPost(update.post.toInt(int(state_.post)));
    // No real guild has more; the limit keeps sums from overflowing.
    constexpr long long mostFunds = 1'000'000'000'000'000;
    state_.funds = std::clamp(update.funds.toLong(state_.funds), 0ll, mostFunds);
    state_.memberCount = update.memberCount.toInt(state_.memberCount);
    state_.memberMessage = update.memberMessage.toString(state_.memberMessage);
    state_.publicDeclaration = update.publicDeclaration.toString(state_.publicDeclaration);
    // An update without a post, such as one of the funds, leaves the badge alone.
    if (!update.post.isNull() && !canAnswerApplicants()) player().setBadgeCount(Badge::GuildApplications, 0);
    postNotice(guildChangedNotice);
}

int Guild::buildingLevel(GuildBuilding building) const {
    const auto level = state_.buildingLevels.find(building);
    return level == state_.buildingLevels.end() ? 0 : level->second;
}

void Guild::setBuildingLevel(GuildBuilding building, const Json& level) {
    state_.buildingLevels[building] = level.toInt(buildingLevel(building));
    postNotice(guildChangedNotice);
}

void Guild::setLeaderTakeover(const Json& record) {
    // The whole struct is replaced, so the names of an earlier takeover are gone before the loop
    // appends the new ones.
    leaderTakeover_ = {.isRunning = !record.isNull(),
                       .ownState = LeaderCandidacy(record["state"].toInt()),
                       .endsAt = TimePoint::in(record["time"])};
    for (const Json& name : record["names"]) leaderTakeover_.candidateNames.push_back(name.toString());
    postNotice(guildChangedNotice);
}

void Guild::setLeaderTakeoverEnd(const Json& remainingSeconds) {
    leaderTakeover_.endsAt = TimePoint::in(remainingSeconds);
    postNotice(guildChangedNotice);
}

Request ownGuildRequest() {
    const auto updateModels = [](const Json& reply) { ownGuild().load(reply); };
    return {request::guildState, {{"num", guildSettings()["guild_return_num"]}}, {.updateModels = updateModels}};
}

void refetchGuild(Scope& owner, std::function<void()> then) {
    const Request request = ownGuildRequest();
    fetchUntilSuccessful(owner, request.type, request.values, [=](const Json& reply) {
        request.handlers.updateModels(reply);
        if (then) then();
    });
}

Request requestUpdatingOwnPost(const RequestType& requestType, List<Json::Entry> values) {
    const auto updateModels = [](const Json& reply) {
        // The post can arrive under either spelling, and "jobType" wins if both are there.
        ownGuild().applyUpdate({.post = reply[reply.has("jobType") ? "jobType" : "jopType"]});
    };
    return {requestType, std::move(values), {.updateModels = updateModels}};
}

bool isOwnMemberRecord(const Json& member) {
    return player().isSelf(member["roleAcc"], member["roleId"]);
}

// A type without rows yields 0, so that even level 0 counts as the maximum and the upgrade is
// refused.
int maxBuildingLevel(GuildBuilding building) {
    int highest = 0;
    for (const Json& row : table("data_union_union").rows())
        if (row["type"].toInt() == int(building)) highest = std::max(highest, row["level"].toInt());
    return highest;
}

long long upgradeCostInGuildFunds(GuildBuilding building) {
    return buildingRow(building)["usemoney"].toLong();
}

std::string buildingToUpgradeFirstOrEmpty(GuildBuilding building) {
    const Json requirement = buildingRow(building)["requirements"];
    const auto requiredBuilding = GuildBuilding(requirement[0].toInt());
    // The requirement is a pair of building and level. An untracked building would count as level
    // 0 and could block the upgrade for good, so it is passed over. For a tracked one, a required
    // level of 5 is unmet at 4 and met at 5.
    const bool hasLevels =
        std::ranges::find(buildingLevelKeys, requiredBuilding, &std::pair<GuildBuilding, const char*>::first) !=
        std::end(buildingLevelKeys);
    if (!hasLevels || ownGuild().buildingLevel(requiredBuilding) >= requirement[1].toInt()) return {};
    return tr("@GuildBuildingLvMax") + nameOf(requiredBuilding) + tr("@Level", "");
}

void confirmBuildingUpgrade(Scope& owner, GuildBuilding building, std::function<void(const Json&)> then) {
    const int level = ownGuild().buildingLevel(building);
    if (level >= maxBuildingLevel(building)) return showToast(errorText(maxLevelError));

    // The handlers below are made before the popup exists. They share this reference, which is
    // filled when the popup opens.
    const auto question = std::make_shared<WeakRef<QuestionPopup>>();
    const auto showUpgraded = [=](const Json& reply) {
        showToast(errorText(upgradedMessage));
        if (*question) (*question)->close();
        if (then) then(reply);
    };
    // Without a reply it is unknown whether the upgrade took place, so the guild is fetched again
    // before `then` runs.
    const auto fetchAfterLostReply = [=, &owner] {
        if (*question) (*question)->close();
        refetchGuild(owner, [then] {
            if (then) then({});
        });
    };
    const auto sendUpgrade = [=, &owner] {
        // Checked at the tap, since funds and levels can change while the question is shown. After
        // a refusal the popup stays, because this answer doesn't close it.
        if (const std::string obstacle = upgradeObstacle(building); !obstacle.empty()) return showToast(obstacle);
        const auto updateModels = [=](const Json& reply) {
            ownGuild().applyUpdate({.funds = reply["currentUnionMoney"]});
            ownGuild().setBuildingLevel(building, reply["buildLevel"]);
        };
        send(owner, request::upgradeBuilding, {{"unionId", ownGuild().id()}, {"buildtype", building}},
             {.updateModels = updateModels, .then = showUpgraded, .onLostReply = fetchAfterLostReply});
    };
    *question = openPopup<QuestionPopup>(
        {.text = {tr("@GuildGoldForUpgrade"),
                  {groupedDigits(upgradeCostInGuildFunds(building)) + "\n", paletteColor("gold")},
                  nameOf(building),
                  tr("@Hint_Upgrade"),
                  {" " + levelText(level + 1), paletteColor("good")}},
         .answers = {{.title = tr("@quxiao")},
                     {.title = tr("@queding"), .then = owner.onlyWhileAlive(sendUpgrade), .closesPopup = false}}});
}
