#include "game/Manual/ManualInfoPopup.h"

#include "data/Manual.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "game/Manual/Manuals.h"
#include "game/Player/OwnLineUp.h"
#include "ui/ItemCard.h"
#include "ui/ItemDescription.h"
#include "ui/Sections.h"

namespace {

constexpr float highest = 820;
constexpr std::size_t mostProperties = 9;

// The record of another player's manual contains its values. For the player's own, the tables are more exact.
List<std::string> valuesOf(const OwnedItem& manual, bool foreign) {
    List<std::string> all;
    const auto add = [&all](int property, double value) {
        if (all.size() < mostProperties) all.push_back(propertyText(property, value, {.percentDecimals = 0}));
    };
    if (foreign)
        for (const Json& one : manual.record["props"]) add(one["idx"].toInt(), one["val"].toDouble());
    else
        for (const auto& [property, value] : manualProperties(manual.id, manual.record["floor"].toInt(1), manual.level))
            add(property, value);
    return all;
}

}  // namespace

ManualInfoPopup::ManualInfoPopup(Options options)
    : Popup({.layout = "manual/info", .panelSize = popupSizeForHeight(highest)}), options_(std::move(options)) {
    showManual();
    onTap("jinJieBtn", [this] {
        const CheckedPointer<const OwnedItem> manual = player().manuals().find(options_.manual.instanceId);
        openManualStudy(*this, manual ? *manual : options_.manual, [this] {
            showManual();
            notifyOpener(options_.onChanged);
        });
    });
    onTap("takeOffBtn", [this] { takeOff(); });
    onTap("changeBtn", [this] {
        notifyOpener(options_.onReplace);
        close();
    });
    ui.setVisible("jinJieBtn", !options_.isForeign);
    ui.setVisible("changeBtn", bool(options_.onReplace));
    ui.setVisible("takeOffBtn", bool(options_.onReplace));
}

void ManualInfoPopup::showManual() {
    const CheckedPointer<const OwnedItem> own =
        options_.isForeign ? nullptr : player().manuals().find(options_.manual.instanceId);
    const OwnedItem& manual = own ? *own : options_.manual;
    const Json row = manual.row();
    const int floor = std::max(manual.record["floor"].toInt(1), 1);
    ui.get<ItemCard>("card").showItem(manual, fmt::format("+{}", floor));
    ui.setText("progressLabel", tr("@ManualProgress", floor, row["height"], manual.level, row["number"]));
    ui.setText("valuesLabel", fmt::format("{}", fmt::join(valuesOf(manual, options_.isForeign), "\n")));
    const bool worn = manual.wearerCardId > 0 && !options_.isForeign;
    ui.setText("wearerLabel", worn ? tr("@EquipAt", Item::hero(manual.wearerCardId).name()) : "");

    ItemDescription lore;
    lore.addManual(manual.id, floor);
    lore.addSection("@Introduction", row["attribute"].toString());
    lore.addSection("@AchieveAcess", row["dropText"].toString());
    setScrollContent(ui.get<ScrollView>("scroll"), std::move(lore.content));
}

void ManualInfoPopup::takeOff() {
    const OwnedItem& manual = options_.manual;
    ownLineUp().takeOff(*this, ItemKind::Manual, manual.lineUpSlot, manual.equipmentSlot, [this](bool done) {
        if (!done) return;
        notifyOpener(options_.onChanged);
        close();
    });
}
