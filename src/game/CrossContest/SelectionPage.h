#pragma once
#include "engine/List.h"
#include "game/Contest/PlayerRow.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Whom the player may fight for points, and how often still.
class SelectionPage : public Page {
public:
    explicit SelectionPage(Size size);
    void renew() override;

private:
    void show(const Value& reply);
    int tries() const;
    void offerMore();

    List<PlayerRow> opponents_;
    int fought_ = 0, bought_ = 0;
    RowList<PlayerRow> list_;
};
