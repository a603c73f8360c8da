#pragma once
#include "ui/Page.h"

// Where the player signs up for the knockout, and then says who fights for him there.
class SignUpPage : public Page {
public:
    explicit SignUpPage(Size size);
    void renew() override;

private:
    void show(const Value& reply);
    void offer();
    void signUp();

    bool signed_ = false;
};
