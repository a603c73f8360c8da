#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/Scroller.h"
#include "engine/Text.h"

// A list of any length. Only the rows in view exist, and a row that leaves is filled again for one that comes: so
// `fill` sets all that differs between rows, and nobody keeps a row for longer than a call. A touch means what one saw
// when it began: if its row shows anything else before it ends, nothing comes of it.
class ListView : public Scroller {
public:
    struct Rows {
        std::function<int()> count;
        std::function<std::unique_ptr<Node>()> makeRow;
        std::function<void(Node& row, int index)> fill;
        std::function<Size(int index)> rowSize;  // left out: as large as it is once it has been filled
        std::function<void(int index, Node& row, ScreenPoint point)> onRowTap;  // where no button of the row was hit
        int columns = 1;  // a horizontal list has them one above the other
        float gap = 0;
        Edges padding;
    };

    explicit ListView(Size size = {}, Scroll way = Scroll::Vertical);

    void setRows(Rows rows);
    void setEmptyText(std::string text);

    void reload(Keep keep = Keep::Place);  // everything is asked anew
    void refreshRow(int index);            // if it is in view
    void showRow(int index, bool animated = true);
    Node* rowAt(int index) const;  // nothing if it is not in view
    int count() const { return count_; }
    bool vertical() const { return way_ == Scroll::Vertical; }

    bool touchBegan(const Touch& touch) override;
    void touchEnded(const Touch& touch) override;

protected:
    void onOffset() override;
    void onSize() override;

private:
    struct Slot {
        Ref<Node> row;
        int index;    // less than 0: a spare, hidden
        bool filled;  // since the last reload
    };
    int columns() const { return std::max(1, rows_.columns); }
    float along(Size size) const { return vertical() ? size.height : size.width; }
    void measure(Keep keep);
    float findStarts();  // gives the length of all
    Size sizeOf(int index) const;
    Rect boxOf(int index) const;  // within the content
    const Slot* slotOf(int index) const;
    Slot* slotOf(int index) { return const_cast<Slot*>(std::as_const(*this).slotOf(index)); }
    Slot& spare();
    bool isTouched(const Node& row) const;
    void fill(Slot& slot, int index);
    void put(Node& row, int index) const;
    void correct();
    void showEmpty();

    Rows rows_;
    int count_ = 0;
    Size usual_;                  // of a row that was just made
    std::vector<float> lengths_;  // of rows that nobody gives a size: known, or guessed until they are in view
    std::vector<float> starts_;   // of the lines of rows, along the list
    bool uneven_ = false;         // a guess was wrong
    bool toEnd_ = false;
    std::vector<Slot> slots_;
    Ref<Node> touched_;  // the row that was, beside its buttons
    Text* empty_ = nullptr;
};
