/*
 * Interprets rows of the item table and keeps the stacks of a bag. A BagItem holds just its kind,
 * id and count; everything else is looked up by id on each access, and the kind decides what the
 * numbered columns mean. BagContents applies full and partial updates to its list and sorts
 * fragments with those lookups. The functions at the end translate between item kinds and bags,
 * which are numbered alike only in part.
 */
#include "data/BagItem.h"

#include "data/OptionalColumnsRegistrar.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {
// It is built during static initialization, before main runs.
const OptionalColumnsRegistrar optionalColumns{
    "data_item_item",
    {"bicon",       "label",       "overlay",       "para1",        "para2",        "sale",   "price",
     "auto",        "effecttype",  "reborn",        "refining",     "para3",        "output", "expend",
     "pos",         "Suit",        "arr_nature",    "arr_value",    "arr_addition", "ratio",  "polish",
     "equip_level", "arr_xilian",  "arr_beginning", "image",        "body",         "skill",  "angerSkill",
     "unlockskill", "unlockanger", "talent",        "unlocktalent", "lvlup",        "star",   "exp",
     "lysis",       "autoadd"}};
}

Json BagItem::operator[](std::string_view column) const {
    return table("data_item_item").find(id)[column];
}

// Gives 0 for an item that assembles into nothing, since para1 has another meaning there.
// hasEnoughFragments relies on this and is then false for any count.
long long BagItem::fragmentsPerAssembly() const {
    return assembledItem().id ? (*this)["para1"].toLong() : 0;
}

// para3 holds the id of the result. Book fragments imply its kind, while the others name it in
// para2. For a costume para3 is only a base: with 5000 and a character card id of 12, the costume
// has id 5012.
Item BagItem::assembledItem() const {
    const int assembledId = (*this)["para3"].toInt();
    switch (kind) {
        case ItemKind::InnerBookFragment:
        case ItemKind::OuterBookFragment:
            return {.kind = ItemKind::Book, .id = assembledId};
        case ItemKind::EquipmentFragment:
        case ItemKind::Soul:
        case ItemKind::PetFragment:
        case ItemKind::TalentManualFragment:
        case ItemKind::SkillManualFragment: {
            const auto assembledKind = ItemKind((*this)["para2"].toInt());
            return {.kind = assembledKind,
                    .id = assembledId + (assembledKind == ItemKind::Costume ? player().characterCardId() : 0)};
        }
        default:
            return {};
    }
}

// Table values become modes by their number, so an effect of 9 is ChooseReward. 99 is the
// exception and is treated like 98. A number without a name, such as 5, passes through, so callers
// must expect values outside the enum. Apart from gifts in the gift bag, anything that is not a
// prop is used directly.
BagItem::UseMode BagItem::useMode() const {
    if (kind == ItemKind::Gift && BagKind((*this)["bag"].toInt()) == BagKind::Gift) return GiveToHero;
    const int effect = (*this)["effecttype"].toInt();
    return kind != ItemKind::Prop ? UseDirectly : effect == 99 ? UseOneByOne : UseMode(effect);
}

Item BagItem::requiredKey() const {
    const int keyId = (*this)["expend"][0].toInt();
    return keyId ? Item::fromItemTable(keyId) : Item();
}

// The check of the kind must come first: in a fragment the same columns hold an amount, a kind and
// an id, which would be misread as item stacks.
List<ItemStack> BagItem::contentsOrChoices() const {
    if (kind != ItemKind::Gift && useMode() != ChooseReward && useMode() != ChooseTreasure) return {};
    return itemStacksInRow(table("data_item_item").find(id), {"para1", "para2", "para3"});
}

void BagContents::load(const Json& records) {
    // This comes before clearing, so a refused update leaves the present list untouched.
    if (!acceptNewerFullUpdate()) return;
    all_.clear();
    all_.reserve(records.listSize());
    // Records whose id is missing or 0 are skipped.
    for (const Json& item : records)
        if (const int id = item["itemId"].toInt())
            all_.emplace_back(id, item["itemCnt"].toInt()).hasNoEffectNow = item["idle"].toBool();
}

// An item that is not in the bag yet starts with 0, so gains and losses take the same path. With 3
// left, a change of -5 gives -2 and removes the entry; no entry with 0 or less remains.
void BagContents::changeCount(int itemId, long long change) {
    acceptNewerPartialUpdate();
    if (!std::ranges::count(all_, itemId, &BagItem::id)) all_.emplace_back(itemId, 0);
    // Searched only now because emplace_back may move the elements, which would invalidate an
    // earlier iterator.
    const auto item = std::ranges::find(all_, itemId, &BagItem::id);
    item->count += change;
    if (item->count <= 0) all_.erase(item);
}

long long BagContents::count(int itemId) const {
    const auto item = std::ranges::find(all_, itemId, &BagItem::id);
    return item == all_.end() ? 0 : item->count;
}

List<BagItem> BagContents::fragmentsReadyFirst() const {
    List<BagItem> sorted = all_;
    std::erase_if(sorted, [](const BagItem& item) { return item.row().isNull(); });
    // false sorts before true, so complete sets lead, and the minus puts high quality first. The
    // table's order decides next, and entries equal in all three keep their order in the bag.
    std::ranges::stable_sort(sorted, {}, [](const BagItem& item) {
        return std::tuple(!item.hasEnoughFragments(), -item.quality(), item["order"].toInt());
    });
    return sorted;
}

void BagCapacityAndExtension::load(const Json& newSlotCount, const Json& newGoldPrice,
                                   const Json& newSlotsPerExtension) {
    // The present value is passed as the fallback, which is how a missing value leaves the field
    // unchanged.
    slotCount = newSlotCount.toInt(slotCount);
    nextExtensionGoldPrice = newGoldPrice.toInt(nextExtensionGoldPrice);
    nextExtensionSlots = newSlotsPerExtension.toInt(nextExtensionSlots);
}

BagKind bagKindFor(ItemKind kind) {
    switch (kind) {
        case ItemKind::Costume:
            return BagKind::Equipment;
        case ItemKind::Gift:
            return BagKind::Gift;
        case ItemKind::Pet:
            return BagKind::Pet;
        case ItemKind::PetFragment:
            return BagKind::PetFragment;
        case ItemKind::Manual:
            return BagKind::Manual;
        case ItemKind::TalentManualFragment:
        case ItemKind::SkillManualFragment:
            return BagKind::ManualFragment;
        default:
            // From 1 to OuterBookFragment, kinds and bags share their numbers, so a cast is
            // enough. Any kind beyond that without a case above lands among the props.
            return int(kind) >= 1 && int(kind) <= int(BagKind::OuterBookFragment) ? BagKind(kind) : BagKind::Prop;
    }
}

// Reverses bagKindFor by trying the kinds in ascending order. Where several share a bag, as the
// two manual fragments do, the lowest number wins. A new kind numbered above SkillManualFragment
// would need a higher bound.
ItemKind firstItemKindIn(BagKind bag) {
    for (int kind = 1; kind <= int(ItemKind::SkillManualFragment); ++kind)
        if (bagKindFor(ItemKind(kind)) == bag) return ItemKind(kind);
    return ItemKind(bag);  // Only costumes get here, since servers list them with the equipment.
}

std::string bagName(BagKind bag) {
    switch (bag) {
        case BagKind::Equipment:
            return tr("@Equit");
        case BagKind::Costume:
            return tr("@shizhuang");
        case BagKind::EquipmentFragment:
            return tr("@zbsuipian");
        case BagKind::Book:
            return tr("@wuxue");
        case BagKind::Soul:
            return tr("@canhun");
        case BagKind::Spirit:
            return tr("@zhenqi");
        case BagKind::Prop:
            return tr("@daoju");
        case BagKind::Hero:
            return tr("@Hero");
        case BagKind::InnerBookFragment:
            return tr("@ngsuipian");
        case BagKind::OuterBookFragment:
            return tr("@wgsuipian");
        case BagKind::Pet:
            return tr("@pet");
        case BagKind::PetFragment:
            return tr("@petSpirit");
        case BagKind::Gift:
            return tr("@Gift");
        case BagKind::Manual:
            return tr("@ManualBag");
        case BagKind::ManualFragment:
            return tr("@ManualPages");
        default:
            // Bags without a case of their own share this name.
            return tr("@wuclxbb");
    }
}
