#pragma once
#include <array>
#include <map>

#include "ui/Page.h"

// The three best of a contest, to whom one can raise a cup.
class ChampionsPage : public Page {
public:
    ChampionsPage(Size size, bool all);  // not only those of the last one
    void renew() override;

private:
    void showEdition(int edition);
    void turn(int by);
    void toast();

    const bool all_;
    std::map<int, std::array<Value, 3>> best_;  // by edition
    int edition_ = 0;
    bool mayToast_ = false, toasted_ = false;
    int cups_ = 0;
};
