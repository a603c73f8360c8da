#pragma once
#include "ui/Popup.h"

// Shows the player's name, level and currencies, and the time until stamina and energy have recovered.
class PlayerInfoPopup : public Popup {
public:
    PlayerInfoPopup();

private:
    void refetch() override;
    Request infoRequest();
    // Shows what is known without a reply.
    void showKnownValues();
    void showFetchedValues(const Json& playerRecord);
    void showRecovery(const char* nextLabel, const char* fullLabel, const Json& secondsUntilNextAndFull);
};
