#pragma once
#include <map>

#include "game/Contest/Contestant.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;

// Shows the rankings for level, power, campaign and arena. Each one is fetched once while the scene is open.
class RankingsScene : public BaseScene {
public:
    enum Ranking { Level = 1, Power, Campaign, Arena };

    RankingsScene(Ranking firstRanking, const Json& reply);

private:
    void showRanking(Ranking ranking);
    void fillRanking(Ranking ranking, const Json& reply);
    void showOwnPosition();
    void fillRow(Ui& row, const Contestant& contestant, Ranking ranking);

    Ranking shownRanking_ = Level;
    std::map<Ranking, Json> replies_;
    std::map<Ranking, RowList<Contestant>> rows_;
};

void registerRankings(Navigator& navigator);
