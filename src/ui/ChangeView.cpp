/*
 * Shows rows of values before and after a step of growth, still or counting. The three public
 * entry points differ in the mode they pass to `fillRows`, which makes the rows, writes their
 * texts and starts the animations. `changes_` keeps what was last shown: the next preview counts
 * on from it, and a resize rebuilds the rows from it.
 */
#include "ui/ChangeView.h"

#include "data/Property.h"
#include "engine/Effect.h"
#include "engine/Layout.h"
#include "engine/Text.h"
#include "ui/Animations.h"

namespace {

constexpr float maxRowHeight = 42;

// Replaces the arrow of a row by a moving one.
void animateArrow(Ui& row) {
    row.setPicture("arrowSprite", "");
    Node& arrow = row["arrowSprite"];
    // Rows are reused while their number stays the same, so the arrow of an earlier step may still
    // be here.
    arrow.destroyChildren();
    Node& movingArrow = arrow.makeChild<Effect>("xiakejinjie_fuhao");
    movingArrow.place({.parentAnchor = Point{0.5f, 0.5f}, .anchor = Point{0.5f, 0.5f}});
    movingArrow.setScale(0.5f);
}

}  // namespace

std::string PropertyChange::label() const {
    return propertyId ? propertyName(propertyId) + labelOrNameSuffix : labelOrNameSuffix;
}

std::string PropertyChange::valueText(double value) const {
    return propertyId ? signedPropertyValueText(propertyId, value, {.showsPlus = false}) : fmt::format("{:.0f}", value);
}

List<PropertyChange> basePropertyChanges(const Json& baseValues, const Json& gains) {
    List<PropertyChange> changes;
    for (int i = 0; i < 4; ++i) {
        const double before = baseValues[i].toDouble();
        changes.push_back({before, before + gains[i].toDouble(), lifePropertyId + i});
    }
    return changes;
}

void ChangeView::showPreview(List<PropertyChange> changes) {
    fillRows(std::move(changes), Mode::Preview);
}

void ChangeView::animateToNextPreview(List<PropertyChange> nextChanges) {
    fillRows(std::move(nextChanges), Mode::NextPreview);
}

void ChangeView::animateCompletedStep(List<PropertyChange> changes) {
    fillRows(std::move(changes), Mode::CompletedStep);
}

void ChangeView::fillRows(List<PropertyChange> changes, Mode mode) {
    // A new size clears `rows_` through `onSizeChanged`, so this must come before `setRowCount`,
    // or the loop would use rows that are gone.
    if (fitsHeightToRows_) fitHeight(changes.size());
    setRowCount(changes.size());
    for (std::size_t i = 0; i < changes.size(); ++i) {
        const PropertyChange& change = changes[i];
        Ui& ui = *rows_[i];
        Node &beforeLabel = ui["nowLabel"], &afterLabel = ui["afterLabel"];
        const auto valueText = [change](double value) { return change.valueText(value); };
        // Compares the texts, not the numbers: without a property, 10.2 and 10.4 both read "10"
        // and count as unchanged.
        const bool isChanged = valueText(change.after) != valueText(change.before);
        // In a reused row, a count from the previous call would go on overwriting the new text,
        // and a stopped pulse may leave the label half transparent.
        stopOwnActions(beforeLabel);
        stopOwnActions(afterLabel);
        afterLabel.setOpacity(255);
        ui.setText("nameLabel", change.label(), paletteColor("note"));
        // `changes_` still holds the previous rows here. After a preview from 100 to 120, a next
        // one from 120 to 145 starts at 100 and counts to 120, while 145 pulses beside it.
        const double shownBefore =
            mode == Mode::NextPreview && i < changes_.size() ? changes_[i].before : change.before;
        ui.setText("nowLabel", valueText(shownBefore), paletteColor("text"));
        ui.setText("afterLabel", valueText(mode == Mode::CompletedStep ? change.before : change.after),
                   paletteColor("good"));
        ui.setVisible("arrowSprite", isChanged);
        if (mode == Mode::CompletedStep) animateArrow(ui);
        ui.setVisible("afterLabel", isChanged);
        if (isChanged)
            runAction(afterLabel,
                      mode == Mode::CompletedStep ? countTo(change.before, change.after, valueText) : pulseOpacity());
        if (shownBefore != change.before) runAction(beforeLabel, countTo(shownBefore, change.before, valueText));
    }
    changes_ = std::move(changes);
    if (isCentered_) centerRows();
}

void ChangeView::fitHeight(std::size_t rowCount) {
    // `onSizeChanged` rebuilds all rows if there are any changes.
    const List<PropertyChange> changes = std::exchange(changes_, {});
    setSize({size().width, maxRowHeight * float(rowCount)});
    // The next preview starts from these old values, so they are put back once the resize is done.
    changes_ = changes;
}

void ChangeView::centerRows() {
    float maxRight = 0;
    for (const auto& row : rows_)
        for (const char* name : {"nowLabel", "afterLabel"})
            if (const Node& label = (*row)[name]; label.isVisible())
                maxRight =
                    std::max(maxRight, label.unrotatedBoundsInParent().x + label.unrotatedBoundsInParent().width);
    // All rows move by the same distance, which keeps their columns aligned: in a width of 260
    // with the rightmost visible label ending at 200, they start at 30.
    for (const auto& row : children()) row->setPosition({(size().width - maxRight) / 2, row->position().y});
}

void ChangeView::setRowCount(std::size_t rowCount) {
    if (rowCount == rows_.size()) return;
    destroyChildren();
    rows_.clear();
    // In a height of 150, four rows get 37.5 each, but two get 42 and leave the rest empty.
    const float rowHeight = std::min(maxRowHeight, size().height / float(std::max<std::size_t>(rowCount, 1)));
    for (std::size_t i = 0; i < rowCount; ++i) {
        rows_.push_back(std::make_unique<Ui>());
        addChild(loadLayout("growth/change", *rows_[i], {.sizeOverride = {size().width, rowHeight}}),
                 {.offset = Point{0, size().height - rowHeight * float(i)}, .anchor = Point{0, 1}});
    }
}

void ChangeView::onSizeChanged() {
    const List<PropertyChange> changes = changes_;
    // With `rows_` empty, `setRowCount` sees a different number and builds rows for the new size
    // instead of keeping the old ones.
    rows_.clear();
    destroyChildren();
    if (!changes.empty()) showPreview(changes);
}
