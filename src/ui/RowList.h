#pragma once
#include <any>
#include <functional>
#include <string>
#include <utility>

#include "engine/List.h"
#include "engine/ListView.h"
#include "ui/Ui.h"

// What `RowList` is a thin, typed shell over: rows from one layout in a list view, touched part by part.
class RowListBase {
protected:
    struct Plan {
        std::function<int()> reload;  // asks for the rows anew, gives their count
        std::function<void(Ui& row, int index)> bind;
        List<std::pair<std::string, std::function<void(int index)>>> touch;
        std::function<void(int index)> tap;
        std::function<void()> scrolled;
        std::function<bool(int index)> calls;
        std::string layout, empty, place;
        int columns = 1, count = 0;
        float gap = 10;
        bool placed = false, arrows = false;
        Ref<Node> back, on;
    };
    void open(Node& list, Plan plan);

public:
    void refresh(Keep keep = Keep::Place);  // the rows are asked for anew
    void refreshRow(int index);             // one is shown anew
    void show(int index, bool animated = true);
    ListView& view() const { return *view_; }
    Ui* rowUi(int index) const;  // if it is in view
    int count() const { return plan_ ? plan_->count : 0; }

private:
    void findPlace();
    static void point(const ListView& view, const Plan& plan);

    Ref<ListView> view_;
    std::shared_ptr<Plan> plan_;
};

// A list of records. The owner says which records there are, what a row looks like and what touching its parts does;
// the rest (reuse, place kept, holds while a request runs) happens here. A row is as high as its layout is after
// `bind`: where that says follow="yes", rows may differ.
template <class T>
class RowList : public RowListBase {
public:
    struct Rows {
        std::function<List<T>()> rows;                       // asked again at every refresh
        std::string layout;                                  // of a row
        std::function<void(Ui& row, const T& record)> bind;  // all that differs between rows, every time
        List<std::pair<std::string, std::function<void(const T& record)>>> touch;  // by the part's name
        std::function<void(const T& record)> tap;                                  // anywhere else on the row
        std::function<void()> scrolled;  // another part of the list is in view
        std::string empty;               // said when there are none
        std::string place;               // a name under which the player finds it where it was left
        int columns = 1;
        float gap = 10;
        bool arrows = false;                         // they say where more is to be seen
        std::function<bool(const T& record)> calls;  // something waits there: the arrow that leads to it has a dot
    };

    void open(Node& list, Rows how) {
        rows_ = std::make_shared<List<T>>();
        const auto with = [rows = rows_](const auto& what) {
            return [rows, what](int index) {
                const T record = (*rows)[std::size_t(index)];  // the handler may refresh the list
                return what(record);
            };
        };
        Plan plan;
        plan.reload = [rows = rows_, ask = std::move(how.rows)] { return int((*rows = ask()).size()); };
        plan.bind = [rows = rows_, bind = std::move(how.bind)](Ui& row, int index) {
            bind(row, (*rows)[std::size_t(index)]);
        };
        for (auto& [name, what] : how.touch) plan.touch.emplace_back(name, with(what));
        if (how.tap) plan.tap = with(how.tap);
        if (how.calls) plan.calls = with(how.calls);
        plan.scrolled = std::move(how.scrolled);
        plan.layout = std::move(how.layout);
        plan.empty = std::move(how.empty);
        plan.place = std::move(how.place);
        plan.columns = how.columns;
        plan.gap = how.gap;
        plan.arrows = how.arrows;
        RowListBase::open(list, std::move(plan));
    }

    const List<T>& records() const { return *rows_; }

private:
    std::shared_ptr<List<T>> rows_ = std::make_shared<List<T>>();
};
