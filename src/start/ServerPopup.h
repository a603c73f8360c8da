#pragma once
#include "start/ServerList.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// All servers to choose from, those where the player was lately above the others.
class ServerPopup : public Popup {
public:
    struct Options {
        const ServerList& serverList;  // outlives the popup
        std::function<void(const GameServer& server)> onChosen;
    };
    explicit ServerPopup(const Options& options);

private:
    RowList<GameServer> recentRows_, allRows_;
};
