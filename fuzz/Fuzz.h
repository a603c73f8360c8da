#pragma once
#include <string_view>

#include "tests/TemporaryFolder.h"

// Each `…Fuzz.cpp` beside this file is a program that hands a parser whatever bytes libFuzzer comes up with. It fails
// by a sanitizer's report, an exception, `std::abort`, or by taking too long or too much memory.
void fuzz(std::string_view input);

// For parsers that read files. It is the writable folder of the run as well, so what lies here wins over the assets.
const TemporaryFolder& fuzzFolder();
