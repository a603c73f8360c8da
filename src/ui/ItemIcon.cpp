#include "ui/ItemIcon.h"

#include "data/Reward.h"
#include "engine/Effect.h"
#include "engine/Picture.h"

namespace {

// What is only a part of something bears a word in the corner.
const char* markOf(ITEM_TYPE kind) {
    switch (kind) {
        case ITEM_TYPE::zhuangbei_suipian:
            return "碎";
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

}  // namespace

ItemIcon::ItemIcon(float size, Ground ground) : Node({size, size}), face_(make<Node>()), ground_(ground) {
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
    if (const char* mark = markOf(thing.kind); mark && look.mark)
        face_.make<Picture>(fmt::format("ribbon/corner?label={}&text=25", mark), Size{side * 0.6f, side * 0.6f})
            .place({.at = Point{0, side}, .anchor = Point{0, 1}});

    const std::string count = !look.note.empty() ? look.note : look.count > 1 ? countText(look.count) : "";
    if (!count.empty())
        face_
            .make<Text>(
                count,
                TextStyle{.size = std::max(16.f, side * 0.22f), .color = rgb(0x8dff9a), .outline = {0, 0, 0, 255}})
            .place({.at = Point{side - 7, 5}, .anchor = Point{1, 0}});
    if (look.name)
        face_
            .make<Text>(thing.name(), TextStyle{.size = 18,
                                                .color = thing.color(ground_),
                                                .width = side + 14,
                                                .align = Align::Center,
                                                .lineGap = 1})
            .place({.at = Point{side / 2, -4}, .anchor = Point{0.5f, 1}});
}
