/*
 * Shows what an item can become as a list with radio marks, where a tap replaces the one choice
 * and redraws the list, and the confirm button hands the chosen id to the caller before closing
 * the box.
 */
#include "game/Bag/ChooseBox.h"

#include "data/Texts.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Toast.h"

namespace {
constexpr float eachRow = 124, aroundRows = 172, highest = 668;
}

// The box grows with its contents up to the limit: two rows give 172 + 2 * 124 = 420, four give
// exactly 668, and from five on the height stays at 668.
ChooseBox::ChooseBox(Options options)
    : Popup({.layout = "bag/choose",
             .size = {580, std::min(aroundRows + eachRow * float(options.from.contents().size()), highest)}}) {
    const Item from = options.from;
    const auto bind = [this, isTreasure = from.use() == Item::ToChooseTreasure](Ui& row, const Reward& thing) {
        row.icon("iconSprite", thing, {.count = thing.count, .glow = isTreasure});
        row.text("nameLabel", thing.name(), thing.color());
        row.text("descLabel", thing.describe());
        row.picture("checkSprite", thing == chosen_ ? "radio/on" : "radio/off");
    };
    const auto choose = [this](const Reward& thing) {
        chosen_ = thing;
        list_.refresh();
    };
    ui.text("titleLabel", from.name());
    list_.open(ui["choiceView"], {.rows = [from] { return from.contents(); },
                                  .layout = "public/pick_row",
                                  .bind = bind,
                                  .touch = {{"iconSprite", [](const Reward& thing) { showInfo(thing); }}},
                                  .tap = choose});
    onTap("confirmBtn", [this, done = std::move(options.done)] {
        // An id of 0 means that nothing has been tapped yet, so the box stays open.
        if (!chosen_.id) return toast(tr("@xuanzeduihuan"));
        tell(done, chosen_.id);
        close();
    });
}
