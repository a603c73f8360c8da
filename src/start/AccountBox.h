#pragma once
#include "ui/Popup.h"

// Asks for name and password where no shop of a phone knows the player. The name is remembered, the password is not.
class AccountBox : public Popup {
public:
    struct Options {
        std::function<void(const std::string& name, const std::string& password)> done;
    };
    explicit AccountBox(Options options);

private:
    void confirm();

    Options options_;
};
