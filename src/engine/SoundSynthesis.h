#pragma once
#include <string>

#include "engine/Json.h"

// Synthesizes a sound and returns it as a WAV file. The description contains the notes of one instrument,
//     {"instrument": "pluck", "notes": "E5 A5:2 - C4+G4", "seconds": 0.1, "volume": 0.5, "room": 0.2}
// or several such objects under "parts", which play at the same time. The instruments are pluck, flute, bell, gong,
// drum and wood. "seconds" is the length of a note, A5:2 lasts twice as long, C4+G4 is a chord and - a rest. "room" is
// the share of reverb. A sound with "loop" can be repeated without a gap.
std::string synthesizeWav(const Json& description);
