/*
 * Draws a card from a thing and an optional note, scaling its parts to the card's size. Since the
 * children are built for one size, the last thing and note are kept, and a change of size builds
 * them anew.
 */
#include "ui/ThingCard.h"

#include "engine/Picture.h"
#include "ui/CardName.h"
#include "ui/Stars.h"

namespace {
constexpr Size usual{220, 280};
}

ThingCard::ThingCard() : Widget(usual) {
    setAnchor({0.5f, 0.5f});
    setGround(Ground::Dark);  // of its name
}

void ThingCard::onSize() {
    // Before the first `show()` there is nothing to draw again.
    if (shown_) show(thing_, note_);
}

void ThingCard::show(const Thing& thing, const std::string& note) {
    thing_ = thing;
    note_ = note;
    shown_ = true;
    removeChildren();
    const Size room = size();
    // A card 110 wide gives 0.5, so its stars are 14 instead of 28.
    const float part = room.width / usual.width;  // of the usual size
    const Point middle{room.width / 2, room.height / 2};
    auto name = std::make_unique<CardName>(note.empty() ? thing.name() : thing.name() + " " + note, room.width,
                                           thing.color(), 16);
    // The frame needs the strip of the name, so the name is created first but added only later,
    // above the frame and the figure.
    make<Picture>(fmt::format("card/frame_{}?{}", thing.quality(), name->strip()), room).setPosition(middle);

    const std::string half = thing.half(), figure = half.empty() ? thing.large() : half;
    const Size body{room.width * 0.84f, room.height * 0.62f};
    // The figure's path may already carry parameters, in which case further ones have to follow
    // with '&' instead of '?'.
    make<Picture>(fmt::format("{}{}shape=glyph&color=#15110f&w={}&h={}", figure,
                              figure.find('?') == figure.npos ? '?' : '&', body.width, body.height),
                  body)
        .setPosition({middle.x, room.height * 0.62f});

    add(std::move(name), {.at = Point{middle.x, room.height * 0.222f}});
    stars_ = make<Stars>(thing.quality(), 28 * part);
    stars_->place({.at = Point{middle.x, room.height * 0.095f}});
    if (thing.kind == ITEM_TYPE::xiake)
        make<Picture>(thing.job(), Size{38 * part, 40 * part}).place({.at = Point{34 * part, room.height - 34 * part}});
}
