#pragma once
#include <string>

#include "engine/Json.h"

// Plays a written sound and gives it as a WAV file. It is a few notes of one instrument,
//     {"instrument": "pluck", "notes": "E5 A5:2 - C4+G4", "seconds": 0.1, "volume": 0.5, "room": 0.2}
// or several such "parts" at once. Instruments: pluck, flute, bell, gong, drum, wood. A note may last several times
// "seconds", + sounds two together, - is a rest. What has "loop" ends so that its beginning can follow.
std::string synthesizeWav(const Json& description);
