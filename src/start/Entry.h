#pragma once

#include "engine/List.h"
#include "net/Sender.h"

// What login and role creation share.

List<Value::Entry> aboutAccount(const std::string& account = {});  // travels with each of their requests; "": the own

void renewWatchedWords();  // with each login, and before anybody chooses a name

// For requests that may be sent again without harm: nobody has to look first whether they took effect.
Answer harmless(std::function<void(const Value& reply)> then);

// Into the game with the role that the reply of usr/login tells of.
void enterWithRole(const Value& loginReply, bool justCreated = false);
