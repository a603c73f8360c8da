#include "ui/ThingCard.h"

#include "engine/Picture.h"
#include "engine/Text.h"
#include "ui/Stars.h"

namespace {
constexpr Size usual{220, 280};
}

ThingCard::ThingCard() : Widget(usual) {
    setAnchor({0.5f, 0.5f});
    setGround(Ground::Dark);  // of its name
}

void ThingCard::onSize() {
    if (shown_) show(thing_, note_);
}

void ThingCard::show(const Thing& thing, const std::string& note) {
    thing_ = thing;
    note_ = note;
    shown_ = true;
    removeChildren();
    const Size room = size();
    const float part = room.width / usual.width;  // of the usual size
    const Point middle{room.width / 2, room.height / 2};
    make<Picture>(fmt::format("card/frame_{}?label=　", thing.quality()), room).setPosition(middle);

    const std::string half = thing.half(), figure = half.empty() ? thing.large() : half;
    const Size body{room.width * 0.84f, room.height * 0.62f};
    make<Picture>(figure + (figure.find('?') == figure.npos ? "?" : "&") + "shape=glyph&color=#15110f", body)
        .setPosition({middle.x, room.height * 0.62f});

    const TextStyle style{.size = 26 * part,
                          .color = thing.color(),
                          .width = room.width - 30 * part,
                          .wrap = false,
                          .align = Align::Center,
                          .fit = Fit::Shrink};
    make<Text>(note.empty() ? thing.name() : thing.name() + " " + note, style)
        .place({.at = Point{middle.x, room.height * 0.222f}, .anchor = Point{0.5f, 0.5f}});
    stars_ = make<Stars>(thing.quality(), 28 * part);
    stars_->place({.at = Point{middle.x, room.height * 0.095f}});
    if (thing.kind == ITEM_TYPE::xiake)
        make<Picture>(thing.job(), Size{38 * part, 40 * part}).place({.at = Point{34 * part, room.height - 34 * part}});
}
