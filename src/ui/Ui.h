#pragma once
#include <string_view>

#include "engine/NamedNodes.h"

struct Item;
struct IconOptions;

// The named controls of a screen, a popup or a list row, with the game's own ways to write to them.
class Ui : public NamedNodes {
public:
    Ui();  // from now on, layouts know the toolkit's elements and the texts of the game

    // Draws the thing's icon on the named place, which keeps its size. Complete on each call: what `look` does not ask
    // for is gone.
    void setIcon(std::string_view nodeName, const Item& item, const IconOptions& options);
    void setIcon(std::string_view nodeName, const Item& item);
};
