#include "game/Roaming/TravellerChoiceScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "net/Refetch.h"
#include "ui/ItemIcon.h"

TravellerChoiceScene::TravellerChoiceScene(int province, std::function<void(const OwnedItem& hero)> chosen)
    : BaseScene({.contentLayout = "roaming/heroes"}), province_(province), onChosen_(std::move(chosen)) {
    const auto bind = [province](Ui& row, const OwnedItem& hero) {
        const bool away = journeys().isTravelling(hero.id);
        row.setIcon("iconSprite", hero, {.cornerText = away ? "" : gradeSuffix(hero.rank), .isGrey = away});
        row.setText("nameLabel", hero.name(), hero.color());
        row.setVisible("special_sign", journeys().journeyIn(province).hasAffinityWith(hero));
        row.setVisible("awayMask", away);
    };
    const auto choose = [this](const OwnedItem& hero) {
        if (journeys().isTravelling(hero.id)) return;
        // The handler is copied, because the next line destroys this scene.
        const auto tell = onChosen_;
        scenes().pop(*this);
        tell(hero);
    };
    heroes_.attachTo(ui["listView"], {.records = [province] { return journeys().travellers(province); },
                                      .layout = "roaming/hero",
                                      .fillRow = bind,
                                      .onRowTap = choose,
                                      .emptyText = tr("@NothingToChoose"),
                                      .columnCount = 5,
                                      .gap = 8});
    // The list stays hidden until the heroes are known, because an empty one says that there are none.
    const auto show = [this] { ui.setVisible("listView", heroes_.rowCount() > 0 || !player().heroes().isOutdated()); };
    show();
    keepAsking(
        *this, [] { return outdatedListRequests({ItemKind::Hero}); },
        [=, this] {
            heroes_.refresh();
            show();
        });
}
