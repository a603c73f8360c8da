#pragma once
#include <map>

#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;

// The ways to contests with others and to all that has its own time: a picture each,
// with what is left there for today, or from when on it is open.
class ChallengesScene : public BaseScene {
public:
    ChallengesScene();

protected:
    void onEnter() override;

private:
    void ask();
    void bind(Ui& row, const Value& record) const;
    void go(const Value& row);

    RowList<Value> rows_;
    std::map<int, std::string> notes_;  // how things stand, by the kind of the contest
};

void addChallenges(Navigator& navigator);
