#pragma once
#include <functional>
#include <optional>
#include <string>

#include "data/ItemStack.h"
#include "data/OwnedItem.h"
#include "data/Price.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/GoldOffer.h"
#include "ui/Ui.h"

class Widget;

// An item that the player won in a draw.
struct DrawnItem : ItemStack {
    // Only items that are stored one by one, such as heroes, have an ID.
    InstanceId instanceId = {};
};

// The price of the next draw. Layouts show it with <include file="public/draw" prefix="one"/>, whose button is oneBtn.
struct DrawPrice {
    ItemStack cost = {{}, 0};
    // If this is not empty, the draw is free, and the text replaces the price.
    std::string textIfFreeNow = {};
    // This text replaces the price if the draw costs something else, such as points.
    std::string otherPriceText = {};
    // The server checks whether the player can pay, not the client.
    bool onlyServerChecksFunds = false;

    // Returns the part of the price that is money. The page itself checks whether the player has enough of other items.
    Price moneyPrice() const;
};
void showDrawPrice(Ui& ui, const std::string& namePrefix, const DrawPrice& price);

// Runs the draws of a screen, one at a time. If a reply gets lost, it compares the player's items before and after the
// draw and shows what was won. Requirements, such as remaining tries, are checked both before and after the player
// confirms a high price.
//     draws_.confirmDraw(request::castFishingRod, {{"t", 10}}, {.updateModels = …, .then = …},
//                        [this] { return endCountdown_.checkRunning(); }, price(10));
class DrawSender {
public:
    using ItemsHandler = std::function<void(const List<DrawnItem>& items)>;
    // These draws can bring any kind of item.
    explicit DrawSender(Widget& screen);
    // These draws bring only certain kinds of items, which `onItemsRecovered` shows in its own way.
    DrawSender(Widget& screen, List<ItemKind> possibleItemKinds, ItemsHandler onItemsRecovered)
        : screen_(screen),
          possibleItemKinds_(std::move(possibleItemKinds)),
          onItemsRecovered_(std::move(onItemsRecovered)) {}
    void confirmDraw(const RequestType& requestType, const List<Json::Entry>& values, const ReplyHandlers& handlers,
                     const Requirement& requirement, const DrawPrice& price = {});

private:
    void recoverOrSendDraw(const RequestType& requestType, const List<Json::Entry>& values,
                           const ReplyHandlers& handlers, const DrawPrice& price);
    bool isInventoryUpToDate() const;
    List<DrawnItem> inventory() const;
    void recoverLostDraw();
    // Returns whether the lost draw has brought anything.
    bool showRecoveredItems();

    Widget& screen_;
    const List<ItemKind> possibleItemKinds_;
    const ItemsHandler onItemsRecovered_;
    // This has a value while the result of a draw is unknown.
    std::optional<List<DrawnItem>> itemsBeforeLostDraw_;
    ItemStack lostDrawCost_;
    bool isDrawing_ = false;
};

// Calls `onMove` with the distance covered so far, first faster and then slower, up to `distance`, and
// `onDone` after a rest. Input is blocked meanwhile; a touch skips to the end.
void spinToResult(Widget& screen, double distance, std::function<void(double distance)> onMove,
                  std::function<void()> onDone, double restSeconds = 0);
