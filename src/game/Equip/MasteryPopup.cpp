/*
 * Presents a hero's three mastery levels with the bonuses of the current and the next level, and
 * the items that count towards them. checkThenOpenMasteries guards the entrance; the constructor
 * then draws an empty state and fetches the real one. Each reply passes through load into
 * masteries_, from which refresh redraws the whole popup for shownMasteryIndex_. Levels are not
 * calculated here: when a book has been improved, fetchMasteries runs again, and comparing the
 * levels before and after decides whether a banner appears. Tapped equipment leads to the
 * tempering screen instead.
 */
#include "game/Equip/MasteryPopup.h"

#include "data/OptionalColumnsRegistrar.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Owned/Growth.h"
#include "game/Player/OwnLineUp.h"
#include "game/Skill/Books.h"
#include "net/requests/Equipment.h"
#include "ui/FeatureLock.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

namespace {

// Being an object at namespace scope, it is constructed during static initialization, without a
// call from the popup.
const OptionalColumnsRegistrar optionalColumns{"data_equipmaster_equipmaster",
                                               {"que_stage", "ref_level", "arr_que_nature", "arr_que_value",
                                                "arr_str_nature", "arr_str_value", "arr_ref_nature", "arr_ref_value"}};

constexpr int needsTwoBooksError = 3600006, needsFourPiecesError = 3600007;
constexpr std::size_t maxRequiredItems = 4;

struct MasteryRules {
    // Columns of the table of masteries.
    const char *requirementColumn, *propertiesColumn, *valuesColumn;
    // Names of texts.
    const char *levelText, *nextText, *maxLevelText, *hintName;
    std::size_t requiredItemCount;
};
// The entries follow the order of MasteryIndex, which also numbers the tabs and masteries_. An
// entry in the wrong place would combine one mastery's items with another's columns and texts.
constexpr MasteryRules masteryRules[] = {
    {"que_stage", "arr_que_nature", "arr_que_value", "@cuiliands1", "@quanshencl", "@cuiliandsmj", "@dianjiqucl", 4},
    {"str_level", "arr_str_nature", "arr_str_value", "@qianghuads1", "@quanshenqh", "@qianghuadsmj", "@dianjiquqh", 2},
    {"ref_level", "arr_ref_nature", "arr_ref_value", "@jingliands1", "@quanshenjl1", "@jingliandsmj", "@dianjiqujl", 2},
};

Json masteryRow(int level) {
    return table("data_equipmaster_equipmaster").find(level);
}

// The first level without properties ends the search, so a gap hides what comes after it: if level
// 4 is empty, the result is 3 even when level 5 is filled. If level 1 is already empty, the result
// is 0.
int maxMasteryLevel(const MasteryRules& rules) {
    int level = 0;
    while (masteryRow(level + 1)[rules.propertiesColumn].listSize() > 0) ++level;
    return level;
}

// Ids and values are matched by position, so both columns must list the properties in the same
// order. The lines are joined with line breaks, without one at the end.
std::string bonusText(const MasteryRules& rules, int level) {
    const Json row = masteryRow(level), ids = row[rules.propertiesColumn];
    List<std::string> all;
    for (int i = 0; i < int(ids.listSize()); ++i)
        all.push_back(propertyText(ids[i].toInt(), row[rules.valuesColumn][i].toDouble(),
                                   {.fixedPercentDecimals = 0, .rounding = PropertyFormat::Up}));
    return fmt::format("{}", fmt::join(all, "\n"));
}

}  // namespace

// shownMasteryIndex_ already has its default, BookFeeding, when the tabs are set up. The first
// refresh finds nothing loaded and hides the four pupils until the reply arrives.
MasteryPopup::MasteryPopup(int lineUpSlot) : Popup({.layout = "equip/master"}), lineUpSlot_(lineUpSlot) {
    setUpTabs(
        {"tab1", "tab2", "tab3"}, [this](int tab) { return showMasteryIfAllowed(tab); }, shownMasteryIndex_);
    for (int i = 0; i < int(maxRequiredItems); ++i)
        onTap(fmt::format("pupil{}", i + 1), [this, i] { openImprovement(i); });
    refresh();
    fetchMasteries();
}

void MasteryPopup::fetchMasteries() {
    fetchUntilSuccessful(*this, request::masteryLevels, {{"order", lineUpSlot_}}, [this](const Json& reply) {
        const bool wasLoaded = isLoaded_;
        // load overwrites the levels, so the old one is remembered first.
        const int before = masteries_[std::size_t(shownMasteryIndex_)].level;
        load(reply);
        const int now = masteries_[std::size_t(shownMasteryIndex_)].level;
        // Without wasLoaded, opening the popup at level 6 would be celebrated as a rise from 0 to
        // 6.
        if (wasLoaded && now > before) showBanner(tr(masteryRules[shownMasteryIndex_].levelText, now));
        refresh();
    });
}

void MasteryPopup::load(const Json& reply) {
    isLoaded_ = true;
    // Replies are complete states, not additions. Without this reset, each new fetch would append
    // the same items again.
    masteries_ = {};
    for (const Json& piece : reply["equipList"]) {
        MasteryItem item{Item::fromItemTable(piece["resId"].toInt())};
        item.equipmentSlot = piece["pos"].toInt();
        item.countedLevel = piece["cls"].toInt();
        masteries_[Tempering].wornItems.push_back(item);
    }
    // Sorting by slot gives the pieces a fixed order on screen, whatever the order of the reply:
    // slots 3, 1, 2 become 1, 2, 3.
    std::ranges::sort(masteries_[Tempering].wornItems, {}, &MasteryItem::equipmentSlot);
    // One book becomes two entries, one counted by its level for BookFeeding and one by its
    // refLevel for BookRefining. Each goes to the front, so books A and B are shown as B and A.
    for (const Json& book : reply["gongList"])
        for (const auto& [masteryIndex, levelKey] : {std::pair{BookFeeding, "level"}, {BookRefining, "refLevel"}}) {
            MasteryItem item{Item::fromItemTable(book["resId"].toInt())};
            item.bookInstanceId = book["id"];
            item.countedLevel = book[levelKey].toInt();
            List<MasteryItem>& wornItems = masteries_[std::size_t(masteryIndex)].wornItems;
            wornItems.insert(wornItems.begin(), item);
        }
    masteries_[Tempering].level = reply["quenchLevel"].toInt();
    masteries_[BookFeeding].level = reply["gongLVLevel"].toInt();
    masteries_[BookRefining].level = reply["gongPropLevel"].toInt();
}

// The tab changes only if this returns true after all checks; until then shownMasteryIndex_ stays
// as it was. Waiting for isLoaded_ avoids a wrong message about missing items while the lists are
// still empty.
bool MasteryPopup::showMasteryIfAllowed(int masteryIndex) {
    if (!isLoaded_) return false;
    if (masteryIndex == Tempering && !checkAccess(Feature::Tempering)) return false;
    const bool hasAllItems =
        masteries_[std::size_t(masteryIndex)].wornItems.size() >= masteryRules[masteryIndex].requiredItemCount;
    if (!checkConditions(
            {{hasAllItems, errorText(masteryIndex == Tempering ? needsFourPiecesError : needsTwoBooksError)}}))
        return false;
    shownMasteryIndex_ = masteryIndex;
    refresh();
    return true;
}

void MasteryPopup::refresh() {
    const MasteryRules& rules = masteryRules[shownMasteryIndex_];
    const auto& [level, wornItems] = masteries_[std::size_t(shownMasteryIndex_)];
    const int maxLevel = maxMasteryLevel(rules);
    // Level 0 is valid and means that no level has been reached yet. A level above the table's
    // last one counts as unknown, so no bonus is looked up for it and a toast appears instead.
    const bool isLevelKnown = isLoaded_ && level >= 0 && level <= maxLevel, isMaxLevel = level >= maxLevel,
               canRise = isLevelKnown && !isMaxLevel;
    if (isLoaded_ && !isLevelKnown) showToast(tr("@chongzhisj"));
    ui.setVisible("nowNode", level > 0);
    ui.setText("nowTitle", tr(rules.levelText, level));
    ui.setText("nowLabel", isLevelKnown ? bonusText(rules, level) : "");
    ui.setText("nextTitle", !isLevelKnown ? "" : isMaxLevel ? tr(rules.maxLevelText) : tr(rules.levelText, level + 1));
    ui.setText("needLabel", canRise ? tr(rules.nextText, masteryRow(level + 1)[rules.requirementColumn]) : "");
    ui.setText("nextLabel", canRise ? bonusText(rules, level + 1) : "");
    ui.setText("hintLabel", tr(rules.hintName));

    // At the highest level the last requirement stays.
    const int needed = masteryRow(std::min(level + 1, maxLevel))[rules.requirementColumn].toInt();
    for (std::size_t i = 0; i < maxRequiredItems; ++i) {
        const std::string number = std::to_string(i + 1);
        ui.setVisible("pupil" + number, i < wornItems.size());
        if (i >= wornItems.size()) continue;
        const MasteryItem& item = wornItems[i];
        ui.setIcon("iconSprite" + number, item);
        ui.setText("nameLabel" + number, item.name(), item.color());
        // An item at 5 of 20 fills a quarter of the bar. Anything beyond the requirement stays at
        // 1, although the label still shows the real numbers, such as 25/20.
        ui.setShare("bar" + number, needed > 0 ? std::min(1.f, float(item.countedLevel) / float(needed)) : 1);
        ui.setText("shareLabel" + number, fmt::format("{}/{}", item.countedLevel, needed));
    }
}

// Tempering has a screen of its own; books are improved in popups.
void MasteryPopup::openImprovement(int itemIndex) {
    const auto& items = masteries_[std::size_t(shownMasteryIndex_)].wornItems;
    if (itemIndex >= int(items.size())) return;
    const MasteryItem& item = items[std::size_t(itemIndex)];
    if (shownMasteryIndex_ == Tempering) return checkThenOpenTempering(lineUpSlot_, item.equipmentSlot);
    OwnedItem book;
    // The player's own record is preferred. If it is not found, the Item part and the id from the
    // reply are used, and the other fields of book keep their defaults.
    if (const CheckedPointer<const OwnedItem> known = player().books().find(item.bookInstanceId)) {
        book = *known;
    } else {
        static_cast<Item&>(book) = item;
        book.instanceId = item.bookInstanceId;
    }
    // Only the server can judge which level the mastery has reached.
    const auto onImproved = [this] { fetchMasteries(); };
    shownMasteryIndex_ == BookFeeding ? openBookFeeding(*this, book, onImproved)
                                      : openBookRefining(*this, book, onImproved);
}

// Two books are what the tab shown first requires, so the popup does not open on a mastery its own
// tab check would refuse. A null hero fails the same condition before it is dereferenced.
void checkThenOpenMasteries(int lineUpSlot, std::function<void()> onClosed) {
    if (!checkAccess(Feature::Masteries)) return;
    const CheckedPointer<const LineUpHero> hero = ownLineUp().heroAt(lineUpSlot);
    if (!checkConditions({{hero && hero->wornItemsOf(ItemKind::Book).size() >= 2, errorText(needsTwoBooksError)}}))
        return;
    openPopup<MasteryPopup>(lineUpSlot).setCloseHandler(std::move(onClosed));
}

// A tapped piece comes straight here from openImprovement, so access and the four pieces are
// checked again, even if the tab has already been allowed.
void checkThenOpenTempering(int lineUpSlot, int equipmentSlot) {
    if (!checkAccess(Feature::Tempering)) return;
    const CheckedPointer<const LineUpHero> hero = ownLineUp().heroAt(lineUpSlot);
    if (!checkConditions(
            {{hero && hero->wornItemsOf(ItemKind::Equipment).size() >= 4, errorText(needsFourPiecesError)}}))
        return;
    navigator().goToScreen(ScreenId::TemperingScreen, Json::object({{"_index", lineUpSlot}, {"_pos", equipmentSlot}}));
}
