/*
 * Fills the head of a building's screen and keeps it up to date: it draws once at once and again
 * on each guildChanged, and a tap on the button hands over to raiseBuilding().
 */
#include "game/Guild/BuildingHead.h"

#include "data/Texts.h"
#include "game/Player/Guild.h"
#include "ui/Screen.h"

void showBuilding(Widget& screen, Ui& ui, GUILD_BUILD_TYPE building, std::function<void(const Value& reply)> raised) {
    // Holds `ui` by reference and is kept for later notices, so `ui` has to live as long as
    // `screen` listens.
    const auto show = [&ui, building] {
        const int level = ownGuild().level(building);
        ui.text("cur_level_lbl", fmt::format("{} {}", nameOf(building), levelText(level)));
        ui.text("cur_coin_lbl", fmt::format("{}", fmt::group_digits(ownGuild().funds())));
        ui.text("cost_coin_lbl", level < highestLevel(building)
                                     ? fmt::format("{}", fmt::group_digits(costOfRaising(building)))
                                     : tr("@GuildUpgradeMax"));
        // Depends on the player's rights alone: at the highest level a leader still sees the
        // button, next to the text for the maximum.
        ui.show("levelup_btn", ownGuild().leads());
    };
    show();
    screen.on(guildChanged, show);
    onTap(ui["levelup_btn"], screen.guard([=, &screen] { raiseBuilding(screen, building, raised); }),
          {.sound = sfx::confirm});
}
