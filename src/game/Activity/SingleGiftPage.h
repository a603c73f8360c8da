#pragma once

#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Page.h"

// The base of pages about a single gift: what it is for, what it contains, how to get it, and a button to claim it.
class SingleGiftPage : public Page {
protected:
    struct Style {
        // The emblem is shown below the title.
        const char *titleKey, *backgroundPicture, *emblemPicture;
    };
    SingleGiftPage(Size size, const Style& style);

    enum class GiftState { NotReached, Claimable, Claimed };
    void showGift(const List<ItemStack>& items, GiftState state);
};

// The servers may multiply a gift; the factor is the key `rate` of their reply.
List<ItemStack> multipliedByReplyRate(List<ItemStack> items, const Json& reply);
