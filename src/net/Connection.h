#pragma once
#include <string>

#include "data/Value.h"
#include "engine/Context.h"

// Who plays, and on which server. The login fills it, and every request carries it.
struct Connection {
    std::string account;     // "" before the login
    std::string accountEnd;  // of the chosen server: stands behind the account in every request
    std::string sessionKey;
    std::string gameServer;  // its address
    Value server;            // its index
    int version = 0;         // of the client, with its updates
    std::string device;      // an id of its own
    bool appStore = false;   // whose players have a login server of their own
};

inline Connection& connection() {
    return context().service<Connection>();
}
