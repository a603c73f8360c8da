#include "ui/ItemIcon.h"

#include "data/Reward.h"
#include "engine/Effect.h"
#include "engine/LineBreak.h"
#include "engine/Picture.h"
#include "engine/Utf8.h"

namespace {

constexpr float nameSize = 18;

// What is only a part of something bears a word in the corner.
const char* markOf(const Thing& thing) {
    switch (thing.kind) {
        case ITEM_TYPE::zhuangbei_suipian:
            return thing.row()["para2"].toInt() == int(ITEM_TYPE::shizhuang) ? "衣" : "碎";
        case ITEM_TYPE::neigong_suipian:
        case ITEM_TYPE::waigong_suipian:
            return "卷";
        case ITEM_TYPE::xinfa_suipian:
        case ITEM_TYPE::juexue_suipian:
            return "页";
        case ITEM_TYPE::canhun:
        case ITEM_TYPE::chongwu_suipian:
            return "魂";
        case ITEM_TYPE::zhenshen:
            return "真";
        default:
            return nullptr;
    }
}

bool glows(const Thing& thing) {
    if (thing.kind == ITEM_TYPE::zhuangbei) return thing.row()["Suit"].toInt() > 0;
    return thing.kind == ITEM_TYPE::shizhuang && thing.quality() >= 5;
}

const char* glowOf(int quality) {
    constexpr const char* glows[] = {nullptr, "lv", "lan", "zi", "jin", "jin"};
    return glows[quality - 1];
}

// Where a name takes two lines, they are equally long.
float widthOf(const std::string& name, float room) {
    const std::u32string letters = utf8::points(name);
    const float count = float(letters.size()), lines = std::max(1.f, std::ceil(count * nameSize / room));
    std::size_t first = std::size_t(std::ceil(count / lines));
    while (first > 0 && first < letters.size() && !mayBreak(letters[first - 1], letters[first])) ++first;
    return std::min(room, float(first) * nameSize + 2);
}

}  // namespace

std::string gradeNote(int grade) {
    return grade > 0 ? fmt::format("+{}", grade) : "";
}

std::string bossPicture(const std::string& icon, int metal) {
    constexpr const char* metals[] = {"copper", "grey", "gold"};
    return fmt::format("hero/icon/{}.png?tint={}", icon, metals[std::clamp(metal, 1, 3) - 1]);
}

ItemIcon::ItemIcon(float size) : Node({size, size}), face_(make<Node>()) {
    setAnchor({0.5f, 0.5f});
}

void ItemIcon::show(const Thing& thing, const IconLook& look) {
    const float side = size().width;
    const int quality = thing.quality();
    face_.removeChildren();
    face_.setGrey(look.grey);

    const std::string icon = thing.icon();
    face_.make<Picture>(icon.empty() ? "icon/frame_1?glyph=？" : fmt::format("{}?tint={}", icon, quality), size())
        .setPosition({side / 2, side / 2});
    if (const char* glow = glowOf(quality); glow && !look.grey && (look.glow || glows(thing))) {
        auto& light = face_.make<Effect>(fmt::format("pinzhikuangliuguang_{}", glow));
        light.setPosition({side / 2, side / 2});
        light.setScale(side / light.size().width);
    }
    if (const char* mark = markOf(thing); mark && look.mark)
        face_.make<Picture>(fmt::format("ribbon/corner?label={}", mark), Size{side * 0.52f, side * 0.52f})
            .place({.at = Point{0, side}, .anchor = Point{0, 1}});

    const std::string count = !look.note.empty()                 ? look.note
                              : look.count >= (look.one ? 1 : 2) ? shortCountText(look.count)
                                                                 : "";
    if (!count.empty()) {
        auto& text = face_.make<Text>(
            count, TextStyle{.size = std::max(16.f, side * 0.22f), .color = rgb(0x8dff9a), .outline = {0, 0, 0, 255}});
        text.setScale(std::min(1.f, (side - 10) / text.size().width));  // a number is never cut
        text.place({.at = Point{side - 7, 5}, .anchor = Point{1, 0}});
    }
    if (look.name)
        face_
            .make<Text>(thing.name(), TextStyle{.size = nameSize,
                                                .color = thing.color(),
                                                .width = widthOf(thing.name(), side + 14),
                                                .align = Align::Center,
                                                .lineGap = -3})
            .place({.at = Point{side / 2, -4}, .anchor = Point{0.5f, 1}});
}
