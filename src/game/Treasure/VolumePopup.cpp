/*
 * Shows one volume, and offers the way to snatch it if the player has none. With a count of 0 the
 * icon is grey, the held text is empty, and the button appears.
 */
#include "game/Treasure/VolumePopup.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Treasure/BookVolumes.h"
#include "game/Treasure/SnatchTargetsScene.h"
#include "ui/HelpPopup.h"
#include "ui/ItemIcon.h"

namespace {
constexpr int volumeHint = 3;
}

VolumePopup::VolumePopup(const BagItem& volume)
    : Popup({.layout = "treasure/volume", .closeButtonNames = {"closeBtn"}}) {
    ui.setIcon("iconSprite", volume, {.isGrey = volume.count == 0});
    ui.setText("nameLabel", volumeName(volume.id), volume.color());
    ui.setText("describeLabel", volume.description());
    ui.setText("heldLabel", volume.count > 0 ? tr("@CurrentNumber", volume.count) : "");
    ui.setText("helpLabel", interfaceText(volumeHint));
    ui.setVisible("snatchBtn", volume.count == 0);
    // The id is copied, because the tap comes after the constructor has returned, when the
    // reference to volume may be gone.
    onTap("snatchBtn", [this, id = volume.id] {
        Request request = snatchTargetsRequest(id);
        request.handlers.then = [=, this](const Json& reply) {
            // The push comes before close because it takes this popup as an argument.
            scenes().push(*this, std::make_unique<SnatchTargetsScene>(id, reply));
            close();
        };
        sendAll(*this, {request});
    });
    if (volume.count == 0) nameForGuide("qiangduo_info_btn", "snatchBtn");
}
