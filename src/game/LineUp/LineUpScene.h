#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/LineUp/LineUpView.h"

class Navigator;

// Shows the player's own line-up and opens everything that changes it.
class LineUpScene : public BaseScene {
public:
    explicit LineUpScene(LineUpView::Page page = LineUpView::Equipment, int lineUpSlotNumber = 1);

    Json locationInScreen() const override;
    void goToLocationInScreen(const Json& pageAndSlot) override;

private:
    void onEnterActiveScene() override;
    void refetch() override;
    List<LineUpView::HeadListEntry> lineUpAndSupportHeads() const;
    void handleEmptyHeadTap(const LineUpView::HeadListEntry& head);
    void handleItemSlotTap(const LineUpHero& hero, const LineUpView::ItemSlot& slot);
    void handleFigureTap(const LineUpHero& hero, LineUpView::Page page);
    void refreshActionButtons();
    void chooseHeroToAdd();
    void chooseOtherHeroOrPet();
    void equipBestItemsOfPage();
    void openTemperingScene();
    void openMasteryPopup();

    LineUpView* view_ = nullptr;
};

// Links to the screen may name a page as "type" (1 equipment, 2 spirits, 3 pet, 5 manuals) and a slot as "pos".
void registerLineUpScreen(Navigator& navigator);
