#pragma once
#include <optional>

#include "data/Price.h"
#include "net/Sender.h"
#include "ui/GoldOffer.h"
#include "ui/RichText.h"

// More tries that are sold: at a stage, in a dungeon or in a contest, one at a time or as many as the player can pay.
struct ExtraTries {
    static constexpr int unlimited = -1;

    std::string name;                 // of what is tried
    RichString questionForOne = {};   // the question for one; without it the player chooses how many
    Price price = {};                 // of the next ones
    int remainingCount = unlimited;   // that may still be bought
    std::string soldOutMessage = {};  // else as usual

    Requirement requirement;  // to use them
    std::function<Request(int count)> buyRequest = {};
};

// A refusal leaves the question open.
void confirmBuyingTries(Scope& owner, const ExtraTries& tries);
