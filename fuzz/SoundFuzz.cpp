/*
 * Parses the input as JSON and synthesizes a sound from it.
 */
#include "engine/SoundSynthesis.h"
#include "fuzz/Fuzz.h"

void fuzz(std::string_view input) {
    (void)synthesizeWav(Json::parse(input));
}
