#include "game/GuildBattle/BeastScene.h"

#include "data/Texts.h"
#include "game/Boss/BossScene.h"
#include "game/GuildBattle/CityFights.h"
#include "ui/HelpPopup.h"
#include "ui/Toast.h"

namespace {
constexpr int dragon = 4902;
}

BeastScene::BeastScene() : CityBattleScene("guildbattle/beast") {
    showBossFigure(*this, ui, dragon);
    ui.forEach("door_btn", 1, GuildBattle::gateCount,
               [this](Node& gate, int number) { onTap(gate, [this, number] { showGateProtection(number); }); });
    onTap("confirmBtn", [this] {
        if (guildBattle().isBeastDead()) return showToast(tr("@GuildBattleBossTitle") + tr("@GuildBattleBossDeaded"));
        startCityFight(*this, {CityOpponentKind::Beast});
    });
    refetch();  // New defenders may have changed which gates protect the beast.
}

void BeastScene::refresh() {
    const GuildBattle& battle = guildBattle();
    const GuildBattle::Beast& beast = battle.beast();
    showPhase();
    const long long life = battle.isBeastDead() ? 0 : beast.health;
    ui.setText("blood_lbl", battle.knowsBeast() ? fmt::format("{}/{}", life, beast.maxHealth) : "");
    ui.setShare("addBar", float(double(life) / double(std::max(1ll, beast.maxHealth))));
    ui["boss_icon"].setGreyscale(battle.isBeastDead());
    ui.forEach("door_btn", 1, GuildBattle::gateCount, [&](Node& gate, int number) {
        const bool active = beast.isProtectedByGate[std::size_t(number)];
        gate.setGreyscale(!active);
        ui.setVisible(fmt::format("door_effect{}", number), active);
        const std::string state = tr(active ? "@StateActivate" : "@StateUnActivate");
        ui.setText(fmt::format("stateLabel{}", number), battle.knowsBeast() ? state : "",
                   paletteColor(active ? "good" : "grey"));
    });
    const bool attacks = battle.isAtWar() && !battle.holdsCity();
    ui.setVisible("confirmBtn", attacks);
    ui.setVisible("whyNot", !attacks && battle.knowsDefenders());
    ui.setText("whyNotLabel", tr(battle.holdsCity() ? "@CityBeastIsOurs" : "@GuildBattleWarTips4"));
}

void BeastScene::showGateProtection(int gateNumber) {
    const bool active = guildBattle().beast().isProtectedByGate[std::size_t(gateNumber)];
    openOnce<HelpPopup>(
        {.text = gateBonusText(gateNumber),
         .title = fmt::format("{} ({})", gateName(gateNumber), tr(active ? "@StateActivate" : "@StateUnActivate"))});
}
