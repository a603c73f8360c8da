#pragma once
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/Popup.h"

// The player feeds up to five books to another one, which gives it experience. The effect of the chosen books is shown
// before they are fed.
class BookFeedingPopup : public Popup {
public:
    explicit BookFeedingPopup(OwnedItem book);

private:
    void openFoodPicker();
    void chooseFoodAutomatically();
    void setFoodsAndRefresh(List<InstanceId> foods);
    void confirmFeedingBooks();
    void playFeeding();
    long long chosenExperience() const;

    void refresh();
    void showChosenFoodIcons();

    OwnedItem book_;
    // The ids are in the order in which the books were chosen.
    List<InstanceId> chosenFoods_;
};
