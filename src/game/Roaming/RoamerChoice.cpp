/*
 * Lets the player pick the hero for one province from a grid of five columns. The rows come from
 * `journeys()`, and a tap on a hero who is not away closes the scene and passes him to the
 * `chosen` callback. The callback given to keepAsking() fills the list again.
 */
#include "game/Roaming/RoamerChoice.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "net/Renew.h"
#include "ui/ItemIcon.h"

RoamerChoice::RoamerChoice(int province, std::function<void(const Owned& hero)> chosen)
    : BaseScene({.content = "roaming/heroes"}), province_(province), chosen_(std::move(chosen)) {
    const auto bind = [province](Ui& row, const Owned& hero) {
        const bool away = journeys().isAway(hero.id);
        row.icon("iconSprite", hero, {.note = away ? "" : gradeNote(hero.cls), .grey = away});
        row.text("nameLabel", hero.name(), hero.color());
        row.show("special_sign", journeys().of(province).suits(hero));
        row.show("awayMask", away);
    };
    const auto choose = [this](const Owned& hero) {
        // Heroes who are away stay in the list, grey and masked, so a tap on them has to end here.
        if (journeys().isAway(hero.id)) return;
        const auto tell = chosen_;  // this scene ends with the next line
        stage().pop(*this);
        tell(hero);
    };
    heroes_.open(ui["listView"], {.rows = [province] { return journeys().travellers(province); },
                                  .layout = "roaming/hero",
                                  .bind = bind,
                                  .tap = choose,
                                  .empty = tr("@NothingToChoose"),
                                  .columns = 5,
                                  .gap = 8});
    // Nobody reads that he has no heroes while that is not known.
    const auto show = [this] { ui.show("listView", heroes_.count() > 0 || !player().heroes().outdated()); };
    show();
    keepAsking(
        *this, [] { return outdated({ITEM_TYPE::xiake}); },
        [=, this] {
            // The refresh comes first, because `show` decides by the number of rows.
            heroes_.refresh();
            show();
        });
}
