/*
 * Draws an item as a card of pictures, name and stars whose measures follow from the size of the
 * card. `showItem` builds all children anew and remembers its arguments, so that a change of size
 * can repeat it. References to children, such as the one from `stars()`, therefore have to be
 * fetched again afterwards.
 */
#include "ui/ItemCard.h"

#include "engine/Picture.h"
#include "ui/CardNameLabel.h"
#include "ui/Stars.h"

namespace {
constexpr Size standardSize{220, 280};
}

ItemCard::ItemCard() : Widget(standardSize) {
    setAnchor({0.5f, 0.5f});
    // The name stands on a dark strip.
    setAdaptiveColorBackground(Background::Dark);
}

void ItemCard::onSizeChanged() {
    // The size may change before there is an item to show.
    if (hasItem_) showItem(item_, nameSuffix_);
}

void ItemCard::showItem(const Item& item, const std::string& nameSuffix) {
    item_ = item;
    nameSuffix_ = nameSuffix;
    hasItem_ = true;
    destroyChildren();
    const Size cardSize = size();
    // A card 330 wide has a scale of 1.5, so its stars get size 42.
    const float scale = cardSize.width / standardSize.width;
    const Point middle{cardSize.width / 2, cardSize.height / 2};
    // The label is created before the frame, whose picture name depends on the lines of the name,
    // but is added after the figure so that it lies above it.
    auto name = std::make_unique<CardNameLabel>(nameSuffix.empty() ? item.name() : item.name() + " " + nameSuffix,
                                                cardSize.width, item.color(), 16);
    makeChild<Picture>(fmt::format("card/frame_{}?{}", item.quality(), name->frameParametersForLines()), cardSize)
        .setPosition(middle);

    const std::string halfPicture = item.halfLengthPictureName(),
                      figure = halfPicture.empty() ? item.largePictureName() : halfPicture;
    const Size figureSize{cardSize.width * 0.84f, cardSize.height * 0.62f};
    makeChild<Picture>(fmt::format("{}{}shape=glyph&color=#15110f&w={}&h={}", figure,
                                   figure.find('?') == figure.npos ? '?' : '&', figureSize.width, figureSize.height),
                       figureSize)
        .setPosition({middle.x, cardSize.height * 0.62f});

    addChild(std::move(name), {.offset = Point{middle.x, cardSize.height * 0.222f}});
    stars_ = makeChild<Stars>(item.quality(), 28 * scale);
    stars_->place({.offset = Point{middle.x, cardSize.height * 0.095f}});
    if (item.kind == ItemKind::Hero)
        makeChild<Picture>(item.jobIconName(), Size{38 * scale, 40 * scale})
            .place({.offset = Point{34 * scale, cardSize.height - 34 * scale}});
}
