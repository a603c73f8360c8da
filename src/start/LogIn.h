#pragma once
#include <string_view>

class Pilot;

// The pilot's command `login ACCOUNT`: from the launch to the home screen, past the notices, as a player goes.
void logIn(Pilot& pilot, std::string_view account);
