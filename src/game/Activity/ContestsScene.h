#pragma once
#include <map>

#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;

// The ways to contests with others and to all that has its own time: a picture each,
// with what is left there for today, or from when on it is open.
class ContestsScene : public BaseScene {
public:
    ContestsScene();

protected:
    void onEnter() override;

private:
    void fetchStates();
    void fillRow(Ui& row, const Json& record) const;
    void openContest(const Json& row);

    RowList<Json> rows_;
    std::map<int, std::string> stateTexts_;  // how things stand, by the kind of the contest
};

void registerContestsScreen(Navigator& navigator);
