#pragma once
#include "data/Json.h"

// The way from the login to the first screen. The role is in player() already; the reply is that of usr/login.
void enterGame(const Json& loginReply);
