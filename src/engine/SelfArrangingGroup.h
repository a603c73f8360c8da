#pragma once
#include <optional>

#include "engine/LayoutBox.h"
#include "engine/Picture.h"

// The node of a layout element with follow="yes", and of the groups inside it. It arranges its children again whenever
// one of them is resized, hidden or shown, and when it is resized itself.
class SelfArrangingGroup : public Picture {
public:
    using Picture::Picture;
    // Only the outermost group gets this tree, which contains the boxes of all others.
    void setLayoutTree(LayoutBox rootBox);

protected:
    void onSizeChanged() override;
    void onChildSizeOrVisibilityChanged() override;

private:
    void rearrangeAllIfOutermost();

    std::optional<LayoutBox> layoutTreeIfOutermost_;
    bool isArranging_ = false;
};
