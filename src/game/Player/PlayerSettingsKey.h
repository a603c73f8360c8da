#pragma once
#include <string>

#include "data/Player.h"
#include "net/Connection.h"

// Under which the settings keep something of this player on this server: others play on the same machine.
inline std::string playerSettingsKey(std::string_view name) {
    return fmt::format("{}_{}_{}", name, player().session.account, connection().gameServerIndex.toString());
}
