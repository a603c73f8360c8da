#include "engine/Utf8.h"

namespace {
constexpr char32_t broken = 0xFFFD;

int lengthFor(unsigned char lead) {
    if (lead < 0x80) return 1;
    if (lead < 0xC0) return 0;
    return lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : lead < 0xF8 ? 4 : 0;
}

struct Range {
    char32_t first, last;
};
constexpr Range controls[] = {{0, 0x1f},        {0x7f, 0x9f},     {0x61c, 0x61c},
                              {0x200e, 0x200f}, {0x2028, 0x202e}, {0x2066, 0x2069}};
// Spaces, and all that Unicode calls default-ignorable: characters that show nothing and may take no room.
constexpr Range blanks[] = {
    {' ', ' '},         {0xa0, 0xa0},       {0xad, 0xad},      {0x34f, 0x34f},   {0x115f, 0x1160}, {0x1680, 0x1680},
    {0x17b4, 0x17b5},   {0x180b, 0x180f},   {0x2000, 0x200d},  {0x202f, 0x202f}, {0x205f, 0x206f}, {0x2800, 0x2800},
    {0x3000, 0x3000},   {0x3164, 0x3164},   {0xfe00, 0xfe0f},  {0xfeff, 0xfeff}, {0xffa0, 0xffa0}, {0xfff0, 0xfff8},
    {0x1bca0, 0x1bca3}, {0x1d173, 0x1d17a}, {0xe0000, 0xe0fff}};

// Of those scripts whose marks can be stacked on any character.
constexpr Range marks[] = {{0x300, 0x36f},   {0x483, 0x489},   {0x591, 0x5bd},   {0x610, 0x61a},   {0x64b, 0x65f},
                           {0xe34, 0xe3a},   {0xe47, 0xe4e},   {0xf71, 0xf84},   {0x1ab0, 0x1aff}, {0x1dc0, 0x1dff},
                           {0x20d0, 0x20ff}, {0x302a, 0x302f}, {0x3099, 0x309a}, {0xa66f, 0xa67d}, {0xfe20, 0xfe2f}};

template <std::size_t count>
bool isIn(const Range (&ranges)[count], char32_t point) {  // they are in order
    const Range* const after = std::ranges::upper_bound(ranges, point, {}, &Range::first);
    return after != ranges && point <= std::prev(after)->last;
}
}  // namespace

char32_t utf8::next(std::string_view& rest) {
    const auto lead = static_cast<unsigned char>(rest[0]);
    const int length = lengthFor(lead);
    char32_t point = length == 1 ? lead : lead & (0x7Fu >> length);
    std::size_t used = 1;
    for (; int(used) < length && used < rest.size() && (rest[used] & 0xC0) == 0x80; ++used)
        point = point << 6 | (rest[used] & 0x3Fu);
    rest.remove_prefix(used);

    constexpr char32_t least[] = {0, 0, 0x80, 0x800, 0x10000};
    const bool surrogate = point >= 0xD800 && point < 0xE000;
    return int(used) == length && point >= least[length] && point <= 0x10FFFF && !surrogate ? point : broken;
}

std::u32string utf8::points(std::string_view text) {
    std::u32string all;
    while (!text.empty()) all.push_back(next(text));
    return all;
}

std::size_t utf8::count(std::string_view text) {
    std::size_t count = 0;
    for (; !text.empty(); ++count) next(text);
    return count;
}

std::string_view utf8::cut(std::string_view text, std::size_t count) {
    std::string_view rest = text;
    while (count-- > 0 && !rest.empty()) next(rest);
    return text.substr(0, text.size() - rest.size());
}

void utf8::append(std::string& text, char32_t point) {
    const auto tail = [&](int shift) { text.push_back(char(0x80 | (point >> shift & 0x3F))); };
    if (point < 0x80) {
        text.push_back(char(point));
    } else if (point < 0x800) {
        text.push_back(char(0xC0 | point >> 6));
        tail(0);
    } else if (point < 0x10000) {
        text.push_back(char(0xE0 | point >> 12));
        tail(6);
        tail(0);
    } else {
        text.push_back(char(0xF0 | point >> 18));
        tail(12);
        tail(6);
        tail(0);
    }
}

std::string utf8::repaired(std::string_view text) {
    std::string whole;
    whole.reserve(text.size());
    while (!text.empty()) append(whole, next(text));
    return whole;
}

bool utf8::isControl(char32_t point) {
    return isIn(controls, point);
}

bool utf8::isBlank(char32_t point) {
    return isIn(blanks, point);
}

bool utf8::isMark(char32_t point) {
    return isIn(marks, point);
}

std::string utf8::onOneLine(std::string_view text) {
    std::string line;
    int blanks = 0, marks = 0;  // in a row
    while (!text.empty()) {
        const char32_t told = next(text), point = isControl(told) ? ' ' : told;
        blanks = isBlank(point) ? blanks + 1 : 0;
        marks = isMark(point) ? marks + 1 : 0;
        if (blanks <= longestBlank && marks <= mostMarks) append(line, point);
    }
    return line;
}
