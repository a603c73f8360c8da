#include "ui/RowList.h"

#include "data/Player.h"
#include "engine/Layout.h"
#include "engine/Sound.h"
#include "ui/Screen.h"

namespace {

struct Row : Node {
    Ui ui;
    int index = 0;
};

}  // namespace

void RowListBase::open(Node& list, Plan plan) {
    auto* const view = dynamic_cast<ListView*>(&list);
    const bool known = view && view == view_.get();
    view_ = view;
    if (!view_) return;
    plan_ = std::make_shared<Plan>(std::move(plan));

    ListView::Rows rows;
    rows.count = [plan = plan_] { return plan->count; };
    rows.makeRow = [plan = plan_, view = view_] {
        auto row = std::make_unique<Row>();
        const float wide = plan->columns > 1 ? 0 : view->size().width;
        auto look = loadLayout(plan->layout, row->ui, {.size = {wide, 0}});
        row->setSize(look->size());
        row->add(std::move(look), {.from = Point{0.5f, 0.5f}});
        for (const auto& [name, what] : plan->touch)
            onTap(row->ui[name],
                  [view, row = row.get(), what = &what] {
                      // Whatever the handler holds is the list, since the row may soon show another record.
                      if (view) view->use([&] { (*what)(row->index); });
                  },
                  {.sound = sfx::confirm});
        return row;
    };
    rows.fill = [plan = plan_](Node& node, int index) {
        auto& row = static_cast<Row&>(node);
        row.index = index;
        plan->bind(row.ui, index);
    };
    if (plan_->tap)
        rows.onRowTap = [plan = plan_, view = view_](int index, Node&, ScreenPoint) {
            sound().play(sfx::confirm);
            view->use([&] { plan->tap(index); });
        };
    if (plan_->height)
        rows.rowSize = [plan = plan_, view = view_](int index) {
            return Size{view->size().width, plan->height(index)};
        };
    rows.columns = plan_->columns;
    rows.gap = plan_->gap;
    if (!plan_->empty.empty()) view_->setEmptyText(plan_->empty);
    plan_->count = plan_->reload();
    view_->setRows(std::move(rows));
    findPlace();
    if (known) return;
    // The guided start points at rows, which must not swing then.
    view_->on(NoticeKey::LOCK_TABLEVIEW, [view] { view->setBounces(false); });
    view_->on(NoticeKey::UNLOCK_TABLEVIEW, [view] { view->setBounces(true); });
}

// Once there are rows: many lists begin empty and are filled by a reply.
void RowListBase::findPlace() {
    if (plan_->place.empty() || plan_->count == 0) return;
    auto& places = player().places();
    const std::string name = std::exchange(plan_->place, {});
    if (const auto left = places.find(name); left != places.end()) view_->setOffset(left->second);
    view_->onScroll([view = view_.get(), &places, name] { places[name] = view->offset(); });
}

void RowListBase::refresh(Keep keep) {
    if (!view_) return;
    plan_->count = plan_->reload();
    view_->reload(keep);
    findPlace();
}

void RowListBase::refreshRow(int index) {
    if (view_) view_->refreshRow(index);
}

void RowListBase::show(int index, bool animated) {
    if (view_) view_->showRow(index, animated);
}

Ui* RowListBase::rowUi(int index) const {
    Node* row = view_ ? view_->rowAt(index) : nullptr;
    return row ? &static_cast<Row*>(row)->ui : nullptr;
}
