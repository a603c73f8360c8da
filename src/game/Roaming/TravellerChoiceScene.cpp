/*
 * Shows the candidates for one province in a grid and hands the tapped hero to `onChosen`. The
 * order and the away marks come from `journeys()`, which is asked again at each fill, so the scene
 * keeps no state of its own about them. Outdated heroes are fetched while the scene is already
 * open, and the list is then filled again.
 */
#include "game/Roaming/TravellerChoiceScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "net/Refetch.h"
#include "ui/ItemIcon.h"

TravellerChoiceScene::TravellerChoiceScene(int provinceId, std::function<void(const OwnedItem& hero)> onChosen)
    : BaseScene({.contentLayout = "roaming/heroes"}), provinceId_(provinceId), onChosen_(std::move(onChosen)) {
    const auto fillRow = [provinceId](Ui& row, const OwnedItem& hero) {
        const bool isAway = journeys().isReportedTravelling(hero.id);
        row.setIcon("iconSprite", hero, {.countTextOverride = isAway ? "" : gradeSuffix(hero.rank), .isGrey = isAway});
        row.setText("nameLabel", hero.name(), hero.color());
        row.setVisible("special_sign", journeys().findOrAddJourney(provinceId).hasAffinityWith(hero));
        row.setVisible("awayMask", isAway);
    };
    const auto chooseHero = [this](const OwnedItem& hero) {
        // Heroes who are away are listed too, so their taps must be stopped here, before the scene
        // is closed.
        if (journeys().isReportedTravelling(hero.id)) return;
        // The handler is copied, because the next line destroys this scene.
        const auto onChosenCopy = onChosen_;
        scenes().pop(*this);
        onChosenCopy(hero);
    };
    heroes_.attachTo(ui["listView"],
                     {.records = [provinceId] { return journeys().travellerCandidatesAwayLast(provinceId); },
                      .layout = "roaming/hero",
                      .fillRow = fillRow,
                      .onRowTap = chooseHero,
                      .emptyText = tr("@NothingToChoose"),
                      .columnCount = 5,
                      .gap = 8});
    // The list stays hidden until the heroes are known, because an empty one says that there are none.
    const auto updateVisibility = [this] {
        ui.setVisible("listView", heroes_.rowCount() > 0 || !player().heroes().isOutdated());
    };
    updateVisibility();
    refetchUntilComplete(
        *this, [] { return outdatedListRequests({ItemKind::Hero}); },
        [=, this] {
            // The list is filled before the visibility is set, because updateVisibility() counts
            // its rows.
            heroes_.refresh();
            updateVisibility();
        });
}
