#pragma once
#include "data/Value.h"

// The way from the login to the first screen. The role is in player() already; the reply is that of usr/login.
void enterGame(const Value& loginReply);
