#pragma once
#include <memory>

#include "game/Player/FriendModel.h"

class Scene;
class Scope;

// A duel for the joy of it: the server fights it, and nothing comes of it but honour.
void fightFriend(Scope& asking, const Friend& opponent);

// Plays it, from {data: the server's reply, id, name, battlepoint}, as often as the player likes.
std::unique_ptr<Scene> friendDuel(const Value& duel);
