#pragma once
#include <set>

#include "ui/Popup.h"

// Lets the player choose items by their stars, from one to four.
class ChoiceByStarsPopup : public Popup {
public:
    struct Options {
        // This text replaces the usual question.
        std::string title = {};
        std::function<void(const std::set<int>& stars)> onChosen;
    };
    explicit ChoiceByStarsPopup(Options options);

private:
    void refresh();

    std::set<int> chosenStars_;
};
