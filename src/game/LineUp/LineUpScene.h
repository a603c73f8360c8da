#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/LineUp/LineUpView.h"

class Navigator;

// The player's own line-up: who fights, what he wears, and everything that changes it.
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
    void replaceHeroOrPet();  // the hero who is shown, or his pet
    void equipBestItems();    // of all that the player has
    void showTempering();
    void showMasters();

    LineUpView* view_ = nullptr;
};

// Opened with {"type": 1 equipment, 2 spirits, 3 pet, 5 manuals, "pos": place}, both of which may be missing.
void registerLineUpScreens(Navigator& navigator);
