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

// What a draw has brought.
struct DrawnItem : ItemStack {
    InstanceId instanceId = {};  // its own id, if it has a life of its own
};

// What the next draw takes. Layouts have a button with its price as <include file="public/draw" prefix="one"/>: oneBtn.
struct DrawPrice {
    ItemStack cost = {{}, 0};
    std::string freeText = {};        // said in its place while the draw takes nothing
    std::string otherPriceText = {};  // said in its place where the draw takes something else, such as points or time
    bool serverDecides = false;       // whether he has as much is for the servers to say

    Price currencyPrice() const;  // that it takes; of anything else the page knows how much there is
};
void showDrawPrice(Ui& ui, const std::string& namePrefix, const DrawPrice& price);

// The draws of a screen, one at a time, and none that he cannot pay. When an answer gets lost the player reads so, and
// what has come all the same is found in his things and shown, as soon as they can be asked for.
// Whatever else a draw needs, such as tries that are left, is looked at before he is asked for gold, and again after
// it.
//     draws_.draw(request::castFishingRod, {{"t", 10}}, {.keep = …, .onRead = …}, [this] { return period_.isOn(); },
//     price(10));
class DrawController {
public:
    using ItemsHandler = std::function<void(const List<DrawnItem>& things)>;
    explicit DrawController(Widget& screen);  // they may bring anything,
    DrawController(Widget& screen, List<ItemKind> itemKinds,
                   ItemsHandler onItemsRecovered)  // or only such things, shown in a way of its own
        : screen_(screen), itemKinds_(std::move(itemKinds)), onItemsRecovered_(std::move(onItemsRecovered)) {}
    void startDraw(const RequestType& requestType, const List<Json::Entry>& values, const ReplyHandlers& handlers,
                   const Requirement& requirement, const DrawPrice& price = {});

private:
    void sendDraw(const RequestType& requestType, const List<Json::Entry>& values, const ReplyHandlers& handlers,
                  const DrawPrice& price);
    bool isInventoryUpToDate() const;
    List<DrawnItem> ownedItems() const;
    void recoverLostDraw();
    bool showRecoveredItems();

    Widget& screen_;
    const List<ItemKind> itemKinds_;
    const ItemsHandler onItemsRecovered_;
    std::optional<List<DrawnItem>> itemsBeforeLostDraw_;  // a draw whose answer got lost,
    ItemStack lostDrawCost_;                              // and what it took
    bool isDrawing_ = false;                              // one at a time
};

// A light runs from place to place, or an arrow around its wheel, and slows down until it has gone so far, and stays
// for a while. A touch brings it there at once; nothing else takes touches meanwhile.
void spinToResult(Widget& screen, double distance, std::function<void(double gone)> onMove,
                  std::function<void()> onDone, double restSeconds = 0);
