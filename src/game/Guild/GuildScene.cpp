/*
 * Builds the common frame of the guild's screens, with a bar of buttons leading to members, news,
 * chat and more, and registers those screens with the navigator. addGuild first adds the screens,
 * then wraps the inner ones so that the player's guild is fetched before they are opened. A member
 * who turns out to have left the guild is led back to its entry screen, where those without a
 * guild get the list to choose from.
 */
#include "game/Guild/GuildScene.h"

#include "data/Modes.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Guild/AffairsBox.h"
#include "game/Guild/BossHall.h"
#include "game/Guild/GuildDungeonScene.h"
#include "game/Guild/GuildHall.h"
#include "game/Guild/GuildHome.h"
#include "game/Guild/GuildList.h"
#include "game/Guild/GuildLog.h"
#include "game/Guild/GuildMembers.h"
#include "game/Guild/GuildShop.h"
#include "game/Guild/WelfareBox.h"
#include "game/Player/Guild.h"
#include "net/Refused.h"
#include "net/requests/Guild.h"
#include "ui/AskFirst.h"
#include "ui/Badges.h"
#include "ui/Toast.h"

namespace {

using enum GAME_STATE;

constexpr int noGuild = 1700002;

// A screen that asks for no bottom stays without one; the guild's bar replaces it only for a
// member. The constructor then looks for member_btn to know whether it has the bar to set up.
BaseScene::Frame framed(BaseScene::Frame frame) {
    if (!frame.bottom.empty() && ownGuild().member()) frame.bottom = "guild/bottom";
    return frame;
}

// The guild's rooms ask in its name and show what his post allows. Whoever comes to one straight away is told of both
// before.
ScreenEntry inside(GAME_STATE room, const ScreenEntry& entry) {
    const auto fetch = [entry](const Value& spot) {
        return ownGuild().known() ? entry.fetch(spot) : List<Question>{askForGuild()};
    };
    const auto build = [entry, room](const Value& spot, const List<Value>& replies) -> std::unique_ptr<Scene> {
        // With the guild unknown, the only reply is the guild's own, recognised by inUnion. The
        // room is then entered once more with the same spot, now to ask its own questions, and no
        // scene comes of this round. An entry wrapped here therefore needs at least one question,
        // as replies[0] is read.
        if (!replies[0].has("inUnion")) return entry.build(spot, replies);
        navigator().setState(room, spot);
        return nullptr;
    };
    ScreenEntry all = entry;
    all.fetch = fetch;
    all.build = build;
    return all;
}

void openChat() {
    if (ownGuild().id().empty()) return toast(errorText(noGuild));
    navigator().open(RewardLayerMgrType::chatGuild);
}

}  // namespace

GuildScene::GuildScene(Frame frame) : BaseScene(framed(std::move(frame))) {
    if (!ui.has("member_btn")) return;
    const auto lead = [this](const char* button, GAME_STATE screen, const Value& spot = {}) {
        onTap(button, [=, this] { leave([=] { navigator().changeState(screen, spot); }); });
    };
    lead("member_btn", STATE_GUILD_ALLMEMBER, GuildMembers::Members);
    lead("dynamic_btn", STATE_GUILD_DYNAMIC);
    lead("back_btn", STATE_MAIN_MENU);
    onTap("chat_btn", openChat);
    onTap("manager_btn", [this] { openOnce<AffairsBox>(); });
    onTap("fuli_btn", [this] { visitWelfare(*this); });
    // He was sent away while he was here.
    on(requestFailed, [this](const std::any& code) {
        // Acts only while the stored data still call him a member. after(0) puts the change off,
        // so the scene isn't replaced in the middle of this handler.
        if (ownGuild().member() && std::any_cast<int>(code) == noGuild)
            after(0, [] { navigator().setState(STATE_GUILD); });
    });
    showBadges(*this, ui, {{"member_btn", {Badge::GuildApplications}, BadgeLook::Number}});
    on(guildChanged, [this] { showBar(); });
    showBar();
}

void GuildScene::showBar() {
    ui.show("manager_btn", ownGuild().job() != GUILD_JOB_TYPE::normal);
    ui.show("chat_btn", player().feature("b_liaotian"));
}

void GuildScene::back() {
    const GAME_STATE now = navigator().currentState();
    const bool home = (now == STATE_GUILD || now == STATE_GUILD_MAINSCENE) && stage().depth() == 1;
    // Only a room at depth 1 leads to the guild's entry screen. With more on the stage, or at
    // home, the usual way back applies.
    if (home || stage().depth() > 1) return BaseScene::back();
    leave([] { navigator().changeState(STATE_GUILD); });
}

void addGuild(Navigator& navigator) {
    // Who has no guild yet chooses one.
    const auto fetch = [](const Value&) { return List<Question>{askForGuild()}; };
    const auto build = [](const Value& building, const List<Value>& replies) -> std::unique_ptr<Scene> {
        if (!ownGuild().member()) return std::make_unique<GuildList>(false, replies[0]);
        return std::make_unique<GuildHome>(GUILD_BUILD_TYPE(building.toInt()));
    };
    // These have to be added before the loop below, which takes finished entries back from the
    // navigator to wrap them.
    addGuildDungeon(navigator);
    addGuildBoss(navigator);
    addGuildMembers(navigator);
    const auto look = [](const Value&) {
        const Value most = table("data_config_union_config_union").one()["guild_return_num"];
        return List<Question>{askGuild(request::findGuilds, {{"unionName", ""}, {"start", 0}, {"total", most}}),
                              optional(askForGuild())};  // the player may have been sent out of the guild meanwhile
    };
    navigator.add(STATE_GUILD_GUILDLIST, {.fetch = look, .build = [](const Value&, const List<Value>& replies) {
                                              const bool member = ownGuild().member();
                                              // The second reply counts only if it came and the
                                              // player has no guild; otherwise the found guilds in
                                              // the first are shown.
                                              const bool toldAnew = !member && !replies[1].isNull();
                                              return std::make_unique<GuildList>(member, replies[toldAnew ? 1 : 0]);
                                          }});
    navigator.add(
        STATE_GUILD_DADIAN,
        {.fetch = [](const Value&) { return List<Question>{askGuild(request::guildHall)}; },
         .build = [](const Value&, const List<Value>& replies) { return std::make_unique<GuildHall>(replies[0]); }});
    navigator.add(
        STATE_GUILD_SHOP,
        {.fetch =
             [](const Value&) {
                 return List<Question>{
                     askGuild(request::guildShop, {{"shopflag", GUILD_SHOP_TYPE::all}, {"unionId", ownGuild().id()}})};
             },
         .build = [](const Value& page,
                     const List<Value>& replies) { return std::make_unique<GuildShop>(page.toInt(), replies[0]); }});
    navigator.add(
        STATE_GUILD_DYNAMIC,
        {.fetch = [](const Value&) { return List<Question>{askGuild(request::guildNews)}; },
         .build = [](const Value&,
                     const List<Value>& replies) { return std::make_unique<GuildLog>(replies[0]["dynamicList"]); }});
    for (const GAME_STATE room : {STATE_GUILD_GUILDLIST, STATE_GUILD_ALLMEMBER, STATE_GUILD_VERIFY, STATE_GUILD_DADIAN,
                                  STATE_GUILD_SHOP, STATE_GUILD_DYNAMIC, STATE_GUILD_FUBEN})
        navigator.add(room, inside(room, navigator.entry(room)));
    // These stay out of the loop above. They ask for the guild at each visit, and inside would
    // take that reply as a sign to enter them again, without end.
    for (const GAME_STATE home : {STATE_GUILD, STATE_GUILD_MAINSCENE})
        navigator.add(home, {.rules = {OPENCHECK_TYPE::Guild}, .fetch = fetch, .build = build});
}
