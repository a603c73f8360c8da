#pragma once
#include <functional>

#include "engine/Control.h"
#include "engine/List.h"
#include "engine/Names.h"

// Buttons of which one is chosen. The chosen one is marked, lies on top and takes no further taps.
class Tabs {
public:
    using Chosen = std::function<bool(int tab)>;  // false refuses; the mark stays where it is

    void set(List<Button*> buttons, Chosen chosen, int first = 0);  // marks the first one without a call
    void choose(int tab);                                           // as a tap does
    void mark(int tab);                                             // without a call
    int current() const { return current_; }
    int count() const { return int(buttons_.size()); }

private:
    List<Ref<Button>> buttons_;
    Chosen chosen_;
    int current_ = -1;
};

// Names the tabs `tab1` to `tab4` of a screen, as many as there are titles.
void nameTabs(Names& ui, const List<std::string>& titles);
