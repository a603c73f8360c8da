#pragma once
#include <string_view>

#include "tests/TemporaryFolder.h"

// Each `…Fuzz.cpp` in this folder is a program that passes inputs from libFuzzer to a parser. It fails by a sanitizer's
// report, an exception, `std::abort`, or too much time or memory.
void fuzz(std::string_view input);

// A folder for parsers that read files. It is also the writable folder of the run, so its files take precedence over
// assets.
const TemporaryFolder& fuzzFolder();
