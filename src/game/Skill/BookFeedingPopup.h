#pragma once
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/Popup.h"

// A book of martial arts gets stronger: up to five others are fed to it. Each choice shows at once what it would bring.
class BookFeedingPopup : public Popup {
public:
    struct Options {
        OwnedItem book;
    };
    explicit BookFeedingPopup(Options options);

private:
    void openFoodPicker();
    void chooseFoodAutomatically();
    void setFoods(List<InstanceId> foods);
    void feedBooks();
    void playFeeding();
    long long chosenExperience() const;  // from what is chosen

    void refresh();
    void showFoods();

    OwnedItem book_;
    List<InstanceId> foods_;  // by object, in the order in which they were picked
};
