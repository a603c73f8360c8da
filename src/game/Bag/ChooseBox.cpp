#include "game/Bag/ChooseBox.h"

#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"

ChooseBox::ChooseBox(Options options) : Popup({.layout = "bag/choose"}) {
    const Item from = options.from;
    const auto bind = [this, isTreasure = from.use() == Item::ToChooseTreasure](Ui& row, const Reward& thing) {
        row.icon("iconSprite", thing, {.count = thing.count, .glow = isTreasure});
        row.text("nameLabel", thing.name(), thing.color());
        row.text("descLabel", thing.describe());
        row.picture("checkSprite", thing.id == chosen_ ? "radio/on" : "radio/off");
    };
    const auto choose = [this](const Reward& thing) {
        chosen_ = thing.id;
        ui.enable("confirmBtn");
        list_.refresh();
    };
    ui.text("titleLabel", from.name());
    ui.enable("confirmBtn", false);
    list_.open(ui["choiceView"], {.rows = [from] { return from.contents(); },
                                  .layout = "bag/pick_row",
                                  .bind = bind,
                                  .touch = {{"iconSprite", [](const Reward& thing) { showInfo(thing); }}},
                                  .tap = choose});
    onTap("confirmBtn", [this, done = std::move(options.done)] {
        tell(done, chosen_);
        close();
    });
}
