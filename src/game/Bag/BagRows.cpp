#include "game/Bag/BagRows.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Skill/Books.h"
#include "ui/ItemIcon.h"
#include "ui/Jumps.h"
#include "ui/Stars.h"

namespace {

void describe(Ui& row, const Owned& book) {
    row.icon("iconSprite", book, {.note = gradeNote(book.refined())});
    row.text("nameLabel", book.name(), book.color());
    row.text("lvLabel", fmt::format("{} {}", levelText(book.level), tr("@Grade", book.row()["equip_level"])));
    row.text("sortLabel", tr(isInner(book) ? "@InnerArt" : "@OuterArt"));
    row.get<Stars>("stars").set(book.star);
    row.text("propLabel", inOneLine(propertiesOf(book)));
    row.text("equipHeroName", book.wearer > 0 ? tr("@EquipAt", Thing::hero(book.wearer).name()) : "");
}

}  // namespace

void bindItem(Ui& row, const Item& item) {
    row.icon("iconSprite", item, {.count = item.count, .one = true});
    row.text("nameLabel", item.name(), item.color());
    row.text("descLabel", item.describe());
    row.show("useBtn", item.kind == ITEM_TYPE::daoju || item.kind == ITEM_TYPE::lipin);
    const bool opens = item.key().id > 0;
    row.text("useBtn", tr(item.idle ? "@NotNeededNow" : opens ? "@OpenIt" : "@Use"));
    row.enable("useBtn", !item.idle);
    row.picture("useBtn", opens ? "button/lacquer" : "button/jade");
}

void bindBook(Ui& row, const Owned& book) {
    describe(row, book);
    row.show("qianghuaBtn", !onlyFeedsOthers(book));
    row["qianghuaBtn"].setGrey(!canBeStrengthened(book));  // a tap still tells why
    showLock(row["jinglianBtn"], OPENCHECK_TYPE::NeiWaiGong_JingLian);
    row.show("jinglianBtn", !onlyFeedsOthers(book) && table("data_refine_refine").find(book.id)["Refine"].toInt() > 0);
}

void bindSoldBook(Ui& row, const Ware& ware) {
    if (const Maybe<const Owned> book = player().books().find(ware.object)) describe(row, *book);
    row.text("priceLabel", countText(ware.price));
}
