/*
 * Presents one manual and lets the player study, replace or take off an own one. The constructor
 * wires the buttons and showManual fills in the content, which it does again after each study. The
 * manual in options_ never changes, so current values are read from the player's data by
 * instanceId. What happens afterwards is left to the opener's two callbacks.
 */
#include "game/Manual/ManualInfoPopup.h"

#include "data/Manual.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "game/Manual/Manuals.h"
#include "game/Player/OwnLineUp.h"
#include "ui/ItemCard.h"
#include "ui/ItemDescription.h"
#include "ui/PopupSize.h"
#include "ui/Sections.h"

namespace {

constexpr float maxHeight = 820;
// This caps the lines of the values label, whichever source they come from.
constexpr std::size_t maxProperties = 9;

// The record of another player's manual contains its values. For the player's own, the tables are more exact.
List<std::string> propertyTextsOf(const OwnedItem& manual, bool isForeign) {
    List<std::string> texts;
    const auto add = [&texts](int property, double value) {
        if (texts.size() < maxProperties) texts.push_back(propertyText(property, value, {.fixedPercentDecimals = 0}));
    };
    // A foreign manual brings finished values in its record. For an own one they are worked out
    // from its id, floor and level, where a record without a floor counts as floor 1.
    if (isForeign)
        for (const Json& property : manual.record["props"]) add(property["idx"].toInt(), property["val"].toDouble());
    else
        for (const auto& [property, value] : manualProperties(manual.id, manual.record["floor"].toInt(1), manual.level))
            add(property, value);
    return texts;
}

}  // namespace

ManualInfoPopup::ManualInfoPopup(Options options)
    : Popup({.layout = "manual/info", .panelSize = popupSizeForHeight(maxHeight)}), options_(std::move(options)) {
    showManual();
    onTap("jinJieBtn", [this] {
        // Searching at the moment of the tap makes a second study start from the level that the
        // first one reached. The copy in options_ would still have the old level.
        const CheckedPointer<const OwnedItem> manual = player().manuals().find(options_.manual.instanceId);
        openManualStudy(*this, manual ? *manual : options_.manual, [this] {
            showManual();
            notifyOpener(options_.onChanged);
        });
    });
    onTap("takeOffBtn", [this] { takeOffAndClose(); });
    // Replacing is entirely the opener's task: this popup only reports the wish and closes.
    onTap("changeBtn", [this] {
        notifyOpener(options_.onReplace);
        close();
    });
    ui.setVisible("jinJieBtn", !options_.isForeign);
    // Both buttons depend on onReplace alone, so an own manual that is opened without it can still
    // be studied.
    ui.setVisible("changeBtn", bool(options_.onReplace));
    ui.setVisible("takeOffBtn", bool(options_.onReplace));
}

void ManualInfoPopup::showManual() {
    // The null pointer for a foreign manual, or for an own one that is no longer found, makes the
    // next line fall back to the manual from the options.
    const CheckedPointer<const OwnedItem> ownedManual =
        options_.isForeign ? nullptr : player().manuals().find(options_.manual.instanceId);
    const OwnedItem& manual = ownedManual ? *ownedManual : options_.manual;
    const Json row = manual.row();
    // The lower limit of 1 also covers a record that holds 0, which the default of toInt does not.
    const int floor = std::max(manual.record["floor"].toInt(1), 1);
    ui.get<ItemCard>("card").showItem(manual, fmt::format("+{}", floor));
    ui.setText("progressLabel", tr("@ManualProgress", floor, row["height"], manual.level, row["number"]));
    ui.setText("valuesLabel", fmt::format("{}", fmt::join(propertyTextsOf(manual, options_.isForeign), "\n")));
    // wearerCardId is 0 when nobody wears the manual, and the label is then emptied.
    const bool isWorn = manual.wearerCardId > 0 && !options_.isForeign;
    ui.setText("wearerLabel", isWorn ? tr("@EquipAt", Item::hero(manual.wearerCardId).name()) : "");

    ItemDescription description;
    description.addManualAbilitySection(manual.id, floor);
    description.addSection("@Introduction", row["attribute"].toString());
    description.addSection("@AchieveAcess", row["dropText"].toString());
    // The content is replaced on every refresh, so the scroll offset is kept to spare the reader a
    // jump after a study.
    setContentKeepingOffset(ui.get<ScrollView>("scroll"), std::move(description.content));
}

void ManualInfoPopup::takeOffAndClose() {
    const OwnedItem& manual = options_.manual;
    // The slots come from the manual as it was passed in, since studying does not move it to
    // another place.
    ownLineUp().takeOff(*this, ItemKind::Manual, manual.lineUpSlotNumber, manual.wornOrFittingSlotNumber,
                        [this](bool isDone) {
                            // Only a completed removal is reported, and closing comes last because
                            // the callback belongs to this popup's options.
                            if (!isDone) return;
                            notifyOpener(options_.onChanged);
                            close();
                        });
}
