/*
 * Sends a quiet request with the player's name and loads the reply into the player's shortcuts.
 */
#include "game/Player/Calls.h"

#include "data/Player.h"
#include "net/Sender.h"
#include "net/requests/Social.h"

void renewCalls(Scope& asking) {
    const auto keep = [](const Value& told) { player().loadShortcuts(told); };
    send(asking, request::unreadLines, {{"type", 1}, {"name", player().name()}}, {.keep = keep, .quiet = true});
}
