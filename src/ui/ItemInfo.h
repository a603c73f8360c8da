#pragma once
#include <functional>
#include <memory>
#include <string>

#include "data/ItemKind.h"
#include "data/OwnedItem.h"
#include "engine/List.h"

class Popup;

struct ItemInfoOptions {
    // This is the number of fragments or souls that the player owns; -1 hides the progress.
    long long ownedFragmentCountToShow = -1;
    // This text replaces the base properties beside the picture.
    std::string propertiesTextOverride;
    std::function<void()> onClosed = {};

    // A button. The popup closes before the handler is called.
    struct ActionButton {
        std::string title;
        std::function<void()> handler;
    };
    // There can be up to two buttons.
    List<ActionButton> actionButtons = {};
};

// Opens a popup about an item of any kind, whether the player owns it or not. Fragments and souls show the item that
// they can be combined to.
void showItemInfo(const Item& item, ItemInfoOptions options = {});
// Shows the item's current level and properties.
void showItemInfo(const OwnedItem& item, ItemInfoOptions options = {});

// Makes a special popup for items of a kind, or returns nothing to open the usual one. `ownedItem` is null unless the
// popup is about an owned item; `progress` describes the fragments, if there are any.
using ItemInfoPopupFactory =
    std::function<std::unique_ptr<Popup>(const Item& item, const OwnedItem* ownedItem, const std::string& progress)>;
// Each feature calls this once, when the program starts.
void registerItemInfoPopup(ItemKind kind, ItemInfoPopupFactory makePopup);
