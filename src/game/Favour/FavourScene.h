#pragma once
#include "game/Core/BaseScene.h"
#include "game/Favour/Favours.h"
#include "ui/RowList.h"

class Navigator;
class PageView;

// The book of famous heroes: one at a time, with what his favour brings, and the gifts that win it.
class FavourScene : public BaseScene {
public:
    explicit FavourScene(int card);  // the hero whom it shows first

    Value spot() const override { return now() ? Value(now()->card) : Value(); }

private:
    Maybe<const Favour> now() const;  // nothing, until one has been chosen
    void onEnter() override;
    void turnTo(int hero);
    void refresh();
    void showProperties();
    void slideProperties();
    void give(int item);  // 0: everything there is
    void given(const Favour& before, int achievements, const Value& reply);
    void giveAll();
    void ask();  // after a lost answer
    void chooseHero();

    PageView& figures_;
    RowList<FavourGain> properties_;
    RowList<Item> gifts_;
    int hero_ = -1;     // his place among all
    bool out_ = false;  // the panel of the properties has made way for the figure
};

void addFavourScreen(Navigator& navigator);
