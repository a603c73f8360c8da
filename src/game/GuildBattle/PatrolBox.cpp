#include "game/GuildBattle/PatrolBox.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Boss/BossResults.h"
#include "game/GuildBattle/GuildBattle.h"
#include "game/Player/Gains.h"
#include "net/requests/GuildBattle.h"
#include "ui/Countdown.h"
#include "ui/Paying.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr int kinds = 3;

Value rowOf(int kind) {
    return table("data_xunluo_xunluo").find(kind);
}

Price priceOf(const Value& row) {
    const auto takes = Currency(row["expendItem"].toInt());
    return {.currency = takes,
            .first = row["expendNums"].toLong(),
            .unjudged = takes != Currency::Gold && takes != Currency::Energy};
}

bool isAway(int kind) {
    return kind >= 1 && kind <= kinds;
}

List<Reward> payFor(int kind) {
    return rewardsOf(rowOf(kind), {"rewardTypes", "rewardIds", "rewardNums"});
}

// What a patrol brings comes with an answer, which may get lost, or arrive when the player has left.
struct Patrol {
    List<Reward> pay;                // of the one under way, as its table says
    List<Reward> brought;            // and not seen yet
    std::optional<long> lostBefore;  // the last lost question before the state was asked for, until that is told
};
Patrol& patrol() {
    return context().model<Patrol>();
}

// He reads what it was also if the answer that told it got lost. One that tells of nothing brings nothing.
void comeHome(const Value& reply) {
    List<Reward> brought = rewardsFrom(reply["rtnAry"]);
    const long lost = questions().lastLost();
    const bool unheard = std::exchange(patrol().lostBefore, {}).value_or(lost) != lost;
    const int kind = reply["type"].toInt();
    if (!brought.empty())
        won(brought);
    else if (unheard && kind == 0)
        brought = patrol().pay;
    patrol().pay = isAway(kind) ? payFor(kind) : List<Reward>();
    if (!brought.empty()) patrol().brought = brought;
}

std::string nameOfButton(int kind) {
    return fmt::format("xunluo_btn_{}", kind);
}

}  // namespace

PatrolBox::PatrolBox(const Options&) : Popup({.layout = "guildbattle/patrol"}) {
    for (int kind = 1; kind <= kinds; ++kind) {
        const Value row = rowOf(kind);
        const Thing price = Thing::item(row["expendItem"].toInt());
        ui.text(fmt::format("nameLabel{}", kind), row["level"].toString());
        ui.text(fmt::format("cost_lbl_{}", kind), row["expendNums"].toString() + price.name());
        ui.text(fmt::format("cost_time_{}", kind), row["time"].toString() + tr("@TimeHourLbl"));
        onTap(nameOfButton(kind), [this, kind] { start(kind); });
    }
    showInMiddle(ui.get<RewardView>("rewards"), payFor(1));
    on(GuildBattle::changed, [this, held = guildBattle().holds()] {
        if (held && !guildBattle().holds()) close();  // the city was lost
    });
    ask();
}

// What a patrol has brought comes with the answer, also if the player has left by then.
void PatrolBox::ask(bool quiet) {
    known_ = false;
    refresh();
    if (!patrol().lostBefore) patrol().lostBefore = questions().lastLost();
    const auto then = [this](const Value& reply) {
        load(reply);
        showRewards(std::exchange(patrol().brought, {}), tr("@PatrolIsBack"));
    };
    fetch(*this, {request::patrols, {}, {.keep = comeHome, .then = then, .quiet = quiet}});
}

void PatrolBox::load(const Value& told) {
    running_ = told["type"].toInt();
    until_ = dateOf(told["time"]);
    known_ = true;
    if (away()) patrol().pay = payFor(running_);
    refresh();
}

bool PatrolBox::away() const {
    return isAway(running_);
}

void PatrolBox::refresh() {
    for (int kind = 1; kind <= kinds; ++kind) {
        const std::string button = nameOfButton(kind);
        ui.enable(button, known_ && !away());
        stopCountdown(ui[button]);
        ui.text(button, tr(away() ? "@GuildBattlePatrolIng" : "@PatrolStart"));
        if (away() && known_ && kind == running_) countDown(ui[button], until_, [this] { ask(true); });
    }
}

void PatrolBox::start(int kind) {
    const Value row = rowOf(kind);
    const Price price = priceOf(row);
    if (running_ == notHis) return toast(tr("@GuildBattleNotYours"));
    if (guildBattle().atWar()) return toast(tr("@GuildBattleWarTips1"));
    spend(*this, price, [=, this] {
        send(request::patrol, {{"type", kind}},
             {.then = [this](const Value& reply) { load(reply); },
              .failed = [this](const Refusal&) { ask(); },
              .price = price});
    });
}
