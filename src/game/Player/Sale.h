#pragma once
#include <functional>
#include <string>

#include "data/ItemKind.h"
#include "data/ItemStack.h"
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/Ui.h"

// An item stack or an owned item that can be sold for silver or fed for experience.
struct SaleOrFoodItem : ItemStack {
    // The request names the item by this id. For stacks, it is the item id.
    InstanceId instanceOrItemId;
    long long unitSilverOrExperience = 0;
    int level = 0;
};

SaleOrFoodItem saleOrFoodItemFrom(const OwnedItem& item, long long unitSilverOrExperience);

// Fills a row of the layout public/sold_thing with the item and its price in silver.
void fillSaleRow(Ui& row, const SaleOrFoodItem& item);
// Fills a row of the layout public/pick_row with the item and the experience that it gives as food.
void fillFeedRow(Ui& row, const SaleOrFoodItem& item);

// The texts, functions and request with which items of one kind are sold.
struct SalePageOptions {
    std::string tabTitle;
    std::string noneChosenToast;
    std::function<List<SaleOrFoodItem>()> sellableItems;
    // For full bags, a quicker check can be set.
    std::function<bool()> hasSellableItems = [all = sellableItems] { return !all().empty(); };
    const RequestType& requestType;
    // The request has the ids of the sold items under this key.
    const char* idsKey;
    std::function<void(const List<SaleOrFoodItem>&)> removeSold;
    std::function<void(Scope& owner, std::function<void()> then)> refetchAfterLostReply;

    // The player can choose all items with the same number of stars at once.
    bool canChooseByStars = false;
    // The layout's `checkSprite` shows whether the item is chosen.
    std::string rowLayout = "public/sold_thing";
    std::function<void(Ui&, const SaleOrFoodItem&)> fillRow = fillSaleRow;
    // This is called when an icon is touched.
    std::function<void(const SaleOrFoodItem&)> showDetails = {};

    std::function<Json(const Json& reply)> silverGained = [](const Json& reply) { return reply["1"]; };
};

// Returns the options for owned items. Sold ones are removed from their list, which is fetched after a lost reply.
SalePageOptions ownedItemSalePageOptions(ItemKind kind, const std::string& noneChosenToast,
                                         std::function<List<SaleOrFoodItem>()> sellableItems,
                                         const RequestType& request, const char* idsKey);
