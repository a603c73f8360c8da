#pragma once
#include <functional>

#include "engine/Control.h"
#include "engine/List.h"
#include "engine/NamedNodes.h"

// Buttons of which one is chosen. The chosen one is marked, lies on top and takes no further taps.
class Tabs {
public:
    using ChoiceHandler = std::function<bool(int tab)>;  // false refuses; the mark stays where it is

    void setButtons(List<Button*> buttons, ChoiceHandler onChosen,
                    int selectedIndex = 0);  // marks the first one without a call
    void choose(int tabIndex);               // as a tap does
    void markSelected(int tabIndex);         // without a call
    int currentIndex() const { return currentIndex_; }
    int count() const { return int(buttons_.size()); }

private:
    List<WeakRef<Button>> buttons_;
    ChoiceHandler onChosen_;
    int currentIndex_ = -1;
};

// Names the tabs `tab1` to `tab4` of a screen, as many as there are titles.
void setTabTitles(NamedNodes& ui, const List<std::string>& titles);
