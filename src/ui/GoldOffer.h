#pragma once
#include <concepts>
#include <functional>
#include <optional>
#include <string>

#include "data/ServerClock.h"
#include "engine/Scope.h"
#include "ui/RichText.h"

// What the player needs to use a purchase, such as a remaining try or stamina. It either answers at once or asks the
// server first. Where something is missing, the player is told so.
class Requirement {
public:
    using Then = std::function<void()>;
    // Takes a function that returns whether the requirement is met.
    template <std::predicate F>
    Requirement(F isMet)
        : checkThenCall_([=](const Then& then) {
              if (isMet()) then();
          }) {}
    // Takes a function that calls its argument once the requirement is met.
    template <std::invocable<Then> F>
    Requirement(F runWhenMet) : checkThenCall_(std::move(runWhenMet)) {}
    static Requirement none() {
        return [] { return true; };
    }
    void checkThenCall(Then then) const { checkThenCall_(std::move(then)); }

private:
    std::function<void(Then)> checkThenCall_;
};

// Something that the player can buy for gold. The requirement is checked before the price is shown, and again when the
// player accepts.
//     offerPurchase(*this, {.questionWithoutPrice = tr("@SkipRest"),
//                           .goldPrice = 20,
//                           .requirement = …,
//                           .onAccepted = [this] { skip(); }});
struct GoldOffer {
    RichString questionWithoutPrice;
    int goldPrice = 0;
    Requirement requirement;
    Scope::Handler onAccepted;
    std::string title = {};
    // The text for players with too little gold.
    std::string shortageMessageOverride = {};
    // The server checks whether the player can pay, not the client.
    bool onlyServerChecksFunds = false;
    // The popup closes at this time, for example because the cooldown that it offers to skip is over.
    std::optional<TimePoint> closesAt = {};
};
void offerPurchase(const Scope& owner, GoldOffer offer);
