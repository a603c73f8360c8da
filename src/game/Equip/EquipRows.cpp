#include "game/Equip/EquipRows.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "game/Equip/Equipment.h"
#include "game/Equip/Wardrobe.h"
#include "game/Player/OwnLineUp.h"
#include "ui/ItemIcon.h"
#include "ui/Jumps.h"
#include "ui/Stars.h"

namespace {

void describe(Ui& row, const Owned& piece) {
    const Maybe<const LineUpHero> wearer = ownLineUp().at(piece.place);
    const int tempered = temperedFor(piece, wearer);
    row.icon("iconSprite", piece, {.note = gradeNote(tempered)});
    row.text("nameLabel", piece.name(), piece.color());
    row.text("lvLabel", fmt::format("{} {}", levelText(piece.level), tr("@Grade", piece.row()["equip_level"])));
    row.text("sortLabel", slotName(piece));
    row.get<Stars>("stars").set(piece.star);
    List<std::string> gives;
    for (const Change& value : givenBy(piece, tempered)) gives.push_back(propertyText(value.property, value.now));
    row.text("propLabel", inOneLine(gives));
    row.text("equipHeroName", piece.wearer > 0 ? tr("@EquipAt", Thing::hero(piece.wearer).name()) : "");
}

}  // namespace

void bindPiece(Ui& row, const Owned& piece) {
    describe(row, piece);
    row.show("jinglianBtn", piece.row()["polish"].toInt() != 0);
    showLock(row["jinglianBtn"], OPENCHECK_TYPE::XiLian);
    showLock(row["qianghuaBtn"], OPENCHECK_TYPE::ZhuangBei_QiangHua);
    showRowCost(row, piece, piece.level);
}

void bindSoldPiece(Ui& row, const Ware& ware) {
    if (const Maybe<const Owned> piece = player().equipment().find(ware.object)) describe(row, *piece);
    row.text("priceLabel", countText(ware.price));
}

void bindCostume(Ui& row, const Owned& costume) {
    row.icon("iconSprite", costume);
    row.text("nameLabel", costume.name(), costume.color());
    row.text("lvLabel", levelText(costume.level));
    row.text("propLabel", inLines(costume.properties()));
    row.text("wornLabel", costume.place > 0 ? tr("@Worn") : "");
    showTimeLeft(row["timeLabel"], costume, [] {});  // its row offers nothing that would end
    row.show("checkBtn", lasts(costume) && costume.row()["lvlup"].toInt() == 1);
}

void showRowCost(Ui& ui, const Owned& piece, int level) {
    const long long cost = rowCost(piece, level);
    ui.text("rowCostLabel", tr("@AtMost", fmt::format("{}", fmt::group_digits(cost))));
    ui.show("rowCost", cost > 0);
    ui["autoBtn"].setGrey(cost == 0);  // a touch still says why
}
