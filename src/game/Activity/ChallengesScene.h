#pragma once
#include <map>

#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;

// The list of contests with other players and of activities with fixed hours. Each row shows how many tries are left
// today, or when the activity begins.
class ChallengesScene : public BaseScene {
public:
    ChallengesScene();

protected:
    void onEnterActiveScene() override;

private:
    void fetchChallengeStates();
    void fillRow(Ui& row, const Json& challengeRow) const;
    void openChallenge(const Json& challengeRow);

    RowList<Json> rows_;
    // The key is the number of the contest in the column `huodong`.
    std::map<int, std::string> stateTextByChallengeNumber_;
};

void registerChallengesScreen(Navigator& navigator);
