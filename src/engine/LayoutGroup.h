#pragma once
#include <optional>

#include "engine/LayoutBox.h"
#include "engine/Picture.h"

// A group that says follow="yes", or one within it. It lines up again, with all that it holds, whenever something in it
// gets another size, is hidden or is back, and when it is given another size itself.
class LayoutGroup : public Picture {
public:
    using Picture::Picture;
    void setLayoutBox(LayoutBox box);  // the outermost has the boxes of all

protected:
    void onSizeChanged() override;
    void onChildLayoutChanged() override;

private:
    void arrangeChildren();

    std::optional<LayoutBox> layoutBox_;
    bool isArranging_ = false;
};
