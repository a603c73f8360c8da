/*
 * Draws an item as a stack of nodes: the tinted picture, then a glow, a corner mark, the count and
 * the name as far as the item and the options ask for them. `showItem` rebuilds everything inside
 * one inner node, so an icon can be filled again and again. The helpers before it decide on the
 * mark, the glow and the width of the name.
 */
#include "ui/ItemIcon.h"

#include "data/ItemStack.h"
#include "engine/Effect.h"
#include "engine/LineBreak.h"
#include "engine/Picture.h"
#include "engine/Utf8.h"

namespace {

// `nameWidth` also takes this as the width of one character, which fits full-width Chinese
// characters.
constexpr float nameFontSize = 18;

// Returns the character that marks fragments and souls, or null.
const char* kindMark(const Item& item) {
    switch (item.kind) {
        case ItemKind::EquipmentFragment:
            // Here "para2" holds an item kind, and fragments of costumes get a mark of their own.
            return item.row()["para2"].toInt() == int(ItemKind::Costume) ? "衣" : "碎";
        case ItemKind::InnerBookFragment:
        case ItemKind::OuterBookFragment:
            return "卷";
        case ItemKind::TalentManualFragment:
        case ItemKind::SkillManualFragment:
            return "页";
        case ItemKind::Soul:
        case ItemKind::PetFragment:
            return "魂";
        case ItemKind::TrueBody:
            return "真";
        default:
            return nullptr;
    }
}

bool alwaysGlows(const Item& item) {
    if (item.kind == ItemKind::Equipment) return item.row()["Suit"].toInt() > 0;
    return item.kind == ItemKind::Costume && item.quality() >= 5;
}

// The quality must be from 1 to 6, since it is used as an index. Quality 1 has no glow, and 5 and
// 6 share one.
const char* glowColorName(int quality) {
    constexpr const char* glows[] = {nullptr, "lv", "lan", "zi", "jin", "jin"};
    return glows[quality - 1];
}

// Makes the lines of long names equally long.
float nameWidth(const std::string& name, float maxWidth) {
    // Counts characters, not bytes, because a Chinese character takes several bytes in UTF-8. For
    // example, 7 characters need 126 units; with a `maxWidth` of 106 that makes 2 lines, the first
    // with 4 characters, and the result is 4 * 18 + 2 = 74.
    const std::u32string letters = utf8::toCodePoints(name);
    const float count = float(letters.size()), lineCount = std::max(1.f, std::ceil(count * nameFontSize / maxWidth));
    std::size_t firstLineLength = std::size_t(std::ceil(count / lineCount));
    // Lengthens the first line until a break is allowed after it. The check for 0 protects the
    // index `firstLineLength - 1` when the name is empty.
    while (firstLineLength > 0 && firstLineLength < letters.size() &&
           !canBreakBetween(letters[firstLineLength - 1], letters[firstLineLength]))
        ++firstLineLength;
    return std::min(maxWidth, float(firstLineLength) * nameFontSize + 2);
}

}  // namespace

std::string gradeSuffix(int grade) {
    return grade > 0 ? fmt::format("+{}", grade) : "";
}

std::string bossPictureName(const std::string& iconName, int frameMetalNumber) {
    constexpr const char* metals[] = {"copper", "grey", "gold"};
    // Numbers outside 1 to 3 are clamped, so 0 gives copper and 4 gives gold.
    return fmt::format("hero/icon/{}.png?tint={}", iconName, metals[std::clamp(frameMetalNumber, 1, 3) - 1]);
}

ItemIcon::ItemIcon(float size) : Node({size, size}), content_(makeChild<Node>()) {
    setAnchor({0.5f, 0.5f});
}

void ItemIcon::showItem(const Item& item, const IconOptions& options) {
    const float iconSize = size().width;
    const int quality = item.quality();
    // Removes what an earlier call has drawn; otherwise the new picture would lie on top of the
    // old one.
    content_.destroyChildren();
    content_.setGreyscale(options.isGrey);

    const std::string pictureName = item.iconName();
    // An item without a picture gets a frame with a question mark.
    content_
        .makeChild<Picture>(
            pictureName.empty() ? "icon/frame_1?glyph=？" : fmt::format("{}?tint={}", pictureName, quality), size())
        .setPosition({iconSize / 2, iconSize / 2});
    // Even `hasGlow` has no effect on a grey icon or on one of quality 1, which has no glow color.
    if (const char* glowColor = glowColorName(quality);
        glowColor && !options.isGrey && (options.hasGlow || alwaysGlows(item))) {
        auto& light = content_.makeChild<Effect>(fmt::format("pinzhikuangliuguang_{}", glowColor));
        light.setPosition({iconSize / 2, iconSize / 2});
        // Fits the effect to the icon by width: an effect 184 wide on an icon of 92 is scaled by
        // 0.5.
        light.setScale(iconSize / light.size().width);
    }
    if (const char* mark = kindMark(item); mark && options.showsFragmentMark)
        content_
            .makeChild<Picture>(fmt::format("ribbon/corner?label={}", mark), Size{iconSize * 0.52f, iconSize * 0.52f})
            .place({.offset = Point{0, iconSize}, .anchor = Point{0, 1}});

    // The override wins over any count. A count of 0 stays hidden even with `showsCountOfOne`.
    const std::string shownCount = !options.countTextOverride.empty() ? options.countTextOverride
                                   : options.count >= (options.showsCountOfOne ? 1 : 2)
                                       ? abbreviateAboveFourDigits(options.count)
                                       : "";
    if (!shownCount.empty()) {
        // The font grows with the icon but never falls below 16: a size of 92 gives about 20, and
        // a size of 60 gives 16 instead of 13.2.
        auto& countLabel = content_.makeChild<Text>(shownCount, TextStyle{.fontSize = std::max(16.f, iconSize * 0.22f),
                                                                          .color = rgb(0x8dff9a),
                                                                          .outlineColor = {0, 0, 0, 255}});
        // Long numbers are scaled down instead of being cut.
        countLabel.setScale(std::min(1.f, (iconSize - 10) / countLabel.size().width));
        // The anchor is the bottom right corner, so longer counts extend to the left.
        countLabel.place({.offset = Point{iconSize - 7, 5}, .anchor = Point{1, 0}});
    }
    if (options.showsName)
        content_
            .makeChild<Text>(item.name(), TextStyle{.fontSize = nameFontSize,
                                                    .color = item.color(),
                                                    .boxWidth = nameWidth(item.name(), iconSize + 14),
                                                    .align = Align::Center,
                                                    .lineGap = -3})
            .place({.offset = Point{iconSize / 2, -4}, .anchor = Point{0.5f, 1}});
}
