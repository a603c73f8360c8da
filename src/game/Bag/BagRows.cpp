/*
 * Fills the rows for items, for owned books and for books on sale. Both kinds of book rows share
 * fillBookDetails() and differ in what follows it: buttons for the owned book, a price for the one
 * on sale.
 */
#include "game/Bag/BagRows.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Skill/Books.h"
#include "ui/FeatureLock.h"
#include "ui/ItemIcon.h"
#include "ui/Stars.h"

namespace {

void fillBookDetails(Ui& row, const OwnedItem& book) {
    row.setIcon("iconSprite", book, {.countTextOverride = gradeSuffix(book.completedRefiningCycles())});
    row.setText("nameLabel", book.name(), book.color());
    row.setText("lvLabel", fmt::format("{} {}", levelText(book.level), tr("@Grade", book.row()["equip_level"])));
    row.setText("sortLabel", tr(isInnerArt(book) ? "@InnerArt" : "@OuterArt"));
    row.get<Stars>("stars").setCount(book.quality());
    row.setText("propLabel", abbreviateToThree(bookPropertyTexts(book)));
    row.setText("equipHeroName", book.wearerCardId > 0 ? tr("@EquipAt", Item::hero(book.wearerCardId).name()) : "");
}

}  // namespace

void fillItemRow(Ui& row, const BagItem& item) {
    row.setIcon("iconSprite", item, {.count = item.count, .showsCountOfOne = true});
    row.setText("nameLabel", item.name(), item.color());
    row.setText("descLabel", item.description());
    row.setVisible("useBtn", item.kind == ItemKind::Prop || item.kind == ItemKind::Gift);
    const bool needsKey = item.requiredKey().id > 0;
    // The missing effect comes first: a locked box that has no effect now reads "@NotNeededNow"
    // and not "@OpenIt", and its button is disabled.
    row.setText("useBtn", tr(item.hasNoEffectNow ? "@NotNeededNow" : needsKey ? "@OpenIt" : "@Use"));
    row.setEnabled("useBtn", !item.hasNoEffectNow);
    row.setPicture("useBtn", needsKey ? "button/lacquer" : "button/jade");
}

void fillBookRow(Ui& row, const OwnedItem& book) {
    fillBookDetails(row, book);
    row.setVisible("qianghuaBtn", !isOnlyFood(book));
    // The button stays enabled, because a tap on it shows the reason.
    row["qianghuaBtn"].setGreyscale(!canGainLevels(book));
    updateFeatureLock(row["jinglianBtn"], Feature::BookRefining);
    // Refining is offered only if the book's row in the table has a "Refine" above 0. Books that
    // serve only as food show neither of the two buttons.
    row.setVisible("jinglianBtn", !isOnlyFood(book) && table("data_refine_refine").find(book.id)["Refine"].toInt() > 0);
}

void fillSellableBookRow(Ui& row, const SaleOrFoodItem& item) {
    // The sale item carries only the id of the book, so the details come from the player's books.
    // If the book isn't found there, only the price is filled in.
    if (const CheckedPointer<const OwnedItem> book = player().books().find(item.instanceOrItemId))
        fillBookDetails(row, *book);
    row.setText("priceLabel", abbreviateAboveFiveDigits(item.unitSilverOrExperience));
}
