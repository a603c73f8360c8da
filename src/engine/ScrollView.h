#pragma once
#include "engine/Scroller.h"

// A scroller with free content: a tall map, a long text, a strip of icons. Whoever fills `contentLayout()` says how
// large it is.
class ScrollView : public Scroller {
public:
    explicit ScrollView(Size size = {}, ScrollDirection direction = ScrollDirection::Vertical)
        : Scroller(size, direction) {}

    using Scroller::setContentSize;
    void fitContent(ScrollReset scrollReset = ScrollReset::None);  // to what lies in it now
};
