#pragma once
#include "ui/Screen.h"

// A page of the contest's screen. It stays while others are shown, and asks anew whenever it is shown again.
class CrossPage : public Widget, public Screen {
public:
    CrossPage(Size size, const std::string& layout) : Widget(size), Screen(static_cast<Widget&>(*this)) {
        if (!layout.empty()) load(layout, *this, size);
    }
    virtual void refresh() = 0;
};
