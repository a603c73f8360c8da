#pragma once
#include <map>

#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;

// The list of contests with other players and of activities with fixed hours. Each row shows how many tries are left
// today, or when the activity begins.
class ContestsScene : public BaseScene {
public:
    ContestsScene();

protected:
    void onEnterActiveScene() override;

private:
    void fetchContestStates();
    void fillRow(Ui& row, const Json& contestRow) const;
    void openContest(const Json& contestRow);

    RowList<Json> rows_;
    // The key is the number of the contest in the column `huodong`.
    std::map<int, std::string> stateTextByContestNumber_;
};

void registerContestsScreen(Navigator& navigator);
