#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/LineUp/LineUpView.h"

class Navigator;

// The player's own line-up: who fights, what he wears, and everything that changes it.
class LineUpScene : public BaseScene {
public:
    explicit LineUpScene(LineUpView::Page page = LineUpView::Equipment, int place = 1);

    Value spot() const override;
    void goTo(const Value& spot) override;

private:
    void onEnter() override;
    void renew() override;
    List<LineUpView::Head> heads() const;
    void touchHead(const LineUpView::Head& head);
    void touchSlot(const LineUpHero& hero, const LineUpView::Slot& slot);
    void touchFigure(const LineUpHero& hero, LineUpView::Page page);
    void showActions();
    void addHero();
    void replace();   // the hero who is shown, or his pet
    void wearBest();  // of all that the player has
    void temper();
    void openMaster();

    LineUpView* view_ = nullptr;
};

// Opened with {"type": 1 equipment, 2 spirits, 3 pet, 5 manuals, "pos": place}, both of which may be missing.
void addLineUpScreens(Navigator& navigator);
