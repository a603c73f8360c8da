#include "game/LineUp/OpponentBox.h"

#include "data/Reward.h"
#include "data/Thing.h"
#include "game/Core/HeroHead.h"

OpponentBox::OpponentBox(Options options) : Popup({.layout = "lineup/opponent"}) {
    ui.text("titleLabel", options.title);
    const Value first = options.heroes[0];
    ui.text("playerNameLabel", options.name, qualityColor(first["star"].toInt(3)));
    ui.text("zdlLabel", countText(options.power));
    for (const Value hero : options.heroes) {
        Node* const place = ui.find("headIcon_" + hero["pos"].toString());
        if (!place || !place->children().empty()) continue;
        HeroHead::Look look{.card = hero["resId"].toInt(), .cls = hero["cls"].toInt(), .level = hero["level"].toInt()};
        if (Thing::hero(look.card).isOwnFigure()) look.name = options.name;
        if (hero.has("curLife")) look.life = Amount{hero["curLife"].toInt(), hero["maxLife"].toInt()};
        place->add(std::make_unique<HeroHead>(look), {.from = Point{0.5f, 0.5f}});
    }
    for (auto& [button, what] :
         {std::pair{"leftBtn", &options.choose}, {"enterBtn", &options.fight}, {"rightBtn", &options.fightAtOnce}}) {
        ui.show(button, bool(*what));
        if (*what) onTap(button, [this, what = std::move(*what)] { tell(what); });
    }
}
