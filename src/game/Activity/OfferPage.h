#pragma once

#include "data/Reward.h"
#include "engine/List.h"
#include "ui/Page.h"

// A page about one gift: what it is for, what is in it, the way to it, and the button that takes it.
class OfferPage : public Page {
protected:
    struct Look {
        const char *title, *scene, *emblem;  // the latter stand behind and below the title
    };
    OfferPage(Size size, const Look& look);

    enum class Gift { Away, Waiting, Taken };
    void show(const List<Reward>& things, Gift gift);
};

List<Reward> giftOf(const Value& row);  // of a table, by the usual names of its columns

// The servers may give several times as much, and say so in the answer.
List<Reward> timesRate(List<Reward> things, const Value& reply);
