/*
 * Draws the beast's health and its gates from guildBattle() and starts the attack on it. The
 * constructor wires the buttons and asks for fresh data; the base class then calls refresh
 * whenever data arrives. An attack goes to chooseHeroesForCityFight, which has this screen fetch
 * again afterwards.
 */
#include "game/GuildBattle/BeastScene.h"

#include "data/FighterDefinition.h"
#include "data/Texts.h"
#include "game/Boss/BossScene.h"
#include "game/GuildBattle/CityFights.h"
#include "ui/HelpPopup.h"
#include "ui/Toast.h"

BeastScene::BeastScene() : BaseCityBattleScene("guildbattle/beast") {
    showBossFigure(*this, ui, guildBossHeroId);
    ui.forEach("door_btn", 1, GuildBattle::gateCount,
               [this](Node& gate, int number) { onTap(gate, [this, number] { openGateBonusPopup(number); }); });
    onTap("confirmBtn", [this] {
        // Checked on the tap, because the beast may have died since the screen opened.
        if (guildBattle().isBeastDead()) return showToast(tr("@GuildBattleBossTitle") + tr("@GuildBattleBossDeaded"));
        chooseHeroesForCityFight(*this, {CityOpponentKind::Beast});
    });
    refetch();  // New defenders may have changed which gates protect the beast.
}

void BeastScene::refresh() {
    const GuildBattle& battle = guildBattle();
    const GuildBattle::Beast& beast = battle.beast();
    refreshPhaseLabels();
    // A dead beast shows zero, whatever health was loaded last.
    const long long health = battle.isBeastDead() ? 0 : beast.health;
    ui.setText("blood_lbl", battle.knowsBeast() ? fmt::format("{}/{}", health, beast.maxHealth) : "");
    // The lower limit of 1 prevents a division by zero while no maximum is known.
    ui.setShare("addBar", float(double(health) / double(std::max(1ll, beast.maxHealth))));
    ui["boss_icon"].setGreyscale(battle.isBeastDead());
    ui.forEach("door_btn", 1, GuildBattle::gateCount, [&](Node& gate, int number) {
        // Indexed by the gate's number itself, which starts at 1.
        const bool isActive = beast.isProtectedByGateNumber[std::size_t(number)];
        gate.setGreyscale(!isActive);
        ui.setVisible(fmt::format("door_effect{}", number), isActive);
        const std::string state = tr(isActive ? "@StateActivate" : "@StateUnActivate");
        ui.setText(fmt::format("stateLabel{}", number), battle.knowsBeast() ? state : "",
                   paletteColor(isActive ? "good" : "grey"));
    });
    // During war a guild that does not hold the city gets the button. The holder reads that the
    // beast is its own, and others outside war get the other text, in both cases once the
    // defenders are known.
    const bool canAttack = battle.isCityAtWar() && !battle.ownGuildHoldsCity();
    ui.setVisible("confirmBtn", canAttack);
    ui.setVisible("whyNot", !canAttack && battle.knowsDefenders());
    ui.setText("whyNotLabel", tr(battle.ownGuildHoldsCity() ? "@CityBeastIsOurs" : "@GuildBattleWarTips4"));
}

void BeastScene::openGateBonusPopup(int gateNumber) {
    const bool isActive = guildBattle().beast().isProtectedByGateNumber[std::size_t(gateNumber)];
    findOrOpen<HelpPopup>(
        {.text = gateBonusText(gateNumber),
         .title = fmt::format("{} ({})", gateName(gateNumber), tr(isActive ? "@StateActivate" : "@StateUnActivate"))});
}
