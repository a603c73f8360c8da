#pragma once
#include <string>

#include "data/Value.h"
#include "engine/Context.h"

// Who plays, and on which server. The login fills it, and every request carries it.
struct Connection {
    std::string account;  // "" before the login
    std::string sessionKey;
    std::string gameServer;  // its address
    Value server;            // its index
    Value movedServers;      // rows like those of the table data_url, which count in their place; nothing: it counts
    int version = 0;         // of the client, with its updates
    std::string device;      // an id of its own
    bool appStore = false;   // whose players have a login server of their own

    // All but the players' builds get their updates elsewhere, and two of them also log in elsewhere.
    enum Build { Players = 100, Developers = 101, Updates = 102, Testers = 103 };
    int build = Players;
    bool forPlayers() const { return build < Developers || build > Testers; }
};

inline Connection& connection() {
    return context().service<Connection>();
}
