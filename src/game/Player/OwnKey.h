#pragma once
#include <string>

#include "data/Player.h"
#include "net/Connection.h"

// Under which the settings keep something of this player on this server: others play on the same machine.
inline std::string ownKey(std::string_view what) {
    return fmt::format("{}_{}_{}", what, player().session.account, connection().server.toString());
}
