#include "game/LineUp/OpponentPopup.h"

#include "data/Item.h"
#include "data/ItemStack.h"
#include "game/Core/HeroHeadView.h"

OpponentPopup::OpponentPopup(Options options) : Popup({.layout = "lineup/opponent"}) {
    ui.setText("titleLabel", options.title);
    const Json first = options.heroRecords[0];
    ui.setText("playerNameLabel", options.name, qualityColor(first["star"].toInt(3)));
    ui.setText("zdlLabel", abbreviateAboveFiveDigits(options.power));
    for (const Json hero : options.heroRecords) {
        Node* const cell = ui.find("headIcon_" + hero["pos"].toString());
        if (!cell || !cell->children().empty()) continue;
        HeroHeadView::Options head{
            .heroId = hero["resId"].toInt(), .rank = hero["cls"].toInt(), .level = hero["level"].toInt()};
        if (Item::hero(head.heroId).isAnyPlayersCharacter()) head.nameOverride = options.name;
        if (hero.has("curLife")) head.life = SoftCappedAmount{hero["curLife"].toInt(), hero["maxLife"].toInt()};
        cell->addChild(std::make_unique<HeroHeadView>(head), {.parentAnchor = Point{0.5f, 0.5f}});
    }
    for (auto& [button, handler] : {std::pair{"leftBtn", &options.onChooseHeroes},
                                    {"enterBtn", &options.onFight},
                                    {"rightBtn", &options.onFightWithoutWatching}}) {
        ui.setVisible(button, bool(*handler));
        if (*handler) onTap(button, [this, action = std::move(*handler)] { notifyOpener(action); });
    }
}
