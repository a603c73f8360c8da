#pragma once
#include <map>

#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;

// Lists the challenges: contests with other players, the tower, the world boss, escorts and journeys. Each row shows
// the state of its challenge, such as the remaining tries of today.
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
    // The key is the number of the challenge in the column `huodong`.
    std::map<int, std::string> stateTextByChallengeNumber_;
};

void registerChallengesScreen(Navigator& navigator);
