#pragma once
#include <memory>

#include "game/Player/FriendModel.h"

class Scene;
class Scope;

// Sends a request for a friendly duel and opens the battle screen with the reply. Nothing can be won or lost.
void startFriendDuel(Scope& owner, const ListedPlayer& opponent);

// Makes the battle scene. `replyAndOpponent` is {"data": the server's reply, "id", "name", "battlepoint"}.
std::unique_ptr<Scene> makeFriendDuelScene(const Json& replyAndOpponent);
