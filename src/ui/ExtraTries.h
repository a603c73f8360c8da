#pragma once
#include <optional>

#include "data/Price.h"
#include "data/Texts.h"
#include "net/Sender.h"
#include "ui/GoldOffer.h"
#include "ui/RichText.h"

// Additional tries that the player can buy for a stage, a dungeon or a contest.
struct ExtraTries {
    static constexpr int unlimited = -1;

    // What the tries are called where the player chooses their number, such as "挑战次数".
    std::string triesName = {};
    // The question before a single try is bought. If it is empty, the player chooses a number.
    RichString questionInsteadOfCount = {};
    Price price = {};
    int purchasableCount = unlimited;
    std::string soldOutMessage = tr("@NotEnough");

    // What the player needs to use a try.
    Requirement requirement;
    std::function<Request(int count)> buyRequest = {};
};

// The popup stays open if the server rejects the purchase.
void confirmBuyingTries(Scope& owner, const ExtraTries& tries);
