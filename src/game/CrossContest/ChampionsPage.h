#pragma once
#include <array>
#include <map>

#include "ui/Page.h"

// The three best of a contest, to whom one can raise a cup.
class ChampionsPage : public Page {
public:
    ChampionsPage(Size size, bool showsAllEditions);  // not only those of the last one
    void refetch() override;

private:
    void showEdition(int edition);
    void turnEdition(int step);
    void raiseCup();

    const bool showsAllEditions_;
    std::map<int, std::array<Json, 3>> championsByEdition_;  // by edition
    int edition_ = 0;
    bool canRaiseCup_ = false, hasRaisedCup_ = false;
    int cupCount_ = 0;
};
