#pragma once
#include "engine/List.h"
#include "game/Gift/GiftPage.h"

struct PaybackKind;

// Gifts for the gold that was bought while an activity runs, and how long that is.
class PaybackPage : public GiftPage {
public:
    PaybackPage(Size size, const Value& period, const Value& status, const PaybackKind& kind);

private:
    List<Gift> read(const Value& status) override;
    void take(const Gift& gift, Claim how) override;

    const std::string dates_;
};
