#pragma once
#include "ui/Popup.h"

// For testers: the game goes on with an account of any name, or with that of the device again.
class TestAccountPopup : public Popup {
public:
    struct Options {};
    explicit TestAccountPopup(Options);

private:
    void checkTypedAccount();
    void switchAccount(const std::string& account, const std::string& loginName, const std::string& typedAccount);
};
