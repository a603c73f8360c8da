#include "game/Tower/FloorBox.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Contest/Duel.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/HeroPicker.h"
#include "game/Player/OwnLineUp.h"
#include "game/Tower/Tower.h"
#include "net/requests/Contest.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

namespace {

constexpr int unknownPower = 1000;

Duel duelOf(const Value& reply, const Guardian& guardian) {
    Duel duel;
    duel.kind = BattleKind::LUNJIAN;
    duel.won = reply["1"][0].toInt() == 1;
    duel.record = reply["2"][0];
    duel.self = {player().name(), reply["7"].toLong(unknownPower)};
    duel.other = {guardian.name, guardian.power};
    duel.leave = [] { navigator().setState(GAME_STATE::STATE_HUASHAN); };
    return duel;
}

// Who was chosen fights at once; the line-up stays until there is an answer.
void fight(HeroPicker& picker, int floor, const Squad& squad) {
    const Guardian guardian = tower().guardians[std::size_t(floor) - 1];
    send(picker, request::fightOnSwordPeak, {{"floor", floor}, {"fmt", squadText(squad)}},
         {.then = [&picker,
                   guardian](const Value& reply) { stage().replace(picker, duelScene(duelOf(reply, guardian))); },
          .doubtful = [] { navigator().setState(GAME_STATE::STATE_HUASHAN); }});
}

}  // namespace

FloorBox::FloorBox(const Options& options)
    : Popup({.layout = "tower/guardian", .closers = {"tag_close"}}), floor_(options.floor) {
    const Guardian& guardian = tower().guardians[std::size_t(floor_) - 1];
    ui.text("titleLabel", tr("@TalkSwordLevel", floor_));
    ui.text("playerNameLabel", guardian.name, guardian.figure.color());
    ui.text("zdlLabel", countText(guardian.power));
    ui.each("place_", 1, squadSize, [&](Node& place, int cell) {
        const auto there = std::ranges::find(guardian.team, cell, &Guardian::Fighter::cell);
        place.setVisible(there != guardian.team.end());
        if (!place.visible()) return;
        const std::string number = std::to_string(cell);
        ui.icon("icon" + number, there->hero, {.note = levelText(there->level)});
        ui.text("name" + number, there->hero.name() + gradeNote(there->hero.cls), there->hero.color());
    });
    for (const auto& [row, first] : {std::pair{"frontRow", 1}, {"backRow", 4}})
        ui.show(row, std::ranges::any_of(guardian.team, [first](const Guardian::Fighter& one) {
                    return one.cell >= first && one.cell < first + 3;
                }));
    onTap("enterBtn", [this] { choose(); });
}

void FloorBox::choose() {
    if (floor_ <= tower().floor) return toast(tr("@CurrentLevelFinished"));
    ownLineUp().renew(*this, {}, [this] { pick(); });
}

// Until somebody is chosen, all stand as in the line-up.
void FloorBox::pick() {
    List<Candidate> heroes = tower().heroes;
    for (Candidate& hero : heroes)
        if (const auto usual = ownLineUp().fighters().find(hero.object, &LineUpHero::object)) hero.cell = usual->cell;
    auto picker = std::make_unique<HeroPicker>(HeroPicker::Options{
        .mode = FormSettingType::HuaShanType,
        .heroes = std::move(heroes),
        .memory = Tower::memory(),
        .done = [floor = floor_](HeroPicker& from, const Squad& squad) { fight(from, floor, squad); }});
    stage().push(*this, std::move(picker));
    close();
}
