#pragma once
#include "ui/Popup.h"

// Lets testers switch to any other account, and back to that of the device.
class TestAccountPopup : public Popup {
public:
    TestAccountPopup();

private:
    void selectTypedAccount();
    void selectAccountAndClose(const std::string& account, const std::string& loginName,
                               const std::string& typedAccount);
};
