#include "ui/ChangeView.h"

#include "data/Property.h"
#include "engine/Effect.h"
#include "engine/Layout.h"
#include "engine/Text.h"
#include "ui/Motions.h"

namespace {

constexpr int life = 21;  // the first of the four
constexpr float highest = 42;

// An arrow that runs from one side to the other, in place of the one that stands.
void runAlong(Ui& line) {
    line.picture("arrowSprite", "");
    Node& arrow = line["arrowSprite"];
    arrow.removeChildren();
    Node& runs = arrow.make<Effect>("xiakejinjie_fuhao");
    runs.place({.from = Point{0.5f, 0.5f}, .anchor = Point{0.5f, 0.5f}});
    runs.setScale(0.5f);
}

}  // namespace

std::string Change::label() const {
    return property ? propertyName(property) + name : name;
}

std::string Change::text(double value) const {
    return property ? propertyValue(property, value, {.plus = false}) : fmt::format("{:.0f}", value);
}

List<Change> baseChanges(const Value& base, const Value& gains) {
    List<Change> all;
    for (int i = 0; i < 4; ++i) {
        const double now = base[i].toDouble();
        all.push_back({now, now + gains[i].toDouble(), life + i});
    }
    return all;
}

void ChangeView::set(List<Change> changes) {
    show(std::move(changes), Way::Promise);
}

void ChangeView::grow(List<Change> changes) {
    show(std::move(changes), Way::Grow);
}

void ChangeView::compare(List<Change> changes) {
    show(std::move(changes), Way::Compare);
}

void ChangeView::show(List<Change> changes, Way way) {
    if (fits_) fit(changes.size());
    build(changes.size());
    for (std::size_t i = 0; i < changes.size(); ++i) {
        const Change& change = changes[i];
        Ui& ui = *lines_[i];
        Node &now = ui["nowLabel"], &after = ui["afterLabel"];
        const auto text = [change](double value) { return change.text(value); };
        const bool grows = text(change.after) != text(change.now);
        stop(now);
        stop(after);
        after.setOpacity(255);
        ui.text("nameLabel", change.label(), palette("note"));
        const double before = way == Way::Grow && i < changes_.size() ? changes_[i].now : change.now;
        ui.text("nowLabel", text(before), palette("text"));
        ui.text("afterLabel", text(way == Way::Compare ? change.now : change.after), palette("good"));
        ui.show("arrowSprite", grows);
        if (way == Way::Compare) runAlong(ui);
        ui.show("afterLabel", grows);
        if (grows) run(after, way == Way::Compare ? countTo(change.now, change.after, text) : pulse());
        if (before != change.now) run(now, countTo(before, change.now, text));
    }
    changes_ = std::move(changes);
    if (centred_) centre();
}

void ChangeView::fit(std::size_t lines) {
    const List<Change> before = std::exchange(changes_, {});  // nothing to be built again
    setSize({size().width, highest * float(lines)});
    changes_ = before;
}

void ChangeView::centre() {
    float widest = 0;
    for (const auto& line : lines_)
        for (const char* name : {"nowLabel", "afterLabel"})
            if (const Node& label = (*line)[name]; label.visible())
                widest = std::max(widest, label.box().x + label.box().width);
    for (const auto& line : children()) line->setPosition({(size().width - widest) / 2, line->position().y});
}

void ChangeView::build(std::size_t lines) {
    if (lines == lines_.size()) return;
    removeChildren();
    lines_.clear();
    const float each = std::min(highest, size().height / float(std::max<std::size_t>(lines, 1)));
    for (std::size_t i = 0; i < lines; ++i) {
        lines_.push_back(std::make_unique<Ui>());
        add(loadLayout("growth/change", *lines_[i], {.size = {size().width, each}}),
            {.at = Point{0, size().height - each * float(i)}, .anchor = Point{0, 1}});
    }
}

void ChangeView::onSize() {
    const List<Change> changes = changes_;
    lines_.clear();
    removeChildren();
    if (!changes.empty()) set(changes);
}
