#pragma once
#include <functional>
#include <string>

#include "data/ItemKind.h"
#include "data/ItemStack.h"
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/Ui.h"

// Something that can be sold: a whole stack of items, or one thing with a life of its own.
struct SellableItem : ItemStack {
    InstanceId instanceId;    // by which it is sold
    long long unitPrice = 0;  // of one
    int level = 0;
};

SellableItem sellableFrom(const OwnedItem& item, long long price);

// What it is, and what it brings.
void showSalePrice(Ui& row, const SellableItem& item);       // public/sold_thing: silver
void showFeedExperience(Ui& row, const SellableItem& item);  // public/pick_row: experience to those who are fed with it

// How things of one kind are sold.
struct SaleOptions {
    std::string title;           // of its page
    std::string noneChosenText;  // said to those who have chosen nothing
    std::function<List<SellableItem>()> sellableItems;
    std::function<bool()> hasSellableItems = [all = sellableItems] {
        return !all().empty();
    };  // a full bag finds it faster
    const RequestType& requestType;
    const char* idsKey;                                         // under which the request names them
    std::function<void(const List<SellableItem>&)> removeSold;  // they are no longer the player's
    std::function<void(Scope& asking, std::function<void()> then)>
        refetchItems;  // an answer was lost: what is there now?

    bool canChooseByStars = false;                // all with so many stars can be chosen at once
    std::string rowLayout = "public/sold_thing";  // of a row; its `checkSprite` shows whether it is chosen
    std::function<void(Ui&, const SellableItem&)> fillRow = showSalePrice;
    std::function<void(const SellableItem&)> showDetails = {};  // tells more of it when its icon is touched

    std::function<Json(const Json& reply)> silverGained = [](const Json& reply) { return reply["1"]; };  // in silver
};

// Of things with a life of their own: what was sold leaves their list, which is asked for anew after a lost answer.
SaleOptions saleOfOwned(ItemKind kind, const std::string& noneChosenText,
                        std::function<List<SellableItem>()> sellableItems, const RequestType& request,
                        const char* idsKey);
