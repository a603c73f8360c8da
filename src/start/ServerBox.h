#pragma once
#include "start/ServerList.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// All servers to choose from, those where the player was lately above the others.
class ServerBox : public Popup {
public:
    struct Options {
        const ServerList& servers;  // outlives the popup
        std::function<void(const GameServer& server)> chosen;
    };
    explicit ServerBox(const Options& options);

private:
    RowList<GameServer> recent_, all_;
};
