#pragma once
#include "game/Luck/LimitHeroModel.h"
#include "ui/Draws.h"
#include "ui/Page.h"
#include "ui/Period.h"
#include "ui/RowList.h"
#include "ui/Unveiling.h"

// Great heroes for a few days: drawn free now and then, else for gold. Luck grows until one of them comes for sure, and
// points open chests and lead up the ranking.
class LimitedHero : public Page {
public:
    explicit LimitedHero(Size size);
    void renew() override;

private:
    void show();
    void showHero(int which);
    void showChests();
    void openChest(std::size_t chest);
    void recruit(bool free);
    void unveil(bool free);
    Words promise() const;
    Words prizes() const;

    Period period_;
    Draws draws_;
    RowList<LimitHeroModel::Rank> ranks_;
    int hero_ = 0;
    Ref<Unveiling> shown_;
    Ref<Node> fullLuck_;
};
