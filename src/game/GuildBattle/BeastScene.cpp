#include "game/GuildBattle/BeastScene.h"

#include "data/Texts.h"
#include "game/Boss/BossScene.h"
#include "game/GuildBattle/CityFights.h"
#include "ui/HelpBox.h"
#include "ui/Toast.h"

namespace {
constexpr int dragon = 4902;
}

BeastScene::BeastScene() : CityScreen("guildbattle/beast") {
    showBoss(*this, ui, dragon);
    ui.each("door_btn", 1, GuildBattle::gates,
            [this](Node& gate, int number) { onTap(gate, [this, number] { explain(number); }); });
    onTap("confirmBtn", [this] {
        if (guildBattle().beastDead()) return toast(tr("@GuildBattleBossTitle") + tr("@GuildBattleBossDeaded"));
        attack(*this, {CityFight::Beast});
    });
    renew();  // who has posted somebody meanwhile has not heard what that gate does for it
}

void BeastScene::refresh() {
    const GuildBattle& battle = guildBattle();
    const GuildBattle::Beast& beast = battle.beast();
    showPhase();
    const long long life = battle.beastDead() ? 0 : beast.life;
    ui.text("blood_lbl", battle.knowsBeast() ? fmt::format("{}/{}", life, beast.fullLife) : "");
    ui.share("addBar", float(double(life) / double(std::max(1ll, beast.fullLife))));
    ui["boss_icon"].setGrey(battle.beastDead());
    ui.each("door_btn", 1, GuildBattle::gates, [&](Node& gate, int number) {
        const bool active = beast.protectedBy[std::size_t(number)];
        gate.setGrey(!active);
        ui.show(fmt::format("door_effect{}", number), active);
        const std::string state = tr(active ? "@StateActivate" : "@StateUnActivate");
        ui.text(fmt::format("stateLabel{}", number), battle.knowsBeast() ? state : "",
                palette(active ? "good" : "grey"));
    });
    const bool attacks = battle.atWar() && !battle.holds();
    ui.show("confirmBtn", attacks);
    ui.show("whyNot", !attacks && battle.knowsDefenders());
    ui.text("whyNotLabel", tr(battle.holds() ? "@CityBeastIsOurs" : "@GuildBattleWarTips4"));
}

void BeastScene::explain(int gate) {
    const bool active = guildBattle().beast().protectedBy[std::size_t(gate)];
    openOnce<HelpBox>(
        {.text = powerOfGate(gate),
         .title = fmt::format("{} ({})", nameOfGate(gate), tr(active ? "@StateActivate" : "@StateUnActivate"))});
}
