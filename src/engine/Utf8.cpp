#include "engine/Utf8.h"

namespace {
constexpr char32_t replacementCharacter = 0xFFFD;

int byteLength(unsigned char lead) {
    if (lead < 0x80) return 1;
    if (lead < 0xC0) return 0;
    return lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : lead < 0xF8 ? 4 : 0;
}

struct CodePointRange {
    char32_t first, last;
};
constexpr CodePointRange controls[] = {{0, 0x1f},        {0x7f, 0x9f},     {0x61c, 0x61c},
                                       {0x200e, 0x200f}, {0x2028, 0x202e}, {0x2066, 0x2069}};
constexpr CodePointRange spaces[] = {{' ', ' '},       {0xa0, 0xa0},     {0x1680, 0x1680}, {0x2000, 0x200a},
                                     {0x202f, 0x202f}, {0x205f, 0x205f}, {0x2800, 0x2800}, {0x3000, 0x3000}};
// The characters that Unicode calls default-ignorable, such as joiners, fillers, variation selectors and tags, and the
// skin tones of emoji.
constexpr CodePointRange invisibles[] = {{0xad, 0xad},       {0x34f, 0x34f},     {0x61c, 0x61c},     {0x115f, 0x1160},
                                         {0x17b4, 0x17b5},   {0x180b, 0x180f},   {0x200b, 0x200f},   {0x202a, 0x202e},
                                         {0x2060, 0x206f},   {0x3164, 0x3164},   {0xfe00, 0xfe0f},   {0xfeff, 0xfeff},
                                         {0xffa0, 0xffa0},   {0xfff0, 0xfffb},   {0x1bca0, 0x1bca3}, {0x1d159, 0x1d159},
                                         {0x1d173, 0x1d17a}, {0x1f3fb, 0x1f3ff}, {0xe0000, 0xe0fff}};

// The characters that can be stacked on any other, since they have no width: accents, and signs that are drawn on
// staves.
constexpr CodePointRange marks[] = {{0x300, 0x36f},     {0x483, 0x489},     {0x591, 0x5bd},     {0x610, 0x61a},
                                    {0x64b, 0x65f},     {0xe34, 0xe3a},     {0xe47, 0xe4e},     {0xf71, 0xf84},
                                    {0x1ab0, 0x1aff},   {0x1dc0, 0x1dff},   {0x20d0, 0x20ff},   {0x2cef, 0x2cf1},
                                    {0x2de0, 0x2dff},   {0x2e0f, 0x2e11},   {0x302a, 0x302f},   {0x3099, 0x309a},
                                    {0xa66f, 0xa67d},   {0xa69e, 0xa69f},   {0xfe20, 0xfe2f},   {0x1d11e, 0x1d126},
                                    {0x1d165, 0x1d172}, {0x1d17b, 0x1d18b}, {0x1d1aa, 0x1d1ad}, {0x1d242, 0x1d244}};

template <std::size_t count>
bool isInRanges(const CodePointRange (&ranges)[count], char32_t point) {  // The ranges must be sorted.
    const CodePointRange* const after = std::ranges::upper_bound(ranges, point, {}, &CodePointRange::first);
    return after != ranges && point <= std::prev(after)->last;
}
}  // namespace

char32_t utf8::takeFirstCharacter(std::string_view& text) {
    const auto lead = static_cast<unsigned char>(text[0]);
    const int length = byteLength(lead);
    char32_t point = length == 1 ? lead : lead & (0x7Fu >> length);
    std::size_t usedBytes = 1;
    for (; int(usedBytes) < length && usedBytes < text.size() && (text[usedBytes] & 0xC0) == 0x80; ++usedBytes)
        point = point << 6 | (text[usedBytes] & 0x3Fu);
    text.remove_prefix(usedBytes);

    constexpr char32_t minCodePoint[] = {0, 0, 0x80, 0x800, 0x10000};
    const bool isSurrogate = point >= 0xD800 && point < 0xE000;
    const bool isValid = int(usedBytes) == length && point >= minCodePoint[length] && point <= 0x10FFFF && !isSurrogate;
    return isValid ? point : replacementCharacter;
}

std::u32string utf8::toCodePoints(std::string_view text) {
    std::u32string all;
    while (!text.empty()) all.push_back(takeFirstCharacter(text));
    return all;
}

std::size_t utf8::characterCount(std::string_view text) {
    std::size_t count = 0;
    for (; !text.empty(); ++count) takeFirstCharacter(text);
    return count;
}

std::string_view utf8::firstCharacters(std::string_view text, std::size_t count) {
    std::string_view rest = text;
    while (count-- > 0 && !rest.empty()) takeFirstCharacter(rest);
    return text.substr(0, text.size() - rest.size());
}

void utf8::appendCodePoint(std::string& text, char32_t codePoint) {
    const auto tail = [&](int shift) { text.push_back(char(0x80 | (codePoint >> shift & 0x3F))); };
    if (codePoint < 0x80) {
        text.push_back(char(codePoint));
    } else if (codePoint < 0x800) {
        text.push_back(char(0xC0 | codePoint >> 6));
        tail(0);
    } else if (codePoint < 0x10000) {
        text.push_back(char(0xE0 | codePoint >> 12));
        tail(6);
        tail(0);
    } else {
        text.push_back(char(0xF0 | codePoint >> 18));
        tail(12);
        tail(6);
        tail(0);
    }
}

std::string utf8::toValidUtf8(std::string_view text) {
    std::string whole;
    whole.reserve(text.size());
    while (!text.empty()) appendCodePoint(whole, takeFirstCharacter(text));
    return whole;
}

bool utf8::isControl(char32_t codePoint) {
    return isInRanges(controls, codePoint);
}

bool utf8::isSpaceOrInvisible(char32_t codePoint) {
    return isInRanges(spaces, codePoint) || isInvisible(codePoint);
}

bool utf8::isInvisible(char32_t codePoint) {
    return isInRanges(invisibles, codePoint);
}

bool utf8::isCombiningMark(char32_t codePoint) {
    return isInRanges(marks, codePoint);
}

void utf8::BlankAndMarkRunCounter::add(char32_t codePoint) {
    blankCount_ = isSpaceOrInvisible(codePoint) ? blankCount_ + 1 : 0;
    if (isCombiningMark(codePoint))
        ++markCount_;
    else if (!isInvisible(codePoint))  // Marks are also stacked across invisible characters.
        markCount_ = 0;
}

bool utf8::BlankAndMarkRunCounter::isBeyondLimit() const {
    constexpr int maxBlankCount = 2, maxMarkCount = 3;
    return blankCount_ > maxBlankCount || markCount_ > maxMarkCount;
}

std::string utf8::toSanitizedSingleLine(std::string_view text) {
    std::string line;
    BlankAndMarkRunCounter run;
    while (!text.empty()) {
        const char32_t character = takeFirstCharacter(text), point = isControl(character) ? ' ' : character;
        run.add(point);
        if (!run.isBeyondLimit()) appendCodePoint(line, point);
    }
    return line;
}
