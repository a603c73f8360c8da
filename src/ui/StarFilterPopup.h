#pragma once
#include <set>

#include "ui/Popup.h"

// Of how many stars? One to four can be marked, one by one or all at once.
class StarFilterPopup : public Popup {
public:
    struct Options {
        std::string title = {};  // else it asks for stars
        std::function<void(const std::set<int>& stars)> onChosen;
    };
    explicit StarFilterPopup(Options options);

private:
    void refresh();

    std::set<int> chosenStars_;
};
