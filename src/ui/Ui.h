#pragma once
#include <string_view>

#include "engine/NamedNodes.h"

struct Item;
struct IconOptions;

// The named nodes of a screen, popup or list row, with the writers that this game needs. Creating the first instance
// registers the game's elements for layouts.
class Ui : public NamedNodes {
public:
    Ui();

    // Resets everything that the options do not mention.
    void setIcon(std::string_view nodeName, const Item& item, const IconOptions& options);
    void setIcon(std::string_view nodeName, const Item& item);
};
