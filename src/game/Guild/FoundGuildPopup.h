#pragma once
#include "ui/Popup.h"

// Asks for the name of a new guild and founds it for gold.
class FoundGuildPopup : public Popup {
public:
    FoundGuildPopup();

private:
    void fetchRechargeThenConfirmFounding();
    void confirmFounding(const Json& rechargedYuan);
};
