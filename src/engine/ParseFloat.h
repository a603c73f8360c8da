#pragma once
#include <charconv>
#include <string_view>

// These functions read the number at the beginning of a text. They return the same as std::from_chars, which clang's
// standard library lacks for floating-point numbers. The decimal separator is a dot in every locale.
std::from_chars_result parseFloat(std::string_view text, float& number);
std::from_chars_result parseFloat(std::string_view text, double& number);
