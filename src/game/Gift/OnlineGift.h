#pragma once
#include "engine/List.h"
#include "game/Gift/Claim.h"
#include "ui/Popup.h"

class Navigator;

// A gift for the time that one plays; the next one takes longer.
class OnlineGift : public Popup {
public:
    struct Options {
        Value reply;
    };
    explicit OnlineGift(Options options);

private:
    void wait();
    void take();

    const List<Reward> things_;
    FullBags fullBags_;
};

void addOnlineGift(Navigator& navigator);
