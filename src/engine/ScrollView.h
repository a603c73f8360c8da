#pragma once
#include "engine/Scroller.h"

// Scrolls any content, such as a map or a long text. After adding nodes to `content()`, call `fitContent` or
// `setContentSize`.
class ScrollView : public Scroller {
public:
    explicit ScrollView(Size size = {}, ScrollDirection direction = ScrollDirection::Vertical)
        : Scroller(size, direction) {}

    using Scroller::setContentSize;
    void fitContent(ScrollReset scrollReset = ScrollReset::None);  // Makes the content as large as its nodes need.
};
