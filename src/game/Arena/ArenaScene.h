#pragma once
#include "data/GameTime.h"
#include "game/Contest/PlayerRow.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;

// The arena: everybody has a place on its ladder, and whoever beats somebody above him takes that one's. The places
// bring silver and prestige each day, and its shop gives things for prestige.
class ArenaScene : public BaseScene {
public:
    // From arena/list, and from a fight that has just ended: {newRank, upperRank, gold}.
    explicit ArenaScene(const Value& reply, const Value& fight = {});

protected:
    void onEnter() override;
    void back() override;

private:
    enum Page { Opponents, Ranks, Shop };
    void choose(int page);
    void openShop();
    void load(const Value& reply);
    void renew();
    void showPlayers(Page page, const Value& list);
    std::string restTitle() const;
    void showRest();
    void bind(Ui& row, const PlayerRow& one) const;

    void challenge(const PlayerRow& one);
    void fight(const PlayerRow& one);

    int chosen_ = Opponents;  // perhaps still on its way
    Page page_ = Opponents;
    std::vector<PlayerRow> players_;
    RowList<PlayerRow> rows_;
    int best_ = 0;
    Moment payAt_;         // the places are rewarded,
    bool isPaid_ = false;  // or this is over
    Ref<Node> shop_;
};

void addArena(Navigator& navigator);
