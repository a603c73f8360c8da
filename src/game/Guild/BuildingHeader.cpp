/*
 * Draws a building's level, the guild's funds and the cost of the next level, then redraws them
 * whenever the guild changes. A tap on the upgrade button starts the confirmation.
 */
#include "game/Guild/BuildingHeader.h"

#include "data/Texts.h"
#include "game/Player/Guild.h"
#include "ui/UiController.h"

void setUpBuildingHeader(Widget& screen, Ui& ui, GuildBuilding building,
                         std::function<void(const Json& reply)> onUpgraded) {
    // One function for the first drawing and for later notices, so both show the same. It keeps a
    // reference to `ui`, which must therefore outlive the subscription.
    const auto refresh = [&ui, building] {
        const int level = ownGuild().buildingLevel(building);
        ui.setText("cur_level_lbl", fmt::format("{} {}", nameOf(building), levelText(level)));
        ui.setText("cur_coin_lbl", groupedDigits(ownGuild().funds()));
        ui.setText("cost_coin_lbl", level < maxBuildingLevel(building)
                                        ? groupedDigits(upgradeCostInGuildFunds(building))
                                        : tr("@GuildUpgradeMax"));
        ui.setVisible("levelup_btn", ownGuild().canManage());
    };
    refresh();
    screen.onNotice(guildChangedNotice, refresh);
    // The handler copies `building` and `onUpgraded`, since it runs long after this function has
    // returned, but refers to `screen`, which is why it is wrapped to run only while that is
    // alive.
    makeTappable(ui["levelup_btn"],
                 screen.onlyWhileAlive([=, &screen] { confirmBuildingUpgrade(screen, building, onUpgraded); }),
                 {.soundName = sfx::confirm});
}
