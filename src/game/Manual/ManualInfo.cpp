/*
 * Fills a popup with the state of a manual and handles studying it, changing it and taking it off.
 * options_ keeps the manual as it was when the popup opened, so fill looks up the current one
 * among the player's manuals each time it runs. It runs again after each study, and the opener is
 * told about the change.
 */
#include "game/Manual/ManualInfo.h"

#include "data/Manual.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "game/Manual/Manuals.h"
#include "game/Player/OwnLineUp.h"
#include "ui/Lore.h"
#include "ui/Sections.h"
#include "ui/ThingCard.h"

namespace {

constexpr float highest = 820;
constexpr std::size_t mostProperties = 9;

// Those of another player's are as he has them; of the own ones the tables know best.
List<std::string> valuesOf(const Owned& manual, bool foreign) {
    List<std::string> all;
    // The limit sits in this helper and so holds for both sources. Properties after the ninth are
    // left out without notice.
    const auto add = [&all](int property, double value) {
        if (all.size() < mostProperties) all.push_back(propertyText(property, value, {.decimals = 0}));
    };
    if (foreign)
        for (const Value& one : manual.record["props"]) add(one["idx"].toInt(), one["val"].toDouble());
    else
        for (const auto& [property, value] : manualGives(manual.id, manual.record["floor"].toInt(1), manual.level))
            add(property, value);
    return all;
}

}  // namespace

ManualInfo::ManualInfo(Options options)
    : Popup({.layout = "manual/info", .size = popupSize(highest)}), options_(std::move(options)) {
    fill();
    onTap("jinJieBtn", [this] {
        // The manual is looked up at the tap, because an earlier study from this popup may have
        // raised it since options_ was filled. If it is not found, the one from the opener serves.
        const Maybe<const Owned> manual = player().manuals().find(options_.manual.object);
        studyManual(*this, manual ? *manual : options_.manual, [this] {
            fill();
            tell(options_.changed);
        });
    });
    onTap("takeOffBtn", [this] { takeOff(); });
    onTap("changeBtn", [this] {
        // The opener is told first, while the popup that owns options_ is still open.
        tell(options_.change);
        close();
    });
    ui.show("jinJieBtn", !options_.foreign);
    ui.show("changeBtn", bool(options_.change));
    ui.show("takeOffBtn", bool(options_.change));
}

void ManualInfo::fill() {
    // Another player's manual is never searched for among the player's own, so it is shown as it
    // was passed in.
    const Maybe<const Owned> own = options_.foreign ? nullptr : player().manuals().find(options_.manual.object);
    const Owned& manual = own ? *own : options_.manual;
    const Value row = manual.row();
    // A floor that is missing or 0 is shown as 1.
    const int floor = std::max(manual.record["floor"].toInt(1), 1);
    ui.get<ThingCard>("card").show(manual, fmt::format("+{}", floor));
    ui.text("progressLabel", tr("@ManualProgress", floor, row["height"], manual.level, row["number"]));
    ui.text("valuesLabel", fmt::format("{}", fmt::join(valuesOf(manual, options_.foreign), "\n")));
    // For another player's manual the wearer is left blank, even if one is set.
    const bool worn = manual.wearer > 0 && !options_.foreign;
    ui.text("wearerLabel", worn ? tr("@EquipAt", Thing::hero(manual.wearer).name()) : "");

    Lore lore;
    lore.manual(manual.id, floor);
    lore.part("@Introduction", row["attribute"].toString());
    lore.part("@AchieveAcess", row["dropText"].toString());
    fillWith(ui.get<ScrollView>("scroll"), std::move(lore.text));
}

void ManualInfo::takeOff() {
    const Owned& manual = options_.manual;
    ownLineUp().takeOff(*this, ITEM_TYPE::cheats, manual.place, manual.slot, [this](bool done) {
        // If the manual was not taken off, the popup stays open and the opener hears nothing.
        if (!done) return;
        tell(options_.changed);
        close();
    });
}
