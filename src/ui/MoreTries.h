#pragma once
#include <optional>

#include "data/Price.h"
#include "net/Sender.h"
#include "ui/Offer.h"
#include "ui/RichText.h"

// More tries that are sold: at a stage, in a dungeon or in a contest, one at a time or as many as the player can pay.
struct MoreTries {
    static constexpr int endless = -1;

    std::string name;           // of what is tried
    Words text = {};            // the question for one; without it the player chooses how many
    Price price = {};           // of the next ones
    int left = endless;         // that may still be bought
    std::string noneLeft = {};  // else as usual

    Needs needs;  // to use them
    std::function<Question(int count)> buy = {};
};

// A refusal leaves the question open.
void sellTries(Scope& asking, const MoreTries& tries);
