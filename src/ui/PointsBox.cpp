#include "ui/PointsBox.h"

#include "ui/RewardView.h"

PointsBox::PointsBox(Options options) : Popup({.layout = "public/points"}) {
    if (!options.title.empty()) ui.text("titleLabel", options.title);
    ui.text("scoreLabel", std::to_string(options.needed));
    ui.get<RewardView>("rewards").set(options.things);
    ui.show("okBtn", !options.taken);
    ui.enable("okBtn", options.points >= options.needed);
    ui.show("takenSprite", options.taken);
    onTap("okBtn", [this, take = options.take] {
        tell(take);
        close();
    });
    guide("lingqu_confirm", "okBtn");
}
