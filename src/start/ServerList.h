#pragma once
#include <string>

#include "data/Json.h"
#include "engine/List.h"

// One game server, as the login server tells of it.
struct GameServer {
    static constexpr int closedStatus = 4;

    explicit GameServer(const Json& record);

    Json id;
    std::string name, accountSuffix, address, closedMessage;  // the message tells why it is closed
    int zoneId, status;                                       // 1 to 4
    std::string roleName;                                     // the player's name there, as far as it is known
};

// The servers to choose from, and the one that is chosen. The choice is remembered.
class ServerList {
public:
    void load(const Json& reply);  // of the account check, or of the list alone

    const List<GameServer>& all() const { return all_; }
    const List<GameServer>& recent() const { return recent_; }  // where the player was lately

    // Later ones come to the front of the list, so that the number alone does not say which it was.
    int rememberedIndex() const;   // a place in the list, from 0; -1 if there is none
    void choose(int serverIndex);  // every request goes there from now on
    void choose(const GameServer& server);
    const GameServer* chosenServer() const { return chosenIndex_ < 0 ? nullptr : &all_[std::size_t(chosenIndex_)]; }

private:
    List<GameServer> all_, recent_;
    int chosenIndex_ = -1;
};
