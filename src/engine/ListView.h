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
    struct RowOptions {
        std::function<int()> rowCount;
        std::function<std::unique_ptr<Node>()> makeRow;
        std::function<void(Node& row, int index)> fillRow;
        std::function<Size(int index)> rowSize;  // left out: as large as it is once it has been filled
        std::function<void(int index, Node& row, ScreenPoint point)> onRowTap;  // where no button of the row was hit
        int columnCount = 1;  // a horizontal list has them one above the other
        float rowGap = 0;
        Edges padding;
    };

    explicit ListView(Size size = {}, ScrollDirection direction = ScrollDirection::Vertical);

    void setRows(RowOptions options);
    void setEmptyText(std::string text);

    void refreshRows(ScrollReset scrollReset = ScrollReset::None);  // everything is asked anew
    void refreshRow(int index);                                     // if it is in view
    void scrollToRow(int index, bool isAnimated = true);
    Node* visibleRowAt(int index) const;  // nothing if it is not in view
    int rowCount() const { return rowCount_; }
    bool isVertical() const { return direction_ == ScrollDirection::Vertical; }

    bool touchBegan(const Touch& touch) override;
    void touchEnded(const Touch& touch) override;

protected:
    void onOffsetChanged() override;
    void onSizeChanged() override;

private:
    struct Slot {
        WeakRef<Node> row;
        int rowIndex;   // less than 0: a spare, hidden
        bool isFilled;  // since the last reload
    };
    int columnCount() const { return std::max(1, rowOptions_.columnCount); }
    float lengthAlongList(Size size) const { return isVertical() ? size.height : size.width; }
    void updateContentSize(ScrollReset scrollReset);
    float computeLineStarts();  // gives the length of all
    Size sizeOfRow(int index) const;
    Rect rowRect(int index) const;  // within the content
    const Slot* findSlot(int index) const;
    Slot* findSlot(int index) { return const_cast<Slot*>(std::as_const(*this).findSlot(index)); }
    Slot& spareOrNewSlot();
    bool isRowTouched(const Node& row) const;
    void fillSlot(Slot& slot, int index);
    void positionRow(Node& row, int index) const;
    void applyMeasuredLengths();
    void updateEmptyText();

    RowOptions rowOptions_;
    int rowCount_ = 0;
    Size defaultRowSize_;            // of a row that was just made
    std::vector<float> rowLengths_;  // of rows that nobody gives a size: known, or guessed until they are in view
    std::vector<float> lineStarts_;  // of the lines of rows, along the list
    bool hasWrongLengths_ = false;   // a guess was wrong
    bool isScrollingToEnd_ = false;
    std::vector<Slot> slots_;
    WeakRef<Node> touchedRow_;  // the row that was, beside its buttons
    Text* emptyText_ = nullptr;
};
