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

const OptionalColumns someLevels{"data_equipmaster_equipmaster",
                                 {"que_stage", "ref_level", "arr_que_nature", "arr_que_value", "arr_str_nature",
                                  "arr_str_value", "arr_ref_nature", "arr_ref_value"}};

constexpr int twoBooks = 3600006, fourPieces = 3600007;
constexpr std::size_t places = 4;

enum Page { Tempering, Strengthening, Refining };
struct Way {
    // Columns of the masters' table.
    const char *needs, *properties, *values;
    // Names of texts.
    const char *level, *next, *highest, *hint;
    std::size_t pupils;
};
constexpr Way ways[] = {
    {"que_stage", "arr_que_nature", "arr_que_value", "@cuiliands1", "@quanshencl", "@cuiliandsmj", "@dianjiqucl", 4},
    {"str_level", "arr_str_nature", "arr_str_value", "@qianghuads1", "@quanshenqh", "@qianghuadsmj", "@dianjiquqh", 2},
    {"ref_level", "arr_ref_nature", "arr_ref_value", "@jingliands1", "@quanshenjl1", "@jingliandsmj", "@dianjiqujl", 2},
};

Json rowOf(int level) {
    return table("data_equipmaster_equipmaster").find(level);
}

int highest(const Way& way) {
    int level = 0;
    while (rowOf(level + 1)[way.properties].size() > 0) ++level;
    return level;
}

std::string bonuses(const Way& way, int level) {
    const Json row = rowOf(level), ids = row[way.properties];
    List<std::string> all;
    for (int i = 0; i < int(ids.size()); ++i)
        all.push_back(propertyText(ids[i].toInt(), row[way.values][i].toDouble(),
                                   {.percentDecimals = 0, .rounding = PropertyFormat::Up}));
    return fmt::format("{}", fmt::join(all, "\n"));
}

}  // namespace

MastersPopup::MastersPopup(Options options) : Popup({.layout = "equip/master"}), lineUpSlot_(options.lineUpSlot) {
    tabs(
        {"tab1", "tab2", "tab3"}, [this](int tab) { return showMaster(tab); }, masterIndex_);
    for (int i = 0; i < int(places); ++i) onTap(fmt::format("pupil{}", i + 1), [this, i] { openImprovement(i); });
    refresh();
    fetchMasters();
}

void MastersPopup::fetchMasters() {
    fetchWithRetries(*this, request::masterLevels, {{"order", lineUpSlot_}}, [this](const Json& reply) {
        const bool knew = isLoaded_;
        const int before = masters_[std::size_t(masterIndex_)].level;
        load(reply);
        const int now = masters_[std::size_t(masterIndex_)].level;
        if (knew && now > before) showBanner(tr(ways[masterIndex_].level, now));
        refresh();
    });
}

void MastersPopup::load(const Json& reply) {
    isLoaded_ = true;
    masters_ = {};
    for (const Json& piece : reply["equipList"]) {
        RequiredItem pupil{Item::byId(piece["resId"].toInt())};
        pupil.object = piece["pos"];
        pupil.level = piece["cls"].toInt();
        masters_[Tempering].requiredItems.push_back(pupil);
    }
    std::ranges::sort(masters_[Tempering].requiredItems, {},
                      [](const RequiredItem& pupil) { return Json(pupil.object).toInt(); });
    for (const Json& book : reply["gongList"])
        for (const auto& [page, value] : {std::pair{Strengthening, "level"}, {Refining, "refLevel"}}) {
            RequiredItem pupil{Item::byId(book["resId"].toInt())};
            pupil.object = book["id"];
            pupil.level = book[value].toInt();
            masters_[std::size_t(page)].requiredItems.insert(masters_[std::size_t(page)].requiredItems.begin(), pupil);
        }
    masters_[Tempering].level = reply["quenchLevel"].toInt();
    masters_[Strengthening].level = reply["gongLVLevel"].toInt();
    masters_[Refining].level = reply["gongPropLevel"].toInt();
}

bool MastersPopup::showMaster(int masterIndex) {
    if (!isLoaded_) return false;
    if (masterIndex == Tempering && !checkAccess(Feature::Tempering)) return false;
    const bool complete = masters_[std::size_t(masterIndex)].requiredItems.size() >= ways[masterIndex].pupils;
    if (!checkGates({{complete, errorText(masterIndex == Tempering ? fourPieces : twoBooks)}})) return false;
    masterIndex_ = masterIndex;
    refresh();
    return true;
}

void MastersPopup::refresh() {
    const Way& way = ways[masterIndex_];
    const auto& [level, pupils] = masters_[std::size_t(masterIndex_)];
    const int most = highest(way);
    const bool known = isLoaded_ && level >= 0 && level <= most, last = level >= most, rises = known && !last;
    if (isLoaded_ && !known) showToast(tr("@chongzhisj"));
    ui.setVisible("nowNode", level > 0);
    ui.setText("nowTitle", tr(way.level, level));
    ui.setText("nowLabel", known ? bonuses(way, level) : "");
    ui.setText("nextTitle", !known ? "" : last ? tr(way.highest) : tr(way.level, level + 1));
    ui.setText("needLabel", rises ? tr(way.next, rowOf(level + 1)[way.needs]) : "");
    ui.setText("nextLabel", rises ? bonuses(way, level + 1) : "");
    ui.setText("hintLabel", tr(way.hint));

    const int needed =
        rowOf(std::min(level + 1, most))[way.needs].toInt();  // At the highest level the last requirement stays.
    for (std::size_t i = 0; i < places; ++i) {
        const std::string number = std::to_string(i + 1);
        ui.setVisible("pupil" + number, i < pupils.size());
        if (i >= pupils.size()) continue;
        const RequiredItem& pupil = pupils[i];
        ui.setIcon("iconSprite" + number, pupil);
        ui.setText("nameLabel" + number, pupil.name(), pupil.color());
        ui.setShare("bar" + number, needed > 0 ? std::min(1.f, float(pupil.level) / float(needed)) : 1);
        ui.setText("shareLabel" + number, fmt::format("{}/{}", pupil.level, needed));
    }
}

// Tempering has a screen of its own; books are improved in popups.
void MastersPopup::openImprovement(int itemIndex) {
    const auto& pupils = masters_[std::size_t(masterIndex_)].requiredItems;
    if (itemIndex >= int(pupils.size())) return;
    const RequiredItem& pupil = pupils[std::size_t(itemIndex)];
    if (masterIndex_ == Tempering) return openTempering(lineUpSlot_, Json(pupil.object).toInt(1));
    OwnedItem book;
    if (const CheckedPointer<const OwnedItem> known = player().books().find(pupil.object)) {
        book = *known;
    } else {
        static_cast<Item&>(book) = pupil;
        book.instanceId = pupil.object;
    }
    const auto changed = [this, itemIndex] { showGains(itemIndex); };
    masterIndex_ == Strengthening ? openBookFeeding(*this, book, changed) : openBookRefining(*this, book, changed);
}

// The master rises by one level when all required items are good enough. Refining is the exception: only the server can
// judge it, so the masters are fetched again.
void MastersPopup::showGains(int masterIndex) {
    if (masterIndex_ == Refining) return fetchMasters();
    auto& [level, pupils] = masters_[std::size_t(masterIndex_)];
    if (const CheckedPointer<const OwnedItem> book = player().books().find(pupils[std::size_t(masterIndex)].object))
        pupils[std::size_t(masterIndex)].level = book->level;
    const int needed = rowOf(level + 1)[ways[masterIndex_].needs].toInt();
    const bool ready = std::ranges::all_of(pupils, [=](const RequiredItem& pupil) { return pupil.level >= needed; });
    if (ready && level < highest(ways[masterIndex_])) {
        ++level;
        showBanner(tr(ways[masterIndex_].level, level));
    }
    refresh();
}

void openMasters(int lineUpSlot, std::function<void()> onClosed) {
    if (!checkAccess(Feature::StrengtheningMasters)) return;
    const CheckedPointer<const LineUpHero> hero = ownLineUp().heroAt(lineUpSlot);
    if (!checkGates({{hero && hero->wornItem(ItemKind::Book).size() >= 2, errorText(twoBooks)}})) return;
    openPopup<MastersPopup>({.lineUpSlot = lineUpSlot}).onClosed(std::move(onClosed));
}

void openTempering(int lineUpSlot, int equipmentSlot) {
    if (!checkAccess(Feature::Tempering)) return;
    const CheckedPointer<const LineUpHero> hero = ownLineUp().heroAt(lineUpSlot);
    if (!checkGates({{hero && hero->wornItem(ItemKind::Equipment).size() >= 4, errorText(fourPieces)}})) return;
    navigator().goToScreen(ScreenId::TemperingScreen, Json::object({{"_index", lineUpSlot}, {"_pos", equipmentSlot}}));
}
