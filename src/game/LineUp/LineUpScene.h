#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/LineUp/LineUpView.h"

class Navigator;

// Shows the player's own line-up and opens everything that changes it.
class LineUpScene : public BaseScene {
public:
    explicit LineUpScene(LineUpView::Page page = LineUpView::Equipment, int lineUpSlot = 1);

    Json location() const override;
    void goToLocation(const Json& spot) override;

private:
    void onEnter() override;
    void refetch() override;
    List<LineUpView::SlotHead> slotHeads() const;
    void tapHead(const LineUpView::SlotHead& head);
    void tapSlot(const LineUpHero& hero, const LineUpView::ItemSlot& slot);
    void tapFigure(const LineUpHero& hero, LineUpView::Page page);
    void updateActions();
    void openHeroChoice();
    void replaceHeroOrPet();
    void equipBestItems();
    void showTempering();
    void showMasters();

    LineUpView* view_ = nullptr;
};

// Links to the screen may name a page as "type" (1 equipment, 2 spirits, 3 pet, 5 manuals) and a slot as "pos".
void registerLineUpScreens(Navigator& navigator);
