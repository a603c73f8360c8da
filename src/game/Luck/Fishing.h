#pragma once
#include "engine/List.h"
#include "ui/Draws.h"
#include "ui/Page.h"
#include "ui/Period.h"
#include "ui/Unveiling.h"

// A line is cast once or ten times, and something always bites. Of the best catches there are only so many for all
// players.
class Fishing : public Page {
public:
    explicit Fishing(Size size);
    void renew() override;

private:
    struct Best : Reward {
        int left = 0;
        bool top = false;
    };

    void loadBest(const Value& told);
    void showBest();
    DrawPrice price(int casts) const;
    void cast(int casts);
    void pull(const Value& reply, int casts);

    Period period_;
    Draws draws_;
    List<Best> best_;
    int cost_ = 0;  // of a cast; 0: not known yet
    Ref<Unveiling> shown_;
};
