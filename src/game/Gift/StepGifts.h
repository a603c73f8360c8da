#pragma once
#include "game/Gift/Claim.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

class Navigator;

// A gift for a day or for a level. It waits from then on, and can be taken once.
struct StepGift {
    enum State { Ahead, Waiting, Taken } state = Ahead;
    int step = 0;
    std::string title;
    std::vector<Reward> things;
    bool shines = false;  // the best heroes and equipment in it do
};

struct StepGiftKind;

// Gifts one after the other: for the days of signing in, for a server's first days, for the player's levels.
class StepGifts : public Popup {
public:
    struct Options {
        const StepGiftKind& kind;
        Value reply;
    };
    explicit StepGifts(Options options);

private:
    void load(const Value& reply);
    void take(const StepGift& gift);

    const StepGiftKind& kind_;
    std::vector<StepGift> gifts_;
    GiftRoom room_;
    RowList<StepGift> list_;
};

void addStepGifts(Navigator& navigator);
