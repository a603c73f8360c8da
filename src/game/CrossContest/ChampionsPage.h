#pragma once
#include <array>
#include <map>

#include "ui/Page.h"

// Shows the best three players of a contest. The player can drink to the champions of the latest one.
class ChampionsPage : public Page {
public:
    // If `showsAllEditions` is false, only the latest contest is shown.
    ChampionsPage(Size size, bool showsAllEditions);
    void refetch() override;

private:
    void showLoadedEdition(int edition);
    void showAdjacentLoadedEdition(int direction);
    void openWinePopup();

    const bool showsAllEditions_;
    std::map<int, std::array<Json, 3>> championsByEdition_;
    int shownEdition_ = 0;
    bool canStillDrinkToday_ = false, hasDrunkOnThisPage_ = false;
    int ownedWineCupCount_ = 0;
};
