#pragma once
#include <functional>

#include "engine/Control.h"
#include "engine/List.h"
#include "engine/NamedNodes.h"

// Buttons of which one is selected. The selected one lies above the others.
class Tabs {
public:
    // Returns false to keep the current selection.
    using ChoiceHandler = std::function<bool(int tabIndex)>;

    // Selects a button without calling `tryShowTab`.
    void setButtons(List<Button*> buttons, ChoiceHandler tryShowTab, int selectedIndex = 0);
    // Does the same as a tap.
    void triggerTap(int tabIndex);
    // Changes the selection without calling `tryShowTab`.
    void selectWithoutHandler(int tabIndex);
    int currentIndex() const { return currentIndex_; }
    int count() const { return int(buttons_.size()); }

private:
    List<WeakRef<Button>> buttons_;
    ChoiceHandler tryShowTab_;
    int currentIndex_ = -1;
};

// Sets the titles of the buttons `tab1` to `tab4`, and hides those that are not needed.
void showTitledTabs(NamedNodes& ui, const List<std::string>& titles);
