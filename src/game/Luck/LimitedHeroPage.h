#pragma once
#include "game/Luck/LimitedHeroes.h"
#include "ui/ActivityPeriod.h"
#include "ui/DrawController.h"
#include "ui/DrawResultPopup.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Great heroes for a few days: drawn free now and then, else for gold. Luck grows until one of them comes for sure, and
// points open chests and lead up the ranking.
class LimitedHeroPage : public Page {
public:
    explicit LimitedHeroPage(Size size);
    void refetch() override;

private:
    void showState();
    void showHero(int heroIndex);
    void showChests();
    void openChest(std::size_t chestIndex);
    void recruit(bool isFree);
    void showDrawn(bool isFree);
    RichString guaranteeText() const;
    RichString rankingRewardsText() const;

    ActivityPeriod period_;
    DrawController draws_;
    RowList<LimitedHeroes::RankingEntry> ranking_;
    int heroIndex_ = 0;
    WeakRef<DrawResultPopup> drawnPopup_;
    WeakRef<Node> fullLuckEffect_;
};
