#pragma once
#include "ui/Popup.h"

// Who the player is, what he holds, and how long until he has recovered. Each point that comes back is asked for.
class PlayerInfoPopup : public Popup {
public:
    struct Options {};
    explicit PlayerInfoPopup(Options);

private:
    void refetch() override;
    Request infoRequest();
    void showKnownValues();  // before there is an answer
    void show(const Json& reply);
    void showRecovery(const char* nextLabel, const char* fullLabel, const Json& seconds);
};
