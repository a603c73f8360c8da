#pragma once

#include "engine/List.h"
#include "net/Sender.h"

// What login and role creation share.

List<Json::Entry> accountRequestValues(
    const std::string& account = {});  // travels with each of their requests; "": the own

void refetchWatchedWords();  // with each login, and before anybody chooses a name

// For requests that may be sent again without harm: nobody has to look first whether they took effect.
ReplyHandlers showingErrorsAsToast(std::function<void(const Json& reply)> then);

// Into the game with the role that the reply of usr/login tells of.
void enterGameWithRole(const Json& loginReply, bool isNewRole = false);
