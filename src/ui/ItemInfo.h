#pragma once
#include <functional>
#include <memory>
#include <string>

#include "data/Kinds.h"
#include "data/Owned.h"
#include "engine/List.h"

class Popup;

// What the screen that shows a thing knows besides.
struct InfoLook {
    long long held = -1;                // of a fragment or a soul; -1: nothing is said of it
    std::string values;                 // beside the picture, in place of those that all of its kind begin with
    std::string name, describe;         // on the card of a plain item, in place of those of the table
    std::function<void()> closed = {};  // who needs a screen for it guards it

    // Up to two buttons for what can be done with it. The popup is gone before that happens.
    struct Action {
        std::string title;
        std::function<void()> what;
    };
    List<Action> actions = {};
};

// Tells all about a thing of any kind, whether the player has it or not. Fragments and souls are told as what they
// make.
void showInfo(const Thing& thing, InfoLook look = {});
void showInfo(const Owned& thing, InfoLook look = {});  // with its level, and what it gives now

// A feature may have a popup of its own for the things of a kind, which opens in their place; where it makes none, the
// usual one does. `own` is nothing unless a certain one is told about; `progress` is that of its fragments.
using InfoPopup =
    std::function<std::unique_ptr<Popup>(const Thing& thing, const Owned* own, const std::string& progress)>;
void setInfoPopup(ITEM_TYPE kind, InfoPopup popup);  // once for a run
