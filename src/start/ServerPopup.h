#pragma once
#include "start/ServerList.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Lets the player choose a game server. Servers on which the player has played lately are listed first.
class ServerPopup : public Popup {
public:
    struct Options {
        const ServerList& serverList;  // must outlive the popup
        std::function<void(const GameServer& server)> onChosen;
    };
    explicit ServerPopup(const Options& options);

private:
    RowList<GameServer> recentRows_, allRows_;
};
