#include "engine/ListView.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/Element.h"
#include "engine/Picture.h"
#include "engine/Stage.h"

namespace {

constexpr std::size_t mostSpares = 2;  // after a reload; while it scrolls, none is lost

// By which one tells a row from another: its words and pictures.
std::string lookOf(const Node& node) {
    if (!node.visible()) return {};
    std::string look = node.words() + '\n';
    if (const auto* picture = dynamic_cast<const Picture*>(&node)) look += picture->picture();
    for (const auto& child : node.children()) look += lookOf(*child);
    return look;
}

}  // namespace

ListView::ListView(Size size, Scroll way) : Scroller(size, way) {}

void ListView::setRows(Rows rows) {
    for (const Slot& slot : slots_) {
        if (!slot.row) continue;
        if (isTouched(*slot.row)) stage().cancelTouch();
        slot.row->remove();
    }
    slots_.clear();
    usual_ = {};
    lengths_.clear();
    rows_ = std::move(rows);
    reload(Keep::Top);
}

void ListView::setEmptyText(std::string text) {
    if (!empty_) empty_ = &make<Text>();
    empty_->setStyle({.color = palette("note")});
    empty_->setText(std::move(text));
    showEmpty();
}

void ListView::showEmpty() {
    if (!empty_) return;
    empty_->setVisible(count_ == 0);
    empty_->place({.from = Point{0.5f, 0.5f}});
}

void ListView::reload(Keep keep) {
    count_ = rows_.count ? std::max(0, rows_.count()) : 0;
    if (!rows_.rowSize && usual_ == Size{} && count_ > 0) usual_ = spare().row->size();
    lengths_.resize(rows_.rowSize ? 0 : std::size_t(count_), along(usual_));
    for (Slot& slot : slots_) slot.filled = false;
    measure(keep);
    std::size_t spares = 0;
    std::erase_if(slots_, [&](const Slot& slot) {
        if (slot.index >= 0 || ++spares <= mostSpares) return false;
        if (slot.row) slot.row->remove();
        return true;
    });
    showEmpty();
}

void ListView::measure(Keep keep) {
    const float length = findStarts();
    toEnd_ = keep == Keep::End;
    setContentSize(vertical() ? Size{size().width, length} : Size{length, size().height}, keep);
    toEnd_ = false;
}

float ListView::findStarts() {
    const Edges& edge = rows_.padding;
    float at = vertical() ? edge.top : edge.left;
    starts_.clear();
    for (int index = 0; index < count_;) {
        starts_.push_back(at);
        float longest = 1;
        for (int i = 0; i < columns() && index < count_; ++i, ++index)
            longest = std::max(longest, along(sizeOf(index)));
        at += longest + rows_.gap;
    }
    if (count_ > 0) at -= rows_.gap;
    return at + (vertical() ? edge.bottom : edge.right);
}

Size ListView::sizeOf(int index) const {
    if (rows_.rowSize) return rows_.rowSize(index);
    const float length = lengths_[std::size_t(index)];
    return vertical() ? Size{usual_.width, length} : Size{length, usual_.height};
}

Rect ListView::boxOf(int index) const {
    const Size row = sizeOf(index);
    const Edges& edge = rows_.padding;
    const float along = starts_[std::size_t(index / columns())];
    const float room = vertical() ? size().width - edge.left - edge.right : size().height - edge.top - edge.bottom;
    const float column = (room + rows_.gap) / float(columns());
    const float spare = column - rows_.gap - (vertical() ? row.width : row.height);
    const float across = column * float(index % columns()) + std::max(0.f, spare / 2);
    const float x = vertical() ? edge.left + across : along, y = vertical() ? along : edge.top + across;
    return {x, content().size().height - y - row.height, row.width, row.height};
}

// Rows that have left are filled again for those that come.
void ListView::onOffset() {
    const float from = vertical() ? offset().y : offset().x, to = from + (vertical() ? size().height : size().width);
    const auto begin = starts_.begin(), end = starts_.end();
    const int first = std::max(0, int(std::upper_bound(begin, end, from) - begin) - 1) * columns();
    const int last = std::min(count_, int(std::lower_bound(begin, end, to) - begin) * columns());

    std::erase_if(slots_, [&](const Slot& slot) { return !slot.row || slot.row->parent() != &content(); });
    for (Slot& slot : slots_)
        if (slot.index < first || slot.index >= last) slot.index = -1;
    for (int index = first; index < last && index < count_; ++index) {
        Slot* slot = slotOf(index);
        if (!slot) slot = &spare();
        if (slot->index != index || !slot->filled) fill(*slot, index);
    }
    for (const Slot& slot : slots_) {
        if (slot.index >= 0 || !slot.row) continue;
        slot.row->setVisible(false);
        if (isTouched(*slot.row)) stage().cancelTouch();
    }
    correct();
}

// Some rows turned out longer or shorter. What one sees stays where it is, and whoever is at the end stays there.
void ListView::correct() {
    if (!std::exchange(uneven_, false)) return;
    Axis& axis = vertical() ? y_ : x_;
    const bool atEnd = toEnd_ || (!dragging_ && axis.moves() && axis.goal.value_or(axis.at) >= axis.most);
    const auto held = std::size_t(std::lower_bound(starts_.begin(), starts_.end(), axis.at) - starts_.begin());
    const float before = held < starts_.size() ? starts_[held] : 0;
    const float length = findStarts(), by = held < starts_.size() ? starts_[held] - before : 0;
    axis.jump(axis.at + by);
    if (axis.goal) axis.goal = atEnd ? length : *axis.goal + by;
    content().setSize(vertical() ? Size{size().width, length} : Size{length, size().height});
    for (const Slot& slot : slots_)
        if (slot.index >= 0 && slot.row) put(*slot.row, slot.index);
    setContentSize(content().size(), atEnd && !axis.goal ? Keep::End : Keep::Place);
}

void ListView::put(Node& row, int index) const {
    const Rect box = boxOf(index);
    row.setPosition({box.x + row.anchor().x * box.width, box.y + row.anchor().y * box.height});
}

const ListView::Slot* ListView::slotOf(int index) const {
    const auto found =
        std::find_if(slots_.begin(), slots_.end(), [&](const Slot& slot) { return slot.index == index; });
    return index < 0 || found == slots_.end() ? nullptr : &*found;
}

ListView::Slot& ListView::spare() {
    for (Slot& slot : slots_)
        if (slot.index < 0 && slot.row) return slot;
    std::unique_ptr<Node> made = rows_.makeRow ? rows_.makeRow() : nullptr;
    Node& row = content().add(made ? std::move(made) : std::make_unique<Node>());
    return slots_.emplace_back(Slot{row, -1, false});
}

// The row may have been faded or moved since; `fill` finds it whole.
void ListView::fill(Slot& slot, int index) {
    slot.index = index;
    slot.filled = true;
    Node& row = *slot.row;
    const std::optional<std::string> touched = isTouched(row) ? std::optional(lookOf(row)) : std::nullopt;
    if (rows_.rowSize) row.setSize(sizeOf(index));
    row.setVisible(true);
    row.setOpacity(255);
    row.setScale(1);
    row.setRotation(0);
    row.setZ(index);
    put(row, index);
    if (rows_.fill) rows_.fill(row, index);
    if (touched && lookOf(row) != *touched) stage().cancelTouch();
    if (rows_.rowSize) return;
    const float length = along(row.size());
    uneven_ = uneven_ || length != lengths_[std::size_t(index)];
    lengths_[std::size_t(index)] = length;
}

void ListView::refreshRow(int index) {
    Slot* slot = slotOf(index);
    if (!slot || !slot->row) return;
    if (rows_.rowSize && rows_.rowSize(index) != slot->row->size()) return reload();
    fill(*slot, index);
    correct();
}

void ListView::showRow(int index, bool animated) {
    if (index >= 0 && index < count_) show(boxOf(index), animated);
}

Node* ListView::rowAt(int index) const {
    const Slot* slot = slotOf(index);
    return slot ? slot->row.get() : nullptr;
}

void ListView::onSize() {
    Scroller::onSize();
    reload();
}

bool ListView::isTouched(const Node& row) const {
    const Node* taker = stage().taker();
    return taker && (taker == this ? !dragging_ && touched_.get() == &row : taker->isWithin(row));
}

bool ListView::touchBegan(const Touch& touch) {
    touched_ = {};
    for (const Slot& slot : slots_)
        if (slot.index >= 0 && slot.row && slot.row->covers(slot.row->local(touch.at))) touched_ = slot.row;
    return Scroller::touchBegan(touch);
}

void ListView::touchEnded(const Touch& touch) {
    const Point moved = touch.movedInAll();
    const bool stayed = !dragging_ && takesTouches() && std::hypot(moved.x, moved.y) <= slop;
    Scroller::touchEnded(touch);
    if (!stayed || !rows_.onRowTap || !touched_ || !touched_->covers(touched_->local(touch.at))) return;
    for (const Slot& slot : slots_) {
        if (slot.index < 0 || slot.row != touched_) continue;
        const auto tapped = rows_.onRowTap;  // it may be replaced while it runs
        use([&, row = slot.row, index = slot.index] { tapped(index, *row, touch.at); });
        return;
    }
}
