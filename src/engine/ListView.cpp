/*
 * Shows a long list with a few row nodes that pass from one index to another. `refreshRows` asks
 * the source for the row count, gives new rows an estimated length and computes where each line
 * starts. `updateVisibleContent` finds the range of visible indices, frees the slots outside it
 * and fills the rest. Filling measures a row, and `applyMeasuredLengths` then corrects the line
 * starts, the content size and the scroll offset. Because a node can change its row during a
 * touch, each step that refills, hides or destroys rows also checks whether the touch must be
 * cancelled.
 */
#include "engine/ListView.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/LayoutElement.h"
#include "engine/Palette.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"

namespace {

constexpr std::size_t maxSpareRows = 2;  // The number of free rows that `refreshRows` keeps.

// All texts and picture names in a row. Two rows that look different have different results.
std::string appearanceOf(const Node& node) {
    if (!node.isVisible()) return {};
    // The line end keeps the texts "a", "bc" apart from "ab", "c".
    std::string appearance = node.displayedText() + '\n';
    if (const auto* picture = dynamic_cast<const Picture*>(&node)) appearance += picture->pictureName();
    for (const auto& child : node.children()) appearance += appearanceOf(*child);
    return appearance;
}

}  // namespace

ListView::ListView(Size size, ScrollDirection direction) : Scroller(size, direction) {}

void ListView::setRows(RowSource rowSource) {
    for (const Slot& slot : slots_) {
        if (!slot.row) continue;
        // Must come before `destroy`, since the test needs the row's node.
        if (isRowTouched(*slot.row)) scenes().cancelTouch();
        slot.row->destroy();
    }
    slots_.clear();
    // Makes `refreshRows` measure a row of the new source.
    unfilledRowSize_ = {};
    estimatedRowLengths_.clear();
    rowSource_ = std::move(rowSource);
    refreshRows(ScrollReset::ToStart);
}

void ListView::setEmptyText(std::string text) {
    if (!emptyText_) emptyText_ = &makeChild<Text>();
    emptyText_->setStyle({.color = paletteColor("note")});
    emptyText_->setText(std::move(text));
    updateEmptyText();
}

void ListView::updateEmptyText() {
    if (!emptyText_) return;
    emptyText_->setVisible(rowCount_ == 0);
    emptyText_->place({.parentAnchor = Point{0.5f, 0.5f}});
}

void ListView::refreshRows(ScrollReset scrollReset) {
    // A missing callback or a negative count gives an empty list.
    rowCount_ = rowSource_.rowCount ? std::max(0, rowSource_.rowCount()) : 0;
    // The measured node stays a spare one, so a visible row can take it over.
    if (unfilledRowSize_ == Size{} && rowCount_ > 0) unfilledRowSize_ = spareOrNewSlot().row->size();
    // Rows that remain keep their measured lengths; only added ones get the estimate.
    estimatedRowLengths_.resize(std::size_t(rowCount_), lengthAlongList(unfilledRowSize_));
    // Forces visible rows to be filled again even if they keep their slots.
    for (Slot& slot : slots_) slot.isUpToDate = false;
    updateContentSizeAndRows(scrollReset);
    std::size_t spareCount = 0;
    std::erase_if(slots_, [&](const Slot& slot) {
        // Only free slots reach the counter, so with four of them the first two stay and the other
        // two go.
        if (slot.rowIndex >= 0 || ++spareCount <= maxSpareRows) return false;
        if (slot.row) slot.row->destroy();
        return true;
    });
    updateEmptyText();
}

void ListView::updateContentSizeAndRows(ScrollReset scrollReset) {
    const float length = computeLineStarts();
    // Set only during `setContentSize`, so that lengths applied meanwhile keep the list at its
    // end.
    isJumpingToEnd_ = scrollReset == ScrollReset::ToEnd;
    setContentSize(isVertical() ? Size{size().width, length} : Size{length, size().height}, scrollReset);
    isJumpingToEnd_ = false;
}

// With one row per line, lengths 50 and 70, a gap of 10 and padding of 5 at both ends, the lines
// start at 5 and 65. The gap after the last line is taken off again, so the result is 140.
float ListView::computeLineStarts() {
    const Edges& edge = rowSource_.padding;
    float position = isVertical() ? edge.top : edge.left;
    lineStarts_.clear();
    for (int index = 0; index < rowCount_;) {
        lineStarts_.push_back(position);
        // At least 1, so that a row without any length still takes up space.
        float lineLength = 1;
        for (int i = 0; i < rowsPerLine() && index < rowCount_; ++i, ++index)
            lineLength = std::max(lineLength, lengthAlongList(estimatedRowSize(index)));
        position += lineLength + rowSource_.rowGap;
    }
    if (rowCount_ > 0) position -= rowSource_.rowGap;
    return position + (isVertical() ? edge.bottom : edge.right);
}

Size ListView::estimatedRowSize(int index) const {
    const float length = estimatedRowLengths_[std::size_t(index)];
    return isVertical() ? Size{unfilledRowSize_.width, length} : Size{length, unfilledRowSize_.height};
}

Rect ListView::estimatedRowRect(int index) const {
    const Size row = estimatedRowSize(index);
    const Edges& edge = rowSource_.padding;
    const float start = lineStarts_[std::size_t(index / rowsPerLine())];
    const float available =
        isVertical() ? size().width - edge.left - edge.right : size().height - edge.top - edge.bottom;
    // Each column includes one gap. With 320 available, three rows per line and a gap of 10, a
    // column is 110. A row 80 wide then has a surplus of 20 and is centred by starting 10 into its
    // column; a row that is too wide starts at the column's edge.
    const float column = (available + rowSource_.rowGap) / float(rowsPerLine());
    const float surplus = column - rowSource_.rowGap - (isVertical() ? row.width : row.height);
    const float across = column * float(index % rowsPerLine()) + std::max(0.f, surplus / 2);
    const float x = isVertical() ? edge.left + across : start, y = isVertical() ? start : edge.top + across;
    // Line starts count from the top, but y counts from the bottom: in content 500 high, a row of
    // height 50 starting at 65 gets y = 385.
    return {x, content().size().height - y - row.height, row.width, row.height};
}

// Reuses the rows that have left the view for those that have entered it.
void ListView::updateVisibleContent() {
    const float from = isVertical() ? offset().y : offset().x, to = from + lengthAlongList(size());
    const auto begin = lineStarts_.begin(), end = lineStarts_.end();
    const int first = std::max(0, int(std::upper_bound(begin, end, from) - begin) - 1) * rowsPerLine();
    // A line that starts exactly at `to` is left out.
    const int last = std::min(rowCount_, int(std::lower_bound(begin, end, to) - begin) * rowsPerLine());

    // Drops slots whose node was destroyed or moved elsewhere, as it can't be reused.
    std::erase_if(slots_, [&](const Slot& slot) { return !slot.row || slot.row->parent() != &content(); });
    // All slots are freed before any is filled, so that entering rows can reuse them.
    for (Slot& slot : slots_)
        if (slot.rowIndex < first || slot.rowIndex >= last) slot.rowIndex = -1;
    for (int index = first; index < last && index < rowCount_; ++index) {
        Slot* slot = findSlotOfRow(index);
        // May move all slots in memory, so the pointer is looked up anew for each index.
        if (!slot) slot = &spareOrNewSlot();
        if (slot->rowIndex != index || !slot->isUpToDate) fillSlot(*slot, index);
    }
    // Hides only what is still free after filling. For reused rows, `fillSlot` decides about the
    // touch.
    for (const Slot& slot : slots_) {
        if (slot.rowIndex >= 0 || !slot.row) continue;
        slot.row->setVisible(false);
        if (isRowTouched(*slot.row)) scenes().cancelTouch();
    }
    applyMeasuredLengths();
}

// Corrects the content after estimated row lengths turned out wrong. The visible rows stay where they are on the
// screen, and a list that was at its end stays there.
void ListView::applyMeasuredLengths() {
    if (!std::exchange(hasUnappliedMeasuredLengths_, false)) return;
    Axis& axis = isVertical() ? yAxis_ : xAxis_;
    // A scroll under way counts by its target, so a list still moving towards its end is treated
    // as being there.
    const bool isAtEnd = isJumpingToEnd_ || (!isDragging_ && axis.canScroll() &&
                                             axis.targetOffset.value_or(axis.offset) >= axis.maxOffset);
    // This line is the anchor: if it started at 120 and now starts at 135, the offset grows by 15
    // too. Without such a line nothing shifts.
    const auto firstVisibleLine =
        std::size_t(std::lower_bound(lineStarts_.begin(), lineStarts_.end(), axis.offset) - lineStarts_.begin());
    const float previousStart = firstVisibleLine < lineStarts_.size() ? lineStarts_[firstVisibleLine] : 0;
    const float length = computeLineStarts(),
                shift = firstVisibleLine < lineStarts_.size() ? lineStarts_[firstVisibleLine] - previousStart : 0;
    axis.setOffsetKeepingSpeed(axis.offset + shift);
    if (axis.targetOffset) axis.targetOffset = isAtEnd ? length : *axis.targetOffset + shift;
    // Must precede the positioning, which depends on the height of the content.
    content().setSize(isVertical() ? Size{size().width, length} : Size{length, size().height});
    for (const Slot& slot : slots_)
        if (slot.rowIndex >= 0 && slot.row) positionRow(*slot.row, slot.rowIndex);
    setContentSize(content().size(), isAtEnd && !axis.targetOffset ? ScrollReset::ToEnd : ScrollReset::None);
}

void ListView::positionRow(Node& row, int index) const {
    const Rect box = estimatedRowRect(index);
    // The position is that of the anchor: a box at x 100, 80 wide, with anchor 0.5 gives 140.
    row.setPosition({box.x + row.anchor().x * box.width, box.y + row.anchor().y * box.height});
}

const ListView::Slot* ListView::findSlotOfRow(int index) const {
    const auto found =
        std::find_if(slots_.begin(), slots_.end(), [&](const Slot& slot) { return slot.rowIndex == index; });
    // Free slots have index -1, so a negative index must not match them.
    return index < 0 || found == slots_.end() ? nullptr : &*found;
}

// The content owns the node and the slot only refers to it. The returned reference is valid until
// `slots_` changes. Without a node from `makeRow`, a plain one is used.
ListView::Slot& ListView::spareOrNewSlot() {
    for (Slot& slot : slots_)
        if (slot.rowIndex < 0 && slot.row) return slot;
    std::unique_ptr<Node> made = rowSource_.makeRow ? rowSource_.makeRow() : nullptr;
    Node& row = content().addChild(made ? std::move(made) : std::make_unique<Node>());
    return slots_.emplace_back(Slot{row, -1, false});
}

// Resets the row first, since its last user may have faded or moved it.
void ListView::fillSlot(Slot& slot, int index) {
    slot.rowIndex = index;
    slot.isUpToDate = true;
    Node& row = *slot.row;
    // Recorded before anything changes, so that a touch survives a refill that leaves the texts
    // and pictures the same.
    const std::optional<std::string> touchedAppearance =
        isRowTouched(row) ? std::optional(appearanceOf(row)) : std::nullopt;
    row.setVisible(true);
    row.setOpacity(255);
    row.setScale(1);
    row.setRotation(0);
    row.setZOrder(index);
    positionRow(row, index);
    if (rowSource_.fillRow) rowSource_.fillRow(row, index);
    if (touchedAppearance && appearanceOf(row) != *touchedAppearance) scenes().cancelTouch();
    const float length = lengthAlongList(row.size());
    // Compares before the estimate is overwritten, and keeps the flag if an earlier row has set
    // it.
    hasUnappliedMeasuredLengths_ = hasUnappliedMeasuredLengths_ || length != estimatedRowLengths_[std::size_t(index)];
    estimatedRowLengths_[std::size_t(index)] = length;
}

void ListView::refreshRow(int index) {
    Slot* slot = findSlotOfRow(index);
    // A row out of view needs nothing, since it is filled when it comes into view.
    if (!slot || !slot->row) return;
    fillSlot(*slot, index);
    applyMeasuredLengths();
}

void ListView::scrollToRow(int index, ScrollMotion motion) {
    if (index >= 0 && index < rowCount_) scrollToShow(estimatedRowRect(index), motion);
}

Node* ListView::visibleRowAt(int index) const {
    const Slot* slot = findSlotOfRow(index);
    return slot ? slot->row.get() : nullptr;
}

void ListView::onSizeChanged() {
    Scroller::onSizeChanged();
    refreshRows();
}

bool ListView::isRowTouched(const Node& row) const {
    const Node* touchTarget = scenes().touchTarget();
    // If the list itself has the touch, the row noted in `touchBegan` counts until dragging
    // starts. Otherwise the target must lie within the row.
    return touchTarget && (touchTarget == this ? !isDragging_ && rowAtTouchStart_.get() == &row
                                               : touchTarget->isSelfOrDescendantOf(row));
}

bool ListView::touchBegan(const Touch& touch) {
    rowAtTouchStart_ = {};
    for (const Slot& slot : slots_)
        if (slot.rowIndex >= 0 && slot.row && slot.row->hitTest(slot.row->toLocal(touch.position)))
            rowAtTouchStart_ = slot.row;
    return Scroller::touchBegan(touch);
}

void ListView::touchEnded(const Touch& touch) {
    const Point movement = touch.totalMovement();
    // Worked out before `Scroller::touchEnded`, which may change the dragging state.
    const bool isTap = !isDragging_ && isEnabledAndUnblocked() && std::hypot(movement.x, movement.y) <= maxTapMovement;
    Scroller::touchEnded(touch);
    // The touch must also end on the row where it began.
    if (!isTap || !rowSource_.onRowTap || !rowAtTouchStart_ ||
        !rowAtTouchStart_->hitTest(rowAtTouchStart_->toLocal(touch.position)))
        return;
    for (const Slot& slot : slots_) {
        if (slot.rowIndex < 0 || slot.row != rowAtTouchStart_) continue;
        const auto onRowTap = rowSource_.onRowTap;  // The handler may replace `rowSource_`.
        // Row and index are copied, since the handler may change `slots_`. For the same reason the
        // loop must not go on afterwards.
        runHandlerAndTrackControl(
            [&, row = slot.row, index = slot.rowIndex] { onRowTap(index, *row, touch.position); });
        return;
    }
}
