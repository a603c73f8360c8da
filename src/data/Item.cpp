/*
 * Works out an item's name, text, quality and pictures from its kind and id. Heroes go to
 * `FighterDefinition`; for other kinds `ruleOf` picks the table, columns and folders, and `row`
 * fetches the table row. Overrides in the item come before the table's values, and what a player's
 * character leaves open is filled in from `player()`. Rows are looked up anew at each call, so
 * changes of the player's rank or costume show at once.
 */
#include "data/Item.h"

#include "data/BagItem.h"
#include "data/FighterDefinition.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Log.h"

namespace {

// The table of a kind of items, and where their pictures are. Except for the folders, the names are those of columns.
struct KindRule {
    ItemKind kind;
    const char *table, *qualityColumn;
    const char *iconFolder, *iconColumn;
    const char *largeFolder, *largeColumn;
};

constexpr const char *items = "data_item_item", *pets = "data_pet_pet";

// Heroes are handled by `FighterDefinition`. The first rule is also used for all kinds that are not listed.
constexpr KindRule kindRules[] = {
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

const KindRule& ruleOf(const Item& item) {
    const auto rule = std::ranges::find(kindRules, item.kind, &KindRule::kind);
    // For a kind without a rule the first one applies, so props must stay at the top of the list.
    return rule == std::end(kindRules) ? kindRules[0] : *rule;
}

bool isHero(const Item& item) {
    return item.kind == ItemKind::Hero;
}

FighterDefinition fighterDefinition(const Item& hero) {
    // The special rank value stands for the player's current rank, but only on the cards of player
    // characters. Other heroes keep the rank they carry.
    const bool hasPlayerRank = hero.rank == Item::playerCharacterValueOrZero && hero.isAnyPlayersCharacter();
    return FighterDefinition(hero.id, hasPlayerRank ? player().characterRank() : hero.rank);
}

// The picture of a costume, or of a player character who wears one; otherwise empty. A costume has two pictures,
// for a man and for a woman.
std::string costumePicture(const Item& item, std::string_view column) {
    // The column holds a list with the two pictures, ordered like the character cards: card 1
    // reads index 0, card 2 index 1. A costume on its own is shown as the player's own character
    // would wear it.
    if (item.kind == ItemKind::Costume) return item.row()[column][player().characterCardId() - 1].toString();
    // From here on the id is 1 or 2, which the index `item.id - 1` below relies on.
    if (!item.isAnyPlayersCharacter()) return {};
    // The special value means what the player wears now. Any other number is taken as it is, and 0
    // or less means no costume.
    const int costumeId = item.costumeId == Item::playerCharacterValueOrZero ? player().costumeId() : item.costumeId;
    return costumeId > 0 ? table(items).find(costumeId)[column][item.id - 1].toString() : "";
}

std::string picturePath(std::string_view folder, const std::string& name, std::string_view suffix = "") {
    // Tables may write "0" for no picture, which must not turn into a path such as
    // "items/icon/0.png".
    return name.empty() || name == "0" ? "" : fmt::format("{}{}{}.png", folder, name, suffix);
}

}  // namespace

Item Item::fromItemTable(int itemId) {
    const Json row = table(items).find(itemId);
    // The numbers in the column `type` are cast straight to `ItemKind`, so the values of that enum
    // must agree with the table. An id without a row becomes a prop.
    return {.kind = row.isNull() ? ItemKind::Prop : ItemKind(row["type"].toInt()), .id = itemId};
}

bool Item::isAnyPlayersCharacter() const {
    return isHero(*this) && (id == 1 || id == 2);
}

Json Item::row() const {
    // Unknown heroes aren't logged here, since `FighterDefinition` reports them itself.
    if (isHero(*this)) return fighterDefinition(*this).row();
    const KindRule& rule = ruleOf(*this);
    const Json row = table(rule.table).find(id);
    if (row.isNull()) logDefect("{}: no item {}", rule.table, id);
    return row;
}

std::string Item::name() const {
    if (!nameOverride.empty()) return nameOverride;
    // Cards 1 and 2 get this player's own name. To show another player's character under the right
    // name, `nameOverride` must be set.
    if (isAnyPlayersCharacter() && !player().name().empty()) return player().name();
    const Json itemRow = row();
    return itemRow.isNull() ? tr("@UnknownThing") : itemRow["name"].toString();
}

std::string Item::description() const {
    if (isHero(*this)) return fighterDefinition(*this).description();
    return row()[kind == ItemKind::PetSkill ? "skillDesc" : "describe"].toString();
}

int Item::quality() const {
    // An override of 0 or less counts as none, and costumes ignore it altogether. Values above 6
    // are cut to 6.
    if (qualityOverride > 0 && kind != ItemKind::Costume) return std::min(qualityOverride, 6);
    if (isHero(*this)) return fighterDefinition(*this).quality();
    const char* column = ruleOf(*this).qualityColumn;
    // Kinds without a quality column, such as pet skills, have quality 4. Unlike a hero's star, a
    // number out of range goes to the nearest end: 9 gives 6.
    return column ? std::clamp(row()[column].toInt(), 1, 6) : 4;
}

AdaptiveColor Item::color() const {
    return qualityColor(quality());
}

std::string Item::iconName() const {
    if (isHero(*this)) return picturePath("hero/icon/", fighterDefinition(*this).valueAtRank("arr_icon").toString());
    const KindRule& rule = ruleOf(*this);
    return picturePath(rule.iconFolder, row()[rule.iconColumn].toString());
}

std::string Item::largePictureName() const {
    // The costume comes first because it replaces the picture of the hero who wears it. Without
    // one the hero's picture for the rank is used.
    if (const std::string body = costumePicture(*this, "body"); !body.empty()) return picturePath("hero/large/", body);
    if (isHero(*this)) return picturePath("hero/large/", fighterDefinition(*this).valueAtRank("arr_body").toString());
    // Souls and pet fragments show what they are assembled into. Their rules name no large folder
    // or column, so both cases must return before the rule is used below. The item built here is a
    // hero or a pet, so the call repeats only once.
    if (kind == ItemKind::Soul) return Item::hero(BagItem(id).assembledItem().id).largePictureName();
    if (kind == ItemKind::PetFragment)
        return Item{.kind = ItemKind::Pet, .id = BagItem(id).assembledItem().id}.largePictureName();
    const KindRule& rule = ruleOf(*this);
    return picturePath(rule.largeFolder, row()[rule.largeColumn].toString());
}

std::string Item::halfLengthPictureName() const {
    // A costume's picture again goes before the hero's own. Items that are neither costume nor
    // hero leave the name empty and get an empty path.
    std::string image = costumePicture(*this, "image");
    if (image.empty() && isHero(*this)) image = fighterDefinition(*this).valueAtRank("arr_image").toString();
    // The files end in an extra 0: the image "abc" is read from "ccs/cardHeros/abc0.png".
    return picturePath("ccs/cardHeros/", image, "0");
}

std::string Item::jobIconName() const {
    return fmt::format("icon_frame_{}", row()["job"].toInt());
}

AdaptiveColor qualityColor(int quality) {
    // Clamping keeps the name within quality1 to quality6, so 0 gives the color of 1.
    return paletteColor(fmt::format("quality{}", std::clamp(quality, 1, 6)));
}
