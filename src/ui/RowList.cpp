#include "ui/RowList.h"

#include "data/Notices.h"
#include "data/Player.h"
#include "engine/Clock.h"
#include "engine/Layout.h"
#include "engine/Picture.h"
#include "engine/Sound.h"
#include "engine/Stage.h"
#include "ui/Badges.h"
#include "ui/ListPlaces.h"
#include "ui/Screen.h"

namespace {

// As large as what it shows.
struct Row : Node {
    void onChildSize() override {
        if (children().empty()) return;
        Node& look = *children().front();
        setSize(look.size());
        look.place({.from = Point{0.5f, 0.5f}});
    }
    Ui ui;
    int index = 0;
};

// Where the lists with these rows are, and where they were when the screen was last built anew. That counts until the
// player touches something.
struct ListPlaces {
    std::map<std::string, Point> now, before;
    double since = 0;
};

ListPlaces& listPlaces() {
    return context().service<ListPlaces>();
}

bool isUpright(const ListView& list) {
    return list.way() == Scroll::Vertical;
}

// In a corner of a list that stands, and beside one that lies, which is as high as its rows.
Ref<Node> arrowOn(ListView& list, const char* picture, Point edge) {
    if (list.vertical()) {
        Node& arrow = list.make<Picture>(picture);
        arrow.place({.from = edge, .anchor = edge, .z = 3});
        return arrow;
    }
    const Rect box = list.box();
    Node& arrow = list.parent()->make<Picture>(picture);
    arrow.place({.at = Point{box.x + edge.x * box.width, box.y + edge.y * box.height},
                 .anchor = Point{1 - edge.x, 0.5f},
                 .z = 3});
    return arrow;
}

}  // namespace

void keepListPlaces() {
    listPlaces().before = listPlaces().now;
    listPlaces().since = theClock().real();
}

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
        const Size room = plan->columns == 1 ? view->size() : Size{};  // where rows have it to themselves, they fill it
        const Size across = isUpright(*view) ? Size{room.width, 0} : Size{0, room.height};
        auto look = loadLayout(plan->layout, row->ui, {.size = across});
        row->add(std::move(look));
        row->onChildSize();
        for (const auto& [name, what] : plan->touch)
            onTap(row->ui[name],
                  [plan, view, row = row.get(), what = &what] {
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
    rows.columns = plan_->columns;
    rows.gap = plan_->gap;
    if (!plan_->empty.empty()) view_->setEmptyText(plan_->empty);
    view_->onScroll([plan = plan_, view = view_.get()] {
        if (plan->place.empty())
            listPlaces().now[plan->layout] = view->offset();
        else if (plan->placed)
            player().places()[plan->place] = view->offset();
        if (plan->scrolled) plan->scrolled();
        point(*view, *plan);
    });
    if (plan_->arrows) {
        const bool down = view_->vertical();  // then they stand beside the rows, else at the ends
        plan_->back =
            arrowOn(*view_, down ? "arrow/up?w=34&h=34" : "arrow/left?w=26&h=26", down ? Point{1, 1} : Point{0, 0.6f});
        plan_->on = arrowOn(*view_, down ? "arrow/down?w=34&h=34" : "arrow/right?w=26&h=26",
                            down ? Point{1, 0} : Point{1, 0.6f});
    }
    plan_->count = plan_->reload();
    view_->setRows(std::move(rows));
    listPlaces().now.erase(plan_->layout);
    findPlace();
    point(*view_, *plan_);
    if (known) return;
    // The guided start points at rows, which must not swing then.
    view_->on(NoticeKey::LOCK_TABLEVIEW, [view] { view->setBounces(false); });
    view_->on(NoticeKey::UNLOCK_TABLEVIEW, [view] { view->setBounces(true); });
}

// Once there are rows: many lists begin empty and are filled by a reply.
void RowListBase::findPlace() {
    if (plan_->placed || plan_->count == 0) return;
    plan_->placed = true;
    if (plan_->place.empty()) {
        const auto before = listPlaces().before.extract(plan_->layout);
        if (before && stage().touched() <= listPlaces().since) view_->setOffset(before.mapped());
        return;
    }
    const auto& places = player().places();
    if (const auto left = places.find(plan_->place); left != places.end()) view_->setOffset(left->second);
}

void RowListBase::refresh(Keep keep) {
    if (!view_) return;
    plan_->count = plan_->reload();
    view_->reload(keep);
    findPlace();
    point(*view_, *plan_);
}

void RowListBase::point(const ListView& view, const Plan& plan) {
    constexpr float barely = 4;
    if (!plan.back || !plan.on) return;
    const auto way = [](Point at) { return at.x + at.y; };  // it moves one way only
    plan.back->setVisible(way(view.offset()) > barely);
    plan.on->setVisible(way(view.offset()) < way(view.furthest()) - barely);
    if (!plan.calls) return;
    int before = 0, after = 0;
    for (int i = 0, seen = 0; i < plan.count; ++i)
        if (view.rowAt(i))
            seen = 1;
        else if (plan.calls(i))
            ++(seen ? after : before);
    constexpr Point overTheTip{-13, 6};
    setBadge(*plan.back, before, BadgeLook::Dot, overTheTip);
    setBadge(*plan.on, after, BadgeLook::Dot, overTheTip);
}

void RowListBase::refreshRow(int index) {
    if (!view_) return;
    const int before = std::exchange(plan_->count, plan_->reload());
    plan_->count == before ? view_->refreshRow(index) : view_->reload();
}

void RowListBase::show(int index, bool animated) {
    if (view_) view_->showRow(index, animated);
}

Ui* RowListBase::rowUi(int index) const {
    Node* row = view_ ? view_->rowAt(index) : nullptr;
    return row ? &static_cast<Row*>(row)->ui : nullptr;
}
