/*
 * Builds a line-up card from frame, figure, name and stars, all scaled from a design of 132 by 168
 * to the requested height.
 */
#include "game/Core/LineUpCard.h"

#include "data/Tables.h"
#include "data/Thing.h"
#include "engine/Picture.h"
#include "ui/CardName.h"
#include "ui/Stars.h"

namespace {
constexpr Size usual{132, 168};
}

LineUpCard::LineUpCard(const Look& look) : Node({usual.width * look.height / usual.height, look.height}) {
    setAnchor({0.5f, 0.5f});
    const Thing hero{
        .kind = ITEM_TYPE::xiake, .id = look.card, .cls = look.cls, .costume = look.costume, .called = look.name};
    // A height of 252 gives 1.5 and thus a width of 198.
    const float part = look.height / usual.height;
    const Point middle{size().width / 2, size().height / 2};
    const float raised = float(table("data_config_config").one()["zhenxingoffy"].toDouble()) * part;
    // The frame needs the strip of this name, so the name is made before it and handed to the card
    // afterwards.
    auto name = std::make_unique<CardName>(hero.name(), size().width);
    make<Picture>(fmt::format("card/frame_{}?{}", hero.quality(), name->strip()), size()).setPosition(middle);
    // Whole pixels are requested, with fractions cut off: at 1.5 the figure is 168 by 190.
    const int width = int(112 * part), height = int(127 * part);
    make<Picture>(fmt::format("{}?shape=glyph&color=#15110f&w={}&h={}", hero.half(), width, height))
        .setPosition({middle.x, middle.y + raised});
    add(std::move(name), {.at = Point{0, 37 * part}, .from = Point{0.5f, 0}});
    make<Stars>(look.stars, 18 * part).place({.at = Point{0, 15 * part}, .from = Point{0.5f, 0}});
}
