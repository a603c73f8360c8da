#include "data/Item.h"

#include "data/BagItem.h"
#include "data/FighterData.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Log.h"

namespace {

// Where the things of a kind stand, and where their pictures lie.
struct Kind {
    ItemKind kind;
    const char *table, *quality;
    const char *iconFolder, *icon;
    const char *largeFolder, *large;
};

constexpr const char *items = "data_item_item", *pets = "data_pet_pet";

// Heroes are told by their cards. All other kinds are shown as the first line says.
constexpr Kind kinds[] = {
    {ItemKind::Prop, items, "quality", "items/icon/", "icon", "items/large/", "icon"},
    {ItemKind::Equipment, items, "quality", "equip/icon/", "icon", "equip/large/", "bicon"},
    {ItemKind::Costume, items, "quality", "equip/icon/", "icon", "hero/large/", "body"},
    {ItemKind::EquipmentFragment, items, "quality", "equip/icon/", "icon", "equip/large/", "icon"},
    {ItemKind::Book, items, "quality", "equip/icon/", "icon", "equip/large/", "bicon"},
    {ItemKind::Soul, items, "quality", "hero/icon/", "icon"},
    {ItemKind::InnerBookFragment, items, "quality", "equip/icon/", "icon", "equip/large/", "icon"},
    {ItemKind::OuterBookFragment, items, "quality", "equip/icon/", "icon", "equip/large/", "icon"},
    {ItemKind::PetFragment, items, "quality", "pet/icon/", "icon"},
    {ItemKind::Pet, pets, "star", "pet/icon/", "icon", "pet/large/", "body"},
    {ItemKind::TrueBody, items, "quality", "hero/icon/", "icon", "hero/large/", "body"},
    {ItemKind::Manual, "data_miji_miji", "quality", "cheats/icon/", "icon", "cheats/large/", "body"},
    {ItemKind::TalentManualFragment, items, "quality", "cheats/icon/", "icon", "cheats/large/", "icon"},
    {ItemKind::SkillManualFragment, items, "quality", "cheats/icon/", "icon", "cheats/large/", "icon"},
    {ItemKind::PetSkill, "data_petskill_petskill", nullptr, "pet/skill/", "skillIcon", "pet/skill/", "skillIcon"},
};

const Kind& kindOf(const Item& thing) {
    const auto kind = std::ranges::find(kinds, thing.kind, &Kind::kind);
    return kind == std::end(kinds) ? kinds[0] : *kind;
}

bool isHero(const Item& thing) {
    return thing.kind == ItemKind::Hero;
}

FighterData cardOf(const Item& hero) {
    return FighterData(hero.id,
                       hero.rank == Item::sameAsPlayer && hero.isPlayerCharacter() ? player().rank() : hero.rank);
}

// What the own figure wears has a picture for a man and one for a woman.
std::string dressed(const Item& thing, std::string_view column) {
    if (thing.kind == ItemKind::Costume) return thing.row()[column][player().characterCardId() - 1].toString();
    if (!thing.isPlayerCharacter()) return {};
    const int costume = thing.costumeId == Item::sameAsPlayer ? player().costumeId() : thing.costumeId;
    return costume > 0 ? table(items).find(costume)[column][thing.id - 1].toString() : "";
}

std::string picture(std::string_view folder, const std::string& name, std::string_view end = "") {
    return name.empty() || name == "0" ? "" : fmt::format("{}{}{}.png", folder, name, end);
}

}  // namespace

Item Item::byId(int itemId) {
    const Json row = table(items).find(itemId);
    return {.kind = row.isNull() ? ItemKind::Prop : ItemKind(row["type"].toInt()), .id = itemId};
}

bool Item::isPlayerCharacter() const {
    return isHero(*this) && (id == 1 || id == 2);
}

Json Item::row() const {
    if (isHero(*this)) return cardOf(*this).row();
    const Kind& where = kindOf(*this);
    const Json row = table(where.table).find(id);
    if (row.isNull()) logMissing("{} has no thing {}", where.table, id);
    return row;
}

std::string Item::name() const {
    if (!nameOverride.empty()) return nameOverride;
    if (isPlayerCharacter() && !player().name().empty()) return player().name();
    const Json known = row();
    return known.isNull() ? tr("@UnknownThing") : known["name"].toString();
}

std::string Item::description() const {
    if (isHero(*this)) return cardOf(*this).description();
    return row()[kind == ItemKind::PetSkill ? "skillDesc" : "describe"].toString();
}

int Item::quality() const {
    if (qualityOverride > 0 && kind != ItemKind::Costume) return std::min(qualityOverride, 6);
    if (isHero(*this)) return cardOf(*this).quality();
    const char* column = kindOf(*this).quality;
    return column ? std::clamp(row()[column].toInt(), 1, 6) : 4;
}

AdaptiveColor Item::color() const {
    return qualityColor(quality());
}

std::string Item::iconName() const {
    if (isHero(*this)) return picture("hero/icon/", cardOf(*this).valueAtRank("arr_icon").toString());
    const Kind& where = kindOf(*this);
    return picture(where.iconFolder, row()[where.icon].toString());
}

std::string Item::largePictureName() const {
    if (const std::string body = dressed(*this, "body"); !body.empty()) return picture("hero/large/", body);
    if (isHero(*this)) return picture("hero/large/", cardOf(*this).valueAtRank("arr_body").toString());
    if (kind == ItemKind::Soul) return Item::hero(BagItem(id).assembledItem().id).largePictureName();
    if (kind == ItemKind::PetFragment)
        return Item{.kind = ItemKind::Pet, .id = BagItem(id).assembledItem().id}.largePictureName();
    const Kind& where = kindOf(*this);
    return picture(where.largeFolder, row()[where.large].toString());
}

std::string Item::halfPictureName() const {
    std::string image = dressed(*this, "image");
    if (image.empty() && isHero(*this)) image = cardOf(*this).valueAtRank("arr_image").toString();
    return picture("ccs/cardHeros/", image, "0");
}

std::string Item::jobIconName() const {
    return fmt::format("icon_frame_{}", row()["job"].toInt());
}

AdaptiveColor qualityColor(int quality) {
    return paletteColor(fmt::format("quality{}", std::clamp(quality, 1, 6)));
}
