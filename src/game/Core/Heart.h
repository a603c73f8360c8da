#pragma once
#include "engine/Context.h"
#include "engine/Scope.h"
#include "net/Sender.h"

// Keeps in touch with the server while somebody plays: now and then it brings the news, the server's clock, and what
// has changed by itself. A beat that is lost says nothing; the next one will do.
class Heart {
public:
    void start();  // after the login
    void stop();   // at the logout

    // In the background: how the player stands now, with money, level, stamina and badges. For after whatever may have
    // changed more than its answer tells, or had none.
    void askForPlayer(std::function<void(const Refusal&)> failed = {});

private:
    Scope beating_;
};

inline Heart& heart() {
    return context().service<Heart>();
}
