#pragma once

#include "data/Kinds.h"
#include "data/Price.h"
#include "data/Thing.h"
#include "engine/Element.h"
#include "engine/List.h"
#include "engine/Scope.h"

// What a step takes of one thing, and how much of it there is.
struct Cost : Thing {
    static constexpr int gold = int(Currency::Gold), silver = int(Currency::Silver), souls = int(Currency::Souls);

    long long needed = 0, told = 0;  // how much there is, as the server said

    bool isMoney() const { return kind == ITEM_TYPE::daoju && (id == gold || id == silver); }
    long long held() const;  // money as it is now
    bool missing() const { return held() < needed; }
};

// What a step takes, side by side: how much there is of it, and how much is needed. Touching one tells all about it.
// Layouts have it as <costs name="costs"/>.
class CostView : public Widget {
public:
    explicit CostView(float icon = 76);
    void set(List<Cost> costs);

private:
    void show();
    void onSize() override { show(); }

    const float icon_;
    List<Cost> costs_;
};
