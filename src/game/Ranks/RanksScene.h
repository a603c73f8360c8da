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
    enum Board { Level = 1, Power, Campaign, Arena };

    RanksScene(Board first, const Value& reply);  // with that list

private:
    void showBoard(Board which);
    void fill(Board which, const Value& reply);
    void showOwn();
    void bind(Ui& row, const PlayerRow& one, Board which);

    Board which_ = Level;
    std::map<Board, Value> replies_;
    std::map<Board, RowList<PlayerRow>> rows_;
};

void addRanks(Navigator& navigator);
