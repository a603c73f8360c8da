/*
 * Shows the details of one volume and, if the player holds none, a way to snatch it. The button
 * first asks for the targets and opens their scene only with the reply, which that scene needs to
 * be built.
 */
#include "game/Treasure/VolumeBox.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Treasure/TargetsScene.h"
#include "game/Treasure/Treasures.h"
#include "ui/ItemIcon.h"

namespace {
constexpr int howToGet = 3;  // in the table of help lines
}

VolumeBox::VolumeBox(const Options& options) : Popup({.layout = "treasure/volume", .closers = {"closeBtn"}}) {
    const Item& volume = options.volume;
    ui.icon("iconSprite", volume, {.grey = volume.count == 0});
    ui.text("nameLabel", volumeName(volume.id), volume.color());
    ui.text("describeLabel", volume.describe());
    ui.text("heldLabel", volume.count > 0 ? tr("@CurrentNumber", volume.count) : "");
    ui.text("helpLabel", table("data_ui_ui").find(howToGet)["content"].toString());
    ui.show("snatchBtn", volume.count == 0);
    // Only the id is captured, because `options` is a reference that may be gone by the time of
    // the tap.
    onTap("snatchBtn", [this, id = volume.id] {
        Question question = askForTargets(id);
        question.answer.then = [=, this](const Value& reply) {
            stage().push(*this, std::make_unique<TargetsScene>(id, reply));
            close();
        };
        sendAll(*this, {question});
    });
    if (volume.count == 0) guide("qiangduo_info_btn", "snatchBtn");
}
