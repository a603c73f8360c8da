#include "game/Bag/ChooseBox.h"

#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"

ChooseBox::ChooseBox(Options options) : Popup({.layout = "bag/choose"}) {
    ui.text("titleLabel", options.from.name());
    ui.enable("confirmBtn", false);
    list_.open(ui["choiceView"], {
        .rows = [item = options.from] { return item.contents(); },
        .layout = "bag/pick_row",
        .bind = [this, treasure = options.from.use() == Item::ToChooseTreasure](Ui& row, const Reward& thing) {
            row.icon("iconSprite", thing, {.count = thing.count, .glow = treasure});
            row.text("nameLabel", thing.name(), thing.color());
            row.text("descLabel", thing.describe());
            row.picture("checkSprite", thing.id == chosen_ ? "radio/on" : "radio/off");
        },
        .touch = {{"iconSprite", [](const Reward& thing) { showInfo(thing); }}},
        .tap = [this](const Reward& thing) {
            chosen_ = thing.id;
            ui.enable("confirmBtn");
            list_.refresh();
        },
    });
    onTap("confirmBtn", [this, done = std::move(options.done)] {
        tell(done, chosen_);
        close();
    });
}
