/*
 * Fills a text whose holes in double braces hold expressions, conditions, repetitions, assignments
 * or the names of other stencils. fill() starts block(), which copies plain text and calls itself
 * through choose() and repeat() for parts; other holes go to fillHole(), and Sum works out the
 * expressions. Values are texts throughout and become numbers only for arithmetic. Assignments and
 * repetitions change words_, which the later holes read, so the order in the text matters.
 * Mistakes and exceeded limits end the filling with an exception.
 */
#include "engine/Stencil.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <optional>
#include <stdexcept>
#include <vector>

namespace {

constexpr int mostParts = 20000;  // a mistake must not keep the program busy for minutes
constexpr int deepestLevel = 64;  // of parts within parts, and of brackets: each takes some stack
constexpr double widest = 4096;

std::string_view trimmed(std::string_view text) {
    while (!text.empty() && std::isspace(static_cast<unsigned char>(text.front()))) text.remove_prefix(1);
    while (!text.empty() && std::isspace(static_cast<unsigned char>(text.back()))) text.remove_suffix(1);
    return text;
}

// The whole text has to be a number: an empty one, "12px" or an infinite value gives nothing.
std::optional<double> asNumber(std::string_view text) {
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return {};
    return number;
}

// What is no number counts as 0, so an unknown word in a calculation does not fail.
double toNumber(std::string_view text) {
    return asNumber(text).value_or(0);
}

// Whole numbers get no decimals, others three: 3 and 2.500. Intermediate results pass through here
// too, so 1 / 3 * 3 gives 0.999.
std::string toText(double number) {
    if (number == std::round(number) && std::abs(number) < 1e9) return std::to_string(std::int64_t(number));
    return fmt::format("{:.3f}", number);
}

// An unknown word is empty and therefore a no.
bool holds(std::string_view text) {
    return !text.empty() && text != "0";
}

// Evenly spread between 0 and 1, the same for the same seed and key.
double chance(double seed, double key) {
    const auto thousandths = [](double number) {
        // Seeds and keys count in thousandths, so smaller differences vanish. The clamp keeps the
        // product within 64 bits, and the way over the signed type allows negative numbers.
        return std::uint64_t(std::int64_t(std::clamp(number, -1e15, 1e15) * 1000));
    };
    // Without the 1, seed 0 and key 0 would start from 0, which the steps below leave at 0.
    std::uint64_t x = thousandths(seed) * 0x9e3779b97f4a7c15u + thousandths(key) + 1;
    x = (x ^ x >> 30) * 0xbf58476d1ce4e5b9u;
    x = (x ^ x >> 27) * 0x94d049bb133111ebu;
    // Keeps the upper 53 bits, as many as a double holds exactly, and divides by 2 to the 53rd:
    // the result can be 0 but never 1.
    return double((x ^ x >> 31) >> 11) / 9007199254740992.0;
}

// Skips the first character and reads the rest as one hexadecimal number, so colours need all six
// digits; an empty one counts as black. Halfway between #000000 and #ff8000 lies #804000.
std::string mixed(std::string_view a, std::string_view b, double t) {
    std::uint32_t from = 0, to = 0;
    if (a.size() > 1) std::from_chars(a.data() + 1, a.data() + a.size(), from, 16);
    if (b.size() > 1) std::from_chars(b.data() + 1, b.data() + b.size(), to, 16);
    t = std::clamp(t, 0.0, 1.0);
    const auto channel = [&](int shift) {
        const double x = from >> shift & 255, y = to >> shift & 255;
        return unsigned(x + (y - x) * t + 0.5) << shift;
    };
    return fmt::format("#{:06x}", channel(16) | channel(8) | channel(0));
}

// The outline of a chain of hills from the left edge to the right one, filled down to the bottom. `sharp` 0 gives
// downs, 1 steep single peaks, 2 rocks.
std::string ridge(double w, double h, double y, double height, double sharp, double seed, double key) {
    const int peaks = int(w / 100) + 2;
    std::vector<double> at, tall, wide;
    for (int i = 0; i < peaks * 2; ++i) {
        // Each hill has its own stretch and a random place in it, from a little left of the left
        // edge to a little right of the right one. A width of 640 gives 8 peaks and so 16 hills.
        // Place, height and width use three keys in a row, to be independent of each other.
        at.push_back((i + chance(seed, key * 100 + i * 3)) * w / (peaks * 2 - 1) - w * 0.04);
        const double luck = chance(seed, key * 100 + i * 3 + 1);
        tall.push_back(height * (sharp > 0 ? luck * luck : luck * 0.7 + 0.1));
        wide.push_back(w * (0.05 + 0.07 * chance(seed, key * 100 + i * 3 + 2)) * (sharp > 0 ? 0.75 : 1.5));
    }
    std::string path = fmt::format("M0 {:.1f}", h);
    const double step = sharp >= 2 ? 14 : 6;
    // Goes on until a point lies on or beyond the right edge, so no gap stays there.
    for (double x = 0; x < w + step; x += step) {
        double up = 0;
        for (std::size_t i = 0; i < at.size(); ++i) {
            const double away = (x - at[i]) / wide[i];
            const double here =
                tall[i] * (sharp >= 2 ? std::max(0.0, 1 - std::abs(away) * 0.6) : std::exp(-away * away));
            up += sharp > 0 ? here * here * here : here * 0.5;  // the highest peak counts most
        }
        // Undoes the cubes: peaks of 100 and 50 at one place give about 104 and not 150, so
        // neighbours hardly raise a summit.
        if (sharp > 0) up = std::cbrt(up);
        if (sharp >= 2) up += height * 0.12 * chance(seed, key * 100 + x);
        path += fmt::format("L{:.1f} {:.1f}", x, y - up);
    }
    return path + fmt::format("V{:.1f}Z", h);
}

}  // namespace

// Works out what stands in one hole.
class Sum {
public:
    // Keeps a reference and a view, so both must live until result() is done.
    Sum(const Stencil& words, std::string_view text) : words_(words), text_(text) {}

    std::string result() {
        std::string value = compare();
        skip();
        // What is left over is a mistake: in "a b" the reading stops before b.
        if (at_ < text_.size()) fail();
        return value;
    }

private:
    // In a format string each doubled brace prints one, so the message shows the text in its
    // double braces.
    [[noreturn]] void fail() const { throw std::runtime_error(fmt::format("cannot read {{{{{}}}}}", text_)); }
    void skip() {
        while (at_ < text_.size() && std::isspace(static_cast<unsigned char>(text_[at_]))) ++at_;
    }
    // Moves on only if the character is there, so callers can try one after the other.
    bool take(char c) {
        skip();
        if (at_ >= text_.size() || text_[at_] != c) return false;
        ++at_;
        return true;
    }

    // Binds weakest and takes one comparison, not a chain. = and != compare texts, so words work
    // as well as numbers; < and > compare numbers.
    std::string compare() {
        std::string left = sum();
        if (take('=')) return left == sum() ? "1" : "0";
        if (take('!')) return take('=') && left != sum() ? "1" : "0";
        if (take('<')) return toNumber(left) < toNumber(sum()) ? "1" : "0";
        if (take('>')) return toNumber(left) > toNumber(sum()) ? "1" : "0";
        return left;
    }
    // Works from left to right: 10 - 3 - 2 is 5. Each operand is a whole product, so 2 + 3 * 4 is
    // 14.
    std::string sum() {
        std::string left = product();
        while (true) {
            if (take('+'))
                left = toText(toNumber(left) + toNumber(product()));
            else if (take('-'))
                left = toText(toNumber(left) - toNumber(product()));
            else
                return left;
        }
    }
    std::string product() {
        std::string left = thing();
        while (true) {
            if (take('*')) {
                left = toText(toNumber(left) * toNumber(thing()));
            } else if (take('/')) {
                // Dividing by zero gives 0 instead of an infinite value.
                const double by = toNumber(thing());
                left = toText(by == 0 ? 0 : toNumber(left) / by);
            } else {
                return left;
            }
        }
    }
    std::string thing() {
        // Signs, brackets and arguments all come back through here, so this one count limits the
        // stack they take.
        if (++level_ > deepestLevel) fail();
        std::string value = thingItself();
        --level_;
        return value;
    }
    std::string thingItself() {
        skip();
        // A sign or ! belongs to the next thing only: !a = b compares the opposite of a with b.
        if (take('-')) return toText(-toNumber(thing()));
        if (take('!')) return holds(thing()) ? "0" : "1";
        if (take('(')) {
            std::string inner = compare();
            if (!take(')')) fail();
            return inner;
        }
        if (take('\'')) {
            // There is no escape, so a quoted text cannot contain a single quote.
            const std::size_t end = text_.find('\'', at_);
            if (end == text_.npos) fail();
            const std::string_view quoted = text_.substr(at_, end - at_);
            at_ = end + 1;
            return std::string(quoted);
        }
        const std::size_t start = at_;
        const auto more = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '.' || c == '_'; };
        while (at_ < text_.size() && more(text_[at_])) ++at_;
        const std::string_view name = text_.substr(start, at_ - start);
        if (name.empty()) fail();
        if (std::isdigit(static_cast<unsigned char>(name[0])) || name[0] == '.') return std::string(name);
        // Without a bracket it is a word, and an unknown one gives an empty text. Only a name with
        // a bracket is a call.
        if (!take('(')) return std::string(words_.word(name));
        std::vector<std::string> with;
        while (!take(')')) {
            with.push_back(compare());
            // The closing bracket is only looked at here; the head of the loop takes it.
            if (!take(',') && (at_ >= text_.size() || text_[at_] != ')')) fail();
        }
        return call(name, with);
    }

    std::string call(std::string_view name, const std::vector<std::string>& with) const {
        // Missing arguments count as 0. So random(1, 9) gives the same number throughout a
        // stencil, and a third argument is needed to get different ones.
        const auto number = [&](std::size_t i) { return i < with.size() ? toNumber(with[i]) : 0; };
        const double seed = toNumber(words_.word("seed"));
        if (name == "mix" && with.size() == 3) return mixed(with[0], with[1], number(2));
        if (name == "random") return toText(number(0) + (number(1) - number(0)) * chance(seed, number(2)));
        // The width is limited because the work grows with it: 4096 already means 84 hills for
        // each of several hundred points.
        if (name == "ridge")
            return ridge(std::clamp(toNumber(words_.word("w")), 0.0, widest), toNumber(words_.word("h")), number(0),
                         number(1), number(2), seed, number(3));
        if (name == "min") return toText(std::min(number(0), number(1)));
        if (name == "max") return toText(std::max(number(0), number(1)));
        if (name == "floor") return toText(std::floor(number(0)));
        if (name == "sin") return toText(std::sin(number(0) * 3.14159265 / 180));
        if (name == "cos") return toText(std::cos(number(0) * 3.14159265 / 180));
        // Counts characters of UTF-8 and not bytes, by leaving out the continuation bytes: an
        // accented letter of two bytes is one.
        if (name == "length" && !with.empty())
            return toText(
                double(std::count_if(with[0].begin(), with[0].end(), [](char c) { return (c & 0xc0) != 0x80; })));
        fail();
    }

    const Stencil& words_;
    std::string_view text_;
    std::size_t at_ = 0;
    int level_ = 0;
};

Stencil::Stencil(Words words, const Words& common, Find stencils)
    : words_(std::move(words)), common_(common), stencils_(std::move(stencils)) {}

// Own words hide common ones of the same name. The view points into the map, so it must be copied
// before the word is set again.
std::string_view Stencil::word(std::string_view name) const {
    if (const auto mine = words_.find(name); mine != words_.end()) return mine->second;
    if (const auto shared = common_.find(name); shared != common_.end()) return shared->second;
    return {};
}

// A text on its way from its holes to what stands in them.
struct Stencil::Reading {
    std::string_view text;
    std::size_t at = 0;
    std::string out = {};

    // What stands in the hole that begins here.
    std::string_view hole() const {
        // The first closing braces end the hole, even within quotes.
        const std::size_t close = text.find("}}", at);
        if (close == text.npos) throw std::runtime_error("a hole without an end");
        return trimmed(text.substr(at + 2, close - at - 2));
    }
    // Only after hole() has found the end: a failed search would wrap round to the start of the
    // text.
    void passHole() { at = text.find("}}", at) + 2; }

    // Goes on behind the {{end}} or {{else}} of a part, if it comes now.
    bool skip(std::string_view wanted) {
        if (at >= text.size()) throw std::runtime_error("a part without an end");
        if (hole() != wanted) return false;
        passHole();
        return true;
    }
};

std::string Stencil::fill(std::string_view text) {
    Reading reading{text};
    block(reading, true);
    // block() stops at an end or else that no part has opened, so text is left over only then. A
    // used stencil gets its own Reading and cannot close a part of its caller.
    if (reading.at < text.size()) throw std::runtime_error("an {{end}} too many");
    return reading.out;
}

// Up to the end of the text, or up to the {{end}} or {{else}} that belongs to the caller.
void Stencil::block(Reading& text, bool write) {
    // Repetitions count one by one, and so do parts that are not written. 200 rounds within 200
    // rounds exceed the limit although neither does alone.
    if (++parts_ > mostParts) throw std::runtime_error("it never comes to an end");
    while (true) {
        const std::size_t open = std::min(text.text.find("{{", text.at), text.text.size());
        if (write) text.out += text.text.substr(text.at, open - text.at);
        text.at = open;
        if (open == text.text.size()) return;
        const std::string_view hole = text.hole();
        // Not passed here, because the caller has to see which of the two it was.
        if (hole == "end" || hole == "else") return;
        text.passHole();
        const std::string_view verb = hole.substr(0, hole.find(' ')), rest = trimmed(hole.substr(verb.size()));
        // Parts are followed even when nothing is written, to find the end that belongs to each.
        // Other holes are then not worked out, so their assignments have no effect.
        if (verb == "if" || verb == "each") {
            if (++level_ > deepestLevel) throw std::runtime_error("parts within too many others");
            verb == "if" ? choose(text, rest, write) : repeat(text, rest, write);
            --level_;
        } else if (write) {
            fillHole(text, hole);
        }
    }
}

void Stencil::choose(Reading& text, std::string_view condition, bool write) {
    const bool yes = write && holds(Sum(*this, condition).result());
    // Both branches are read, to get past them, but at most one is written. Within an unwritten
    // part the condition is not even worked out.
    block(text, yes);
    if (text.skip("else")) block(text, write && !yes);
    text.skip("end");
}

void Stencil::repeat(Reading& text, std::string_view head, bool write) {
    // In "each i n + 1" the name is i and the rest the number of rounds. With 3 rounds i is 0, 1
    // and 2, and it keeps the 2 afterwards. The count is cut down to just above mostParts, which
    // fits an int and still runs into the limit of block().
    const std::string name(head.substr(0, head.find(' ')));
    const int times =
        write ? int(std::clamp(toNumber(Sum(*this, head.substr(name.size())).result()), 0.0, double(mostParts + 1)))
              : 0;
    const std::size_t start = text.at;
    for (int i = 0; i < times; ++i) {
        text.at = start;
        words_[name] = std::to_string(i);
        block(text, true);
    }
    // Without a round the part is read once in silence, to reach its end.
    if (times <= 0) block(text, false);
    text.skip("end");
}

void Stencil::fillHole(Reading& text, std::string_view hole) {
    const std::string_view verb = hole.substr(0, hole.find(' ')), rest = trimmed(hole.substr(verb.size()));
    if (verb == "let") {
        const std::size_t equals = rest.find('=');
        if (equals == rest.npos) throw std::runtime_error(fmt::format("cannot read {{{{{}}}}}", hole));
        // Worked out before it is stored, so "let n = n + 1" reads the old n. Only the first =
        // separates; a later one compares.
        std::string value = Sum(*this, rest.substr(equals + 1)).result();
        words_[std::string(trimmed(rest.substr(0, equals)))] = std::move(value);
    } else if (verb == "use") {
        if (++depth_ > 8) throw std::runtime_error("stencils that use each other");
        // The used stencil sees the words of its caller, loop counters included, but what it sets
        // is undone afterwards.
        const Words mine = words_;
        // The name is taken as it stands, not worked out. The result goes in unescaped, since its
        // own holes have been escaped already.
        text.out += fill(stencils_(rest));
        words_ = mine;
        --depth_;
    } else {
        // Values are escaped so that they can stand in the text of an element or in an attribute
        // with double quotes.
        for (const char c : Sum(*this, hole).result()) {
            if (c == '&')
                text.out += "&amp;";
            else if (c == '<')
                text.out += "&lt;";
            else if (c == '"')
                text.out += "&quot;";
            else
                text.out += c;
        }
    }
}
