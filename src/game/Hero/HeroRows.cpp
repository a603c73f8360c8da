#include "game/Hero/HeroRows.h"

#include "data/HeroCard.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Hero/Heroes.h"
#include "ui/ItemIcon.h"
#include "ui/Jumps.h"
#include "ui/Stars.h"

namespace {

// Where he is needed; only the most important of it shows.
std::pair<const char*, const char*> dutyOf(const Owned& hero) {
    if (hero.place > 0) return {"@InLineUp", "good"};
    if (hero.record["supportPos"].toInt() > 0) return {"@InSupport", "quality3"};
    if (hero.record["relation"].size() > 0) return {"@HasFate", "quality5"};
    return {"", "note"};
}

void bindPerson(Ui& row, const Owned& hero) {
    row.icon("iconSprite", hero);
    row.text("nameLabel", hero.name(), hero.color());
    row.text("clsLabel", gradeNote(hero.cls));
    row.text("lvLabel", levelText(hero.level));
    row.text("aptitudeLabel",
             fmt::format("{}{}", tr("@Quolity"), HeroCard(hero.id, hero.cls).ofClass("arr_zizhi").toInt()));
    row.get<Stars>("stars").set(hero.quality());
    row.picture("jobSprite", hero.job());
    showDuty(row, hero);
    row.show("lockSprite", hero.locked);
}

}  // namespace

void showDuty(Ui& row, const Owned& hero) {
    const auto [duty, color] = dutyOf(hero);
    row.text("dutyLabel", tr(duty), palette(color));
}

void bindHero(Ui& row, const Owned& hero) {
    bindPerson(row, hero);
    row.show("battleBtn", hero.record["battle"].size() > 0);
    row.show("jinjieBtn", hero.row()["advance"].toInt() == 1);
    showLock(row["jinjieBtn"], OPENCHECK_TYPE::XiaKe_JinJie);
    row.show("qianghuaBtn", !hero.isOwnFigure());
    row["qianghuaBtn"].setGrey(hero.level >= player().level());  // a tap still tells why
}

void bindSoldHero(Ui& row, const Ware& ware) {
    if (const Maybe<const Owned> hero = player().heroes().find(ware.object)) bindPerson(row, *hero);
    row.text("priceLabel", countText(ware.price));
}
