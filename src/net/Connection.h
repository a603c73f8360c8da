#pragma once
#include <string>

#include "data/Json.h"
#include "engine/Context.h"

// Who plays, and on which server. The login fills it, and every request carries it.
struct Connection {
    std::string account;  // "" before the login
    std::string sessionKey;
    std::string gameServerAddress;  // its address
    Json gameServerIndex;           // its index
    Json serverAddressOverrides;    // rows like those of the table data_url, which count in their place; nothing: it
                                    // counts
    int clientVersion = 0;          // of the client, with its updates
    std::string deviceId;           // an id of its own
    bool isAppStoreBuild = false;   // whose players have a login server of their own

    // All but the players' builds get their updates elsewhere, and two of them also log in elsewhere.
    enum BuildKind { PublicBuild = 100, DeveloperBuild = 101, UpdateTestBuild = 102, TesterBuild = 103 };
    int buildKind = PublicBuild;
    bool isPublicBuild() const { return buildKind < DeveloperBuild || buildKind > TesterBuild; }
};

inline Connection& connection() {
    return context().service<Connection>();
}
