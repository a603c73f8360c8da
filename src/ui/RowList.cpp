/*
 * Builds and refills the rows of a list through callbacks that it hands to a `ListView`.
 * `attachTo` makes these callbacks around one shared options object, loads the records and passes
 * everything to the list, and from then on `refresh` and `refreshRecord` load again before they
 * tell the list to update. The callbacks read the record count and the restore flag from that
 * shared object, so a change made here reaches them at once. Scroll offsets go to the player's
 * data for lists with a key, and otherwise to a shared service by layout name.
 */
#include "ui/RowList.h"

#include "data/NoticeNames.h"
#include "data/Player.h"
#include "engine/AudioPlayer.h"
#include "engine/Clock.h"
#include "engine/Layout.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "ui/Badges.h"
#include "ui/ScrollOffsets.h"
#include "ui/UiController.h"

namespace {

// A row is as large as its layout.
struct Row : Node {
    void onChildSizeOrVisibilityChanged() override {
        if (children().empty()) return;
        Node& layout = *children().front();
        setSize(layout.size());
        layout.place({.parentAnchor = Point{0.5f, 0.5f}});
    }
    Ui ui;
    // The record that the row shows now. `fillRow` changes it when the row is reused, so tap
    // handlers read it at the tap instead of keeping a copy.
    int index = 0;
};

// The scroll offsets of lists without a key, by their row layouts. Saved offsets are used until the player touches the
// screen.
struct ScrollOffsets {
    std::map<std::string, Point> current, saved;
    double savedAt = 0;
};

ScrollOffsets& scrollOffsets() {
    return context().service<ScrollOffsets>();
}

// Horizontal lists are only as high as their rows, so that their arrows are placed beside them.
WeakRef<Node> addArrow(ListView& list, const char* pictureName, Point edge) {
    if (list.isVertical()) {
        Node& arrow = list.makeChild<Picture>(pictureName);
        arrow.place({.parentAnchor = edge, .anchor = edge, .zOrder = 3});
        return arrow;
    }
    // The list's parent holds these arrows, so the edge is converted to its coordinates. With a
    // box at x 100 that is 400 wide, edge 1 gives x 500 and anchor 0, so that the arrow begins
    // where the list ends. Edge 0 gives x 100 and anchor 1, so that it ends where the list begins.
    const Rect box = list.unrotatedBoundsInParent();
    Node& arrow = list.parent()->makeChild<Picture>(pictureName);
    arrow.place({.offset = Point{box.x + edge.x * box.width, box.y + edge.y * box.height},
                 .anchor = Point{1 - edge.x, 0.5f},
                 .zOrder = 3});
    return arrow;
}

}  // namespace

void saveScrollOffsetsForRebuild() {
    scrollOffsets().saved = scrollOffsets().current;
    scrollOffsets().savedAt = theClock().realSecondsSinceStart();
}

void RowListBase::attachTo(Node& list, BaseOptions options) {
    auto* const view = dynamic_cast<ListView*>(&list);
    // Compared before `listView_` is overwritten. Attaching the same list again must not register
    // the notice handlers at the end a second time.
    const bool wasAttached = view && view == listView_.get();
    listView_ = view;
    if (!listView_) return;
    // The callbacks share ownership of the options, so these stay valid for them even after
    // another `attachTo` has replaced `options_`.
    options_ = std::make_shared<BaseOptions>(std::move(options));

    ListView::RowSource rows;
    rows.rowCount = [options = options_] { return options->recordCount; };
    rows.makeRow = [options = options_, view = listView_] {
        auto row = std::make_unique<Row>();
        // Rows fill the list if there is only one column.
        const Size fullSize = options->columnCount == 1 ? view->size() : Size{};
        // The side along the scroll direction is passed as 0. A vertical list of 300 by 500 with
        // one column gives {300, 0}, and with several columns both sides are 0.
        const Size rowSize = view->isVertical() ? Size{fullSize.width, 0} : Size{0, fullSize.height};
        auto layout = loadLayout(options->layout, row->ui, {.sizeOverride = rowSize});
        row->addChild(std::move(layout));
        row->onChildSizeOrVisibilityChanged();
        // `onTap` points into the options' own list of handlers. The captured `options` keeps that
        // list alive, and its entries must not be moved once rows exist.
        for (const auto& [name, handler] : options->onPartTap)
            makeTappable(row->ui[name],
                         [options, view, row = row.get(), onTap = &handler] {
                             // The whole list is blocked while the handler runs, since the row may show another record
                             // soon.
                             if (view) view->runHandlerAndTrackControl([&] { (*onTap)(row->index); });
                         },
                         {.soundName = sfx::confirm});
        return row;
    };
    rows.fillRow = [options = options_](Node& node, int index) {
        auto& row = static_cast<Row&>(node);
        row.index = index;
        options->fillRow(row.ui, index);
    };
    if (options_->onRowTap)
        rows.onRowTap = [options = options_, view = listView_](int index, Node&, ScenePoint) {
            audio().play(sfx::confirm);
            view->runHandlerAndTrackControl([&] { options->onRowTap(index); });
        };
    rows.rowsPerLine = options_->columnCount;
    rows.rowGap = options_->gap;
    if (!options_->emptyText.empty()) listView_->setEmptyText(options_->emptyText);
    listView_->onScroll([options = options_, view = listView_.get()] {
        // A list with a key stores its offset only after the restore was tried. Otherwise,
        // scrolling while the list still waits for its records would overwrite the offset of the
        // last visit.
        if (options->lastVisitOffsetKey.empty())
            scrollOffsets().current[options->layout] = view->offset();
        else if (options->wasOffsetRestored)
            player().scrollOffsets()[options->lastVisitOffsetKey] = view->offset();
        if (options->onScrolled) options->onScrolled();
        updateArrowsAndBadges(*view, *options);
    });
    if (options_->hasArrows) {
        // Arrows of vertical lists are in the corners, and those of horizontal ones at the ends.
        const bool isVertical = listView_->isVertical();
        options_->backArrow = addArrow(*listView_, isVertical ? "arrow/up?w=34&h=34" : "arrow/left?w=26&h=26",
                                       isVertical ? Point{1, 1} : Point{0, 0.6f});
        options_->forwardArrow = addArrow(*listView_, isVertical ? "arrow/down?w=34&h=34" : "arrow/right?w=26&h=26",
                                          isVertical ? Point{1, 0} : Point{1, 0.6f});
    }
    // The count must be loaded before `setRows`, because the list asks for it through `rowCount`.
    options_->recordCount = options_->reloadRecords();
    listView_->setRows(std::move(rows));
    // Drops what an earlier list with this layout left behind, so that a snapshot contains an
    // offset only if this list has scrolled since. It comes before the restore, which may scroll
    // the list again.
    scrollOffsets().current.erase(options_->layout);
    restoreScrollOffsetOnce();
    updateArrowsAndBadges(*listView_, *options_);
    if (wasAttached) return;
    // The guide points at rows, which must not move then.
    listView_->onNotice(NoticeKey::lockListScrolling, [view] { view->setBounces(false); });
    listView_->onNotice(NoticeKey::unlockListScrolling, [view] { view->setBounces(true); });
}

// Many lists are empty until a reply arrives, so that this waits for the first rows.
void RowListBase::restoreScrollOffsetOnce() {
    // Without records the flag stays false, so that a later `refresh` tries again.
    if (options_->wasOffsetRestored || options_->recordCount == 0) return;
    options_->wasOffsetRestored = true;
    if (options_->lastVisitOffsetKey.empty()) {
        // `extract` also removes the entry, so that it serves one list at most. If it was saved at
        // second 10 and the last touch began at 9, it is applied; after a touch at 12 it is
        // dropped.
        const auto savedOffset = scrollOffsets().saved.extract(options_->layout);
        if (savedOffset && scenes().lastTouchStartedAtRealSeconds() <= scrollOffsets().savedAt)
            listView_->setOffset(savedOffset.mapped());
        return;
    }
    const auto& offsets = player().scrollOffsets();
    if (const auto offset = offsets.find(options_->lastVisitOffsetKey); offset != offsets.end())
        listView_->setOffset(offset->second);
}

void RowListBase::refresh(ScrollReset scrollReset) {
    if (!listView_) return;
    options_->recordCount = options_->reloadRecords();
    listView_->refreshRows(scrollReset);
    restoreScrollOffsetOnce();
    updateArrowsAndBadges(*listView_, *options_);
}

// Static, since the scroll callback calls it with its own view and options and holds no `this`.
void RowListBase::updateArrowsAndBadges(const ListView& view, const BaseOptions& options) {
    constexpr float barely = 4;
    if (!options.backArrow || !options.forwardArrow) return;
    // Lists scroll in one direction only, so that one of the coordinates is 0.
    const auto scrollDistance = [](Point at) { return at.x + at.y; };
    // With a maximum offset of 600, the back arrow shows above 4 and the forward arrow below 596,
    // so tiny offsets at either end do not make them flicker.
    options.backArrow->setVisible(scrollDistance(view.offset()) > barely);
    options.forwardArrow->setVisible(scrollDistance(view.offset()) < scrollDistance(view.maxOffset()) - barely);
    if (!options.needsArrowBadge) return;
    int waitingBefore = 0, waitingAfter = 0;
    bool isAfterVisibleRows = false;
    // Visible rows separate the two counts and are not counted themselves. If rows 3 to 5 of 10
    // are visible, 0 to 2 count for the back arrow and 6 to 9 for the forward arrow.
    for (int i = 0; i < options.recordCount; ++i) {
        if (view.visibleRowAt(i)) {
            isAfterVisibleRows = true;
        } else if (options.needsArrowBadge(i)) {
            int& count = isAfterVisibleRows ? waitingAfter : waitingBefore;
            ++count;
        }
    }
    constexpr Point overTheTip{-13, 6};
    setBadge(*options.backArrow, waitingBefore, BadgeStyle::Dot, overTheTip);
    setBadge(*options.forwardArrow, waitingAfter, BadgeStyle::Dot, overTheTip);
}

void RowListBase::refreshRecord(int rowIndex) {
    if (!listView_) return;
    // The records are loaded first, then `exchange` stores the new count and returns the old one.
    // If it went from 8 to 7, the indices may have shifted, so one row is not enough.
    const int oldCount = std::exchange(options_->recordCount, options_->reloadRecords());
    if (options_->recordCount == oldCount)
        listView_->refreshRow(rowIndex);
    else
        listView_->refreshRows();
}

void RowListBase::scrollToRow(int rowIndex, ScrollMotion motion) {
    if (listView_) listView_->scrollToRow(rowIndex, motion);
}

// Use the result at once and do not keep it, since the row may be filled with another record
// later.
Ui* RowListBase::visibleRowUi(int rowIndex) const {
    Node* row = listView_ ? listView_->visibleRowAt(rowIndex) : nullptr;
    return row ? &static_cast<Row*>(row)->ui : nullptr;
}
