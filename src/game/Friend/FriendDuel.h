#pragma once
#include <memory>

#include "game/Player/FriendModel.h"

class Scene;
class Scope;

// A duel for the joy of it: the server fights it, and nothing comes of it but honour.
void startFriendDuel(Scope& owner, const Friend& opponent);

// Plays it, from {data: the server's reply, id, name, battlepoint}, as often as the player likes.
std::unique_ptr<Scene> makeFriendDuelScene(const Json& duelData);
