#include "game/LineUp/OpponentPopup.h"

#include "data/Item.h"
#include "data/ItemStack.h"
#include "game/Core/HeroHeadView.h"

OpponentPopup::OpponentPopup(Options options) : Popup({.layout = "lineup/opponent"}) {
    ui.setText("titleLabel", options.title);
    const Json first = options.heroes[0];
    ui.setText("playerNameLabel", options.name, qualityColor(first["star"].toInt(3)));
    ui.setText("zdlLabel", countText(options.power));
    for (const Json hero : options.heroes) {
        Node* const place = ui.find("headIcon_" + hero["pos"].toString());
        if (!place || !place->children().empty()) continue;
        HeroHeadView::Options look{
            .cardId = hero["resId"].toInt(), .rank = hero["cls"].toInt(), .level = hero["level"].toInt()};
        if (Item::hero(look.cardId).isPlayerCharacter()) look.playerName = options.name;
        if (hero.has("curLife")) look.life = CappedAmount{hero["curLife"].toInt(), hero["maxLife"].toInt()};
        place->addChild(std::make_unique<HeroHeadView>(look), {.parentShare = Point{0.5f, 0.5f}});
    }
    for (auto& [button, what] : {std::pair{"leftBtn", &options.onChooseHeroes},
                                 {"enterBtn", &options.onFight},
                                 {"rightBtn", &options.onFightUnseen}}) {
        ui.setVisible(button, bool(*what));
        if (*what) onTap(button, [this, what = std::move(*what)] { notifyOpener(what); });
    }
}
