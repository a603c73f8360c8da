/*
 * Specialises GiftPage by two overrides, one turning a status Json into the list of gifts, the
 * other claiming a single gift.
 */
#pragma once
#include "engine/List.h"
#include "game/Gift/GiftPage.h"

struct PaybackKind;

// Lists gifts for buying gold during an activity.
class PaybackPage : public GiftPage {
public:
    PaybackPage(Size size, const Json& period, const Json& status, const PaybackKind& kind);

private:
    List<Gift> loadGifts(const Json& status) override;
    void claim(const Gift& gift, ClaimOptions claimOptions) override;

    const std::string periodText_;
};
