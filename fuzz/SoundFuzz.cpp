#include "engine/Synth.h"
#include "fuzz/Fuzz.h"

void fuzz(std::string_view input) {
    (void)synthesise(Value::parse(input));
}
