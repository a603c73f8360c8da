/*
 * Plays a duel whose result is already known and shows its outcome. The Duel constructor reads the
 * reply, makeDuelScene turns it into a battle, and at the end of the battle the result popup opens
 * on top. The popup only presents rewards from its Duel, while applyDuelResult books the reply's
 * gains and the energy cost separately. A replay uses the same battle options but leaves out the
 * result.
 */
#include "game/Contest/Duel.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Texts.h"
#include "game/Battle/BattleResultPopup.h"
#include "game/Battle/BattleScene.h"
#include "game/Player/Gains.h"
#include "game/Player/LevelUpPopup.h"
#include "ui/CardPickView.h"
#include "ui/RewardsView.h"
#include "ui/RichText.h"

namespace {

// Shows the result of a duel. It stays open until the screen changes, so that the player can try again if leaving
// fails.
class DuelResultPopup : public Popup {
public:
    struct Options {
        Duel duel;
        Handler leaveBattle;
    };
    explicit DuelResultPopup(const Options& options);

protected:
    void goBack() override;

private:
    void showCards();
    void setButtonsEnabled(bool isEnabled);

    BattleLevelUp levelUp_{*this};
    // The popup keeps its own constant copy, since the handlers of the extra buttons refer to
    // elements inside it.
    const Duel duel_;
    const Handler leaveBattle_;
};

DuelResultPopup::DuelResultPopup(const Options& options)
    : Popup({.layout = options.duel.isWon ? "contest/duel_won" : "contest/duel_lost", .closesOnTapOutside = false}),
      duel_(options.duel),
      leaveBattle_(options.leaveBattle) {
    ui.setText("player_name_left", duel_.player.name);
    ui.setText("player_name_right", duel_.opponent.name);
    ui.setText("battle_value_left", abbreviateAboveFiveDigits(duel_.player.power));
    ui.setText("battle_value_right", abbreviateAboveFiveDigits(duel_.opponent.power));
    RichString lines;
    // Each entry adds two runs, a name and a golden value, so four runs mean that two entries are
    // in place. Five entries thus give a line of two and a line of three, while three entries
    // share one line.
    for (const Duel::ResultLine& line : duel_.resultLines) {
        // More than three entries do not fit into one line, so the third starts a new one.
        const bool startsNewLine = lines.runs.size() == 4 && duel_.resultLines.size() > 3;
        lines.runs.emplace_back((lines.runs.empty() ? "" : startsNewLine ? "\n" : "    ") + line.name + " ");
        lines.runs.emplace_back(line.value, paletteColor("gold"));
    }
    ui.get<RichText>("linesLabel").setText(std::move(lines));
    showOutcomeWithSound(*this, ui["titleNode"], duel_.isWon);
    onTap("confirmBtn", [this] { goBack(); });
    onTap("replayBtn", [this] { replayDuelWithoutResult(*this, duel_); });
    // Only a victory locks the buttons for a while. After a defeat, the popup can be left at once.
    if (duel_.isWon)
        showCards();
    else
        connectGrowthButtons(*this, ui);
}

void DuelResultPopup::showCards() {
    // The layout has two such buttons, so further entries of the list are ignored and unused
    // buttons are hidden.
    for (std::size_t i = 0; i < 2; ++i) {
        const std::string name = fmt::format("moreBtn{}", i + 1);
        ui.setVisible(name, i < duel_.extraVictoryButtons.size());
        if (i >= duel_.extraVictoryButtons.size()) continue;
        const Duel::VictoryButton& button = duel_.extraVictoryButtons[i];
        ui.setText(name, button.title);
        // The reference stays valid because it points into duel_, which never changes and lives as
        // long as the popup.
        onTap(name, [this, &button] {
            if (button.announcesFeaturesFirst)
                levelUp_.announceFeaturesThen([this, &button] { button.onTap(*this); });
            else
                button.onTap(*this);
        });
    }
    ui.setVisible("cardsRow", !duel_.wonCardRewardThenOthers.empty());
    ui.setVisible("things", !duel_.extraRewards.empty());
    ui.get<RewardsView>("things").setRewards(duel_.extraRewards);
    // The buttons are locked until the callback below runs. That callback is the only place that
    // unlocks them, and it checks for an empty list before it reads the won card.
    setButtonsEnabled(false);
    ui.get<CardPickView>("cards").dealCards(duel_.wonCardRewardThenOthers, [this] {
        if (!duel_.wonCardRewardThenOthers.empty())
            ui.setText("cardsLabel",
                       tr("@CardWon", duel_.wonCardRewardThenOthers[0].name(), duel_.wonCardRewardThenOthers[0].count));
        setButtonsEnabled(true);
        levelUp_.addGainsAndCelebrate();
    });
}

void DuelResultPopup::setButtonsEnabled(bool isEnabled) {
    for (const char* buttonName : {"confirmBtn", "replayBtn", "moreBtn1", "moreBtn2"})
        ui.setEnabled(buttonName, isEnabled);
}

// The state of confirmBtn doubles as the sign that the card has been dealt with. Until then, every
// call to leave is ignored, whether or not it comes from the button.
void DuelResultPopup::goBack() {
    if (ui.get<Button>("confirmBtn").isEnabled()) levelUp_.announceFeaturesThen(leaveBattle_);
}

// The constructor of Duel takes the record out of the array under "2", and here it is wrapped in
// the same way again for the battle.
BattleOptions battleOptionsFor(const Duel& duel) {
    return {.kind = duel.battleKind,
            .firstWaveReply = Json::object({{"2", Json::array({duel.battleRecord})}}),
            .opponentPlayerName = duel.opponent.name};
}

}  // namespace

Duel::Duel(const Json& reply)
    : isWon(reply["1"][0].toInt() == 1),
      battleRecord(reply["2"][0]),
      wonCardRewardThenOthers(itemStacksFrom(reply["3"])) {
    const Json sides = reply["5"];
    player = {sides["name1"].toString(), sides["attack1"].toLong()};
    opponent = {sides["name2"].toString(), sides["attack2"].toLong()};
    // The format writes the sign even for gains: 5 becomes "+5" and -3 stays "-3".
    for (const ItemStack& gain : itemStacksFrom(reply["4"]))
        resultLines.push_back({gain.name(), fmt::format("{:+}", gain.count)});
    // The energy is not read from the reply. Its line comes last and shows the fixed cost, the
    // same that applyDuelResult deducts.
    resultLines.push_back({Item::fromItemTable(int(Currency::Energy)).name(), fmt::format("-{}", duelEnergyCost)});
}

std::unique_ptr<Scene> makeDuelScene(const Duel& duel) {
    BattleOptions battle = battleOptionsFor(duel);
    battle.leaveBattleOverride = duel.leaveBattleOverride;
    // The duel is captured by value, because the result is shown long after the caller's object
    // may be gone.
    battle.showResult = [duel](BattleScene& battleScene, const Json&) {
        battleScene.open<DuelResultPopup>({.duel = duel, .leaveBattle = [&battleScene] { battleScene.leaveBattle(); }});
    };
    return std::make_unique<BattleScene>(std::move(battle));
}

void replayDuelWithoutResult(const Node& opener, const Duel& duel) {
    BattleOptions battle = battleOptionsFor(duel);
    battle.canSkipAtAnyLevel = true;
    scenes().push(opener, std::make_unique<BattleScene>(std::move(battle)));
}

List<ItemStack> wonCardRewardIfAny(const Json& cards) {
    List<ItemStack> all = itemStacksFrom(cards);
    // The minimum keeps an empty list empty, as a plain resize to 1 would add a blank reward.
    all.resize(std::min(all.size(), std::size_t(1)));
    return all;
}

void addContestGains(const List<ItemStack>& items) {
    // For props, the item's id is also the number of the currency, so it can be cast directly.
    for (const ItemStack& item : items)
        if (item.kind == ItemKind::Prop) purse().addToKnownMinorCurrency(Currency(item.id), item.count);
    applyGains(items);
}

// Call this once for each duel, since every call deducts the energy again. Only the first card
// counts as a gain, followed by the rewards under "4". Rewards that a screen puts into
// extraRewards are not included.
void applyDuelResult(const Json& reply) {
    player().updateStats({.level = reply["7"], .experience = reply["8"]});
    Price{Currency::Energy, duelEnergyCost}.deductFromPurse();
    List<ItemStack> gains = wonCardRewardIfAny(reply["3"]);
    for (const ItemStack& gain : itemStacksFrom(reply["4"])) gains.push_back(gain);
    addContestGains(gains);
}
