#pragma once
#include "engine/Context.h"
#include "engine/Scope.h"

// Keeps in touch with the server while somebody plays: now and then it brings the news, the server's clock, and what
// has changed by itself. A beat that is lost says nothing; the next one will do.
class Heart {
public:
    void start();  // after the login
    void stop();   // at the logout

private:
    Scope beating_;
};

inline Heart& heart() {
    return context().service<Heart>();
}
