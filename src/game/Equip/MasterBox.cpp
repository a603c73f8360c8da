/*
 * Shows three masters for one place in the line-up, one per tab, and leads to improving the items
 * they judge. Levels and items come from the server: ask fetches them, load rebuilds masters_ from
 * the reply, and refresh draws the page that page_ selects. Tapping an item goes through improve,
 * either to the tempering screen or to a book popup, whose result comes back to learned. The two
 * free functions at the end are the entries from outside and first check whether the player may go
 * there.
 */
#include "game/Equip/MasterBox.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Owned/Growth.h"
#include "game/Player/OwnLineUp.h"
#include "game/Skill/Books.h"
#include "net/requests/Equipment.h"
#include "ui/ItemIcon.h"
#include "ui/Jumps.h"
#include "ui/Toast.h"

namespace {

const SomeRows someLevels{"data_equipmaster_equipmaster",
                          {"que_stage", "ref_level", "arr_que_nature", "arr_que_value", "arr_str_nature",
                           "arr_str_value", "arr_ref_nature", "arr_ref_value"}};

// Numbers for errorText, used when the place has too few books or pieces.
constexpr int twoBooks = 3600006, fourPieces = 3600007;
constexpr std::size_t places = 4;

enum Page { Tempering, Strengthening, Refining };
struct Way {
    const char *needs, *properties, *values;    // columns of the masters' table
    const char *level, *next, *highest, *hint;  // texts
    std::size_t pupils;
};
// Indexed by Page, as masters_ is, so the rows must keep the enum's order. The last number is how
// many pupils a page needs before turnTo opens it.
constexpr Way ways[] = {
    {"que_stage", "arr_que_nature", "arr_que_value", "@cuiliands1", "@quanshencl", "@cuiliandsmj", "@dianjiqucl", 4},
    {"str_level", "arr_str_nature", "arr_str_value", "@qianghuads1", "@quanshenqh", "@qianghuadsmj", "@dianjiquqh", 2},
    {"ref_level", "arr_ref_nature", "arr_ref_value", "@jingliands1", "@quanshenjl1", "@jingliandsmj", "@dianjiqujl", 2},
};

Value rowOf(int level) {
    return table("data_equipmaster_equipmaster").find(level);
}

// Counts up from level 1 and stops at the first row without properties. If rows 1 to 5 list some
// and row 6 does not, the result is 5, even if later rows had some again.
int highest(const Way& way) {
    int level = 0;
    while (rowOf(level + 1)[way.properties].size() > 0) ++level;
    return level;
}

std::string bonuses(const Way& way, int level) {
    const Value row = rowOf(level), ids = row[way.properties];
    List<std::string> all;
    for (int i = 0; i < int(ids.size()); ++i)
        all.push_back(
            propertyText(ids[i].toInt(), row[way.values][i].toDouble(), {.decimals = 0, .round = PropertyStyle::Up}));
    return fmt::format("{}", fmt::join(all, "\n"));
}

}  // namespace

MasterBox::MasterBox(Options options) : Popup({.layout = "equip/master"}), place_(options.place) {
    tabs(
        {"tab1", "tab2", "tab3"}, [this](int tab) { return turnTo(tab); }, page_);
    for (int i = 0; i < int(places); ++i) onTap(fmt::format("pupil{}", i + 1), [this, i] { improve(i); });
    refresh();
    ask();
}

void MasterBox::ask() {
    fetch(*this, request::masterLevels, {{"order", place_}}, [this](const Value& reply) {
        // The old level must be read before load replaces masters_. A banner appears only if the
        // level rose since an earlier reply, such as from 3 to 4; the first reply has nothing to
        // compare with.
        const bool knew = known_;
        const int before = masters_[std::size_t(page_)].level;
        load(reply);
        const int now = masters_[std::size_t(page_)].level;
        if (knew && now > before) banner(tr(ways[page_].level, now));
        refresh();
    });
}

void MasterBox::load(const Value& reply) {
    known_ = true;
    // Emptied first, since a later reply would otherwise add the same pupils again.
    masters_ = {};
    for (const Value& piece : reply["equipList"]) {
        Pupil pupil{Thing::item(piece["resId"].toInt())};
        pupil.object = piece["pos"];  // its slot
        pupil.value = piece["cls"].toInt();
        masters_[Tempering].pupils.push_back(pupil);
    }
    std::ranges::sort(masters_[Tempering].pupils, {}, [](const Pupil& pupil) { return Value(pupil.object).toInt(); });
    // Each book becomes a pupil on two pages, with its level on one and its refLevel on the other.
    for (const Value& book : reply["gongList"])
        for (const auto& [page, value] : {std::pair{Strengthening, "level"}, {Refining, "refLevel"}}) {
            Pupil pupil{Thing::item(book["resId"].toInt())};
            pupil.object = book["id"];
            pupil.value = book[value].toInt();
            // Inserting at the front turns the reply's order round: books A and B end up as B, A.
            masters_[std::size_t(page)].pupils.insert(masters_[std::size_t(page)].pupils.begin(), pupil);
        }
    masters_[Tempering].level = reply["quenchLevel"].toInt();
    masters_[Strengthening].level = reply["gongLVLevel"].toInt();
    masters_[Refining].level = reply["gongPropLevel"].toInt();
}

bool MasterBox::turnTo(int page) {
    // Before the first reply the pupils cannot be counted, so no page can be turned. Each refusal
    // leaves page_ as it was.
    if (!known_) return false;
    if (page == Tempering && !mayOpen(OPENCHECK_TYPE::ZHUANGBEICULIAN)) return false;
    const bool complete = masters_[std::size_t(page)].pupils.size() >= ways[page].pupils;
    if (!mayGrow({{complete, errorText(page == Tempering ? fourPieces : twoBooks)}})) return false;
    page_ = page;
    refresh();
    return true;
}

void MasterBox::refresh() {
    const Way& way = ways[page_];
    const auto& [level, pupils] = masters_[std::size_t(page_)];
    const int most = highest(way);
    // With most at 5, level 3 rises, and the texts compare 3 with 4. Level 5 is the last, so it
    // shows its own bonuses and no next ones. A level below 0 or above 5 counts as not known,
    // which leaves the bonuses blank.
    const bool known = known_ && level >= 0 && level <= most, last = level >= most, rises = known && !last;
    if (known_ && !known) toast(tr("@chongzhisj"));
    ui.show("nowNode", level > 0);
    ui.text("nowTitle", tr(way.level, level));
    ui.text("nowLabel", known ? bonuses(way, level) : "");
    ui.text("nextTitle", !known ? "" : last ? tr(way.highest) : tr(way.level, level + 1));
    ui.text("needLabel", rises ? tr(way.next, rowOf(level + 1)[way.needs]) : "");
    ui.text("nextLabel", rises ? bonuses(way, level + 1) : "");
    ui.text("hintLabel", tr(way.hint));

    const int needed = rowOf(std::min(level + 1, most))[way.needs].toInt();  // what follows the last is out of reach
    for (std::size_t i = 0; i < places; ++i) {
        const std::string number = std::to_string(i + 1);
        // The pages differ in their number of pupils, so nodes beyond the list are hidden.
        ui.show("pupil" + number, i < pupils.size());
        if (i >= pupils.size()) continue;
        const Pupil& pupil = pupils[i];
        ui.icon("iconSprite" + number, pupil);
        ui.text("nameLabel" + number, pupil.name(), pupil.color());
        // A value of 30 with 40 needed fills the bar to 0.75, and a value above 40 stops at 1. If
        // nothing is needed the bar is full, which also avoids dividing by zero.
        ui.share("bar" + number, needed > 0 ? std::min(1.f, float(pupil.value) / float(needed)) : 1);
        ui.text("shareLabel" + number, fmt::format("{}/{}", pupil.value, needed));
    }
}

// A piece is tempered on a screen of its own, a book gets better in a popup.
void MasterBox::improve(int index) {
    const auto& pupils = masters_[std::size_t(page_)].pupils;
    if (index >= int(pupils.size())) return;
    const Pupil& pupil = pupils[std::size_t(index)];
    if (page_ == Tempering) return openTempering(place_, Value(pupil.object).toInt(1));
    Owned book;
    if (const Maybe<const Owned> known = player().books().find(pupil.object)) {
        book = *known;
    } else {
        // This copies only the Thing part of the pupil. Its object is a member of Pupil itself and
        // has to be set separately.
        static_cast<Thing&>(book) = pupil;
        book.object = pupil.object;
    }
    const auto changed = [this, index] { learned(index); };
    page_ == Strengthening ? strengthenBook(*this, book, changed) : refineBook(*this, book, changed);
}

// Once all are good enough their master rises, one level at a time. What counts as refined only the server knows.
void MasterBox::learned(int index) {
    if (page_ == Refining) return ask();
    auto& [level, pupils] = masters_[std::size_t(page_)];
    // The new level comes from the player's own books. If the book is not among them, the pupil
    // keeps its old value.
    if (const Maybe<const Owned> book = player().books().find(pupils[std::size_t(index)].object))
        pupils[std::size_t(index)].value = book->level;
    const int needed = rowOf(level + 1)[ways[page_].needs].toInt();
    const bool ready = std::ranges::all_of(pupils, [=](const Pupil& pupil) { return pupil.value >= needed; });
    // The comparison with the highest level keeps the master from rising past the last row that
    // has properties.
    if (ready && level < highest(ways[page_])) {
        ++level;
        banner(tr(ways[page_].level, level));
    }
    refresh();
}

// Two worn wuxue items are required because the popup starts on page 1, Strengthening, which needs
// two pupils. A place without a hero fails the same check and gives the same text.
void openMasters(int place, std::function<void()> closed) {
    if (!mayOpen(OPENCHECK_TYPE::QIANGHUADASHI)) return;
    const Maybe<const LineUpHero> hero = ownLineUp().at(place);
    if (!mayGrow({{hero && hero->worn(ITEM_TYPE::wuxue).size() >= 2, errorText(twoBooks)}})) return;
    openPopup<MasterBox>({.place = place}).onClosed(std::move(closed));
}

// Changes the game state instead of opening a popup, and hands over place and slot as _index and
// _pos. The hero is tested before his items are counted, so an empty place is refused and not
// dereferenced.
void openTempering(int place, int slot) {
    if (!mayOpen(OPENCHECK_TYPE::ZHUANGBEICULIAN)) return;
    const Maybe<const LineUpHero> hero = ownLineUp().at(place);
    if (!mayGrow({{hero && hero->worn(ITEM_TYPE::zhuangbei).size() >= 4, errorText(fourPieces)}})) return;
    navigator().changeState(GAME_STATE::STATE_CULIAN_MAIN, Value::object({{"_index", place}, {"_pos", slot}}));
}
