#pragma once
#include <map>

#include "game/Contest/Contestant.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;

// Shows the rankings for level, power, campaign and arena. Each one is fetched once while the scene is open.
class RankingsScene : public BaseScene {
public:
    enum Board { Level = 1, Power, Campaign, Arena };

    RankingsScene(Board firstBoard, const Json& reply);

private:
    void showBoard(Board board);
    void fillBoard(Board board, const Json& reply);
    void showOwnPosition();
    void fillRow(Ui& row, const Contestant& contestant, Board board);

    Board shownBoard_ = Level;
    std::map<Board, Json> replies_;
    std::map<Board, RowList<Contestant>> rows_;
};

void registerRankings(Navigator& navigator);
