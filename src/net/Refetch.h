#pragma once
#include <functional>
#include <initializer_list>

#include "data/ItemKind.h"
#include "engine/List.h"
#include "net/Sender.h"

// Lists of the player's things change on the server without being told here, and are marked as outdated then. Whoever
// shows some of them renews them first, which asks for no more than that:
//     ::renew(*this, {ItemKind::Hero, ItemKind::Soul}, [this] { askForPlayer(); });
// It goes on when all are up to date, and also when one cannot be had: the player has read why.
void refetch(Scope& owner, std::initializer_list<ItemKind> kinds, std::function<void()> then);

List<Request> outdatedListRequests(const List<ItemKind>& kinds);                 // what it asks, for an entry's `fetch`
void refetch(Scope& owner, List<Request> requests, std::function<void()> then);  // with others of the same sort

// For a screen that opened without answers which it can do without for a while: asks for what `missing` names every few
// seconds, in the background, until it names nothing more. `onRead` is called after each round. Ends with the scope.
void keepAsking(Scope& asking, std::function<List<Request>()> missing, std::function<void()> then);
