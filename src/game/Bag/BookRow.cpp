/*
 * Fills one row from the item table (slot, grade, food experience), the refine table (points per
 * refinement) and the book's own record (rates and progress), with the slot deciding which art is
 * named, what the property line says and whether the buttons appear.
 */
#include "game/Bag/BookRow.h"

#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "ui/ItemIcon.h"

namespace {

// The slots of the item table: what a book is for.
enum Slot { Inner = 5, InnerFood = 101, OuterFood = 102 };  // those from 101 on are fed to others

constexpr int propertiesShown = 3;

std::string propertiesOf(const Value& rates) {
    std::vector<std::string> all;
    // The index picks both the rate and its property, so the two orders must match. Rates that
    // aren't positive are skipped: 5, 0, 3, 2 shows the first, third and fourth.
    for (int i = 0; i < 4 && all.size() < propertiesShown; ++i)
        if (const double rate = rates[i].toDouble(); rate > 0) all.push_back(propertyText(BASE_PROP_MAPPPING[i], rate));
    return fmt::format("{}", fmt::join(all, "　"));
}

}  // namespace

bool onlyFeedsOthers(const Owned& book) {
    return book.row()["pos"].toInt() >= InnerFood;
}

void bindBook(Ui& row, const Owned& book) {
    const Value item = book.row(), refining = table("data_refine_refine").find(book.id);
    const int slot = item["pos"].toInt();
    const bool isFood = slot == InnerFood || slot == OuterFood, isInner = slot == Inner || slot == InnerFood;
    // One refinement takes as many points of propsN as arr_nature2 has entries, and the division
    // drops the remainder: 7 points at 3 steps show +2. Without steps the check avoids a division
    // by zero.
    const int steps = int(refining["arr_nature2"].size());
    const int refined = steps > 0 ? book.record["propsN"].toInt() / steps : 0;

    row.icon("iconSprite", book, {.note = refined > 0 ? fmt::format("+{}", refined) : ""});
    row.text("nameLabel", book.name(), book.color());
    row.text("lvLabel", fmt::format("{} LV.{} {}", tr(isInner ? "@InnerArt" : "@OuterArt"), book.level,
                                    tr("@Grade", item["equip_level"])));
    row.text("propLabel",
             isFood ? tr("@ExpAdd", item["exp"].toInt() + book.exp) : propertiesOf(book.record["baseRate"]));
    row.text("equipHeroName", book.wearer > 0 ? tr("@EquipAt", Thing::hero(book.wearer).name()) : "");
    row.show("qianghuaBtn", !onlyFeedsOthers(book));
    row.show("jinglianBtn", !onlyFeedsOthers(book) && refining["Refine"].toInt() > 0);
}
