#pragma once
#include <map>

#include "game/Contest/PlayerRow.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;

// Who is ahead of all others: in level, in power, in the campaign and in the arena. Each list is asked for once a
// visit.
class RanksScene : public BaseScene {
public:
    enum List { Level = 1, Power, Campaign, Arena };

    RanksScene(List first, const Value& reply);  // with that list

private:
    void show(List which);
    void fill(List which, const Value& reply);
    void showOwn();
    void bind(Ui& row, const PlayerRow& one, List which);

    List which_ = Level;
    std::map<List, Value> replies_;
    std::map<List, RowList<PlayerRow>> rows_;
};

void addRanks(Navigator& navigator);
