/*
 * Reads the number at the start of a text by rewriting it as whole digits and an exponent, which
 * strtof or strtod can convert in any locale. Sign, special values, digits and exponent are taken
 * in turn, and the returned pointer stands behind the last character used. On an error, the
 * caller's number stays unchanged.
 */
#include "engine/ParseFloat.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <string>

namespace {

constexpr bool isDigit(char c) {
    return c >= '0' && c <= '9';
}

// Ignores the case of the text. The word has to be in lower case.
bool startsWithWord(std::string_view text, std::string_view word) {
    const auto isSameLetter = [](char inWord, char inText) { return inWord == (inText | 0x20); };
    return text.size() >= word.size() && std::equal(word.begin(), word.end(), text.begin(), isSameLetter);
}

// Returns the length of "inf", "infinity", "nan" or "nan(…)" at the beginning of the text, or 0.
std::size_t specialValueLength(std::string_view text) {
    // The longer word comes first, because "inf" also matches the start of "infinity".
    for (const std::string_view word : {"infinity", "inf"})
        if (startsWithWord(text, word)) return word.size();
    if (!startsWithWord(text, "nan")) return 0;
    if (!text.substr(3).starts_with('(')) return 3;
    const auto isPayload = [](char c) {
        return isDigit(c) || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
    };
    const auto close = std::find_if_not(text.begin() + 4, text.end(), isPayload);
    // Without a proper closing bracket only the word counts: "nan(12)" gives 7, "nan(1-2)" gives
    // 3.
    return close != text.end() && *close == ')' ? std::size_t(close - text.begin()) + 1 : 3;
}

void convert(const std::string& text, float& number) {
    number = std::strtof(text.c_str(), nullptr);
}

void convert(const std::string& text, double& number) {
    number = std::strtod(text.c_str(), nullptr);
}

template <class Number>
std::from_chars_result parse(std::string_view text, Number& number) {
    const char *const begin = text.data(), *const end = begin + text.size();
    // A leading plus is not accepted: "+1" has no digits where they are expected and is invalid.
    const bool isNegative = begin != end && *begin == '-';
    const char* at = begin + isNegative;
    const auto withSign = [&](Number magnitude) { return isNegative ? -magnitude : magnitude; };

    if (const std::size_t length = specialValueLength(text.substr(isNegative))) {
        using Limits = std::numeric_limits<Number>;
        number = withSign((*at | 0x20) == 'i' ? Limits::infinity() : Limits::quiet_NaN());
        return {at + length, std::errc()};
    }

    // The decimal separator of strtod depends on the locale. So 12.5e3 is converted as 125e2.
    std::string digits;
    bool hasDigits = false;
    const auto takeDigits = [&] {
        const char* const first = at;
        // Leading zeros are dropped but still count in the result, so 0.05 becomes the digit 5
        // with exponent -2.
        for (; at != end && isDigit(*at); ++at)
            if (*at != '0' || !digits.empty()) digits += *at;
        hasDigits |= at != first;
        return at - first;
    };
    takeDigits();
    long long exponent = 0;
    if (at != end && *at == '.') {
        ++at;
        exponent = -takeDigits();
    }
    if (!hasDigits) return {begin, std::errc::invalid_argument};

    if (at != end && (*at == 'e' || *at == 'E')) {
        const char* digit = at + 1;
        const bool isExponentNegative = digit != end && *digit == '-';
        if (digit != end && (*digit == '-' || *digit == '+')) ++digit;
        // An e without digits behind it is not part of the number: "2e+" gives 2 and stops before
        // the e.
        if (digit != end && isDigit(*digit)) {
            constexpr long long maxExponent = 1'000'000'000'000'000;  // More than any text has digits.
            long long written = 0;
            // The cap prevents an overflow, while the loop still moves past all the digits.
            for (; digit != end && isDigit(*digit); ++digit)
                written = std::min(written * 10 + *digit - '0', maxExponent);
            exponent += isExponentNegative ? -written : written;
            at = digit;
        }
    }

    Number magnitude = 0;
    // No digits here means that all were zeros, so "0e999" is 0 and not out of range.
    if (!digits.empty()) {
        convert(digits + 'e' + std::to_string(exponent), magnitude);
        if (magnitude == 0 || std::isinf(magnitude)) return {at, std::errc::result_out_of_range};
    }
    number = withSign(magnitude);
    return {at, std::errc()};
}

}  // namespace

std::from_chars_result parseFloat(std::string_view text, float& number) {
    return parse(text, number);
}

std::from_chars_result parseFloat(std::string_view text, double& number) {
    return parse(text, number);
}
