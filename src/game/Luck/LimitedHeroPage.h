#pragma once
#include "game/Luck/LimitedHeroes.h"
#include "ui/ActivityCountdown.h"
#include "ui/DrawResultPopup.h"
#include "ui/DrawSender.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// For a few days, the player can draw special heroes, now and then for free and otherwise for gold. Each draw adds
// luck, which finally guarantees one of these heroes, and points, which open chests and count in a ranking.
class LimitedHeroPage : public Page {
public:
    explicit LimitedHeroPage(Size size);
    void refetch() override;

private:
    void showState();
    void showHero(int heroIndex);
    void showChests();
    void openChestPopup(std::size_t chestIndex);
    // Requests use these numbers.
    enum DrawKind { GoldDraw, FreeDraw };
    void confirmHeroDraw(DrawKind drawKind);
    void openDrawnHeroPopup(DrawKind drawKind);
    RichString guaranteeText() const;
    RichString rankingRewardsText() const;

    ActivityCountdown endCountdown_;
    DrawSender draws_;
    RowList<LimitedHeroes::RankingEntry> ranking_;
    int shownHeroIndex_ = 0;
    WeakRef<DrawResultPopup> drawnPopup_;
    WeakRef<Node> fullLuckEffect_;
};
