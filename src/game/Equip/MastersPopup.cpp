/*
 * Shows how far a hero's equipment and books have brought three levelled bonuses, and leads to the
 * place where a single item can be improved. openMasters checks access and the number of books,
 * then the popup draws itself empty and asks the server for levels and items. load turns the reply
 * into masters_, and refresh draws the entry at shownMasterIndex_, which the tabs change and taps
 * on items read. After an improvement that master is either recalculated from the table or fetched
 * again, and a rise is announced with a banner.
 */
#include "game/Equip/MastersPopup.h"

#include "data/OptionalColumns.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Owned/Growth.h"
#include "game/Player/OwnLineUp.h"
#include "game/Skill/Books.h"
#include "net/requests/Equipment.h"
#include "ui/ItemIcon.h"
#include "ui/NavigationButtons.h"
#include "ui/Toast.h"

namespace {

const OptionalColumns optionalColumns{"data_equipmaster_equipmaster",
                                      {"que_stage", "ref_level", "arr_que_nature", "arr_que_value", "arr_str_nature",
                                       "arr_str_value", "arr_ref_nature", "arr_ref_value"}};

constexpr int needsTwoBooksError = 3600006, needsFourPiecesError = 3600007;
constexpr std::size_t maxRequiredItems = 4;

// The values are positions: Tempering is 0 and so selects tab1, the first entry of masterRules and
// the first of masters_. Their orders must change together.
enum MasterIndex { Tempering, Strengthening, Refining };
struct MasterRules {
    // Columns of the masters' table.
    const char *requirementColumn, *propertiesColumn, *valuesColumn;
    // Names of texts.
    const char *levelText, *nextText, *maxLevelText, *hintName;
    // Fewest items that must be present before showMasterIfAllowed opens the tab.
    std::size_t requiredItemCount;
};
constexpr MasterRules masterRules[] = {
    {"que_stage", "arr_que_nature", "arr_que_value", "@cuiliands1", "@quanshencl", "@cuiliandsmj", "@dianjiqucl", 4},
    {"str_level", "arr_str_nature", "arr_str_value", "@qianghuads1", "@quanshenqh", "@qianghuadsmj", "@dianjiquqh", 2},
    {"ref_level", "arr_ref_nature", "arr_ref_value", "@jingliands1", "@quanshenjl1", "@jingliandsmj", "@dianjiqujl", 2},
};

Json masterRow(int level) {
    return table("data_equipmaster_equipmaster").find(level);
}

// Counts up from level 1 until a level has no properties, so the table must have no gaps: with
// properties at 1, 2, 3 and 5 the result is 3. Each master can end at a different level, because
// rules picks the column.
int maxMasterLevel(const MasterRules& rules) {
    int level = 0;
    while (masterRow(level + 1)[rules.propertiesColumn].size() > 0) ++level;
    return level;
}

// Writes one line for each property. The two columns run in parallel: value i belongs to id i. A
// level without properties gives an empty text.
std::string bonusText(const MasterRules& rules, int level) {
    const Json row = masterRow(level), ids = row[rules.propertiesColumn];
    List<std::string> all;
    for (int i = 0; i < int(ids.size()); ++i)
        all.push_back(propertyText(ids[i].toInt(), row[rules.valuesColumn][i].toDouble(),
                                   {.percentDecimals = 0, .rounding = PropertyFormat::Up}));
    return fmt::format("{}", fmt::join(all, "\n"));
}

}  // namespace

MastersPopup::MastersPopup(Options options) : Popup({.layout = "equip/master"}), lineUpSlot_(options.lineUpSlot) {
    setUpTabs(
        {"tab1", "tab2", "tab3"}, [this](int tab) { return showMasterIfAllowed(tab); }, shownMasterIndex_);
    // The layout numbers its pupils from 1, the item lists start at 0: a tap on pupil3 opens item
    // 2.
    for (int i = 0; i < int(maxRequiredItems); ++i)
        onTap(fmt::format("pupil{}", i + 1), [this, i] { openImprovement(i); });
    refresh();
    fetchMasters();
}

void MastersPopup::fetchMasters() {
    fetchWithRetries(*this, request::masterLevels, {{"order", lineUpSlot_}}, [this](const Json& reply) {
        const bool wasLoaded = isLoaded_;
        // This must be read before load, which empties masters_.
        const int before = masters_[std::size_t(shownMasterIndex_)].level;
        load(reply);
        const int now = masters_[std::size_t(shownMasterIndex_)].level;
        // The first load is no rise: going from the initial 0 to 4 stays silent, while 4 to 5 on a
        // later fetch is announced.
        if (wasLoaded && now > before) showBanner(tr(masterRules[shownMasterIndex_].levelText, now));
        refresh();
    });
}

void MastersPopup::load(const Json& reply) {
    isLoaded_ = true;
    masters_ = {};
    for (const Json& piece : reply["equipList"]) {
        CountedItem item{Item::fromItemTable(piece["resId"].toInt())};
        item.equipmentSlot = piece["pos"].toInt();
        item.countedLevel = piece["cls"].toInt();
        masters_[Tempering].requiredItems.push_back(item);
    }
    std::ranges::sort(masters_[Tempering].requiredItems, {}, &CountedItem::equipmentSlot);
    // Each book counts for two masters, with a different level in each. A book with level 40 and
    // refLevel 3 gives an entry with 40 under Strengthening and one with 3 under Refining.
    // Inserting at the front reverses the order of the reply.
    for (const Json& book : reply["gongList"])
        for (const auto& [masterIndex, levelKey] : {std::pair{Strengthening, "level"}, {Refining, "refLevel"}}) {
            CountedItem item{Item::fromItemTable(book["resId"].toInt())};
            item.bookInstanceId = book["id"];
            item.countedLevel = book[levelKey].toInt();
            List<CountedItem>& requiredItems = masters_[std::size_t(masterIndex)].requiredItems;
            requiredItems.insert(requiredItems.begin(), item);
        }
    masters_[Tempering].level = reply["quenchLevel"].toInt();
    masters_[Strengthening].level = reply["gongLVLevel"].toInt();
    masters_[Refining].level = reply["gongPropLevel"].toInt();
}

// Returns whether the tab may be shown; a refusal leaves shownMasterIndex_ as it was. Before the
// first reply the item lists are empty, so without the check of isLoaded_ the player would be told
// that items are missing.
bool MastersPopup::showMasterIfAllowed(int masterIndex) {
    if (!isLoaded_) return false;
    if (masterIndex == Tempering && !checkAccess(Feature::Tempering)) return false;
    const bool hasAllItems =
        masters_[std::size_t(masterIndex)].requiredItems.size() >= masterRules[masterIndex].requiredItemCount;
    if (!checkGates({{hasAllItems, errorText(masterIndex == Tempering ? needsFourPiecesError : needsTwoBooksError)}}))
        return false;
    shownMasterIndex_ = masterIndex;
    refresh();
    return true;
}

void MastersPopup::refresh() {
    const MasterRules& rules = masterRules[shownMasterIndex_];
    const auto& [level, requiredItems] = masters_[std::size_t(shownMasterIndex_)];
    const int maxLevel = maxMasterLevel(rules);
    // A known level lies between 0 and the highest in the table. If the table ends at 5, a level
    // of 7 brings up the toast and leaves the bonus texts empty. Before loading the texts are
    // empty too, but there is no toast.
    const bool isLevelKnown = isLoaded_ && level >= 0 && level <= maxLevel, isMaxLevel = level >= maxLevel,
               canRise = isLevelKnown && !isMaxLevel;
    if (isLoaded_ && !isLevelKnown) showToast(tr("@chongzhisj"));
    ui.setVisible("nowNode", level > 0);
    ui.setText("nowTitle", tr(rules.levelText, level));
    ui.setText("nowLabel", isLevelKnown ? bonusText(rules, level) : "");
    ui.setText("nextTitle", !isLevelKnown ? "" : isMaxLevel ? tr(rules.maxLevelText) : tr(rules.levelText, level + 1));
    ui.setText("needLabel", canRise ? tr(rules.nextText, masterRow(level + 1)[rules.requirementColumn]) : "");
    ui.setText("nextLabel", canRise ? bonusText(rules, level + 1) : "");
    ui.setText("hintLabel", tr(rules.hintName));

    // At the highest level the last requirement stays.
    const int needed = masterRow(std::min(level + 1, maxLevel))[rules.requirementColumn].toInt();
    for (std::size_t i = 0; i < maxRequiredItems; ++i) {
        const std::string number = std::to_string(i + 1);
        ui.setVisible("pupil" + number, i < requiredItems.size());
        if (i >= requiredItems.size()) continue;
        const CountedItem& item = requiredItems[i];
        ui.setIcon("iconSprite" + number, item);
        ui.setText("nameLabel" + number, item.name(), item.color());
        // 3 of 4 fills the bar to 0.75, and 6 of 4 is capped at 1. A requirement of 0 gives a full
        // bar instead of a division by zero.
        ui.setShare("bar" + number, needed > 0 ? std::min(1.f, float(item.countedLevel) / float(needed)) : 1);
        ui.setText("shareLabel" + number, fmt::format("{}/{}", item.countedLevel, needed));
    }
}

// Tempering has a screen of its own; books are improved in popups.
void MastersPopup::openImprovement(int itemIndex) {
    const auto& items = masters_[std::size_t(shownMasterIndex_)].requiredItems;
    // Handlers exist for four pupils, but a master can have fewer items.
    if (itemIndex >= int(items.size())) return;
    const CountedItem& item = items[std::size_t(itemIndex)];
    if (shownMasterIndex_ == Tempering) return openTempering(lineUpSlot_, item.equipmentSlot);
    OwnedItem book;
    if (const CheckedPointer<const OwnedItem> known = player().books().find(item.bookInstanceId)) {
        book = *known;
    } else {
        // The book is not among the player's own, so one is put together from the reply: the cast
        // assigns just the Item part, and the id is set separately.
        static_cast<Item&>(book) = item;
        book.instanceId = item.bookInstanceId;
    }
    // The callback keeps the index, not the reference, because load replaces the lists that item
    // points into.
    const auto onImproved = [this, itemIndex] { updateMasterAfterImprovement(itemIndex); };
    shownMasterIndex_ == Strengthening ? openBookFeeding(*this, book, onImproved)
                                       : openBookRefining(*this, book, onImproved);
}

// The master rises by one level when all required items are good enough. Refining is the exception: only the server can
// judge it, so the masters are fetched again.
void MastersPopup::updateMasterAfterImprovement(int itemIndex) {
    if (shownMasterIndex_ == Refining) return fetchMasters();
    auto& [level, items] = masters_[std::size_t(shownMasterIndex_)];
    if (const CheckedPointer<const OwnedItem> book =
            player().books().find(items[std::size_t(itemIndex)].bookInstanceId))
        items[std::size_t(itemIndex)].countedLevel = book->level;
    const int needed = masterRow(level + 1)[masterRules[shownMasterIndex_].requirementColumn].toInt();
    // If 30 is needed, items at 30 and 45 raise the master, while 29 and 45 do not.
    const bool areAllReady =
        std::ranges::all_of(items, [=](const CountedItem& item) { return item.countedLevel >= needed; });
    // The comparison with the highest level is needed because the row after the last one holds no
    // requirement to rely on.
    if (areAllReady && level < maxMasterLevel(masterRules[shownMasterIndex_])) {
        ++level;
        showBanner(tr(masterRules[shownMasterIndex_].levelText, level));
    }
    refresh();
}

// The popup starts on Strengthening, which needs two books, so the same number is checked before
// opening it. If there is no hero in the slot, && stops before the null pointer is used.
void openMasters(int lineUpSlot, std::function<void()> onClosed) {
    if (!checkAccess(Feature::StrengtheningMasters)) return;
    const CheckedPointer<const LineUpHero> hero = ownLineUp().heroAt(lineUpSlot);
    if (!checkGates({{hero && hero->wornItemsOf(ItemKind::Book).size() >= 2, errorText(needsTwoBooksError)}})) return;
    openPopup<MastersPopup>({.lineUpSlot = lineUpSlot}).setCloseHandler(std::move(onClosed));
}

// openImprovement calls this without checking anything first, so access and the four pieces are
// tested here.
void openTempering(int lineUpSlot, int equipmentSlot) {
    if (!checkAccess(Feature::Tempering)) return;
    const CheckedPointer<const LineUpHero> hero = ownLineUp().heroAt(lineUpSlot);
    if (!checkGates({{hero && hero->wornItemsOf(ItemKind::Equipment).size() >= 4, errorText(needsFourPiecesError)}}))
        return;
    navigator().goToScreen(ScreenId::TemperingScreen, Json::object({{"_index", lineUpSlot}, {"_pos", equipmentSlot}}));
}
