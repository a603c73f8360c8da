/*
 * Shows the guild's home with its figures, its notice and a button for each building, and leads on
 * to the other guild screens. One table of buildings drives the tap handlers, the labels, the
 * badges and the check whether a building is there. refresh redraws everything from the guild and
 * the purse whenever either changes. It also shows the takeover, in which members can offer to
 * replace an absent leader until a countdown ends.
 */
#include "game/Guild/GuildHome.h"

#include <fmt/ranges.h>

#include "data/Player.h"
#include "data/Price.h"
#include "data/Reward.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Guild/BossHall.h"
#include "game/Guild/GuildTextBox.h"
#include "game/Guild/Workshop.h"
#include "net/requests/Guild.h"
#include "ui/Ask.h"
#include "ui/Badges.h"
#include "ui/Countdown.h"
#include "ui/Toast.h"

namespace {

using enum GAME_STATE;

constexpr int ruleOfTakeover = 5, takeoverBegins = 6;  // in the table of help lines
constexpr int notYet = 2800001;

struct Building {
    // Also the stem of two more widget names: refresh writes to the one ending in "_lv" and puts
    // the badge on the one ending in "_plate".
    const char* button;
    GUILD_BUILD_TYPE kind;
    const char* use;      // what one does there
    const char* feature;  // of the table of switches; "": it is always there
};
// A new building needs a line here, its three widgets in the layout and a branch in enter.
constexpr Building buildings[] = {
    {"tag_dadian_btn", GUILD_BUILD_TYPE::dadian, "@Donate", ""},
    {"tag_zuofang_btn", GUILD_BUILD_TYPE::zuofang, "@WorkHere", ""},
    {"tag_shop_btn", GUILD_BUILD_TYPE::shop, "@kfs_duihuan", "ENABLE_GUILD_SHOP"},
    {"tag_qinglong_btn", GUILD_BUILD_TYPE::qinglong, "@FightDragon", "ENABLE_QINGLONGTANG"},
    {"tag_fuben_btn", GUILD_BUILD_TYPE::fuben, "@Challenge", "ENABLE_GUILD_FUBEN"}};

bool isThere(GUILD_BUILD_TYPE building) {
    const auto one = std::ranges::find(buildings, building, &Building::kind);
    // A building missing from the list counts as there. The end check has to come first, since the
    // next test dereferences the iterator.
    return one == std::end(buildings) || !*one->feature ||
           table("data_feature_switch_config").one()[one->feature].toBool();
}

// By him, and now.
bool mayBeRaised(GUILD_BUILD_TYPE building) {
    const Guild& guild = ownGuild();
    // The order matters: the cost is asked for only while the level is below the highest. An empty
    // result of neededFor means that no other condition is open.
    return guild.leads() && isThere(building) && guild.level(building) < highestLevel(building) &&
           guild.funds() >= costOfRaising(building) && neededFor(building).empty();
}

std::string helpLine(int id) {
    return table("data_ui_ui").find(id)["content"].toString();
}

// Three of them by name, of the others only that there are more.
std::string namesOf(List<std::string> names) {
    // Four names A, B, C, D become "A，B，C，...". The list was passed by value, so the caller's
    // names stay as they are.
    for (std::size_t i = 3; i < names.size(); ++i) names[i] = "...";
    return fmt::format("{}", fmt::join(names, "，"));
}

}  // namespace

GuildHome::GuildHome(GUILD_BUILD_TYPE first) : GuildScene({.content = "guild/home", .background = "guild/mountain"}) {
    for (const Building& one : buildings) onTap(one.button, [this, kind = one.kind] { enter(kind); });
    onTap("tag_baihu_btn", [] { navigator().changeState(STATE_GUILD_BATTLE); });
    onTap("tag_houshan_btn", [] { toast(errorText(notYet)); });
    onTap("change_name_btn", [] { toast(tr("@HintPause")); });
    onTap("modify_btn", [this] { openOnce<GuildTextBox>({GuildText::Notice}); });
    onTap("check_guildList_btn", [] { navigator().changeState(STATE_GUILD_GUILDLIST); });
    onTap("zijian_btn", [this] { offerToLead(); });
    // The purse matters too, because refresh shows the player's contribution.
    for (const char* change : {guildChanged, Purse::changed}) on(change, [this] { refresh(); });
    refresh();
    // A value of 0 means that no building was asked for. Entering may change the state or open
    // something on this scene, so it is put off until the constructor is done.
    if (int(first)) after(0, [this, first] { enter(first); });
}

void GuildHome::onEnter() {
    GuildScene::onEnter();
    playTitleMusic();
}

void GuildHome::enter(GUILD_BUILD_TYPE building) {
    // Checked here and not at the buttons, so that the building passed to the constructor is held
    // to the same rule.
    if (!isThere(building)) return toast(tr("@OpenSoon"));
    if (building == GUILD_BUILD_TYPE::dadian) return navigator().changeState(STATE_GUILD_DADIAN);
    if (building == GUILD_BUILD_TYPE::zuofang) return visitWorkshop(*this);
    if (building == GUILD_BUILD_TYPE::shop) return navigator().changeState(STATE_GUILD_SHOP);
    if (building == GUILD_BUILD_TYPE::qinglong) return visitBossHall(*this);
    if (building == GUILD_BUILD_TYPE::fuben) navigator().changeState(STATE_GUILD_FUBEN);
}

void GuildHome::refresh() {
    const Guild& guild = ownGuild();
    ui.text("guild_name_lbl", guild.name());
    ui.text("guild_level_lbl", levelText(guild.level()));
    ui.text("guild_num_lbl", fmt::format("{}/{}", guild.members(), guild.mostMembers()));
    ui.text("guild_power_lbl", countText(guild.power()));
    ui.text("guild_gold_lbl", fmt::format("{}", fmt::group_digits(guild.funds())));
    ui.text("guild_contribute_lbl", fmt::format("{}", fmt::group_digits(purse()[Currency::Contribution])));
    const Value usual = table("data_config_union_config_union").one()["guild_note_msg"];
    // The guild's own notice goes first; the standard text from the table stands in while it is
    // empty.
    ui.text("guild_note_lbl", guild.notice().empty() ? usual.toString() : guild.notice());
    for (const Building& one : buildings) {
        const std::string level = fmt::format("{}　{}", levelText(guild.level(one.kind)), tr(one.use));
        ui.text(fmt::format("{}_lv", one.button), isThere(one.kind) ? level : tr("@OpenSoon"));
        // The badge marks a building that this player could raise right now, so it also depends on
        // the funds and has to be set anew on each refresh.
        setBadge(ui[fmt::format("{}_plate", one.button)], mayBeRaised(one.kind));
    }
    ui.show("tag_fuben", isThere(GUILD_BUILD_TYPE::fuben));
    ui.show("tag_baihu", player().feature("gvg_battle"));
    // Renaming is for the leader alone, while the notice may be changed by whoever leads()
    // accepts, provided that the feature is switched on.
    ui.show("change_name_btn", guild.job() == GUILD_JOB_TYPE::leader);
    ui.show("modify_btn", guild.leads() && player().feature(switchOfTexts));
    showTakeover();
}

// Without a takeover only the node is hidden and the rest is left as it was. The countdown is
// shown only once somebody has offered to lead.
void GuildHome::showTakeover() {
    const Guild::Takeover& takeover = ownGuild().takeover();
    ui.show("top_msg_node", takeover.on);
    if (!takeover.on) return;
    ui.show("zijian_btn", takeover.own == GUILD_ZIJIAN_STATE::enabled);
    ui.text("top_msg_lbl", takeover.names.empty() ? tr("@LeaderIsAway") : tr("@WouldLead", namesOf(takeover.names)));
    ui.show("left_time_lbl", !takeover.names.empty());
    // Once it is over somebody else may lead, and who that is decides what the player may do.
    const auto then = [this](const Value& reply) {
        const Value time = reply["time"];
        // A time in the reply means that the takeover is still running. It goes on for at least 3,
        // so a remainder of 0 does not lead straight to the next question.
        if (!time.isNull()) return ownGuild().goOnWithTakeover(std::max(3., time.toDouble()));
        // No time means that it is over: the old takeover is cleared first, then the guild is
        // loaded anew.
        ownGuild().setTakeover({});
        renewGuild(*this);
    };
    if (!takeover.names.empty())
        countDown(ui["left_time_lbl"], takeover.until, Question{request::checkLeader, {}, {.then = then}});
}

// The rule is shown first, and the request goes out only if the player agrees. Its reply becomes
// the guild's takeover state, and then the player is told that the takeover begins.
void GuildHome::offerToLead() {
    const auto keep = [](const Value& reply) { ownGuild().setTakeover(reply); };
    const auto offer = [=, this] {
        send(request::replaceLeader, {{"leaderId", ownGuild().leader()}},
             {.keep = keep, .then = [](const Value&) { alert(helpLine(takeoverBegins)); }});
    };
    open<Ask>({.text = helpLine(ruleOfTakeover), .yes = offer});
}
