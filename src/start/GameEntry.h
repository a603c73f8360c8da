#pragma once

#include "engine/List.h"
#include "net/Sender.h"

// Functions that login and role creation share.

// The values that all requests about an account carry. Without an argument they are for the player's own account.
List<Json::Entry> accountRequestValues(const std::string& account = {});

// Brings the list of watched words up to date. Call this at each login, and before the player chooses a name.
void refetchWatchedWords();

// Handlers for requests that can be repeated without harm, so that errors need no more than a toast.
ReplyHandlers handlersWithErrorToast(std::function<void(const Json& reply)> then);

// Whether the account has no role on the game server yet. The argument is the reply to `request::logInToGameServer`.
bool hasNoRole(const Json& loginReply);

// Opens the game after a login. The argument is the reply to `request::logInToGameServer`.
void enterGameWithRole(const Json& loginReply, bool isNewRole = false);
