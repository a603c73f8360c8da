#pragma once
#include <string>

#include "data/Json.h"
#include "engine/Context.h"

// What every request tells about the client and the server, besides the account. The login fills it.
struct ConnectionDetails {
    std::string sessionKey;
    std::string gameServerAddress;
    Json gameServerId;
    Json updatedServerAddressRows;  // rows that replace those of the table data_url, or null
    int clientVersion = 0;          // the version of the installed update, if there is one
    std::string deviceId;
    bool isAppStoreBuild = false;  // These players have a login server of their own.

    // Builds that are not public get their updates from another server. Some also have another login server.
    enum BuildKind { PublicBuild = 100, DeveloperBuild = 101, UpdateTestBuild = 102, TesterBuild = 103 };
    BuildKind buildKind = PublicBuild;
    bool isPublicBuild() const { return buildKind == PublicBuild; }
};

inline ConnectionDetails& connectionDetails() {
    return context().service<ConnectionDetails>();
}
