#include "game/Guild/GuildHomeScene.h"

#include <fmt/ranges.h>

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Guild/GuildBossHallPopup.h"
#include "game/Guild/GuildTextPopup.h"
#include "game/Guild/WorkshopPopup.h"
#include "net/requests/Guild.h"
#include "ui/Badges.h"
#include "ui/Countdown.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;

constexpr int ruleOfTakeover = 5, takeoverBegins = 6;
constexpr int notYet = 2800001;

struct Building {
    const char* button;
    GuildBuilding kind;
    // The name of a text that says what the building is for.
    const char* use;
    // A column of the table of switches. Buildings without one are always available.
    const char* feature;
};
constexpr Building buildings[] = {
    {"tag_dadian_btn", GuildBuilding::MainHall, "@Donate", ""},
    {"tag_zuofang_btn", GuildBuilding::Workshop, "@WorkHere", ""},
    {"tag_shop_btn", GuildBuilding::Shop, "@kfs_duihuan", "ENABLE_GUILD_SHOP"},
    {"tag_qinglong_btn", GuildBuilding::DragonHall, "@FightDragon", "ENABLE_QINGLONGTANG"},
    {"tag_fuben_btn", GuildBuilding::Dungeon, "@Challenge", "ENABLE_GUILD_FUBEN"}};

bool isThere(GuildBuilding building) {
    const auto one = std::ranges::find(buildings, building, &Building::kind);
    return one == std::end(buildings) || !*one->feature ||
           table("data_feature_switch_config").onlyRow()[one->feature].toBool();
}

// Returns whether the player may upgrade the building now.
bool mayBeRaised(GuildBuilding building) {
    const Guild& guild = ownGuild();
    return guild.canManage() && isThere(building) && guild.buildingLevel(building) < maxBuildingLevel(building) &&
           guild.funds() >= upgradeCost(building) && missingRequirement(building).empty();
}

std::string helpLine(int id) {
    return table("data_ui_ui").find(id)["content"].toString();
}

// Lists the first three names and "..." for the rest.
std::string namesOf(List<std::string> names) {
    for (std::size_t i = 3; i < names.size(); ++i) names[i] = "...";
    return fmt::format("{}", fmt::join(names, "，"));
}

}  // namespace

GuildHomeScene::GuildHomeScene(GuildBuilding first)
    : GuildScene({.contentLayout = "guild/home", .backgroundPicture = "guild/mountain"}) {
    for (const Building& one : buildings) onTap(one.button, [this, kind = one.kind] { enterBuilding(kind); });
    onTap("tag_baihu_btn", [] { navigator().goToScreen(GuildBattleScreen); });
    onTap("tag_houshan_btn", [] { showToast(errorText(notYet)); });
    onTap("change_name_btn", [] { showToast(tr("@HintPause")); });
    onTap("modify_btn", [this] { openOnce<GuildTextPopup>({GuildText::Notice}); });
    onTap("check_guildList_btn", [] { navigator().goToScreen(GuildListScreen); });
    onTap("zijian_btn", [this] { confirmLeadershipOffer(); });
    for (const char* change : {guildChanged, Purse::changedNotice}) onNotice(change, [this] { refresh(); });
    refresh();
    if (int(first)) runAfter(0, [this, first] { enterBuilding(first); });
}

void GuildHomeScene::onEnter() {
    GuildScene::onEnter();
    playTitleMusic();
}

void GuildHomeScene::enterBuilding(GuildBuilding building) {
    if (!isThere(building)) return showToast(tr("@OpenSoon"));
    if (building == GuildBuilding::MainHall) return navigator().goToScreen(GuildHallScreen);
    if (building == GuildBuilding::Workshop) return openWorkshop(*this);
    if (building == GuildBuilding::Shop) return navigator().goToScreen(GuildShopScreen);
    if (building == GuildBuilding::DragonHall) return openGuildBoss(*this);
    if (building == GuildBuilding::Dungeon) navigator().goToScreen(GuildDungeonScreen);
}

void GuildHomeScene::refresh() {
    const Guild& guild = ownGuild();
    ui.setText("guild_name_lbl", guild.name());
    ui.setText("guild_level_lbl", levelText(guild.buildingLevel()));
    ui.setText("guild_num_lbl", fmt::format("{}/{}", guild.memberCount(), guild.maxMembers()));
    ui.setText("guild_power_lbl", countText(guild.totalPower()));
    ui.setText("guild_gold_lbl", fmt::format("{}", fmt::group_digits(guild.funds())));
    ui.setText("guild_contribute_lbl", fmt::format("{}", fmt::group_digits(purse()[Currency::Contribution])));
    const Json usual = table("data_config_union_config_union").onlyRow()["guild_note_msg"];
    ui.setText("guild_note_lbl", guild.notice().empty() ? usual.toString() : guild.notice());
    for (const Building& one : buildings) {
        const std::string level = fmt::format("{}　{}", levelText(guild.buildingLevel(one.kind)), tr(one.use));
        ui.setText(fmt::format("{}_lv", one.button), isThere(one.kind) ? level : tr("@OpenSoon"));
        setBadge(ui[fmt::format("{}_plate", one.button)], mayBeRaised(one.kind));
    }
    ui.setVisible("tag_fuben", isThere(GuildBuilding::Dungeon));
    ui.setVisible("tag_baihu", player().serverSwitch("gvg_battle"));
    ui.setVisible("change_name_btn", guild.post() == GuildPost::Leader);
    ui.setVisible("modify_btn", guild.canManage() && player().serverSwitch(guildTextsSwitch));
    showLeaderChange();
}

void GuildHomeScene::showLeaderChange() {
    const Guild::LeaderChange& takeover = ownGuild().leaderChange();
    ui.setVisible("top_msg_node", takeover.isRunning);
    if (!takeover.isRunning) return;
    ui.setVisible("zijian_btn", takeover.ownState == LeaderCandidacy::Allowed);
    ui.setText("top_msg_lbl",
               takeover.supporters.empty() ? tr("@LeaderIsAway") : tr("@WouldLead", namesOf(takeover.supporters)));
    ui.setVisible("left_time_lbl", !takeover.supporters.empty());
    // The guild is fetched again at the end, because a new leader may change what the player is allowed to do.
    const auto then = [this](const Json& reply) {
        const Json time = reply["time"];
        if (!time.isNull()) return ownGuild().extendLeaderChange(std::max(3., time.toDouble()));
        ownGuild().setLeaderChange({});
        refetchGuild(*this);
    };
    if (!takeover.supporters.empty())
        startCountdown(ui["left_time_lbl"], takeover.endsAt, Request{request::updateGuildLeader, {}, {.then = then}});
}

void GuildHomeScene::confirmLeadershipOffer() {
    const auto keep = [](const Json& reply) { ownGuild().setLeaderChange(reply); };
    const auto offer = [=, this] {
        send(request::replaceLeader, {{"leaderId", ownGuild().leaderRoleId()}},
             {.updateModels = keep, .then = [](const Json&) { showAlert(helpLine(takeoverBegins)); }});
    };
    open<QuestionPopup>({.text = helpLine(ruleOfTakeover), .onConfirmed = offer});
}
