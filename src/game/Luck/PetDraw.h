#pragma once
#include "engine/List.h"
#include "ui/Draws.h"
#include "ui/Page.h"
#include "ui/Period.h"
#include "ui/Unveiling.h"

// Pets and what they need, drawn one or ten at a time.
class PetDraw : public Page {
public:
    explicit PetDraw(Size size);
    void renew() override;

private:
    void showBest();
    void show();
    DrawPrice price(int draws) const;
    void summon(int draws);
    void unveil(const List<Reward>& things, int draws, int luck);

    Period period_;
    Draws draws_;
    int freeDraws_ = 0, costOfOne_ = 0, costOfTen_ = 0;
    Ref<Unveiling> shown_;
};
