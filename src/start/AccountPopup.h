#pragma once
#include "ui/Popup.h"

// Asks for name and password where no shop of a phone knows the player. The name is remembered, the password is not.
class AccountPopup : public Popup {
public:
    struct Options {
        std::function<void(const std::string& name, const std::string& password)> onConfirmed;
    };
    explicit AccountPopup(Options options);

private:
    void submit();

    Options options_;
};
