#pragma once
#include "engine/Scroller.h"

// A scroller with free content: a tall map, a long text, a strip of icons. Whoever fills `content()` says how large it
// is.
class ScrollView : public Scroller {
public:
    explicit ScrollView(Size size = {}, Scroll way = Scroll::Vertical) : Scroller(size, way) {}

    using Scroller::setContentSize;
    void fitContent(Keep keep = Keep::Place);  // to what lies in it now
};
