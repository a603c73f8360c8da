#pragma once
#include <string>

#include "engine/Scope.h"
#include "game/Player/FriendModel.h"

// What one can do with others. Each asks the server, puts the lists in order and tells the player how it went; what
// must not be asked for says why. The asking screen only has to be there for the words.
void sendEnergy(Scope& asking, const std::string& account);
void takeEnergy(Scope& asking, const Friend& gift);
void takeAllEnergy(Scope& asking);

void askForFriendship(Scope& asking, const std::string& account, const std::string& greeting);
void accept(Scope& asking, const std::string& account);
void refuse(Scope& asking, const std::string& account);
void acceptAll(Scope& asking);
void refuseAll(Scope& asking);
void endFriendship(Scope& asking, const std::string& account);

void block(Scope& asking, const std::string& account);  // also a stranger
void unblock(Scope& asking, const std::string& account);

// Whom one looks for, by number or by name.
struct PlayerSearch {
    enum By { Number, Name } by = Number;
    std::string text = {};
    Value page = 0;  // where the server goes on

    bool fits() const;  // else the player has read why
};
void search(Scope& asking, const PlayerSearch& what, std::function<void(const Value& next)> found);
void recommend(Scope& asking);
