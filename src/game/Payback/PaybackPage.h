#pragma once
#include "game/Gift/GiftList.h"
#include "ui/Page.h"
#include "ui/Period.h"

class Navigator;
struct PaybackKind;

// Gifts for the gold that was bought while an activity runs, and how long that is.
class PaybackPage : public Page {
public:
    PaybackPage(Size size, const Value& period, const PaybackKind* kind);
    void renew() override;

private:
    void show(const Value& reply);

    const PaybackKind& kind_;
    GiftList gifts_;
    Period period_;
};

void addPaybacks(Navigator& navigator);
