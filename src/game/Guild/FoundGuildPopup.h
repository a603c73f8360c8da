#pragma once
#include "ui/Popup.h"

// A guild of one's own: its name, and what founding it costs.
class FoundGuildPopup : public Popup {
public:
    struct Options {};
    explicit FoundGuildPopup(const Options& options);

private:
    void foundGuild();
    void checkPayment(const Json& payment);
};
