/*
 * Turns owned pieces and costumes into the texts, icons and button states of list rows. Equipment
 * rows for the bag and for selling share `fillCommonParts`, then add their own buttons or price.
 * Costumes are filled separately, since they have a lifetime instead of tempering.
 */
#include "game/Equip/EquipRows.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "game/Equip/Costumes.h"
#include "game/Equip/Equipment.h"
#include "game/Player/OwnLineUp.h"
#include "ui/FeatureLock.h"
#include "ui/ItemIcon.h"
#include "ui/Stars.h"

namespace {

void fillCommonParts(Ui& row, const OwnedItem& piece) {
    // Tempering is stored with the hero and not with the piece, so the wearer is needed to know
    // the level; without one it is 0.
    const CheckedPointer<const LineUpHero> wearer = ownLineUp().heroAt(piece.lineUpSlotNumber);
    const int temperingLevel = temperingLevelOf(piece, wearer);
    row.setIcon("iconSprite", piece, {.countTextOverride = gradeSuffix(temperingLevel)});
    row.setText("nameLabel", piece.name(), piece.color());
    row.setText("lvLabel", fmt::format("{} {}", levelText(piece.level), tr("@Grade", piece.row()["equip_level"])));
    row.setText("sortLabel", equipmentSlotName(piece));
    row.get<Stars>("stars").setCount(piece.quality());
    List<std::string> properties;
    // Here `before` and `after` hold the same present value.
    for (const PropertyChange& value : currentEquipmentProperties(piece, temperingLevel))
        properties.push_back(propertyText(value.propertyId, value.before));
    row.setText("propLabel", abbreviateToThree(properties));
    row.setText("equipHeroName", piece.wearerCardId > 0 ? tr("@EquipAt", Item::hero(piece.wearerCardId).name()) : "");
}

}  // namespace

void fillEquipmentRow(Ui& row, const OwnedItem& piece) {
    fillCommonParts(row, piece);
    row.setVisible("jinglianBtn", piece.row()["polish"].toInt() != 0);
    updateFeatureLock(row["jinglianBtn"], Feature::Reforging);
    updateFeatureLock(row["qianghuaBtn"], Feature::EquipmentStrengthening);
    refreshAutoStrengthenButton(row, piece, piece.level);
}

void fillSellableEquipmentRow(Ui& row, const SaleOrFoodItem& item) {
    // A sale entry carries only an id, so the piece is looked up; if it is gone, only the price is
    // set.
    if (const CheckedPointer<const OwnedItem> piece = player().equipment().find(item.instanceOrItemId))
        fillCommonParts(row, *piece);
    row.setText("priceLabel", abbreviateAboveFiveDigits(item.unitSilverOrExperience));
}

void fillCostumeRow(Ui& row, const OwnedItem& costume) {
    row.setIcon("iconSprite", costume);
    row.setText("nameLabel", costume.name(), costume.color());
    row.setText("lvLabel", levelText(costume.level));
    row.setText("propLabel", joinInLinesOfThree(costume.propertyTexts()));
    row.setText("wornLabel", costume.lineUpSlotNumber > 0 ? tr("@Worn") : "");
    // The callback can be empty because `showCostumeCountdown` itself writes the text for an
    // expired costume.
    showCostumeCountdown(row["timeLabel"], costume, [] {});
    // An expiring costume gets no button, even if its table row allows levels.
    row.setVisible("checkBtn", isPermanent(costume) && costume.row()["lvlup"].toInt() == 1);
}

void refreshAutoStrengthenButton(Ui& ui, const OwnedItem& piece, int fromLevel) {
    // The cost is 0 when `fromLevel` has reached the highest level or the cost table has no price
    // for the next one.
    const long long cost = maxAutoStrengthenCostSilver(piece, fromLevel);
    ui.setText("rowCostLabel", tr("@AtMost", groupedDigits(cost)));
    ui.setVisible("rowCost", cost > 0);
    ui["autoBtn"].setGreyscale(cost == 0);  // The button stays enabled, so that a tap shows the reason.
}
