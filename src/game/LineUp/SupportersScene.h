#pragma once
#include "game/Core/BaseScene.h"
#include "game/Player/Supporters.h"
#include "ui/Popup.h"

// The six places behind those who fight: who stands there, what he passes on to all of them, and how places are opened
// and strengthened.
class SupportersScene : public BaseScene {
public:
    explicit SupportersScene(int place = 1);
    std::unique_ptr<BaseScene> again() const override { return std::make_unique<SupportersScene>(place_); }

private:
    void onEnter() override;
    void renew() override;
    void refresh();
    void showHeads();
    void showFigures();
    void showPlace();
    void act();
    void touchFigure();
    void openPlace();
    void choose();
    void strengthen();

    int place_;
    std::string figures_;  // that the pages show
};

// What the next level of a place gives and costs, and what its higher levels bring besides.
class StrengthenPlaceBox : public Popup {
public:
    struct Options {
        int place;
    };
    explicit StrengthenPlaceBox(Options options);

private:
    void show(bool grows);
    void strengthen();

    const int place_;
};
