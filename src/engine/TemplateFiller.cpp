/*
 * Turns a template into text in a single pass, without building a tree. A Cursor moves through the
 * text while processBlock copies what lies outside the placeholders and calls itself, through
 * processIf and processEach, for nested blocks. Expression parses and evaluates a placeholder at
 * the same time, reading names from the filler. The values, the counters against runaway templates
 * and the search for other templates belong to the filler, so a template included by "use" shares
 * them. Errors are thrown as std::runtime_error.
 */
#include "engine/TemplateFiller.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <optional>
#include <stdexcept>
#include <vector>

#include "engine/ParseFloat.h"

namespace {

constexpr int maxBlockCount = 20000;  // Stops endless loops and recursions.
constexpr int maxDepth = 64;          // Limits nested blocks and brackets, since each level needs stack.
constexpr int maxIncludeDepth = 8;
constexpr double maxWidth = 4096;

std::string_view trimmed(std::string_view text) {
    while (!text.empty() && std::isspace(static_cast<unsigned char>(text.front()))) text.remove_prefix(1);
    while (!text.empty() && std::isspace(static_cast<unsigned char>(text.back()))) text.remove_suffix(1);
    return text;
}

// The whole text has to be a finite number: "12px" gives nothing, because the parsed part ends
// before the text does.
std::optional<double> asNumber(std::string_view text) {
    double number = 0;
    const auto [end, error] = parseFloat(text, number);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return {};
    return number;
}

// Texts that are no numbers, including the empty text of an unknown name, count as 0 in
// calculations.
double toNumber(std::string_view text) {
    return asNumber(text).value_or(0);
}

// Whole numbers below 1e9 get no decimals, so 4 / 2 gives "2" and can be compared with a written
// 2. Others get three decimals. Results pass through here after each operation, so 1 / 3 * 3 gives
// 0.999.
std::string toText(double number) {
    if (number == std::round(number) && std::abs(number) < 1e9) return std::to_string(std::int64_t(number));
    return fmt::format("{:.3f}", number);
}

bool isTrue(std::string_view text) {
    return !text.empty() && text != "0";
}

// Returns a number from 0 to 1 that depends only on the seed and the key.
double pseudoRandom(double seed, double key) {
    // The clamp keeps the product within 1e18, which fits into an int64; converting a larger
    // double would be undefined. Keys that agree in their first three decimals give the same
    // number.
    const auto thousandths = [](double number) {
        return std::uint64_t(std::int64_t(std::clamp(number, -1e15, 1e15) * 1000));
    };
    // Unsigned arithmetic wraps on overflow by definition, so the result is the same on every
    // platform.
    std::uint64_t x = thousandths(seed) * 0x9e3779b97f4a7c15u + thousandths(key) + 1;
    x = (x ^ x >> 30) * 0xbf58476d1ce4e5b9u;
    x = (x ^ x >> 27) * 0x94d049bb133111ebu;
    // The shift by 11 leaves 53 bits, as many as a double holds exactly. Divided by 2^53, they
    // give at least 0 and always less than 1.
    return double((x ^ x >> 31) >> 11) / 9007199254740992.0;
}

// Mixes two colours, each written as one leading character and six hex digits. A text without
// readable digits leaves its colour at 0, which is black.
std::string mixedColor(std::string_view a, std::string_view b, double t) {
    std::uint32_t from = 0, to = 0;
    if (a.size() > 1) std::from_chars(a.data() + 1, a.data() + a.size(), from, 16);
    if (b.size() > 1) std::from_chars(b.data() + 1, b.data() + b.size(), to, 16);
    t = std::clamp(t, 0.0, 1.0);
    // Blends one byte and puts it back in its place. Adding 0.5 rounds to the nearest: 0 and 255
    // at t = 0.5 give 128, so black and white mix to #808080.
    const auto channel = [&](int shift) {
        const double x = from >> shift & 255, y = to >> shift & 255;
        return unsigned(x + (y - x) * t + 0.5) << shift;
    };
    return fmt::format("#{:06x}", channel(16) | channel(8) | channel(0));
}

// Returns the SVG path of a mountain range that fills a picture of the given size from `baseY` down to the bottom.
// `sharpness` 0 draws hills, 1 single steep peaks and 2 rocks.
std::string ridgePath(double pictureWidth, double pictureHeight, double baseY, double peakHeight, double sharpness,
                      double seed, double key) {
    struct Peak {
        double x, height, width;
    };
    // A width of 800 gives 20 peaks. There are at least 4 for widths from 0, so the division by
    // count - 1 below is valid.
    const int count = 2 * (int(pictureWidth / 100) + 2);
    const bool isSteep = sharpness > 0, isRocky = sharpness >= 2;
    std::vector<Peak> peaks;
    for (int i = 0; i < count; ++i) {
        // Each peak uses three successive keys, for its position, height and width.
        const auto random = [&](int index) { return pseudoRandom(seed, key * 100 + i * 3 + index); };
        // The peaks are spread evenly with a random shift, and begin 4% of the width left of the
        // picture so that the edge is not bare.
        const double x = (i + random(0)) * pictureWidth / (count - 1) - pictureWidth * 0.04;
        // The product of two random numbers makes high peaks rare among many low ones. Hills stay
        // between 0.1 and 0.8 of peakHeight.
        const double height = peakHeight * (isSteep ? random(1) * random(1) : random(1) * 0.7 + 0.1);
        const double width = pictureWidth * (0.05 + 0.07 * random(2)) * (isSteep ? 0.75 : 1.5);
        peaks.push_back({x, height, width});
    }
    std::string path = fmt::format("M0 {:.1f}", pictureHeight);
    const double step = isRocky ? 14 : 6;
    // Runs one step further than the width, so that the last point lies on or beyond the right
    // edge. At a width of 100 and a step of 6 it is 102.
    for (double x = 0; x < pictureWidth + step; x += step) {
        double height = 0;
        for (const Peak& peak : peaks) {
            const double distance = (x - peak.x) / peak.width;
            // Rocks have straight sides that reach 0 at 1 / 0.6, about 1.67 widths from the peak.
            // The other shapes follow a bell curve.
            const double slope = isRocky ? std::max(0.0, 1 - std::abs(distance) * 0.6) : std::exp(-distance * distance);
            const double heightHere = peak.height * slope;
            // Hills simply add up, at half height. For steep shapes, 10 and 5 become the cube root
            // of 1125, about 10.4, instead of 15.
            height += isSteep ? heightHere * heightHere * heightHere : heightHere * 0.5;
        }
        if (isSteep) height = std::cbrt(height);  // With the cubes above, the highest peak prevails.
        // Makes the line of rocks jagged, by up to 12% of peakHeight at each point.
        if (isRocky) height += peakHeight * 0.12 * pseudoRandom(seed, key * 100 + x);
        path += fmt::format("L{:.1f} {:.1f}", x, baseY - height);
    }
    // The path began at the bottom left, so going down to the bottom and closing it fills the area
    // below the line.
    return path + fmt::format("V{:.1f}Z", pictureHeight);
}

}  // namespace

// Evaluates the expression in a placeholder. All values are texts; "" and "0" count as false.
class Expression {
public:
    // Keeps only references to the filler and the text, so both have to outlive the expression.
    Expression(const TemplateFiller& filler, std::string_view text) : filler_(filler), text_(text) {}

    std::string result() {
        std::string value = parseComparison();
        skipSpaces();
        // Anything left over is an error. This also rejects a second comparison, as in a < b < c,
        // since parseComparison takes just one.
        if (position_ < text_.size()) fail();
        return value;
    }

private:
    // fmt prints a doubled brace as a single one, so the message shows the expression within {{
    // and }}.
    [[noreturn]] void fail() const { throw std::runtime_error(fmt::format("invalid expression {{{{{}}}}}", text_)); }
    void skipSpaces() {
        while (position_ < text_.size() && std::isspace(static_cast<unsigned char>(text_[position_]))) ++position_;
    }
    bool takeIfNext(char c) {
        skipSpaces();
        if (position_ >= text_.size() || text_[position_] != c) return false;
        ++position_;
        return true;
    }

    // The loosest level: it calls parseSum, which calls parseProduct, which calls parseOperand, so
    // that * binds before + and + before a comparison. "=" and "!=" compare texts, while "<" and
    // ">" compare numbers.
    std::string parseComparison() {
        std::string left = parseSum();
        if (takeIfNext('=')) return left == parseSum() ? "1" : "0";
        if (takeIfNext('!')) return takeIfNext('=') && left != parseSum() ? "1" : "0";
        if (takeIfNext('<')) return toNumber(left) < toNumber(parseSum()) ? "1" : "0";
        if (takeIfNext('>')) return toNumber(left) > toNumber(parseSum()) ? "1" : "0";
        return left;
    }
    // The loop works from left to right, so 10 - 4 - 3 is 3.
    std::string parseSum() {
        std::string left = parseProduct();
        while (true) {
            if (takeIfNext('+'))
                left = toText(toNumber(left) + toNumber(parseProduct()));
            else if (takeIfNext('-'))
                left = toText(toNumber(left) - toNumber(parseProduct()));
            else
                return left;
        }
    }
    std::string parseProduct() {
        std::string left = parseOperand();
        while (true) {
            if (takeIfNext('*')) {
                left = toText(toNumber(left) * toNumber(parseOperand()));
            } else if (takeIfNext('/')) {
                const double divisor = toNumber(parseOperand());
                // Division by zero gives 0, which keeps infinity out of the texts.
                left = toText(divisor == 0 ? 0 : toNumber(left) / divisor);
            } else {
                return left;
            }
        }
    }
    // Brackets, signs and function arguments all come back through here, so this one counter
    // limits the whole recursion.
    std::string parseOperand() {
        if (++depth_ > maxDepth) fail();
        std::string value = parseOperandAtDepth();
        --depth_;
        return value;
    }
    std::string parseOperandAtDepth() {
        skipSpaces();
        if (takeIfNext('-')) return toText(-toNumber(parseOperand()));
        // Binds only to the next operand: !a = b means (!a) = b.
        if (takeIfNext('!')) return isTrue(parseOperand()) ? "0" : "1";
        if (takeIfNext('(')) {
            std::string inner = parseComparison();
            if (!takeIfNext(')')) fail();
            return inner;
        }
        // Quoted text runs to the next apostrophe. There is no escape, so it cannot contain one.
        if (takeIfNext('\'')) {
            const std::size_t end = text_.find('\'', position_);
            if (end == text_.npos) fail();
            const std::string_view quoted = text_.substr(position_, end - position_);
            position_ = end + 1;
            return std::string(quoted);
        }
        const std::size_t start = position_;
        const auto isNamePart = [](char c) {
            return std::isalnum(static_cast<unsigned char>(c)) || c == '.' || c == '_';
        };
        while (position_ < text_.size() && isNamePart(text_[position_])) ++position_;
        const std::string_view name = text_.substr(start, position_ - start);
        if (name.empty()) fail();
        // A written number stays as it was typed, and is converted only when a calculation needs
        // it.
        if (std::isdigit(static_cast<unsigned char>(name[0])) || name[0] == '.') return std::string(name);
        // An unknown name is no error: it gives an empty text, which counts as false and as 0.
        if (!takeIfNext('(')) return std::string(filler_.value(name));
        std::vector<std::string> arguments;
        while (!takeIfNext(')')) {
            arguments.push_back(parseComparison());
            // takeIfNext has already skipped the spaces, so position_ is at the next character. It
            // is left in place if it is the closing bracket, which the loop condition then takes.
            if (!takeIfNext(',') && (position_ >= text_.size() || text_[position_] != ')')) fail();
        }
        return callFunction(name, arguments);
    }

    std::string callFunction(std::string_view name, const std::vector<std::string>& arguments) const {
        // Missing arguments count as 0, so min(5) is 0.
        const auto number = [&](std::size_t i) { return i < arguments.size() ? toNumber(arguments[i]) : 0; };
        const double seed = toNumber(filler_.value("seed"));
        if (name == "mix" && arguments.size() == 3) return mixedColor(arguments[0], arguments[1], number(2));
        if (name == "random") return toText(number(0) + (number(1) - number(0)) * pseudoRandom(seed, number(2)));
        // The size comes from the values "w" and "h". Limiting the width bounds the work: 4096 at
        // a step of 6 makes 684 points.
        if (name == "ridge")
            return ridgePath(std::clamp(toNumber(filler_.value("w")), 0.0, maxWidth), toNumber(filler_.value("h")),
                             number(0), number(1), number(2), seed, number(3));
        if (name == "min") return toText(std::min(number(0), number(1)));
        if (name == "max") return toText(std::max(number(0), number(1)));
        if (name == "floor") return toText(std::floor(number(0)));
        // Angles are in degrees.
        if (name == "sin") return toText(std::sin(number(0) * 3.14159265 / 180));
        if (name == "cos") return toText(std::cos(number(0) * 3.14159265 / 180));
        // Counts characters and not bytes, by leaving out the UTF-8 continuation bytes, which
        // start with the bits 10. "剑" has three bytes and the length 1.
        if (name == "length" && !arguments.empty())
            return toText(double(
                std::count_if(arguments[0].begin(), arguments[0].end(), [](char c) { return (c & 0xc0) != 0x80; })));
        fail();
    }

    const TemplateFiller& filler_;
    std::string_view text_;
    std::size_t position_ = 0;
    int depth_ = 0;
};

// commonValues is kept as a reference and has to outlive the filler, whereas values belongs to it
// and changes during filling.
TemplateFiller::TemplateFiller(TemplateValues values, const TemplateValues& commonValues, FindTemplate findTemplate)
    : values_(std::move(values)), commonValues_(commonValues), findTemplate_(std::move(findTemplate)) {}

// Own values hide common ones of the same name. The view points into the map, so it has to be
// copied before the value is changed.
std::string_view TemplateFiller::value(std::string_view name) const {
    if (const auto own = values_.find(name); own != values_.end()) return own->second;
    if (const auto shared = commonValues_.find(name); shared != commonValues_.end()) return shared->second;
    return {};
}

// A position in the template's text, and the output so far.
struct TemplateFiller::Cursor {
    std::string_view text;
    std::size_t position = 0;
    std::string output = {};

    // The content of the placeholder at the current position.
    std::string_view placeholder() const {
        // The first }} ends the placeholder, even within quotes. The position has to be at its {{.
        const std::size_t close = text.find("}}", position);
        if (close == text.npos) throw std::runtime_error("a placeholder without }}");
        return trimmed(text.substr(position + 2, close - position - 2));
    }
    // Call placeholder() first, which throws if there is no }}. Otherwise npos + 2 would wrap to 1
    // and send the cursor back to the start.
    void skipPlaceholder() { position = text.find("}}", position) + 2; }

    // Skips the {{end}} or {{else}} of a block if it is the next placeholder. Returns whether it was.
    bool skipIf(std::string_view expected) {
        if (position >= text.size()) throw std::runtime_error("a block without {{end}}");
        if (placeholder() != expected) return false;
        skipPlaceholder();
        return true;
    }
};

std::string TemplateFiller::fill(std::string_view templateText) {
    Cursor cursor{templateText};
    processBlock(cursor, true);
    // processBlock stops early only at {{end}} or {{else}}, and here no block is open that it
    // could close.
    if (cursor.position < templateText.size()) throw std::runtime_error("an {{end}} without a block");
    return cursor.output;
}

// Processes the text up to its end, or up to the {{end}} or {{else}} that closes the caller's block. Without
// `writesOutput`, the block is only skipped.
void TemplateFiller::processBlock(Cursor& cursor, bool writesOutput) {
    // The count is never reset, so it covers all repetitions and included templates of this filler
    // together.
    if (++blockCount_ > maxBlockCount) throw std::runtime_error("too many blocks");
    while (true) {
        const std::size_t open = std::min(cursor.text.find("{{", cursor.position), cursor.text.size());
        if (writesOutput) cursor.output += cursor.text.substr(cursor.position, open - cursor.position);
        cursor.position = open;
        if (open == cursor.text.size()) return;
        const std::string_view placeholder = cursor.placeholder();
        // The closing placeholder is not consumed, so that the caller can tell with skipIf which
        // one it was.
        if (placeholder == "end" || placeholder == "else") return;
        cursor.skipPlaceholder();
        const std::string_view verb = placeholder.substr(0, placeholder.find(' ')),
                               rest = trimmed(placeholder.substr(verb.size()));
        // Blocks are followed even while skipping, since their own {{end}} must not be mistaken
        // for that of the outer block. Other placeholders are then not evaluated, so a skipped
        // "let" has no effect.
        if (verb == "if" || verb == "each") {
            if (++blockDepth_ > maxDepth) throw std::runtime_error("blocks are nested too deeply");
            verb == "if" ? processIf(cursor, rest, writesOutput) : processEach(cursor, rest, writesOutput);
            --blockDepth_;
        } else if (writesOutput) {
            processPlaceholder(cursor, placeholder);
        }
    }
}

void TemplateFiller::processIf(Cursor& cursor, std::string_view condition, bool writesOutput) {
    // In a skipped block the condition is not evaluated, as it may rely on values that were never
    // set.
    const bool isConditionTrue = writesOutput && isTrue(Expression(*this, condition).result());
    processBlock(cursor, isConditionTrue);
    // Both branches are always walked through, at most one of them with output, so that the cursor
    // arrives at the {{end}}.
    if (cursor.skipIf("else")) processBlock(cursor, writesOutput && !isConditionTrue);
    cursor.skipIf("end");
}

void TemplateFiller::processEach(Cursor& cursor, std::string_view counterAndTimes, bool writesOutput) {
    const std::string name(counterAndTimes.substr(0, counterAndTimes.find(' ')));
    // Fractions are cut off, so 2.7 means twice. The upper limit keeps the conversion to int
    // valid, and still lets an excessive number run into the "too many blocks" error.
    const int times = writesOutput
                          ? int(std::clamp(toNumber(Expression(*this, counterAndTimes.substr(name.size())).result()),
                                           0.0, double(maxBlockCount + 1)))
                          : 0;
    const std::size_t start = cursor.position;
    for (int i = 0; i < times; ++i) {
        // Each repetition reads the same text again from the start of the block.
        cursor.position = start;
        values_[name] = std::to_string(i);
        processBlock(cursor, true);
    }
    // Without any repetition, the cursor still has to get past the content to the {{end}}.
    if (times <= 0) processBlock(cursor, false);
    cursor.skipIf("end");
}

void TemplateFiller::processPlaceholder(Cursor& cursor, std::string_view placeholder) {
    const std::string_view verb = placeholder.substr(0, placeholder.find(' ')),
                           rest = trimmed(placeholder.substr(verb.size()));
    if (verb == "let") {
        // Only the first "=" separates name and value, so {{let x = a = b}} sets x to the result
        // of comparing a and b.
        const std::size_t equals = rest.find('=');
        if (equals == rest.npos) throw std::runtime_error(fmt::format("invalid expression {{{{{}}}}}", placeholder));
        // Evaluated before the assignment, so {{let i = i + 1}} reads the old value.
        std::string value = Expression(*this, rest.substr(equals + 1)).result();
        values_[std::string(trimmed(rest.substr(0, equals)))] = std::move(value);
    } else if (verb == "use") {
        if (++includeDepth_ > maxIncludeDepth) throw std::runtime_error("templates use each other in a circle");
        // The other template sees the current values, but what it sets itself is undone
        // afterwards.
        const TemplateValues ownValues = values_;
        // The text returned by findTemplate_ lives until the end of this statement, so the view in
        // the inner Cursor stays valid. Its output is markup and is added without escaping.
        cursor.output += fill(findTemplate_(rest));
        values_ = ownValues;
        --includeDepth_;
    } else {
        // Escaped so that a value can stand in XML text or in an attribute with double quotes.
        for (const char c : Expression(*this, placeholder).result()) {
            if (c == '&')
                cursor.output += "&amp;";
            else if (c == '<')
                cursor.output += "&lt;";
            else if (c == '"')
                cursor.output += "&quot;";
            else
                cursor.output += c;
        }
    }
}
