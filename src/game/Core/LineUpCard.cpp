#include "game/Core/LineUpCard.h"

#include "data/Tables.h"
#include "data/Thing.h"
#include "engine/Picture.h"
#include "ui/Stars.h"

LineUpCard::LineUpCard(const Look& look) : Node({132, 168}) {
    setAnchor({0.5f, 0.5f});
    const Thing hero{
        .kind = ITEM_TYPE::xiake, .id = look.card, .cls = look.cls, .costume = look.costume, .called = look.name};
    const Point middle{size().width / 2, size().height / 2};
    const float raised = float(table("data_config_config").one()["zhenxingoffy"].toDouble());
    make<Picture>(fmt::format("card/frame_{}?label=　", hero.quality())).setPosition(middle);
    make<Picture>(hero.half() + "?shape=glyph&color=#15110f&w=112&h=127", Size{112, 127})
        .setPosition({middle.x, middle.y + raised});
    const TextStyle style{
        .size = 19, .color = rgb(0xfbe9c0), .width = 112, .wrap = false, .align = Align::Center, .fit = Fit::Shrink};
    make<Text>(hero.name(), style).place({.at = Point{0, 37}, .from = Point{0.5f, 0}, .anchor = Point{0.5f, 0.5f}});
    make<Stars>(look.stars, 18.f).place({.at = Point{0, 15}, .from = Point{0.5f, 0}});
}
