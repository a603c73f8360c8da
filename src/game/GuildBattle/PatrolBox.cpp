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

List<Reward> payFor(int kind) {
    return rewardsOf(rowOf(kind), {"rewardTypes", "rewardIds", "rewardNums"});
}

// What the patrol under way will bring, until the player has seen it: the answer that pays may get lost.
struct DueOfPatrol {
    List<Reward> pay;
};
List<Reward>& due() {
    return context().model<DueOfPatrol>().pay;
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
    const auto brought = [](const Value& reply) { return rewardsFrom(reply["rtnAry"]); };
    const auto keep = [=](const Value& reply) {
        if (!brought(reply).empty()) won(brought(reply));
    };
    const auto then = [=, this](const Value& reply) {
        List<Reward> expected = std::exchange(due(), {});
        load(reply);
        if (running_ == notHis) expected.clear();  // the city was lost, and with it what he was sent for
        if (due().empty()) showRewards(brought(reply).empty() ? expected : brought(reply), tr("@PatrolIsBack"));
    };
    fetch(*this, {request::patrols, {}, {.keep = keep, .then = then, .quiet = quiet}});
}

void PatrolBox::load(const Value& told) {
    running_ = told["type"].toInt();
    until_ = Moment(told["time"].toDouble() / 1000);
    known_ = true;
    if (away()) due() = payFor(running_);
    refresh();
}

bool PatrolBox::away() const {
    return running_ >= 1 && running_ <= kinds;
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
