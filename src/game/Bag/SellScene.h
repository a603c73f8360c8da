#pragma once
#include <set>

#include "game/Bag/Bag.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// Over the bag: what of it can be sold, several things at once.
class SellScene : public BaseScene {
public:
    explicit SellScene(int page);  // of the bag, from 0

private:
    void turnTo(int page);
    void choose(const Ware& ware);  // or leave it again
    std::vector<Ware> chosen() const;
    void refresh();
    void sell();

    BAG_TYPE page_;
    RowList<Ware> list_;
    std::set<std::string> chosen_;  // by object
};
