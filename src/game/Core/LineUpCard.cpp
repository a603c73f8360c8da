#include "game/Core/LineUpCard.h"

#include "data/Thing.h"
#include "engine/Picture.h"
#include "ui/Stars.h"

LineUpCard::LineUpCard(const Look& look) : Node({132, 168}) {
    setAnchor({0.5f, 0.5f});
    const Thing hero{.kind = ITEM_TYPE::xiake, .id = look.card, .cls = look.cls, .costume = look.costume};
    make<Picture>(fmt::format("card/frame_{}?glyph={}&label=　", hero.quality(), hero.row()["glyph"].toString()))
        .setPosition({size().width / 2, size().height / 2});
    const TextStyle style{
        .size = 19, .color = rgb(0xfbe9c0), .width = 112, .wrap = false, .align = Align::Center, .fit = Fit::Shrink};
    make<Text>(hero.name(), style).place({.at = Point{0, 37}, .from = Point{0.5f, 0}, .anchor = Point{0.5f, 0.5f}});
    make<Stars>(look.stars, 18.f).place({.at = Point{0, 15}, .from = Point{0.5f, 0}});
}
