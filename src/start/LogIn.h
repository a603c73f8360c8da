#pragma once
#include <string_view>

class Pilot;

// From the launch to the choice of servers, past the notices.
void signIn(Pilot& pilot, std::string_view account);

// The pilot's command `login ACCOUNT`: from there to the home screen, as a player goes.
void logIn(Pilot& pilot, std::string_view account);
