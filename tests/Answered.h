#pragma once
#include "engine/HttpClient.h"
#include "tests/TestGame.h"

// Runs the game until no request has been pending for five frames. `TestGame::answered` stops earlier, and can miss
// requests that follow a reply some frames later.
//     answered(game.tap("confirmBtn")).seconds(0.5);
inline TestGame& answered(TestGame& game) {
    for (int quiet = 0; quiet < 5; quiet = httpClient().hasPendingRequests() ? 0 : quiet + 1) game.frames(1);
    return game;
}
