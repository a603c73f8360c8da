#pragma once

#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Page.h"

// A page about one gift: what it is for, what is in it, the way to it, and the button that takes it.
class OfferPage : public Page {
protected:
    struct Style {
        const char *title, *backgroundPicture, *emblemPicture;  // the latter stand behind and below the title
    };
    OfferPage(Size size, const Style& style);

    enum class GiftState { NotReached, Claimable, Claimed };
    void show(const List<ItemStack>& items, GiftState state);
};

List<ItemStack> rewardsOfRow(const Json& row);  // of a table, by the usual names of its columns

// The servers may give several times as much, and say so in the answer.
List<ItemStack> multipliedByReply(List<ItemStack> items, const Json& reply);
