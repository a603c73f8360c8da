#pragma once
#include <string>

#include "data/Json.h"
#include "engine/List.h"

// A game server in the list of the login server.
struct GameServer {
    static constexpr int closedStatus = 4;

    explicit GameServer(const Json& record);

    Json id;
    std::string name, accountSuffix, address, closedMessage;
    int chatZoneId;
    int status;                 // from 1 to `closedStatus`
    std::string knownRoleName;  // the player's role there, if it is known
};

// The game servers, and the one that the player has chosen. The choice is saved.
class ServerList {
public:
    // Takes the reply to `request::checkAccount` or `request::serverList`.
    void load(const Json& reply);

    const List<GameServer>& all() const { return all_; }
    const List<GameServer>& recentlyPlayed() const { return recentlyPlayed_; }  // on which the player has played lately

    // The index of the last choice; 0 if it is gone, and -1 if there are no servers. New servers are added at the
    // front, so it may have moved.
    int rememberedOrFirstIndex() const;
    // Sends all further requests to this server.
    void switchTo(int serverIndex);
    void switchTo(const GameServer& server);
    const GameServer* chosenServer() const { return chosenIndex_ < 0 ? nullptr : &all_[std::size_t(chosenIndex_)]; }

private:
    List<GameServer> all_, recentlyPlayed_;
    int chosenIndex_ = -1;
};
