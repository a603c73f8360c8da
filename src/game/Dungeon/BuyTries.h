#pragma once
#include "game/Dungeon/Dungeons.h"
#include "ui/Ask.h"

// One more try in a dungeon, for gold. It stays open until there is one, or the player has enough.
class BuyTries : public Ask {
public:
    struct Options {
        CHALLENGE_TYPE page;
        int activity = 0;   // on the page of activities
        std::string name;   // of what can be tried
        Handler over = {};  // there may be another try now
    };
    explicit BuyTries(const Options& options);

private:
    void buy();

    const Options options_;
};

// Says why not, if there is a reason, and else offers one.
bool mayBuyTries(const Dungeons::Tries& tries);
