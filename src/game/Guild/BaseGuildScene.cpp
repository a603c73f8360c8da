/*
 * Gives the guild's scenes their common bottom bar and registers the guild's screens with the
 * navigator. A scene whose layout contains the bar gets its buttons, a badge and two notices, one
 * of which leads away when the server reports that the player has no guild. Registration runs in
 * two passes: screens are first added with their own requests and builders, then several are
 * wrapped so that the player's guild is loaded before those requests are made. GuildScreen and
 * GuildHomeScreen share one entry, which shows the list or the home depending on membership.
 */
#include "game/Guild/BaseGuildScene.h"

#include "data/Modes.h"
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Guild/GuildBossHallPopup.h"
#include "game/Guild/GuildDonationScene.h"
#include "game/Guild/GuildDungeonScene.h"
#include "game/Guild/GuildHomeScene.h"
#include "game/Guild/GuildListScene.h"
#include "game/Guild/GuildLogScene.h"
#include "game/Guild/GuildManagementPopup.h"
#include "game/Guild/GuildMembersScene.h"
#include "game/Guild/GuildShopScene.h"
#include "game/Guild/WelfarePopup.h"
#include "game/Player/Guild.h"
#include "game/Player/GuildTexts.h"
#include "net/requests/Guild.h"
#include "ui/Badges.h"
#include "ui/Prefetch.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;

// A frame without a bottom layout stays without one, and players outside a guild keep the layout
// the scene asked for. The constructor later recognises the guild bar by its `member_btn`.
BaseScene::FrameOptions withGuildBar(BaseScene::FrameOptions frame) {
    if (!frame.bottomLayout.empty() && ownGuild().isMember()) frame.bottomLayout = "guild/bottom";
    return frame;
}

// Adds a request to a screen of the guild: if the player's own guild is not loaded yet, it is fetched first, because
// the screen's requests need the guild's id and its content depends on the player's post.
ScreenEntry withGuildLoaded(ScreenId screenId, const ScreenEntry& entry) {
    // Membership is tested when the screen is opened, not at registration. `entry` is captured as
    // a copy, because the wrapped version replaces it in the navigator.
    const auto fetch = [entry](const Json& argument) {
        return ownGuild().isMembershipKnown() ? entry.requests(argument) : List<Request>{ownGuildRequest()};
    };
    const auto build = [entry, screenId](const Json& argument, const List<Json>& replies) -> std::unique_ptr<Scene> {
        // `inUnion` in the first reply marks the answer to ownGuildRequest. The same screen is
        // then opened again with the same argument, now with its real requests, and null means
        // that this round builds no scene. A wrapped screen therefore needs at least one request,
        // and its own first reply must not contain that field.
        if (!replies[0].has("inUnion")) return entry.build(argument, replies);
        navigator().openNewScreen(screenId, argument);
        return nullptr;
    };
    ScreenEntry result = entry;
    result.requests = fetch;
    result.build = build;
    return result;
}

void openChat() {
    if (ownGuild().id().isEmpty()) return showToast(errorText(noGuildError));
    navigator().open(PopupId::GuildChat);
}

}  // namespace

BaseGuildScene::BaseGuildScene(FrameOptions frame) : BaseScene(withGuildBar(std::move(frame))) {
    // Without the bar the scene also gets no badge and none of the notices below.
    if (!ui.has("member_btn")) return;
    const auto openOnTap = [this](const char* button, ScreenId screen, const Json& argument = {}) {
        onTap(button, [=, this] { confirmLeaving([=] { navigator().goToScreen(screen, argument); }); });
    };
    openOnTap("member_btn", GuildMembersScreen, GuildMembersScene::Members);
    openOnTap("dynamic_btn", GuildLogScreen);
    openOnTap("back_btn", HomeScreen);
    onTap("chat_btn", openChat);
    onTap("manager_btn", [this] { findOrOpen<GuildManagementPopup>(); });
    onTap("fuli_btn", [this] { openWelfare(*this); });
    // The error means that the player has been dismissed from the guild.
    onNotice(NoticeKey::requestFailed, [this](const std::any& code) {
        // The membership test ignores the error for players already known to have no guild. The
        // delay of 0 lets the notice handler return before the screen is replaced.
        if (ownGuild().isMember() && std::any_cast<int>(code) == noGuildError)
            runAfter(0, [] { navigator().openNewScreen(GuildScreen); });
    });
    bindBadges(*this, ui, {{"member_btn", {Badge::GuildApplications}, BadgeStyle::Number}});
    onNotice(guildChangedNotice, [this] { refreshBarButtons(); });
    // The notice reports only later changes, so the first state has to be set here.
    refreshBarButtons();
}

void BaseGuildScene::refreshBarButtons() {
    ui.setVisible("manager_btn", ownGuild().ownPost() != GuildPost::Member);
    ui.setVisible("chat_btn", player().serverSwitchOrDefault("b_liaotian"));
}

void BaseGuildScene::goBack() {
    const ScreenId now = navigator().currentScreenId();
    // With several scenes open, or on the guild's own start screen, the base class goes back. Any
    // other guild screen standing alone, such as the shop, leads to GuildScreen instead.
    const bool isHome = (now == GuildScreen || now == GuildHomeScreen) && scenes().sceneCount() == 1;
    if (isHome || scenes().sceneCount() > 1) return BaseScene::goBack();
    confirmLeaving([] { navigator().goToScreen(GuildScreen); });
}

void registerGuild(Navigator& navigator) {
    // Players without a guild get the list of guilds.
    const auto fetch = [](const Json&) { return List<Request>{ownGuildRequest()}; };
    const auto build = [](const Json& building, const List<Json>& replies) -> std::unique_ptr<Scene> {
        // For a player without a guild the reply to ownGuildRequest itself supplies the list. For
        // a member the argument names a building to go to, and 0 means none.
        if (!ownGuild().isMember()) return std::make_unique<GuildListScene>(replies[0]);
        return std::make_unique<GuildHomeScene>(building.toInt() ? std::optional(GuildBuilding(building.toInt()))
                                                                 : std::nullopt);
    };
    registerGuildDungeon(navigator);
    registerGuildBoss(navigator);
    registerGuildMembers(navigator);
    const auto listRequests = [](const Json&) {
        const Json maxCount = guildSettings()["guild_return_num"];
        return List<Request>{
            requestUpdatingOwnPost(request::findGuilds, {{"unionName", ""}, {"start", 0}, {"total", maxCount}}),
            asOptional(ownGuildRequest())};  // The player may have been dismissed meanwhile.
    };
    navigator.add(GuildListScreen, {.requests = listRequests, .build = [](const Json&, const List<Json>& replies) {
                                        // The first reply is the search result, the second the
                                        // player's own guild, null if that optional request
                                        // failed. The second is used only if it exists and the
                                        // player is not a member; a member who browses gets the
                                        // search result.
                                        const bool hasOwnReply = !ownGuild().isMember() && !replies[1].isNull();
                                        return std::make_unique<GuildListScene>(replies[hasOwnReply ? 1 : 0]);
                                    }});
    navigator.add(
        GuildDonationScreen,
        {.requests = [](const Json&) { return List<Request>{requestUpdatingOwnPost(request::guildDonationState)}; },
         .build = [](const Json&,
                     const List<Json>& replies) { return std::make_unique<GuildDonationScene>(replies[0]); }});
    navigator.add(GuildShopScreen, {.requests =
                                        [](const Json&) {
                                            // The guild's id is read when the screen is opened, so
                                            // the guild must be loaded by then; the wrapping below
                                            // ensures this. The request asks for all offers, and
                                            // the argument only tells the scene which page to
                                            // show.
                                            return List<Request>{requestUpdatingOwnPost(
                                                request::guildShopOffers,
                                                {{"shopflag", GuildShopPage::All}, {"unionId", ownGuild().id()}})};
                                        },
                                    .build =
                                        [](const Json& page, const List<Json>& replies) {
                                            return std::make_unique<GuildShopScene>(page.toInt(), replies[0]);
                                        }});
    navigator.add(GuildLogScreen,
                  {.requests = [](const Json&) { return List<Request>{requestUpdatingOwnPost(request::guildNews)}; },
                   .build =
                       [](const Json&, const List<Json>& replies) {
                           return std::make_unique<GuildLogScene>(replies[0]["dynamicList"]);
                       }});
    // screenEntry reads what has been added before, so this loop must follow the registrations
    // above, including those in the three helper functions. GuildScreen and GuildHomeScreen are
    // left out because they request the player's guild themselves.
    for (const ScreenId screenId : {GuildListScreen, GuildMembersScreen, GuildApplicantsScreen, GuildDonationScreen,
                                    GuildShopScreen, GuildLogScreen, GuildDungeonScreen})
        navigator.add(screenId, withGuildLoaded(screenId, navigator.screenEntry(screenId)));
    for (const ScreenId screenId : {GuildScreen, GuildHomeScreen})
        navigator.add(screenId, {.sufficientFeatures = {Feature::Guild}, .requests = fetch, .build = build});
}
