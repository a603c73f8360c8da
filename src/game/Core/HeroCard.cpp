/*
 * Builds a hero's card from a frame, a figure, a name and stars. The design measures 132 by 168,
 * and one scale adapts sizes and offsets to the requested height, so the proportions stay the
 * same.
 */
#include "game/Core/HeroCard.h"

#include "data/Item.h"
#include "data/Tables.h"
#include "engine/Picture.h"
#include "ui/CardNameLabel.h"
#include "ui/Stars.h"

namespace {
constexpr Size standardSize{132, 168};
}

HeroCard::HeroCard(const Options& options)
    : Node({standardSize.width * options.height / standardSize.height, options.height}) {
    setAnchor({0.5f, 0.5f});
    const Item hero{.kind = ItemKind::Hero,
                    .id = options.heroId,
                    .rank = options.rank,
                    .costumeId = options.costumeId,
                    .nameOverride = options.nameOverride};
    // A height of 84 gives a scale of 0.5 and a width of 66.
    const float scale = options.height / standardSize.height;
    const Point middle{size().width / 2, size().height / 2};
    const float raised = float(table("data_config_config").onlyRow()["zhenxingoffy"].toDouble()) * scale;
    // The name comes first because the frame depends on its number of lines; addChild takes
    // ownership of it only after that.
    auto name = std::make_unique<CardNameLabel>(hero.name(), size().width);
    makeChild<Picture>(fmt::format("card/frame_{}?{}", hero.quality(), name->frameParametersForLines()), size())
        .setPosition(middle);
    // Fractions are cut off: at half size the figure is 56 by 63.
    const int width = int(112 * scale), height = int(127 * scale);
    makeChild<Picture>(
        fmt::format("{}?shape=glyph&color=#15110f&w={}&h={}", hero.halfLengthPictureName(), width, height))
        .setPosition({middle.x, middle.y + raised});
    addChild(std::move(name), {.offset = Point{0, 37 * scale}, .parentAnchor = Point{0.5f, 0}});
    makeChild<Stars>(options.starCount, 18 * scale)
        .place({.offset = Point{0, 15 * scale}, .parentAnchor = Point{0.5f, 0}});
}
