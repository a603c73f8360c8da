/*
 * Writes the values of one hero into the labels, icons and buttons of a list row. A shared helper
 * fills what both kinds of row have in common; the hero list then adds its action buttons and the
 * sale list its price. The status label has a function of its own, which the header also offers
 * separately.
 */
#include "game/Hero/HeroRows.h"

#include "data/FighterDefinition.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Hero/Heroes.h"
#include "ui/FeatureLock.h"
#include "ui/ItemIcon.h"
#include "ui/Stars.h"

namespace {

// Returns the key and the colour of the text.
std::pair<const char*, const char*> lineUpStatusOrFateOf(const OwnedItem& hero) {
    // The first match wins: a hero in the line-up who also has a fate is shown only as being in
    // the line-up.
    if (hero.lineUpSlotNumber > 0) return {"@InLineUp", "good"};
    if (hero.record["supportPos"].toInt() > 0) return {"@InSupport", "quality3"};
    if (hero.record["relation"].listSize() > 0) return {"@HasFate", "quality5"};
    return {"", "note"};
}

void fillCommonParts(Ui& row, const OwnedItem& hero) {
    row.setIcon("iconSprite", hero);
    row.setText("nameLabel", hero.name(), hero.color());
    row.setText("clsLabel", gradeSuffix(hero.rank));
    row.setText("lvLabel", levelText(hero.level));
    row.setText("aptitudeLabel", fmt::format("{}{}", tr("@Quolity"),
                                             FighterDefinition(hero.id, hero.rank).valueAtRank("arr_zizhi").toInt()));
    row.get<Stars>("stars").setCount(hero.quality());
    row.setPicture("jobSprite", hero.jobIconName());
    showLineUpStatusOrFate(row, hero);
    row.setVisible("lockSprite", hero.isLockedByPlayer);
}

}  // namespace

void showLineUpStatusOrFate(Ui& row, const OwnedItem& hero) {
    const auto [textKey, color] = lineUpStatusOrFateOf(hero);
    row.setText("dutyLabel", tr(textKey), paletteColor(color));
}

void fillHeroRow(Ui& row, const OwnedItem& hero) {
    fillCommonParts(row, hero);
    row.setVisible("battleBtn", hero.record["battle"].listSize() > 0);
    row.setVisible("jinjieBtn", hero.row()["advance"].toInt() == 1);
    updateFeatureLock(row["jinjieBtn"], Feature::HeroAdvancement);
    row.setVisible("qianghuaBtn", !hero.isAnyPlayersCharacter());
    // At player level 30, a hero at level 30 is grey and one at level 29 is not, the same limit
    // that HeroesScene checks on a tap.
    row["qianghuaBtn"].setGreyscale(hero.level >= player().level());  // A tap still shows the reason.
}

void fillSellableHeroRow(Ui& row, const SaleOrFoodItem& item) {
    // The item carries only an id, so the hero is looked up. If none is found, the common parts
    // stay untouched and just the price is written.
    if (const CheckedPointer<const OwnedItem> hero = player().heroes().find(item.instanceOrItemId))
        fillCommonParts(row, *hero);
    row.setText("priceLabel", abbreviateAboveFiveDigits(item.unitSilverOrExperience));
}
