#pragma once
#include "ui/Popup.h"

// Who the player is, what he holds, and how long until he has recovered. Each point that comes back is asked for.
class PlayerBox : public Popup {
public:
    struct Options {};
    explicit PlayerBox(Options);

private:
    void renew() override;
    Question question();
    void showKnown();  // before there is an answer
    void show(const Value& reply);
    void showRecovery(const char* next, const char* full, const Value& seconds);
};
