/*
 * Runs the popup of the guild's boss and registers the screen of the fight. Replies to one
 * request, built by hallStateRequest(), update the guild's model and are then either stored in
 * hallState_ and drawn, or answered by opening the fight. The popup polls with that request and
 * also sends it after a building upgrade or a failed attempt to wake the boss. The fight's screen
 * is separate: it fetches its own state, and without a reply it redirects to the guild.
 */
#include "game/Guild/GuildBossHallPopup.h"

#include "data/Activities.h"
#include "data/FighterDefinition.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Boss/BossRankings.h"
#include "game/Boss/BossScene.h"
#include "game/Core/Navigator.h"
#include "game/Guild/BuildingHeader.h"
#include "game/Guild/SetOpeningTimesPopup.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/HelpPopup.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;
using enum GuildBuilding;

constexpr int hallRulesHint = 13, rankHint = 8, noFundsError = 2900035;
constexpr double pollIntervalSeconds = 5;

// The number is cast without a check. A value that is neither Open nor NotOpen ends up in the last
// case of refresh(), where the boss counts as over.
GuildBossStatus bossStatusFrom(const Json& reply) {
    return GuildBossStatus(reply["state"].toInt());
}

List<Json::Entry> guildIdValues() {
    return {{"unionId", ownGuild().id()}};
}

// Also passed to BossScene as `openRankingPopup`, so `owner` may be the hall or the fight. The
// line-up callback refers to `owner` and runs only while that is alive, because the ranking is a
// popup of its own.
void openRankingPopup(Scope& owner) {
    openPopup<RankingPopup>({.title = tr("@BossDamageRanking"),
                             .noteBelowTitle = interfaceText(rankHint),
                             .request = Request{request::guildBossRanking, guildIdValues()},
                             .readEntries = [](const Json& reply) { return damageRankingFrom(reply["topPlayers"]); },
                             .minShownPositions = 10,
                             .onShowLineUp = owner.onlyWhileAlive([&owner](const RankingPopup::Entry& entry) {
                                 openOtherLineUp(owner, entry.account);
                             })});
}

void openPrizesPopup(int level) {
    openPopup<PrizesPopup>(bossPrizeOptions(tr("@BossPrizesHint"), "data_boss_qinglong_boss_qinglong", level));
}

// The argument `true` means "from the guild": registerGuildBoss() then requests the fight without
// consulting the player's boss status, and leaving during the fight returns to the guild.
void openFight() {
    navigator().goToScreen(GuildBossScreen, true);
}

// Returns the request for the state of the boss, which also updates the guild's funds and hall level.
Request hallStateRequest(std::function<void(const Json& reply)> then) {
    Request request = requestUpdatingOwnPost(request::guildBossHallState, guildIdValues());
    // Extends the handler that requestUpdatingOwnPost() has set. The old one is copied into the
    // capture before the assignment and called first; without that call the player's post would no
    // longer be updated.
    request.handlers.updateModels = [updateGuild = request.handlers.updateModels](const Json& reply) {
        updateGuild(reply);
        ownGuild().applyUpdate({.funds = reply["curUnionMoney"]});
        ownGuild().setBuildingLevel(DragonHall, reply["templeLevel"]);
    };
    // Each caller sets its own last step here, while the model updates above stay the same for all
    // of them.
    request.handlers.then = std::move(then);
    return request;
}

// Opens the fight if the boss is awake. Otherwise `onAsleep` gets the reply.
void openFightIfAwake(Scope& owner, const std::function<void(const Json& reply)>& onAsleep) {
    const Request request = hallStateRequest([onAsleep](const Json& reply) {
        // `onAsleep` also gets the reply when the boss is over for today, so a callback must not
        // assume that it can still be woken.
        bossStatusFrom(reply) == GuildBossStatus::Open ? openFight() : onAsleep(reply);
    });
    send(owner, request.type, request.values, request.handlers);
}

}  // namespace

// hallState_ is set before the body runs, since refresh() reads it at once. The tap handlers read
// it when they are called, and so use the state of the last poll.
GuildBossHallPopup::GuildBossHallPopup(const Json& hallStateReply)
    : Popup({.layout = "guild/boss_hall"}), hallState_(hallStateReply) {
    ui.setText("rulesLabel", interfaceText(hallRulesHint));
    setUpBuildingHeader(*this, ui, DragonHall, [this](const Json&) { refetch(); });
    onTap("open_btn", [this] { isBossAwake() ? openFight() : confirmWakeBoss(); });
    onTap("shuchuBtn", [this] { openRankingPopup(*this); });
    onTap("extraRewardBtn", [this] { openPrizesPopup(hallState_["dragonLevel"].toInt()); });
    onNotice(guildChangedNotice, [this] { refresh(); });
    refresh();
    // Another leader may wake the boss.
    poll(*this, pollIntervalSeconds, hallStateRequest([this](const Json& reply) { loadAndShow(reply); }));
}

// Replaces the whole state before drawing, so no field of an older reply survives. Funds and hall
// level are not taken from here: the request's updateModels has put them into ownGuild().
void GuildBossHallPopup::loadAndShow(const Json& hallStateReply) {
    hallState_ = hallStateReply;
    refresh();
}

bool GuildBossHallPopup::isBossAwake() const {
    return bossStatusFrom(hallState_) == GuildBossStatus::Open;
}

// Combines hallState_ with ownGuild(), so it must run after either changes. The poll covers the
// first and guildChangedNotice the second, for example when the player's rights change.
void GuildBossHallPopup::refresh() {
    const bool isBuilt = ownGuild().buildingLevel(DragonHall) > 0, canManage = ownGuild().canManage();
    const bool isAsleep = bossStatusFrom(hallState_) == GuildBossStatus::NotOpen;
    ui.setText("boss_level_lbl", levelText(hallState_["dragonLevel"].toInt(1)));
    ui.setText("callCostLabel", groupedDigits(hallState_["createBossCost"].toLong()));
    // A missing time is passed on as -1, because 0 would be a valid one, namely midnight.
    ui.setText("autotimelabel", openingTimeText(hallState_["bossAutoTime"].toInt(-1)));
    ui.setText("state_lbl",
               tr(isBossAwake() ? "@BossIsAwake"
                  : isAsleep    ? "@ChaNotBegin"
                                : "@ChaIsOver"),
               paletteColor(isBossAwake() || isAsleep ? "good" : "bad"));
    ui.setText("open_btn", tr(isBossAwake() ? "@BossGo" : "@BossHallCall"));
    // With the boss awake, each member can go to the fight. Before that only leaders with a built
    // hall see the button; when the boss is over it stays visible for them but is disabled.
    ui.setVisible("open_btn", isBossAwake() || (canManage && isBuilt));
    ui.setEnabled("open_btn", isBossAwake() || isAsleep);
    ui.setVisible("callNode", canManage && isBuilt && !isBossAwake());
    // For members who can't wake the boss themselves, and only while it can still be woken.
    // Leaders see callNode with the cost instead.
    ui.setVisible("open_node", !canManage && isBuilt && isAsleep);
    ui.setVisible("open_need_node", !isBuilt);
}

// With a cost of 5,000, funds of 5,000 pass and 4,999 are refused before the question appears. The
// figure comes from the last reply, so the server may still refuse; that ends in onFailure.
void GuildBossHallPopup::confirmWakeBoss() {
    const long long cost = hallState_["createBossCost"].toLong();
    if (ownGuild().funds() < cost) return showToast(errorText(noFundsError));
    open<QuestionPopup>(
        {.text = tr("@BossHallCallAsk", groupedDigits(cost)), .onConfirmed = [this] { wakeAndFightBoss(); }});
}

void GuildBossHallPopup::wakeAndFightBoss() {
    const auto updateModels = [](const Json& reply) { ownGuild().applyUpdate({.funds = reply["curUnionMoney"]}); };
    const auto then = [](const Json& reply) {
        const int result = reply["result"].toInt();
        // 1 and 2 both open the fight. Other results keep the popup open and show their number
        // behind the error text.
        if (result != 1 && result != 2) return showToast(tr("@ServerSendResultError") + std::to_string(result));
        openFight();
    };
    // Another leader may have woken the boss first, or the reply was lost.
    const auto onFailure = [this](const RequestError&) {
        openFightIfAwake(*this, [this](const Json& reply) { loadAndShow(reply); });
    };
    send(request::wakeGuildBoss, guildIdValues(), {.updateModels = updateModels, .then = then, .onFailure = onFailure});
}

// Only redraws, even if the boss is awake by now: the button then offers the fight, but the player
// isn't pulled out of the hall.
void GuildBossHallPopup::refetch() {
    sendAll(*this, {hallStateRequest([this](const Json& reply) { loadAndShow(reply); })});
}

void openGuildBossFightOrHall(Scope& owner) {
    openFightIfAwake(owner, [](const Json& reply) { openPopup<GuildBossHallPopup>(reply); });
}

// The screen's argument says whether the player comes from the guild and returns there, or it is the former location of
// the fight. From other screens, a sleeping boss leads to its hall instead.
void registerGuildBoss(Navigator& navigator) {
    // Accepts a bare boolean, as openFight() passes it, and an object that has it under
    // `fromGuild`.
    const auto isFromGuild = [](const Json& argument) {
        return (argument.isObject() ? argument["fromGuild"] : argument).toBool();
    };
    const auto fetch = [=](const Json& argument) {
        // The known boss status matters only for players from other screens. If it isn't Open, no
        // request is made, and build() recognises this by the empty replies.
        const bool opensFight = isFromGuild(argument) || player().guildBossStatus() == GuildBossStatus::Open;
        return opensFight ? List<Request>{{request::guildBossState, guildIdValues()}} : List<Request>();
    };
    const auto build = [=](const Json& argument, const List<Json>& replies) -> std::unique_ptr<Scene> {
        // Sends the player to the hall and returns null, as there is no fight to build.
        // `::navigator()` is written with the colons because the parameter of the same name hides
        // the function.
        if (replies.empty()) {
            ::navigator().goToScreen(GuildScreen, DragonHall);
            return nullptr;
        }
        const ScreenId previousScreen = isFromGuild(argument) ? GuildScreen : HomeScreen;
        const int level = replies[0]["stateObj"]["level"].toInt();
        // The two ways out differ: leaving early returns to the previous screen, but after the
        // fight the hall opens even for players who came from the home screen. The prizes keep the
        // level from the first reply for the whole fight.
        return std::make_unique<BossScene>(
            BossFightConfig{.bossHeroId = guildBossHeroId,
                            .battleKind = BattleKind::GuildBossBattle,
                            .stateRequest = request::guildBossState,
                            .fightRequest = request::fightGuildBoss,
                            .boostOrRevivalRequest = request::buyGuildBossBoost,
                            .resultRequest = request::guildBossResult,
                            .commonRequestValues = guildIdValues(),
                            .killerSuffixTextKey = "@QingLongKilled",
                            .survivedTextKey = "@QingLongAlive",
                            .openRankingPopup = openRankingPopup,
                            .openPrizesPopup = [level](Scope&) { openPrizesPopup(level); },
                            .leaveDuringFight = [previousScreen] { ::navigator().goToScreen(previousScreen); },
                            .leaveAfterFight = [] { ::navigator().goToScreen(GuildScreen, DragonHall); },
                            .isOpenedFromGuild = isFromGuild(argument),
                            .startsWithAutoAttack = argument["byItself"].toBool()},
            replies[0]);
    };
    navigator.add(GuildBossScreen, {.requests = fetch, .build = build});
}
