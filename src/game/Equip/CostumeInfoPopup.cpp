/*
 * Presents a costume the player owns and leads from it to replacing, taking off or strengthening.
 * The constructor wires the buttons once, while `refresh` can run again and again: on opening,
 * when the countdown ends and after the strengthening popup closes. It works on a copy in
 * `costume_`, so a costume that has left the player's list can still be drawn. The opener learns
 * of changes through the two callbacks in the options.
 */
#include "game/Equip/CostumeInfoPopup.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/ServerClock.h"
#include "data/Texts.h"
#include "game/Equip/Costumes.h"
#include "game/Equip/StrengthenCostumePopup.h"
#include "game/Player/OwnLineUp.h"
#include "ui/Countdown.h"
#include "ui/ItemCard.h"
#include "ui/ItemDescription.h"
#include "ui/PopupSize.h"
#include "ui/Sections.h"
#include "ui/Toast.h"

namespace {

constexpr float heightWithoutText = 500;

RichString descriptionOf(const OwnedItem& costume) {
    ItemDescription description;
    description.addCostumeAbilitySections(costume, costume.level);
    description.addSection("@Introduction", costume.description());
    return description.content;
}

}  // namespace

CostumeInfoPopup::CostumeInfoPopup(Options options)
    : Popup({.layout = "equip/costume",
             .panelSize = popupSizeForText(descriptionOf(options.costume), heightWithoutText)}),
      options_(std::move(options)),
      costume_(options_.costume) {
    onTap("changeBtn", [this] {
        notifyOpener(options_.onReplace);
        close();
    });
    onTap("takeOffBtn", [this] { takeOffAndClose(); });
    onTap("qiangHuBtn", [this] { openStrengthening(); });
    ui.setVisible("changeBtn", bool(options_.onReplace));
    ui.setVisible("takeOffBtn", bool(options_.onReplace));
    refresh();
}

// Rereads the costume by `instanceId`, because the copy in `costume_` does not follow changes to
// the player's list.
void CostumeInfoPopup::refresh() {
    if (const CheckedPointer<const OwnedItem> current = player().costumes().find(costume_.instanceId))
        costume_ = *current;
    const bool permanent = ::isPermanent(costume_);
    ui.get<ItemCard>("card").showItem(costume_);
    ui.setText("levelLabel",
               tr("@Level", fmt::format("{}/{}", costume_.level, permanent ? player().level() : costume_.level)));
    List<std::string> values;
    // Only `before`, the value at the present level, is shown; the next level's value is ignored
    // here.
    for (const PropertyChange& value : costumeNextLevelChanges(costume_))
        values.push_back(propertyText(value.propertyId, value.before));
    ui.setText("valuesLabel", fmt::format("{}", fmt::join(values, "\n")));
    ui.setVisible("qiangHuBtn", permanent && costume_.row()["lvlup"].toInt() == 1);
    showCostumeCountdown(ui["timeLabel"], costume_, [this] { refresh(); });
    // For a permanent costume `showCostumeCountdown` clears this label, so the stars must be
    // written after it.
    if (permanent)
        ui.setText("timeLabel", fmt::format("{} {}", tr("@fashionJianghuStar"), costume_.row()["star"].toInt()));
    setContentKeepingOffset(ui.get<ScrollView>("scroll"), descriptionOf(costume_));
}

void CostumeInfoPopup::takeOffAndClose() {
    ownLineUp().takeOff(*this, costume_.kind, costume_.lineUpSlotNumber, costume_.wornOrFittingSlotNumber,
                        [this](bool isDone) {
                            // After a failure the popup stays open and the opener is not told.
                            if (!isDone) return;
                            notifyOpener(options_.onChanged);
                            close();
                        });
}

void CostumeInfoPopup::openStrengthening() {
    // The player's level is the cap: a costume at level 40 is refused while the player is at 40,
    // and allowed once he reaches 41.
    if (costume_.level >= player().level()) return showToast(tr("@sz_yijingdingji"));
    open<StrengthenCostumePopup>(costume_).setCloseHandler(onlyWhileAlive([this] {
        // Runs on closing, whether or not a level was gained.
        refresh();
        notifyOpener(options_.onChanged);
    }));
}
