/*
 * Fills and runs the guild's home screen: the guild's values, the message to its members, the
 * buildings and the banner about an absent leader. One table of buildings feeds the taps, the
 * level labels, the upgrade badges and the availability check, so these stay in step. The
 * constructor connects the buttons and draws the screen once; after that, notices about the guild
 * or the purse redraw it. A redraw reads the guild's state afresh and ends with the banner, whose
 * countdown asks the server to settle who leads.
 */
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
#include "game/Player/GuildTexts.h"
#include "net/requests/Guild.h"
#include "ui/Badges.h"
#include "ui/Countdown.h"
#include "ui/HelpPopup.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;

constexpr int takeoverRuleHint = 5, takeoverStartedHint = 6;
constexpr int notAvailableError = 2800001;

struct Building {
    // The button's name is also the stem of two more widget names: "tag_shop_btn" gives the label
    // "tag_shop_btn_lv" and the badge holder "tag_shop_btn_plate".
    const char* button;
    GuildBuilding kind;
    // The name of a text that says what the building is for.
    const char* purposeText;
    // A column of the table of switches. Buildings without one are always available.
    const char* switchColumn;
};
constexpr Building buildings[] = {
    {"tag_dadian_btn", GuildBuilding::MainHall, "@Donate", ""},
    {"tag_zuofang_btn", GuildBuilding::Workshop, "@WorkHere", ""},
    {"tag_shop_btn", GuildBuilding::Shop, "@kfs_duihuan", "ENABLE_GUILD_SHOP"},
    {"tag_qinglong_btn", GuildBuilding::DragonHall, "@FightDragon", "ENABLE_QINGLONGTANG"},
    {"tag_fuben_btn", GuildBuilding::Dungeon, "@Challenge", "ENABLE_GUILD_FUBEN"}};

// A building that is not in the table counts as available, and so does one with an empty column
// name, such as the main hall. For the others the switch is read again at each call.
bool isAvailable(GuildBuilding building) {
    const auto found = std::ranges::find(buildings, building, &Building::kind);
    return found == std::end(buildings) || !*found->switchColumn ||
           table("data_feature_switch_config").onlyRow()[found->switchColumn].toBool();
}

// Returns whether the player may upgrade the building now.
bool canUpgrade(GuildBuilding building) {
    const Guild& guild = ownGuild();
    // The level is compared with the maximum before the cost is looked up, so no cost is asked for
    // a building that can grow no further. A building that has to be upgraded first also rules
    // this one out.
    return guild.canManage() && isAvailable(building) && guild.buildingLevel(building) < maxBuildingLevel(building) &&
           guild.funds() >= upgradeCostInGuildFunds(building) && buildingToUpgradeFirstOrEmpty(building).empty();
}

// Lists the first three names and "..." for the rest.
std::string shortNameList(List<std::string> names) {
    // The names arrive by value, so overwriting them here leaves the guild's own list of
    // candidates as it is. Three names or fewer skip the loop.
    for (std::size_t i = 3; i < names.size(); ++i) names[i] = "...";
    return fmt::format("{}", fmt::join(names, "，"));
}

}  // namespace

GuildHomeScene::GuildHomeScene(std::optional<GuildBuilding> buildingToEnter)
    : BaseGuildScene({.contentLayout = "guild/home", .backgroundPicture = "guild/mountain"}) {
    for (const Building& building : buildings)
        onTap(building.button, [this, kind = building.kind] { enterBuilding(kind); });
    onTap("tag_baihu_btn", [] { navigator().goToScreen(GuildBattleScreen); });
    onTap("tag_houshan_btn", [] { showToast(errorText(notAvailableError)); });
    onTap("change_name_btn", [] { showToast(tr("@HintPause")); });
    onTap("modify_btn", [this] { findOrOpen<GuildTextPopup>(GuildText::MemberMessage); });
    onTap("check_guildList_btn", [] { navigator().goToScreen(GuildListScreen); });
    onTap("zijian_btn", [this] { confirmOwnLeaderCandidacy(); });
    // The labels mix values of the guild with the player's contribution from the purse, so a
    // change in either redraws the screen.
    for (const char* notice : {guildChangedNotice, Purse::minorCurrencyChangedNotice})
        onNotice(notice, [this] { refresh(); });
    refresh();
    // Entering can change the screen or hand this scene to a popup, so it is put off with a delay
    // of zero instead of running inside the constructor.
    if (buildingToEnter) runAfter(0, [this, building = *buildingToEnter] { enterBuilding(building); });
}

void GuildHomeScene::onEnterActiveScene() {
    BaseGuildScene::onEnterActiveScene();
    playThemeMusic();
}

void GuildHomeScene::enterBuilding(GuildBuilding building) {
    // Taps and the constructor's delayed call both come through here, so this one check covers
    // them.
    if (!isAvailable(building)) return showToast(tr("@OpenSoon"));
    if (building == GuildBuilding::MainHall) return navigator().goToScreen(GuildDonationScreen);
    if (building == GuildBuilding::Workshop) return openWorkshop(*this);
    if (building == GuildBuilding::Shop) return navigator().goToScreen(GuildShopScreen);
    if (building == GuildBuilding::DragonHall) return openGuildBossFightOrHall(*this);
    if (building == GuildBuilding::Dungeon) navigator().goToScreen(GuildDungeonScreen);
}

void GuildHomeScene::refresh() {
    const Guild& guild = ownGuild();
    ui.setText("guild_name_lbl", guild.name());
    ui.setText("guild_level_lbl", levelText(guild.buildingLevel()));
    ui.setText("guild_num_lbl", fmt::format("{}/{}", guild.memberCount(), guild.maxMembers()));
    ui.setText("guild_power_lbl", abbreviateAboveFiveDigits(guild.totalPower()));
    ui.setText("guild_gold_lbl", groupedDigits(guild.funds()));
    ui.setText("guild_contribute_lbl", groupedDigits(purse()[Currency::Contribution]));
    const Json defaultMessage = guildSettings()["guild_note_msg"];
    ui.setText("guild_note_lbl", guild.memberMessage().empty() ? defaultMessage.toString() : guild.memberMessage());
    for (const Building& building : buildings) {
        const std::string level =
            fmt::format("{}　{}", levelText(guild.buildingLevel(building.kind)), tr(building.purposeText));
        // An unavailable building says so in place of its level and purpose. The dungeon's node is
        // hidden altogether further down.
        ui.setText(fmt::format("{}_lv", building.button), isAvailable(building.kind) ? level : tr("@OpenSoon"));
        setBadge(ui[fmt::format("{}_plate", building.button)], canUpgrade(building.kind));
    }
    ui.setVisible("tag_fuben", isAvailable(GuildBuilding::Dungeon));
    ui.setVisible("tag_baihu", player().serverSwitchOrDefault("gvg_battle"));
    ui.setVisible("change_name_btn", guild.ownPost() == GuildPost::Leader);
    ui.setVisible("modify_btn", guild.canManage() && player().serverSwitchOrDefault(guildTextsServerSwitch));
    refreshLeaderTakeover();
}

void GuildHomeScene::refreshLeaderTakeover() {
    const Guild::LeaderTakeover& takeover = ownGuild().leaderTakeover();
    ui.setVisible("top_msg_node", takeover.isRunning);
    // The rest concerns a running takeover only. Without one the banner is hidden and no countdown
    // is started.
    if (!takeover.isRunning) return;
    ui.setVisible("zijian_btn", takeover.ownState == LeaderCandidacy::Allowed);
    ui.setText("top_msg_lbl", takeover.candidateNames.empty()
                                  ? tr("@LeaderIsAway")
                                  : tr("@WouldLead", shortNameList(takeover.candidateNames)));
    // The time left matters only once somebody has offered to lead; until then the label is hidden
    // and the countdown below is not started.
    ui.setVisible("left_time_lbl", !takeover.candidateNames.empty());
    // The guild is fetched again at the end, because a new leader may change what the player is allowed to do.
    const auto then = [this](const Json& reply) {
        const Json time = reply["time"];
        // A time in the reply moves the end of the takeover instead of finishing it. The value is
        // at least 3, so 0.5 becomes 3 while 40 stays 40, which keeps a nearly elapsed time from
        // causing the next request at once.
        if (!time.isNull()) return ownGuild().setLeaderTakeoverEnd(std::max(3., time.toDouble()));
        ownGuild().setLeaderTakeover({});
        refetchGuild(*this);
    };
    if (!takeover.candidateNames.empty())
        startCountdown(ui["left_time_lbl"], takeover.endsAt,
                       Request{request::completeLeaderTakeover, {}, {.then = then}});
}

// Nothing is sent until the player confirms. The leader's id is read at that moment, not when the
// question opens, and the reply replaces the local state of the takeover.
void GuildHomeScene::confirmOwnLeaderCandidacy() {
    const auto updateModels = [](const Json& reply) { ownGuild().setLeaderTakeover(reply); };
    const auto sendOffer = [=, this] {
        send(
            request::startLeaderTakeover, {{"leaderId", ownGuild().leaderRoleId()}},
            {.updateModels = updateModels, .then = [](const Json&) { showAlert(interfaceText(takeoverStartedHint)); }});
    };
    open<QuestionPopup>({.text = interfaceText(takeoverRuleHint), .onConfirmed = sendOffer});
}
