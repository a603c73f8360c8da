/*
 * Prepares items for being sold or fed, fills their rows and builds the options of a sale page for
 * owned items. Each entry is a copy with its own id and price, so the functions in the options use
 * that id to find the owned item again. After a sale the items are removed locally, and only a
 * lost reply leads to a refetch.
 */
#include "game/Player/Sale.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "net/Refetch.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Stars.h"

// The item becomes a stack of one, and its instance id makes the request name exactly this item
// rather than its sort.
SaleOrFoodItem saleOrFoodItemFrom(const OwnedItem& item, long long unitSilverOrExperience) {
    return {{item, 1}, item.instanceId, unitSilverOrExperience, item.level};
}

void fillSaleRow(Ui& row, const SaleOrFoodItem& item) {
    row.setIcon("iconSprite", item, {.count = item.count});
    row.setText("nameLabel", item.name(), item.color());
    row.setText("descLabel", item.description());
    row.setText("priceLabel", abbreviateAboveFiveDigits(item.unitSilverOrExperience));
}

void fillFeedRow(Ui& row, const SaleOrFoodItem& item) {
    row.setIcon("iconSprite", item);
    row.setText("nameLabel", item.name(), item.color());
    row.get<Stars>("stars").setCount(item.quality());
    // Items at level 0 show only the experience, without a level in front.
    row.setText("descLabel",
                (item.level > 0 ? levelText(item.level) + "　" : "") + tr("@ExpAdd", item.unitSilverOrExperience));
}

SalePageOptions ownedItemSalePageOptions(ItemKind kind, const std::string& noneChosenToast,
                                         std::function<List<SaleOrFoodItem>()> sellableItems,
                                         const RequestType& request, const char* idsKey) {
    // `hasSellableItems` keeps its default here, which builds the whole list and checks whether it
    // is empty.
    return {.tabTitle = bagName(bagKindFor(kind)),
            .noneChosenToast = noneChosenToast,
            .sellableItems = std::move(sellableItems),
            .requestType = request,
            .idsKey = idsKey,
            .removeSold =
                [kind](const List<SaleOrFoodItem>& sold) {
                    for (const SaleOrFoodItem& item : sold) player().removeOwnedItems(kind, item.instanceOrItemId);
                },
            .refetchAfterLostReply =
                [kind](Scope& owner, std::function<void()> then) {
                    // The list is marked first so that the refetch finds it outdated.
                    player().markItemsOutdated(kind);
                    refetchOutdatedItems(owner, {kind}, std::move(then));
                },
            .canChooseByStars = true,
            .showDetails =
                [kind](const SaleOrFoodItem& item) {
                    // The item may have left the list since the row was filled, and then nothing
                    // is shown.
                    if (const CheckedPointer<const OwnedItem> owned =
                            player().ownedItems(kind)->find(item.instanceOrItemId))
                        showItemInfo(*owned);
                },
            .silverGained = [](const Json& reply) { return reply["1"][0]; }};
}
