#pragma once
#include <concepts>
#include <functional>
#include <optional>
#include <string>

#include "data/GameTime.h"
#include "engine/Scope.h"
#include "ui/RichText.h"

// What somebody needs to use what he buys: a try that is left, an open door, stamina. Whoever sells says so, or that it
// is nothing. Where it is missing the player hears of that, and no price.
class Requirement {
public:
    using Then = std::function<void()>;
    template <std::predicate F>
    Requirement(F isMet) : callIfMet_([=](const Then& then) { isMet() ? then() : void(); }) {}
    template <std::invocable<Then> F>
    Requirement(F runWhenMet) : callIfMet_(std::move(runWhenMet)) {}  // where it takes a question to the servers
    static Requirement none() {
        return [] { return true; };
    }
    void callIfMet(Then then) const { callIfMet_(std::move(then)); }

private:
    std::function<void(Then)> callIfMet_;
};

// Something that is sold at once, for gold. What it needs is looked at before its price is named, and again when the
// player pays.
//     offer(*this, {.text = tr("@SkipRest"), .cost = 20, .needs = …, .buy = [this] { skip(); }});
struct GoldOffer {
    RichString text;
    int goldPrice = 0;
    Requirement requirement;
    Scope::Handler onAccepted;
    std::string title = {};                  // else "notice"
    int shortageErrorId = 400004;            // in the table of errors: what whoever has less is told
    bool serverDecides = false;              // whether he has as much is for the servers to say
    std::optional<TimePoint> closesAt = {};  // what it offers to end is over by itself then, and the question closes
};
void confirmPurchase(const Scope& owner, GoldOffer offer);
