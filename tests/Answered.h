#pragma once
#include "engine/HttpClient.h"
#include "tests/TestGame.h"

// Goes on until all answers are there, however busy the machine is:
//     answered(game.tap("confirmBtn")).seconds(0.5);
inline TestGame& answered(TestGame& game) {
    for (int quiet = 0; quiet < 5; quiet = httpClient().hasPendingRequests() ? 0 : quiet + 1) game.frames(1);
    return game;
}
