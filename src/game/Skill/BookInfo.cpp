/*
 * Shows a book in a popup and starts what the player can do with it: strengthen, refine, change or
 * take off. The constructor decides which buttons appear, and then fill writes the labels and
 * stacks the scrolled parts in the order growth, fates, introduction. The popup is not redrawn
 * after a change; takeOff and improve tell options_.changed and close it, so showing the new state
 * is up to the opener.
 */
#include "game/Skill/BookInfo.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Player/OwnLineUp.h"
#include "game/Skill/BookGrowth.h"
#include "game/Skill/Books.h"
#include "ui/BookFates.h"
#include "ui/ItemIcon.h"
#include "ui/Jumps.h"
#include "ui/Lore.h"
#include "ui/Motions.h"
#include "ui/Sections.h"
#include "ui/ThingCard.h"

namespace {

constexpr float highest = 960;

// What refining has brought, and what comes with the levels.
Lore growthOf(const Owned& book) {
    Lore lore;
    if (const auto refined = refinementOf(book, book.record["propsN"].toInt()); !refined.empty()) {
        lore.part("@Refinement");
        // A property that has not been raised yet shows a plain 0.
        for (const RefinedProperty& one : refined)
            lore.text.pieces.push_back(propertyName(one.property) +
                                       (one.times > 0 ? propertyValue(one.property, one.value()) : " 0") + "　");
        lore.text.pieces.push_back("\n");
    }
    if (Words unlocked = unlockedText(book); !unlocked.pieces.empty()) {
        lore.part("@UnlockedByLevel");
        std::ranges::move(unlocked.pieces, std::back_inserter(lore.text.pieces));
    }
    return lore;
}

}  // namespace

BookInfo::BookInfo(Options options)
    : Popup({.layout = "public/worn", .size = popupSize(highest)}), options_(std::move(options)) {
    const Owned& book = options_.book;
    ui.text("titleLabel", tr("@KungfuInfo"));
    ui.text("xiLianBtn", tr("@Refinement"));
    onTap("qiangHuBtn", [this] { improve(strengthenBook); });
    onTap("xiLianBtn", [this] { improve(refineBook); });
    onTap("takeOffBtn", [this] { takeOff(); });
    onTap("changeBtn", [this] {
        // The callback lives in options_, a member of this popup, so it is called before the popup
        // closes.
        tell(options_.change);
        close();
    });
    ui.show("qiangHuBtn", !options_.foreign && !onlyFeedsOthers(book));
    ui["qiangHuBtn"].setGrey(!canBeStrengthened(book));  // a tap still tells why
    showLock(ui["xiLianBtn"], OPENCHECK_TYPE::NeiWaiGong_JingLian);
    // A count of 0 is enough here, since what matters is whether there are properties to refine at
    // all.
    ui.show("xiLianBtn", !options_.foreign && !refinementOf(book, 0).empty());
    // Changing and taking off are offered together, if the opener has passed a callback for the
    // change.
    ui.show("changeBtn", bool(options_.change));
    ui.show("takeOffBtn", bool(options_.change));
    fill();  // the room that the buttons leave
}

void BookInfo::fill() {
    const Owned& book = options_.book;
    ui.get<ThingCard>("card").show(book, gradeNote(book.refined()));
    ui.text("levelLabel", tr("@Level", book.level));
    ui.text("valuesLabel", fmt::format("{}", fmt::join(propertiesOf(book), "\n")));
    // A wearer of 0 means that nobody wears the book, so no hero's name is asked for.
    const bool worn = book.wearer > 0 && !options_.foreign;
    ui.text("wearerLabel", worn ? tr("@EquipAt", Thing::hero(book.wearer).name()) : "");

    auto& scroll = ui.get<ScrollView>("scroll");
    const float room = scroll.size().width;
    List<std::unique_ptr<Node>> parts;
    // Parts without text are dropped here, so growthOf may return an empty one.
    const auto add = [&](Lore lore) {
        if (!lore.text.pieces.empty()) parts.push_back(storyPart(std::move(lore.text), room));
    };
    add(growthOf(book));
    std::ranges::move(fatesWith(book.id, room), std::back_inserter(parts));
    Lore introduction;
    introduction.part("@Introduction", book.describe());
    add(std::move(introduction));
    fillWith(scroll, std::move(parts));
}

void BookInfo::takeOff() {
    const Owned& book = options_.book;
    ownLineUp().takeOff(*this, ITEM_TYPE::wuxue, book.place, book.slot, [this](bool done) {
        // If the book was not taken off, the popup stays open and the opener is not told.
        if (!done) return;
        tell(options_.changed);
        close();
    });
}

// What opened it sees the book as it is then; this popup has told what was before.
template <class F>
void BookInfo::improve(const F& how) {
    // Strengthening and refining both come through here and share this callback for a completed
    // change.
    const auto changed = [this] {
        tell(options_.changed);
        close();
    };
    how(*this, options_.book, changed, [this] { run(*this, giveWay()); });
}
