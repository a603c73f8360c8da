#pragma once
#include <string>

#include "data/Player.h"
#include "net/ConnectionDetails.h"

// Returns a settings key for this player on this server, because others may play on the same machine.
inline std::string playerSettingsKey(std::string_view name) {
    return fmt::format("{}_{}_{}", name, player().loginDetails.account, connectionDetails().gameServerId.toString());
}
