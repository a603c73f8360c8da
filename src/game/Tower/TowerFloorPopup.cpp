#include "game/Tower/TowerFloorPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Contest/Duel.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/HeroPickerScene.h"
#include "game/Player/OwnLineUp.h"
#include "game/Tower/Tower.h"
#include "net/requests/Contest.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

namespace {

constexpr int unknownPower = 1000;

Duel duelOf(const Json& reply, const Guardian& guardian) {
    Duel duel;
    duel.battleKind = BattleKind::TowerBattle;
    duel.isWon = reply["1"][0].toInt() == 1;
    duel.battleRecord = reply["2"][0];
    duel.player = {player().name(), reply["7"].toLong(unknownPower)};
    duel.opponent = {guardian.name, guardian.power};
    duel.leaveBattleOverride = [] { navigator().openNewScreen(ScreenId::TowerScreen); };
    return duel;
}

// The picker stays open until the reply arrives, and is then replaced by the battle.
void sendFight(HeroPickerScene& picker, int floor, const Squad& squad) {
    const Guardian guardian = tower().guardians[std::size_t(floor) - 1];
    send(picker, request::fightInTower, {{"floor", floor}, {"fmt", squadToText(squad)}},
         {.then = [&picker, guardian](
                      const Json& reply) { scenes().replaceTop(picker, makeDuelScene(duelOf(reply, guardian))); },
          .onLostReply = [] { navigator().openNewScreen(ScreenId::TowerScreen); }});
}

}  // namespace

TowerFloorPopup::TowerFloorPopup(int floor)
    : Popup({.layout = "tower/guardian", .closeButtonNames = {"tag_close"}}), floor_(floor) {
    const Guardian& guardian = tower().guardians[std::size_t(floor_) - 1];
    ui.setText("titleLabel", tr("@TalkSwordLevel", floor_));
    ui.setText("playerNameLabel", guardian.name, guardian.shownHero.color());
    ui.setText("zdlLabel", abbreviateAboveFiveDigits(guardian.power));
    ui.forEach("place_", 1, maxSquadSize, [&](Node& node, int cell) {
        const auto fighter = std::ranges::find(guardian.lineUp, cell, &Guardian::Fighter::cell);
        node.setVisible(fighter != guardian.lineUp.end());
        if (!node.isVisible()) return;
        const std::string number = std::to_string(cell);
        ui.setIcon("icon" + number, fighter->hero, {.countTextOverride = levelText(fighter->level)});
        ui.setText("name" + number, fighter->hero.name() + gradeSuffix(fighter->hero.rank), fighter->hero.color());
    });
    for (const auto& [row, firstCell] : {std::pair{"frontRow", 1}, {"backRow", 4}})
        ui.setVisible(row, std::ranges::any_of(guardian.lineUp, [firstCell](const Guardian::Fighter& fighter) {
                          return fighter.cell >= firstCell && fighter.cell < firstCell + 3;
                      }));
    onTap("enterBtn", [this] { checkThenPickHeroes(); });
}

void TowerFloorPopup::checkThenPickHeroes() {
    if (floor_ <= tower().highestWonFloorThisClimb) return showToast(tr("@CurrentLevelFinished"));
    ownLineUp().refetchOutdatedLineUpAndItems(*this, {}, [this] { openHeroPickerAndClose(); });
}

// At first, the heroes have the same cells as in the line-up.
void TowerFloorPopup::openHeroPickerAndClose() {
    List<Candidate> heroes = tower().candidates;
    for (Candidate& hero : heroes)
        if (const auto lineUpHero = ownLineUp().heroes().find(hero.instanceId, &LineUpHero::instanceId))
            hero.cellInDefaultSquad = lineUpHero->cell;
    auto picker = std::make_unique<HeroPickerScene>(
        HeroPickerScene::Options{.mode = SquadMode::TowerSquad,
                                 .candidates = std::move(heroes),
                                 .savedSquadSettingsKey = Tower::squadSettingsKey(),
                                 .onStart = [floor = floor_](HeroPickerScene& openPicker, const Squad& squad) {
                                     sendFight(openPicker, floor, squad);
                                 }});
    scenes().push(*this, std::move(picker));
    close();
}
