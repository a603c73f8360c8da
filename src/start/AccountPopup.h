#pragma once
#include "ui/Popup.h"

// Asks for account name and password on devices where no app store knows the player. Only the name is saved.
class AccountPopup : public Popup {
public:
    struct Options {
        std::function<void(const std::string& name, const std::string& password)> onConfirmed;
    };
    explicit AccountPopup(Options options);

private:
    void passCredentialsToOpener();

    Options options_;
};
