#include "game/Guild/GuildBossHallPopup.h"

#include "data/Activities.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Boss/BossBoxes.h"
#include "game/Boss/BossScene.h"
#include "game/Core/Navigator.h"
#include "game/Guild/BuildingHead.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/HelpPopup.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;
using enum GuildBuilding;

constexpr int dragon = 4902, hallRules = 13, rankHint = 8, fewFunds = 2900035;
constexpr double betweenLooks = 5;

GuildBossStatus stateOf(const Json& told) {
    return GuildBossStatus(told["state"].toInt());
}

List<Json::Entry> ofGuild() {
    return {{"unionId", ownGuild().id()}};
}

void showRanks(Scope& asking) {
    openPopup<RankingPopup>({.title = tr("@BossDamageRanking"),
                             .heading = hintText(rankHint),
                             .request = Request{request::guildBossRanking, ofGuild()},
                             .readEntries = [](const Json& reply) { return damageRankingFrom(reply["topPlayers"]); },
                             .minEntryCount = 10,
                             .onShowLineUp = asking.onlyWhileAlive([&asking](const RankingPopup::Entry& one) {
                                 openOtherLineUp(asking, one.accountId);
                             })});
}

void showPrizes(int level) {
    openPopup<PrizesPopup>(bossPrizeOptions(tr("@BossPrizesHint"), "data_boss_qinglong_boss_qinglong", level));
}

void goToFight() {
    navigator().goToScreen(GuildBossScreen, true);
}

// Returns the request for the state of the boss, which also updates the guild's funds and hall level.
Request history(std::function<void(const Json& reply)> then) {
    Request question = guildRequest(request::guildBossHistory, ofGuild());
    question.handlers.updateModels = [keepPost = question.handlers.updateModels](const Json& reply) {
        keepPost(reply);
        ownGuild().update({.funds = reply["curUnionMoney"]});
        ownGuild().setBuildingLevel(DragonHall, reply["templeLevel"]);
    };
    question.handlers.then = std::move(then);
    return question;
}

// Opens the fight if the boss is awake. Otherwise `sleeps` gets the reply.
void visit(Scope& asking, const std::function<void(const Json& reply)>& sleeps) {
    const Request question =
        history([sleeps](const Json& reply) { stateOf(reply) == GuildBossStatus::Open ? goToFight() : sleeps(reply); });
    send(asking, question.type, question.values, question.handlers);
}

}  // namespace

GuildBossHallPopup::GuildBossHallPopup(const Options& options)
    : Popup({.layout = "guild/boss_hall"}), reply_(options.reply) {
    ui.setText("rulesLabel", hintText(hallRules));
    showBuildingHeader(*this, ui, DragonHall, [this](const Json&) { refetch(); });
    onTap("open_btn", [this] { isBossAwake() ? goToFight() : confirmWakeBoss(); });
    onTap("shuchuBtn", [this] { showRanks(*this); });
    onTap("extraRewardBtn", [this] { showPrizes(reply_["dragonLevel"].toInt()); });
    onNotice(guildChanged, [this] { refresh(); });
    refresh();
    poll(*this, betweenLooks, history([this](const Json& reply) {  // Another leader may wake the boss.
        reply_ = reply;
        refresh();
    }));
}

bool GuildBossHallPopup::isBossAwake() const {
    return stateOf(reply_) == GuildBossStatus::Open;
}

void GuildBossHallPopup::refresh() {
    const bool built = ownGuild().buildingLevel(DragonHall) > 0, leads = ownGuild().canManage();
    const bool sleeps = stateOf(reply_) == GuildBossStatus::NotOpen;
    const int minutes = reply_["bossAutoTime"].toInt(-1);
    ui.setText("boss_level_lbl", levelText(reply_["dragonLevel"].toInt(1)));
    ui.setText("callCostLabel", fmt::format("{}", fmt::group_digits(reply_["createBossCost"].toLong())));
    ui.setText("autotimelabel",
               minutes < 0 ? tr("@contentcancelAuto") : fmt::format("{:02}:{:02}", minutes / 60, minutes % 60));
    ui.setText("state_lbl",
               tr(isBossAwake() ? "@BossIsAwake"
                  : sleeps      ? "@ChaNotBegin"
                                : "@ChaIsOver"),
               paletteColor(isBossAwake() || sleeps ? "good" : "bad"));
    ui.setText("open_btn", tr(isBossAwake() ? "@BossGo" : "@BossHallCall"));
    ui.setVisible("open_btn", isBossAwake() || (leads && built));
    ui.setEnabled("open_btn", isBossAwake() || sleeps);
    ui.setVisible("callNode", leads && built && !isBossAwake());
    ui.setVisible("open_node", !leads && built && sleeps);
    ui.setVisible("open_need_node", !built);
}

void GuildBossHallPopup::confirmWakeBoss() {
    const long long cost = reply_["createBossCost"].toLong();
    if (ownGuild().funds() < cost) return showToast(errorText(fewFunds));
    open<QuestionPopup>({.text = tr("@BossHallCallAsk", fmt::format("{}", fmt::group_digits(cost))),
                         .onConfirmed = [this] { wakeBoss(); }});
}

void GuildBossHallPopup::wakeBoss() {
    const auto keep = [](const Json& reply) { ownGuild().update({.funds = reply["curUnionMoney"]}); };
    const auto then = [](const Json& reply) {
        const int result = reply["result"].toInt();
        if (result != 1 && result != 2) return showToast(tr("@ServerSendResultError") + std::to_string(result));
        goToFight();
    };
    // Another leader may have woken the boss first, or the reply was lost.
    const auto failed = [this](const RequestError&) { refetch(); };
    send(request::wakeGuildBoss, ofGuild(), {.updateModels = keep, .then = then, .onFailure = failed});
}

void GuildBossHallPopup::refetch() {
    visit(*this, [this](const Json& reply) {
        reply_ = reply;
        refresh();
    });
}

void openGuildBoss(Scope& owner) {
    visit(owner, [](const Json& reply) { openPopup<GuildBossHallPopup>({reply}); });
}

// The screen's argument says whether the player comes from the guild and returns there, or it is the former location of
// the fight. From other screens, a sleeping boss leads to its hall instead.
void registerGuildBoss(Navigator& navigator) {
    const auto isFromGuild = [](const Json& arg) { return (arg.isObject() ? arg["fromGuild"] : arg).toBool(); };
    const auto fetch = [=](const Json& arg) {
        constexpr int awake = 1;
        const bool fights = isFromGuild(arg) || player().shortcutStatus(shortcut::guildBossStatusKey) == awake;
        return fights ? List<Request>{{request::guildBossState, ofGuild()}} : List<Request>();
    };
    const auto build = [=](const Json& arg, const List<Json>& replies) -> std::unique_ptr<Scene> {
        if (replies.empty()) {
            ::navigator().goToScreen(GuildScreen, DragonHall);
            return nullptr;
        }
        const ScreenId home = isFromGuild(arg) ? GuildScreen : HomeScreen;
        const int level = replies[0]["stateObj"]["level"].toInt();
        return std::make_unique<BossScene>(
            BossFightConfig{.heroId = dragon,
                            .battleKind = BattleKind::GuildBossBattle,
                            .stateRequest = request::guildBossState,
                            .fightRequest = request::fightGuildBoss,
                            .payRequest = request::buyGuildBossBoost,
                            .resultRequest = request::guildBossResult,
                            .requestValues = ofGuild(),
                            .killedText = "@QingLongKilled",
                            .survivedText = "@QingLongAlive",
                            .showRanking = showRanks,
                            .showPrizes = [level](Scope&) { showPrizes(level); },
                            .onLeave = [home] { ::navigator().goToScreen(home); },
                            .onFightEnd = [] { ::navigator().goToScreen(GuildScreen, DragonHall); },
                            .isOpenedFromGuild = isFromGuild(arg),
                            .attacksAutomatically = arg["byItself"].toBool()},
            replies[0]);
    };
    navigator.add(GuildBossScreen, {.requests = fetch, .build = build});
}
