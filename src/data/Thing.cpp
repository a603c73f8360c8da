/*
 * Finds the row that belongs to a kind and a number, and reads name, quality and picture names
 * from it. Heroes go through cardOf to their HeroCard, other kinds through the list of kinds,
 * which names their table, columns and folders. For the own figure and for costumes, dressed is
 * asked first, as these depend on the player. Nothing is stored: each call looks the row up again.
 */
#include "data/Thing.h"

#include "data/HeroCard.h"
#include "data/Item.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Log.h"

namespace {

// Where the things of a kind stand, and where their pictures lie.
struct Kind {
    ITEM_TYPE kind;
    // The quality is the name of a column, or null if the table has none.
    const char *table, *quality;
    const char *iconFolder, *icon;
    // Two kinds leave these null: canhun and chongwu_suipian. Thing::large answers for both before
    // it reads these fields, and a new kind without them needs the same.
    const char *largeFolder, *large;
};

constexpr const char *items = "data_item_item", *pets = "data_pet_pet";

// Heroes are told by their cards. All other kinds are shown as the first line says.
constexpr Kind kinds[] = {
    {ITEM_TYPE::daoju, items, "quality", "items/icon/", "icon", "items/large/", "icon"},
    {ITEM_TYPE::zhuangbei, items, "quality", "equip/icon/", "icon", "equip/large/", "bicon"},
    {ITEM_TYPE::shizhuang, items, "quality", "equip/icon/", "icon", "hero/large/", "body"},
    {ITEM_TYPE::zhuangbei_suipian, items, "quality", "equip/icon/", "icon", "equip/large/", "icon"},
    {ITEM_TYPE::wuxue, items, "quality", "equip/icon/", "icon", "equip/large/", "bicon"},
    {ITEM_TYPE::canhun, items, "quality", "hero/icon/", "icon"},
    {ITEM_TYPE::neigong_suipian, items, "quality", "equip/icon/", "icon", "equip/large/", "icon"},
    {ITEM_TYPE::waigong_suipian, items, "quality", "equip/icon/", "icon", "equip/large/", "icon"},
    {ITEM_TYPE::chongwu_suipian, items, "quality", "pet/icon/", "icon"},
    {ITEM_TYPE::chongwu, pets, "star", "pet/icon/", "icon", "pet/large/", "body"},
    {ITEM_TYPE::zhenshen, items, "quality", "hero/icon/", "icon", "hero/large/", "body"},
    {ITEM_TYPE::cheats, "data_miji_miji", "quality", "cheats/icon/", "icon", "cheats/large/", "body"},
    {ITEM_TYPE::xinfa_suipian, items, "quality", "cheats/icon/", "icon", "cheats/large/", "icon"},
    {ITEM_TYPE::juexue_suipian, items, "quality", "cheats/icon/", "icon", "cheats/large/", "icon"},
    {ITEM_TYPE::chongwu_jineng, "data_petskill_petskill", nullptr, "pet/skill/", "skillIcon", "pet/skill/",
     "skillIcon"},
};

// A kind that isn't listed is treated like the first entry, so that one has to stay first.
const Kind& kindOf(const Thing& thing) {
    const auto kind = std::ranges::find(kinds, thing.kind, &Kind::kind);
    return kind == std::end(kinds) ? kinds[0] : *kind;
}

bool isHero(const Thing& thing) {
    return thing.kind == ITEM_TYPE::xiake;
}

// Only the own figure gets the player's class in place of asWorn. For other heroes the -1 is
// handed to HeroCard as it is.
HeroCard cardOf(const Thing& hero) {
    return HeroCard(hero.id, hero.cls == Thing::asWorn && hero.isOwnFigure() ? player().cls() : hero.cls);
}

// What the own figure wears has a picture for a man and one for a woman.
std::string dressed(const Thing& thing, std::string_view column) {
    // The column holds a list with one picture for each of the two cards: card 1 reads element 0,
    // card 2 element 1. A costume by itself is shown as the player's own card would wear it.
    if (thing.kind == ITEM_TYPE::shizhuang) return thing.row()[column][player().card() - 1].toString();
    // An empty result tells the caller to go on to the ordinary picture. The same happens if the
    // figure wears no costume.
    if (!thing.isOwnFigure()) return {};
    const int costume = thing.costume == Thing::asWorn ? player().costume() : thing.costume;
    return costume > 0 ? table(items).find(costume)[column][thing.id - 1].toString() : "";
}

// Tables write "0" for no picture, so that gives an empty name too. "hero/icon/" and "12" become
// "hero/icon/12.png".
std::string picture(std::string_view folder, const std::string& name, std::string_view end = "") {
    return name.empty() || name == "0" ? "" : fmt::format("{}{}{}.png", folder, name, end);
}

}  // namespace

Thing Thing::item(int id) {
    const Value row = table(items).find(id);
    // An unknown number keeps its id and becomes a daoju, so that row() can log it and name()
    // shows the placeholder.
    return {.kind = row.isNull() ? ITEM_TYPE::daoju : ITEM_TYPE(row["type"].toInt()), .id = id};
}

bool Thing::isOwnFigure() const {
    return isHero(*this) && (id == 1 || id == 2);
}

Value Thing::row() const {
    if (isHero(*this)) return cardOf(*this).row();
    const Kind& where = kindOf(*this);
    const Value row = table(where.table).find(id);
    if (row.isNull()) logMissing("{} has no thing {}", where.table, id);
    return row;
}

std::string Thing::name() const {
    if (!called.empty()) return called;
    // As long as the player has no name, the own figure is called what its card says.
    if (isOwnFigure() && !player().name().empty()) return player().name();
    const Value known = row();
    return known.isNull() ? tr("@UnknownThing") : known["name"].toString();
}

std::string Thing::describe() const {
    if (isHero(*this)) return cardOf(*this).describe();
    return row()[kind == ITEM_TYPE::chongwu_jineng ? "skillDesc" : "describe"].toString();
}

int Thing::quality() const {
    // A star from a record goes before the table, but at most as 6: 9 stars count as quality 6.
    // Costumes ignore it.
    if (star > 0 && kind != ITEM_TYPE::shizhuang) return std::min(star, 6);
    if (isHero(*this)) return cardOf(*this).quality();
    const char* column = kindOf(*this).quality;
    // Kinds without a quality column count as 4.
    return column ? std::clamp(row()[column].toInt(), 1, 6) : 4;
}

Ink Thing::color() const {
    return qualityColor(quality());
}

std::string Thing::icon() const {
    if (isHero(*this)) return picture("hero/icon/", cardOf(*this).ofClass("arr_icon").toString());
    const Kind& where = kindOf(*this);
    return picture(where.iconFolder, row()[where.icon].toString());
}

std::string Thing::large() const {
    // What is worn comes first, as it replaces the figure of the card.
    if (const std::string body = dressed(*this, "body"); !body.empty()) return picture("hero/large/", body);
    if (isHero(*this)) return picture("hero/large/", cardOf(*this).ofClass("arr_body").toString());
    // This shows the hero that the item yields when whole, and the next line does the same for
    // pets. Both calls end there, since the new thing has another kind.
    if (kind == ITEM_TYPE::canhun) return Thing::hero(Item(id).whole().id).large();
    if (kind == ITEM_TYPE::chongwu_suipian) return Thing{.kind = ITEM_TYPE::chongwu, .id = Item(id).whole().id}.large();
    const Kind& where = kindOf(*this);
    return picture(where.largeFolder, row()[where.large].toString());
}

std::string Thing::half() const {
    std::string image = dressed(*this, "image");
    if (image.empty() && isHero(*this)) image = cardOf(*this).ofClass("arr_image").toString();
    // For other kinds the image is still empty here, so they get no picture.
    return picture("ccs/cardHeros/", image, "0");
}

std::string Thing::job() const {
    // Unlike the other pictures, this is a bare name without folder or ending.
    return fmt::format("icon_frame_{}", row()["job"].toInt());
}

Ink qualityColor(int quality) {
    // Numbers outside the range are allowed: 0 gives quality1, 9 gives quality6.
    return palette(fmt::format("quality{}", std::clamp(quality, 1, 6)));
}
