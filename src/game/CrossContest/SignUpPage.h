#pragma once
#include "game/CrossContest/CrossPage.h"

// Where the player signs up for the knockout, and then says who fights for him there.
class SignUpPage : public CrossPage {
public:
    explicit SignUpPage(Size size);
    void refresh() override;

private:
    void show(const Value& reply);
    void offer();
    void signUp();

    bool signed_ = false;
};
