/*
 * Checks parseFloat for float and double: the value, the error code, and the end pointer that
 * tells how much of the text was used. Two helpers hold the contract. On success the variable is
 * set and the end lies behind the number; on failure the variable keeps its old value. The tests
 * then go through syntax, rounding, range, text bounds and locale.
 */
#include <gtest/gtest.h>

#include <clocale>
#include <cmath>
#include <limits>

#include "engine/ParseFloat.h"

namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();

struct Case {
    std::string text;
    double number;
    std::size_t length;  // Of the part that belongs to the number.
};

// The expected value is a double that is converted to Number, so one table can serve both types.
template <class Number>
void expectNumber(const Case& expected) {
    // Some texts have more than 400 characters; the trace needs just their start.
    SCOPED_TRACE(expected.text.substr(0, 40));
    // No case expects 77, so a variable that was never written is noticed.
    Number number = 77;
    const auto [end, error] = parseFloat(expected.text, number);
    EXPECT_EQ(error, std::errc());
    EXPECT_EQ(number, Number(expected.number));
    // -0.0 equals 0.0, so the comparison above cannot tell them apart.
    EXPECT_EQ(std::signbit(number), std::signbit(expected.number));
    EXPECT_EQ(end, expected.text.data() + expected.length);
}

// The length is 0 for text without a number, but the whole text for a number out of range.
template <class Number>
void expectError(std::string_view text, std::errc expectedError, std::size_t length) {
    SCOPED_TRACE(text);
    Number number = 77;
    const auto [end, error] = parseFloat(text, number);
    EXPECT_EQ(error, expectedError);
    EXPECT_EQ(number, 77) << "The number has changed.";
    EXPECT_EQ(end, text.data() + length);
}

}  // namespace

TEST(ParseFloat, NumbersEndAtTheFirstCharacterThatDoesNotBelongToThem) {
    // An incomplete exponent is left unread: "1e+" ends after the 1. The size of an exponent alone
    // is no error: 400 zeros behind the point and "1e401" cancel out to 1.
    for (const Case& number : std::initializer_list<Case>{
             {"0", 0, 1},
             {"-0", -0.0, 2},
             {"007", 7, 3},
             {"12.5%", 12.5, 4},
             {".5", 0.5, 2},
             {"5.", 5, 2},
             {"1.5.5", 1.5, 3},
             {"1,5", 1, 1},
             {"3-4", 3, 1},
             {"0x10", 0, 1},
             {"-12.5e3", -12500, 7},
             {"125E-1", 12.5, 6},
             {"1e+2", 100, 4},
             {"1e", 1, 1},
             {"2em", 2, 1},
             {"1e+", 1, 1},
             {"0e99999999999999999999", 0, 22},
             {"0." + std::string(400, '0') + "1e401", 1, 407},
             {"1" + std::string(400, '0') + "e-400", 1, 406},
             {"inf", infinity, 3},
             {"-Infinity", -infinity, 9},
             {"infinite", infinity, 3},
         }) {
        expectNumber<float>(number);
        expectNumber<double>(number);
    }
}

TEST(ParseFloat, NumbersAreRoundedToTheNearestValue) {
    expectNumber<double>({"0.1", 0.1, 3});
    // This is 2^53 + 1, halfway between two doubles, and the tie goes to the even one. The tiny
    // fraction in the next line tips it upwards.
    expectNumber<double>({"9007199254740993", 9007199254740992, 16});
    expectNumber<double>({"9007199254740993.00000000000000000001", 9007199254740994, 37});
    expectNumber<double>({"4.9e-324", std::numeric_limits<double>::denorm_min(), 8});
    expectNumber<double>({"1.7976931348623157e308", std::numeric_limits<double>::max(), 22});
    // A double drops the fraction and leaves 16777217, a tie that would become 16777216 as a
    // float.
    expectNumber<float>({"16777217.0000000001", 16777218, 19});  // As a double, it would be rounded twice.
}

TEST(ParseFloat, NotANumberIsReadWithItsPayload) {
    // An unclosed bracket does not belong to the number, so "nan(a" ends after three characters.
    for (const auto& [text, length] :
         {std::pair<std::string_view, int>{"nan", 3}, {"-NaN", 4}, {"nan(a_1)b", 8}, {"nan(a", 3}}) {
        double number = 0;
        const auto [end, error] = parseFloat(text, number);
        EXPECT_EQ(error, std::errc()) << text;
        EXPECT_TRUE(std::isnan(number)) << text;
        EXPECT_EQ(end - text.data(), length) << text;
    }
}

TEST(ParseFloat, TextsWithoutANumberAreInvalid) {
    // Neither a plus sign nor a leading space is skipped.
    for (const std::string_view text : {"", "-", ".", "-.", "+1", " 1", "--1", "e5", ".e5", "x", "in", "na"}) {
        expectError<float>(text, std::errc::invalid_argument, 0);
        expectError<double>(text, std::errc::invalid_argument, 0);
    }
}

TEST(ParseFloat, NumbersOutOfRangeLeaveTheVariableUnchanged) {
    for (const std::string_view text : {"1e400", "-1e400", "1e-400", "1e99999999999999999999"})
        expectError<double>(text, std::errc::result_out_of_range, text.size());
    // Both numbers would fit into a double.
    for (const std::string_view text : {"1e39", "-1e-46"})
        expectError<float>(text, std::errc::result_out_of_range, text.size());
}

TEST(ParseFloat, TextIsNotReadBeyondItsEnd) {
    expectNumber<double>({std::string("12.5").substr(0, 2), 12, 2});
    double number = 0;
    // The characters "5e3" follow directly in memory; reading on would give 1250.
    parseFloat(std::string_view("1.25e3").substr(0, 3), number);
    EXPECT_EQ(number, 1.2);
}

TEST(ParseFloat, DecimalSeparatorIsADotInEveryLocale) {
    if (!std::setlocale(LC_NUMERIC, "de_DE.UTF-8")) GTEST_SKIP() << "The locale de_DE.UTF-8 is not installed.";
    expectNumber<float>({"1.5", 1.5, 3});
    expectNumber<double>({"1,5", 1, 1});
    // The locale belongs to the whole process, so later tests would inherit it.
    std::setlocale(LC_NUMERIC, "C");
}
