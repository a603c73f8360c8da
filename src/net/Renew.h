#pragma once
#include <functional>
#include <initializer_list>

#include "data/Kinds.h"
#include "engine/List.h"
#include "net/Sender.h"

// Lists of the player's things change on the server without being told here, and are marked as outdated then. Whoever
// shows some of them renews them first, which asks for no more than that:
//     ::renew(*this, {ITEM_TYPE::xiake, ITEM_TYPE::canhun}, [this] { refresh(); });
// It goes on when all are up to date, and also when one cannot be had: the player has read why.
void renew(Scope& asking, std::initializer_list<ITEM_TYPE> kinds, std::function<void()> then);

List<Question> outdated(const List<ITEM_TYPE>& kinds);  // what it asks, for an entry's `fetch`
void renew(Scope& asking, List<Question> questions, std::function<void()> then);  // with others of the same sort

// For a screen that opened without answers which it can do without for a while: asks for what `missing` names every few
// seconds, in the background, until it names nothing more. `then` is called after each round. Ends with the scope.
void keepAsking(Scope& asking, std::function<List<Question>()> missing, std::function<void()> then);
