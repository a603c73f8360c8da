#pragma once
#include <string>

#include "data/Item.h"
#include "engine/Scope.h"

// Something of one's own as a tall card: its figure on the colour of its quality, its stars and its name. Layouts have
// it as <card name="card" width="220"/>; its height follows.
class ItemCard : public Widget {
public:
    ItemCard();
    void showItem(const Item& item, const std::string& nameSuffix = {});  // behind the name: "+3"
    Node& stars() { return *stars_; }                                     // once it shows something

private:
    void onSizeChanged() override;

    Item item_;
    std::string nameSuffix_;
    WeakRef<Node> stars_;
    bool hasItem_ = false;
};
