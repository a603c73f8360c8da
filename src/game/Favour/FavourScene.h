#pragma once
#include "game/Core/BaseScene.h"
#include "game/Favour/Favours.h"
#include "ui/RowList.h"

class Navigator;
class PageView;

// Shows one famous hero at a time, with the bonus of each favour level and the presents that the player can give.
class FavourScene : public BaseScene {
public:
    explicit FavourScene(int heroId);

    Json locationInScreen() const override { return currentFavour() ? Json(currentFavour()->heroId) : Json(); }

private:
    // Null if there are no famous heroes.
    CheckedPointer<const Favour> currentFavour() const;
    void onEnterActiveScene() override;
    void showHero(int heroIndex);
    void refresh();
    void refreshLevelBonusList();
    void togglePropertyPanel();
    void giveOneOrAllPresents(int itemIdOrAllPresentsId);
    void showGivingResult(const Favour& before, int achievementCountBefore, const Json& reply);
    void confirmGivingAllPresents();
    void refetchFavours();
    void openHeroPicker();

    PageView& figures_;
    RowList<FavourLevelBonus> levelBonusList_;
    RowList<BagItem> ownedPresentList_;
    // An index into `favours().all()`.
    int heroIndex_ = -1;
    bool isPropertyPanelHidden_ = false;
};

void registerFavourScreen(Navigator& navigator);
