/*
 * Shows the guild's boss hall and opens the fight against the boss. The question built by
 * history() feeds all of the hall: its answer updates the guild's data and then goes to a
 * callback, which either switches to the fight or stores the answer in told_ for refresh() to
 * draw. The popup polls with the same question, so told_ is replaced as a whole each time.
 * addGuildBoss() registers the fight as a game state, which fetches the boss first and turns back
 * to the guild if it had nothing to fetch.
 */
#include "game/Guild/BossHall.h"

#include "data/Activities.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Boss/BossBoxes.h"
#include "game/Boss/BossScene.h"
#include "game/Core/Navigator.h"
#include "game/Guild/BuildingHead.h"
#include "game/LineUp/OtherLineUp.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Ask.h"
#include "ui/HelpBox.h"
#include "ui/Toast.h"

namespace {

using enum GAME_STATE;
using enum GUILD_BUILD_TYPE;

constexpr int dragon = 4902, hallRules = 13, rankHint = 8, fewFunds = 2900035;
constexpr double betweenLooks = 5;

// A plain cast from the number in the answer, so a number outside the enum equals none of its
// names, and refresh() then shows the boss as over.
GUILD_QL_CHALLENGE_STATE stateOf(const Value& told) {
    return GUILD_QL_CHALLENGE_STATE(told["state"].toInt());
}

List<Value::Entry> ofGuild() {
    return {{"unionId", ownGuild().id()}};
}

// Serves both the hall's button and the `ranks` field of the fight, hence the Scope parameter. The
// callback holds `asking` by reference, and the guard ties it to that scope, since the ranking is
// a popup of its own.
void showRanks(Scope& asking) {
    openPopup<RankingBox>(
        {.title = tr("@BossDamageRanking"),
         .heading = hintText(rankHint),
         .ask = Question{request::guildBossRanks, ofGuild()},
         .read = [](const Value& reply) { return damageRanks(reply["topPlayers"]); },
         .least = 10,
         .look = asking.guard([&asking](const RankingBox::Place& one) { showLineUp(asking, one.account); })});
}

void showPrizes(int level) {
    openPopup<PrizesBox>(bossPrizes(tr("@BossPrizesHint"), "data_boss_qinglong_boss_qinglong", level));
}

// The `true` is what isFromGuild() in addGuildBoss() reads: the fight is then fetched without a
// look at the shortcut, and leaving it leads back to the guild.
void goToFight() {
    navigator().changeState(STATE_GUILD_QL_BOSS, true);
}

// How the boss stands today.
Question history(std::function<void(const Value& reply)> then) {
    Question question = askGuild(request::guildBossHistory, ofGuild());
    // The handler that askGuild() set is wrapped and not replaced, or the update it makes would be
    // lost. The capture copies it before the assignment overwrites it.
    question.answer.keep = [keepPost = question.answer.keep](const Value& reply) {
        keepPost(reply);
        ownGuild().set({.funds = reply["curUnionMoney"]});
        ownGuild().setLevel(qinglong, reply["templeLevel"]);
    };
    question.answer.then = std::move(then);
    return question;
}

// If it is awake, the answer leads to the fight.
void visit(Scope& asking, const std::function<void(const Value& reply)>& sleeps) {
    // `sleeps` gets the answer in any state but hasOpen, so also when the boss is already over for
    // today.
    const Question question = history([sleeps](const Value& reply) {
        stateOf(reply) == GUILD_QL_CHALLENGE_STATE::hasOpen ? goToFight() : sleeps(reply);
    });
    send(asking, question.request, question.values, question.answer);
}

}  // namespace

// told_ is filled from the options before the body runs, because refresh() and the button handlers
// read it. The handlers look at told_ only when tapped, so they follow the latest poll and not the
// answer the hall was opened with.
BossHall::BossHall(const Options& options) : Popup({.layout = "guild/boss_hall"}), told_(options.reply) {
    ui.text("rulesLabel", hintText(hallRules));
    showBuilding(*this, ui, qinglong, [this](const Value&) { renew(); });
    onTap("open_btn", [this] { awake() ? goToFight() : call(); });
    onTap("shuchuBtn", [this] { showRanks(*this); });
    onTap("extraRewardBtn", [this] { showPrizes(told_["dragonLevel"].toInt()); });
    on(guildChanged, [this] { refresh(); });
    refresh();
    poll(*this, betweenLooks, history([this](const Value& reply) {  // it may wake while they gather here
        told_ = reply;
        refresh();
    }));
}

bool BossHall::awake() const {
    return stateOf(told_) == GUILD_QL_CHALLENGE_STATE::hasOpen;
}

// Draws everything from two sources: told_ for the boss and ownGuild() for the hall's level and
// the player's rights. It therefore has to run after a change of either, which is why both the
// poll and guildChanged call it.
void BossHall::refresh() {
    const bool built = ownGuild().level(qinglong) > 0, leads = ownGuild().leads();
    const bool sleeps = stateOf(told_) == GUILD_QL_CHALLENGE_STATE::notOpen;
    // Minutes since midnight. A missing value becomes -1 and not 0, since 0 is a valid time: 1230
    // gives 1230 / 60 = 20 and 1230 % 60 = 30, so "20:30", while 0 gives "00:00" and -1 the text
    // for no automatic start.
    const int minutes = told_["bossAutoTime"].toInt(-1);
    ui.text("boss_level_lbl", levelText(told_["dragonLevel"].toInt(1)));
    ui.text("callCostLabel", fmt::format("{}", fmt::group_digits(told_["createBossCost"].toLong())));
    ui.text("autotimelabel",
            minutes < 0 ? tr("@contentcancelAuto") : fmt::format("{:02}:{:02}", minutes / 60, minutes % 60));
    ui.text("state_lbl",
            tr(awake()  ? "@BossIsAwake"
               : sleeps ? "@ChaNotBegin"
                        : "@ChaIsOver"),
            palette(awake() || sleeps ? "good" : "bad"));
    ui.text("open_btn", tr(awake() ? "@BossGo" : "@BossHallCall"));
    // An awake boss shows the button to everybody, even if the hall's level reads 0. Otherwise
    // only leaders of a guild with a built hall see it, and once the boss is over they see it
    // disabled.
    ui.show("open_btn", awake() || (leads && built));
    ui.enable("open_btn", awake() || sleeps);
    ui.show("callNode", leads && built && !awake());
    ui.show("open_node", !leads && built && sleeps);
    ui.show("open_need_node", !built);
}

// Funds equal to the cost are enough. The cost is the one of the latest answer, and it is read
// again here because a poll may have changed told_ since the hall opened.
void BossHall::call() {
    const long long cost = told_["createBossCost"].toLong();
    if (ownGuild().funds() < cost) return toast(errorText(fewFunds));
    open<Ask>({.text = tr("@BossHallCallAsk", fmt::format("{}", fmt::group_digits(cost))), .yes = [this] { wake(); }});
}

void BossHall::wake() {
    const auto keep = [](const Value& reply) { ownGuild().set({.funds = reply["curUnionMoney"]}); };
    const auto then = [](const Value& reply) {
        const int result = reply["result"].toInt();
        // Both 1 and 2 lead to the fight. Any other result, such as 3, stays in the hall and shows
        // the error text with the number at its end.
        if (result != 1 && result != 2) return toast(tr("@ServerSendResultError") + std::to_string(result));
        goToFight();
    };
    // Another leader may have been quicker, or its answer got lost.
    const auto failed = [this](const Refusal&) { renew(); };
    send(request::callGuildBoss, ofGuild(), {.keep = keep, .then = then, .failed = failed});
}

// Not just a redraw: if the boss has woken meanwhile, visit() leaves the hall for the fight and
// told_ stays as it was.
void BossHall::renew() {
    visit(*this, [this](const Value& reply) {
        told_ = reply;
        refresh();
    });
}

void visitBossHall(Scope& asking) {
    visit(asking, [](const Value& reply) { openPopup<BossHall>({reply}); });
}

// The argument: whether the player comes from the guild, to where he goes back then, or the spot of a fight that goes
// on. From elsewhere the way to a boss that sleeps leads to its hall.
void addGuildBoss(Navigator& navigator) {
    // Takes both forms of the argument: a plain `true`, as goToFight() passes it, or an object
    // with a `fromGuild` field.
    const auto isFromGuild = [](const Value& arg) { return (arg.isObject() ? arg["fromGuild"] : arg).toBool(); };
    const auto fetch = [=](const Value& arg) {
        constexpr int awake = 1;
        // Coming from the guild is enough to fetch the fight. From elsewhere the shortcut must say
        // that the boss is awake; if not, the empty list makes build() turn away.
        const bool fights = isFromGuild(arg) || player().shortcut(shortcut::guildBoss) == awake;
        return fights ? List<Question>{{request::guildBoss, ofGuild()}} : List<Question>();
    };
    const auto build = [=](const Value& arg, const List<Value>& replies) -> std::unique_ptr<Scene> {
        // No replies means that fetch() asked nothing, so the guild opens at the hall instead and
        // null tells that there is no scene. The leading `::` is needed because the parameter
        // `navigator` hides the function of that name.
        if (replies.empty()) {
            ::navigator().changeState(STATE_GUILD, qinglong);
            return nullptr;
        }
        const GAME_STATE home = isFromGuild(arg) ? STATE_GUILD : STATE_MAIN_MENU;
        const int level = replies[0]["stateObj"]["level"].toInt();
        // `leave` returns to where the player came from, while `over` leads to the hall from
        // wherever he came. The lambdas copy `home` and `level` because they run after this
        // function has returned.
        return std::make_unique<BossScene>(Boss{.card = dragon,
                                                .kind = BattleKind::GUILD_QLBOSS_FUBEN,
                                                .state = request::guildBoss,
                                                .fight = request::fightGuildBoss,
                                                .pay = request::payAtGuildBoss,
                                                .result = request::guildBossResult,
                                                .values = ofGuild(),
                                                .killed = "@QingLongKilled",
                                                .escaped = "@QingLongAlive",
                                                .ranks = showRanks,
                                                .prizes = [level](Scope&) { showPrizes(level); },
                                                .leave = [home] { ::navigator().changeState(home); },
                                                .over = [] { ::navigator().changeState(STATE_GUILD, qinglong); },
                                                .fromGuild = isFromGuild(arg),
                                                .byItself = arg["byItself"].toBool()},
                                           replies[0]);
    };
    navigator.add(STATE_GUILD_QL_BOSS, {.fetch = fetch, .build = build});
}
