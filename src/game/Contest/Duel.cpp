#include "game/Contest/Duel.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Battle/BattleHost.h"
#include "game/Battle/BattleResult.h"
#include "game/Player/Gains.h"
#include "game/Player/LevelUp.h"
#include "ui/CardFlip.h"
#include "ui/RewardView.h"
#include "ui/RichText.h"

namespace {

constexpr int energy = 4;  // in the table of items

// How it went. It stays until the screen changes, so that a way out that fails can be tried again.
class DuelResult : public Popup {
public:
    struct Options {
        Duel duel;
        Handler leave;
    };
    explicit DuelResult(const Options& options);

protected:
    void back() override;

private:
    void showCards();
    void allow(bool whatFollows);

    Rise rise_{*this};
    const Duel duel_;
    const Handler leave_;
};

DuelResult::DuelResult(const Options& options)
    : Popup({.layout = options.duel.won ? "contest/duel_won" : "contest/duel_lost", .closesOnShade = false}),
      duel_(options.duel),
      leave_(options.leave) {
    ui.text("player_name_left", duel_.self.name);
    ui.text("player_name_right", duel_.other.name);
    ui.text("battle_value_left", countText(duel_.self.power));
    ui.text("battle_value_right", countText(duel_.other.power));
    Words lines;
    for (const Duel::Line& line : duel_.lines) {
        const bool anew = lines.pieces.size() == 4 && duel_.lines.size() > 3;  // more than fit beside each other
        lines.pieces.emplace_back((lines.pieces.empty() ? "" : anew ? "\n" : "    ") + line.name + " ");
        lines.pieces.emplace_back(line.value, palette("gold"));
    }
    ui.get<RichText>("linesLabel").setWords(std::move(lines));
    showOutcome(*this, ui["titleNode"], duel_.won);
    onTap("confirmBtn", [this] { back(); });
    onTap("replayBtn", [this] { watchDuel(*this, duel_); });
    duel_.won ? showCards() : showWaysToGrow(*this, ui);
}

void DuelResult::showCards() {
    for (std::size_t i = 0; i < 2; ++i) {
        const std::string name = fmt::format("moreBtn{}", i + 1);
        ui.show(name, i < duel_.buttons.size());
        if (i >= duel_.buttons.size()) continue;
        const Duel::Button& button = duel_.buttons[i];
        const auto act = [this, &button] { button.what(*this); };
        ui.text(name, button.title);
        onTap(name, [=, this, &button] { button.leaves ? rise_.leave(act) : act(); });
    }
    ui.show("cardsRow", !duel_.cards.empty());
    ui.show("things", !duel_.things.empty());
    ui.get<RewardView>("things").set(duel_.things);
    allow(false);
    ui.get<CardFlip>("cards").open(duel_.cards, [this] {
        if (!duel_.cards.empty()) ui.text("cardsLabel", tr("@CardWon", duel_.cards[0].name(), duel_.cards[0].count));
        allow(true);
        rise_.show();
    });
}

void DuelResult::allow(bool whatFollows) {
    for (const char* button : {"confirmBtn", "replayBtn", "moreBtn1", "moreBtn2"}) ui.enable(button, whatFollows);
}

void DuelResult::back() {
    if (ui.get<Button>("confirmBtn").enabled()) rise_.leave(leave_);
}

Battle battleOf(const Duel& duel) {
    return {
        .kind = duel.kind, .reply = Value::object({{"2", Value::array({duel.record})}}), .opponent = duel.other.name};
}

}  // namespace

Duel::Duel(const Value& reply)
    : won(reply["1"][0].toInt() == 1), record(reply["2"][0]), cards(rewardsFrom(reply["3"])) {
    const Value sides = reply["5"];
    self = {sides["name1"].toString(), sides["attack1"].toLong()};
    other = {sides["name2"].toString(), sides["attack2"].toLong()};
    for (const Reward& gain : rewardsFrom(reply["4"])) lines.push_back({gain.name(), fmt::format("{:+}", gain.count)});
    lines.push_back({Thing::item(energy).name(), fmt::format("-{}", duelEnergy)});
}

std::unique_ptr<Scene> duelScene(const Duel& duel) {
    Battle battle = battleOf(duel);
    battle.leave = duel.leave;
    battle.end = [duel](BattleHost& host, const Value&) {
        host.open<DuelResult>({.duel = duel, .leave = [&host] { host.leave(); }});
    };
    return std::make_unique<BattleHost>(std::move(battle));
}

void watchDuel(const Node& over, const Duel& duel) {
    Battle battle = battleOf(duel);
    battle.skips = true;
    stage().push(over, std::make_unique<BattleHost>(std::move(battle)));
}

List<Reward> turned(const Value& cards) {
    List<Reward> all = rewardsFrom(cards);
    all.resize(std::min(all.size(), std::size_t(1)));
    return all;
}

void wonInContest(const List<Reward>& things) {
    for (const Reward& thing : things)
        if (thing.kind == ITEM_TYPE::daoju) purse().add(Currency(thing.id), thing.count);
    won(things);
}

void settleDuel(const Value& reply) {
    player().set({.level = reply["7"], .exp = reply["8"]});
    Price{Currency::Energy, duelEnergy}.take();
    List<Reward> things = turned(reply["3"]);
    for (const Reward& gain : rewardsFrom(reply["4"])) things.push_back(gain);
    wonInContest(things);
}
