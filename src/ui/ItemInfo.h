#pragma once
#include <functional>
#include <memory>
#include <string>

#include "data/ItemKind.h"
#include "data/OwnedItem.h"
#include "engine/List.h"

class Popup;

// What the screen that shows a thing knows besides.
struct ItemInfoOptions {
    long long ownedCount = -1;            // of a fragment or a soul; -1: nothing is said of it
    std::string propertiesText;           // beside the picture, in place of those that all of its kind begin with
    std::string name, description;        // on the card of a plain item, in place of those of the table
    std::function<void()> onClosed = {};  // who needs a screen for it guards it

    // Up to two buttons for what can be done with it. The popup is gone before that happens.
    struct Action {
        std::string title;
        std::function<void()> handler;
    };
    List<Action> actions = {};
};

// Tells all about a thing of any kind, whether the player has it or not. Fragments and souls are told as what they
// make.
void showItemInfo(const Item& item, ItemInfoOptions options = {});
void showItemInfo(const OwnedItem& item, ItemInfoOptions options = {});  // with its level, and what it gives now

// A feature may have a popup of its own for the things of a kind, which opens in their place; where it makes none, the
// usual one does. `own` is nothing unless a certain one is told about; `onProgress` is that of its fragments.
using ItemInfoPopupFactory =
    std::function<std::unique_ptr<Popup>(const Item& thing, const OwnedItem* own, const std::string& progress)>;
void setItemInfoPopup(ItemKind kind, ItemInfoPopupFactory makePopup);  // once for a run
