#pragma once
#include "ui/Popup.h"

// For testers: the game goes on with an account of any name, or with that of the device again.
class UserLogin : public Popup {
public:
    struct Options {};
    explicit UserLogin(Options);

private:
    void check();
    void play(const std::string& account, const std::string& loginName, const std::string& written);
};
