#pragma once
#include <string>

#include "data/Item.h"
#include "engine/Scope.h"

// An item as a tall card with its picture, stars and name. Layouts create it with <card name="card"
// width="220"/>; the height follows from the width.
class ItemCard : public Widget {
public:
    ItemCard();
    void showItem(const Item& item, const std::string& nameSuffix = {});
    // This node exists only after `showItem`.
    Node& stars() { return *stars_; }

private:
    void onSizeChanged() override;

    Item item_;
    std::string nameSuffix_;
    WeakRef<Node> stars_;
    bool hasItem_ = false;
};
