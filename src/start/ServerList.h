#pragma once
#include <string>

#include "data/Value.h"
#include "engine/List.h"

// One game server, as the login server tells of it.
struct GameServer {
    static constexpr int closed = 4;

    explicit GameServer(const Value& entry);

    Value id;
    std::string name, accountEnd, address, message;  // the message tells why it is closed
    int zone, status;                                // 1 to 4
    std::string role;                                // the player's name there, as far as it is known
};

// The servers to choose from, and the one that is chosen. The choice is remembered.
class ServerList {
public:
    void load(const Value& reply);  // of the account check, or of the list alone

    const List<GameServer>& all() const { return all_; }
    const List<GameServer>& recent() const { return recent_; }  // where the player was lately

    // Later ones come to the front of the list, so that the number alone does not say which it was.
    int remembered() const;  // a place in the list, from 0; -1 if there is none
    void choose(int place);  // every request goes there from now on
    void choose(const GameServer& server);
    const GameServer* chosen() const { return chosen_ < 0 ? nullptr : &all_[std::size_t(chosen_)]; }

private:
    List<GameServer> all_, recent_;
    int chosen_ = -1;
};
