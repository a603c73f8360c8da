#pragma once
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;

// The ways to contests with others and to all that has its own time: a picture each.
class ChallengesScene : public BaseScene {
public:
    ChallengesScene();

protected:
    void onEnter() override;

private:
    void go(const Value& row);

    RowList<Value> rows_;
};

void addChallenges(Navigator& navigator);
