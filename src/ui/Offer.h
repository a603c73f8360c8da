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
class Needs {
public:
    using Then = std::function<void()>;
    template <std::predicate F>
    Needs(F met) : check_([=](const Then& then) { met() ? then() : void(); }) {}
    template <std::invocable<Then> F>
    Needs(F whenMet) : check_(std::move(whenMet)) {}  // where it takes a question to the servers
    static Needs nothing() {
        return [] { return true; };
    }
    void check(Then then) const { check_(std::move(then)); }

private:
    std::function<void(Then)> check_;
};

// Something that is sold at once, for gold. What it needs is looked at before its price is named, and again when the
// player pays.
//     offer(*this, {.text = tr("@SkipRest"), .cost = 20, .needs = …, .buy = [this] { skip(); }});
struct Offer {
    Words text;
    int cost = 0;
    Needs needs;
    Scope::Handler buy;
    std::string title = {};            // else "notice"
    int tooPoor = 400004;              // in the table of errors: what whoever has less is told
    bool unjudged = false;             // whether he has as much is for the servers to say
    std::optional<Moment> until = {};  // what it offers to end is over by itself then, and the question closes
};
void offer(const Scope& asking, Offer one);
