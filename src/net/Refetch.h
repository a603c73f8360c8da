#pragma once
#include <functional>
#include <initializer_list>

#include "data/ItemKind.h"
#include "engine/List.h"
#include "net/Sender.h"

// Brings the player's items of these kinds up to date before they are shown. Lists that are up to date are not
// requested again.
//     refetchOutdatedItems(*this, {ItemKind::Hero, ItemKind::Soul}, [this] { refresh(); });
// `onAllEnded` is also called if a request fails; the player has read the error by then.
void refetchOutdatedItems(Scope& owner, std::initializer_list<ItemKind> kinds, std::function<void()> onAllEnded);

// The requests that `refetchOutdatedItems` would send, to be sent together with others.
List<Request> outdatedListRequests(const List<ItemKind>& kinds);
void refetch(Scope& owner, List<Request> requests, std::function<void()> onAllEnded);

// For a screen that could be opened although some of its data is missing. Every few seconds this sends the requests
// that `missingRequests` returns, in the background, and then calls `onEachRefetch`. It ends when there are none.
void refetchUntilComplete(Scope& owner, std::function<List<Request>()> missingRequests,
                          std::function<void()> onEachRefetch);
