#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/Scroller.h"
#include "engine/Text.h"

// A scrolling list of any length. Only the visible rows have nodes, and these are reused while the list scrolls.
// Therefore `fillRow` must set everything that differs between rows, and no caller may keep a pointer to a row. If a
// row shows something else before a touch on it ends, the touch is cancelled.
class ListView : public Scroller {
public:
    struct RowSource {
        std::function<int()> rowCount;
        std::function<std::unique_ptr<Node>()> makeRow;
        std::function<void(Node& row, int index)> fillRow;                     // May resize the row.
        std::function<void(int index, Node& row, ScenePoint point)> onRowTap;  // Not called for taps on buttons.
        int rowsPerLine = 1;  // The number of rows side by side. A horizontal list stacks them.
        float rowGap = 0;
        Edges padding;
    };

    explicit ListView(Size size = {}, ScrollDirection direction = ScrollDirection::Vertical);

    void setRows(RowSource rowSource);
    void setEmptyText(std::string text);

    // Asks for the number of rows again and fills all visible ones.
    void refreshRows(ScrollReset scrollReset = ScrollReset::None);
    void refreshRow(int index);
    void scrollToRow(int index, ScrollMotion motion = ScrollMotion::Animated);
    Node* visibleRowAt(int index) const;  // Null if the row is not visible.
    int rowCount() const { return rowCount_; }
    bool isVertical() const { return direction_ == ScrollDirection::Vertical; }

    bool touchBegan(const Touch& touch) override;
    void touchEnded(const Touch& touch) override;

protected:
    void updateVisibleContent() override;
    void onSizeChanged() override;

private:
    struct Slot {
        WeakRef<Node> row;
        int rowIndex;     // -1 if the node is hidden and free for another row.
        bool isUpToDate;  // False if the row has not been filled since the last `refreshRows`.
    };
    int rowsPerLine() const { return std::max(1, rowSource_.rowsPerLine); }
    float lengthAlongList(Size size) const { return isVertical() ? size.height : size.width; }
    void updateContentSizeAndRows(ScrollReset scrollReset);
    float computeLineStarts();  // Returns the length of the whole content.
    Size estimatedRowSize(int index) const;
    Rect estimatedRowRect(int index) const;  // In the coordinates of `content()`.
    const Slot* findSlotOfRow(int index) const;
    Slot* findSlotOfRow(int index) { return const_cast<Slot*>(std::as_const(*this).findSlotOfRow(index)); }
    Slot& spareOrNewSlot();
    bool isRowTouched(const Node& row) const;
    void fillSlot(Slot& slot, int index);
    void positionRow(Node& row, int index) const;
    void applyMeasuredLengths();
    void updateEmptyText();

    RowSource rowSource_;
    int rowCount_ = 0;
    Size unfilledRowSize_;
    // The length of each row, estimated until the row has been visible.
    std::vector<float> estimatedRowLengths_;
    std::vector<float> lineStarts_;             // The offset of each line, which consists of `rowsPerLine` rows.
    bool hasUnappliedMeasuredLengths_ = false;  // True if a measured row differs from its estimate.
    bool isJumpingToEnd_ = false;
    std::vector<Slot> slots_;
    WeakRef<Node> rowAtTouchStart_;  // The row below the current touch, unless a button took the touch.
    Text* emptyText_ = nullptr;
};
