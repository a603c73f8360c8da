#include "game/Tower/TowerFloorPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Contest/DuelReplay.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/HeroPickerScene.h"
#include "game/Player/OwnLineUp.h"
#include "game/Tower/Tower.h"
#include "net/requests/Contest.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

namespace {

constexpr int unknownPower = 1000;

DuelReplay duelOf(const Json& reply, const Guardian& guardian) {
    DuelReplay duel;
    duel.battleKind = BattleKind::TowerBattle;
    duel.isWon = reply["1"][0].toInt() == 1;
    duel.battleRecord = reply["2"][0];
    duel.player = {player().name(), reply["7"].toLong(unknownPower)};
    duel.opponent = {guardian.name, guardian.power};
    duel.onLeave = [] { navigator().openNewScreen(ScreenId::TowerScreen); };
    return duel;
}

// The picker stays open until the reply arrives, and is then replaced by the battle.
void fight(HeroPickerScene& picker, int floor, const Squad& squad) {
    const Guardian guardian = tower().guardians[std::size_t(floor) - 1];
    send(picker, request::fightInTower, {{"floor", floor}, {"fmt", squadToText(squad)}},
         {.then = [&picker,
                   guardian](const Json& reply) { scenes().replace(picker, makeDuelScene(duelOf(reply, guardian))); },
          .onLostReply = [] { navigator().openNewScreen(ScreenId::TowerScreen); }});
}

}  // namespace

TowerFloorPopup::TowerFloorPopup(const Options& options)
    : Popup({.layout = "tower/guardian", .closeButtonNames = {"tag_close"}}), floor_(options.floor) {
    const Guardian& guardian = tower().guardians[std::size_t(floor_) - 1];
    ui.setText("titleLabel", tr("@TalkSwordLevel", floor_));
    ui.setText("playerNameLabel", guardian.name, guardian.figure.color());
    ui.setText("zdlLabel", countText(guardian.power));
    ui.forEach("place_", 1, maxSquadSize, [&](Node& place, int cell) {
        const auto there = std::ranges::find(guardian.lineUp, cell, &Guardian::Fighter::cell);
        place.setVisible(there != guardian.lineUp.end());
        if (!place.isVisible()) return;
        const std::string number = std::to_string(cell);
        ui.setIcon("icon" + number, there->hero, {.cornerText = levelText(there->level)});
        ui.setText("name" + number, there->hero.name() + gradeSuffix(there->hero.rank), there->hero.color());
    });
    for (const auto& [row, first] : {std::pair{"frontRow", 1}, {"backRow", 4}})
        ui.setVisible(row, std::ranges::any_of(guardian.lineUp, [first](const Guardian::Fighter& one) {
                          return one.cell >= first && one.cell < first + 3;
                      }));
    onTap("enterBtn", [this] { openFight(); });
}

void TowerFloorPopup::openFight() {
    if (floor_ <= tower().highestWonFloor) return showToast(tr("@CurrentLevelFinished"));
    ownLineUp().refetch(*this, {}, [this] { openHeroPicker(); });
}

// At first, the heroes have the same cells as in the line-up.
void TowerFloorPopup::openHeroPicker() {
    List<Candidate> heroes = tower().candidates;
    for (Candidate& hero : heroes)
        if (const auto usual = ownLineUp().heroes().find(hero.instanceId, &LineUpHero::instanceId))
            hero.cell = usual->cell;
    auto picker = std::make_unique<HeroPickerScene>(HeroPickerScene::Options{
        .mode = SquadMode::TowerSquad,
        .candidates = std::move(heroes),
        .settingsKey = Tower::squadSettingsKey(),
        .onStart = [floor = floor_](HeroPickerScene& from, const Squad& squad) { fight(from, floor, squad); }});
    scenes().push(*this, std::move(picker));
    close();
}
