#pragma once
#include "game/Core/BaseScene.h"
#include "game/Favour/Favours.h"
#include "ui/RowList.h"

class Navigator;
class PageView;

// The book of famous heroes: one at a time, with what his favour brings, and the gifts that win it.
class FavourScene : public BaseScene {
public:
    explicit FavourScene(int heroId);  // the hero whom it shows first

    Json location() const override { return currentFavour() ? Json(currentFavour()->heroId) : Json(); }

private:
    CheckedPointer<const Favour> currentFavour() const;  // nothing, until one has been chosen
    void onEnter() override;
    void showHero(int heroIndex);
    void refresh();
    void showProperties();
    void togglePropertyPanel();
    void giveGift(int itemId);  // 0: everything there is
    void showGiftResult(const Favour& before, int achievementsBefore, const Json& reply);
    void giveAll();
    void refetchFavours();  // after a lost answer
    void chooseHero();

    PageView& figures_;
    RowList<FavourGain> properties_;
    RowList<BagItem> gifts_;
    int heroIndex_ = -1;          // his place among all
    bool isPanelHidden_ = false;  // the panel of the properties has made way for the figure
};

void registerFavourScreen(Navigator& navigator);
