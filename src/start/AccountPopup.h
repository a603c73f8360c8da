#pragma once
#include "ui/Popup.h"

// Asks for account name and password on devices where no app store knows the player. Only the name is saved.
class AccountPopup : public Popup {
public:
    using ConfirmHandler = std::function<void(const std::string& name, const std::string& password)>;
    explicit AccountPopup(ConfirmHandler onConfirmed);

private:
    void passValidCredentialsAndClose();

    const ConfirmHandler onConfirmed_;
};
