#pragma once
#include <set>

#include "game/Bag/Bag.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Sells several things of a page at once.
class SellBox : public Popup {
public:
    struct Options {
        BAG_TYPE page;
    };
    explicit SellBox(Options options);

private:
    void choose(const Ware& ware);  // or leave it again
    std::vector<Ware> chosen() const;
    void refresh();
    void sell();

    const BAG_TYPE page_;
    RowList<Ware> list_;
    std::set<std::string> chosen_;
};
