/*
 * Draws an SVG document onto a canvas. `SvgPainter` first collects the nodes that have an id, then
 * walks down the tree with a copy of `Look` for each element, so settings reach descendants but
 * not siblings. `PathReader` flattens shapes into points that are already in canvas pixels, and
 * `Lettering` turns text into a mask. Both are painted with a `Paint` whose matrix leads from
 * pixels back to the gradient. Shadows, insets, blur and upright text come from attributes of this
 * format's own, and broken XML throws an exception.
 */
#include "engine/Drawing.h"

#include <SDL.h>
#include <SDL_ttf.h>
#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <functional>
#include <map>
#include <optional>
#include <stdexcept>
#include <string_view>
#include <unordered_map>

#include "engine/Fonts.h"
#include "engine/Xml.h"

namespace {

// Reads the numbers of an attribute one after the other, whatever stands between them.
class Numbers {
public:
    explicit Numbers(std::string_view text) : text_(text) {}
    // Skips separators and tells whether anything is left, which need not be a number.
    bool more() {
        while (!text_.empty() && (std::isspace(static_cast<unsigned char>(text_[0])) || text_[0] == ','))
            text_.remove_prefix(1);
        return !text_.empty();
    }
    char letter() {  // the next command of a path, or 0 if numbers follow
        if (!more() || !std::isalpha(static_cast<unsigned char>(text_[0]))) return 0;
        const char found = text_[0];
        text_.remove_prefix(1);
        return found;
    }
    float next() {
        float number = 0;
        if (!more()) return 0;
        // `std::from_chars` does not accept a leading plus sign.
        if (text_[0] == '+') text_.remove_prefix(1);
        if (text_.empty()) return 0;
        const auto [end, error] = std::from_chars(text_.data(), text_.data() + text_.size(), number);
        // Reading stops where the number ends, so "10-5" gives 10 and then -5. If no number can be
        // read, one character is skipped and the result is 0, so that a loop over `more()` comes
        // to an end.
        text_.remove_prefix(error == std::errc() ? std::size_t(end - text_.data()) : 1);
        return number;
    }
    // The separator stays in the text. `more()` later skips a space or a comma, but not a
    // semicolon.
    std::string_view word() {
        if (!more()) return {};
        const std::size_t end = std::min(text_.find_first_of(" ,;"), text_.size());
        const std::string_view found = text_.substr(0, end);
        text_.remove_prefix(end);
        return found;
    }

private:
    std::string_view text_;
};

// Nothing on a picture is larger or farther away, in pixels.
constexpr float farthest = 2000, largestLetter = 1000;

int pixelsIn(float length) {
    // The limit of 20000 either way comes before the conversion, because converting a float that
    // does not fit into an int is undefined.
    return int(std::round(bounded(-10 * farthest, length, 10 * farthest)));
}

Color colorOf(std::string_view text) {
    std::uint32_t hex = 0;
    if (text.starts_with('#')) {
        std::from_chars(text.data() + 1, text.data() + text.size(), hex, 16);
        // The short form doubles each digit: "#abc" is read as 0xabc and becomes 0xaa0000 + 0xbb00
        // + 0xcc = 0xaabbcc. Text that is neither a hex colour nor "white" gives black.
        if (text.size() == 4) hex = (hex >> 8 & 15) * 0x110000 + (hex >> 4 & 15) * 0x1100 + (hex & 15) * 0x11;
    } else if (text == "white") {
        hex = 0xffffff;
    }
    return rgb(hex);
}

// Turns the curves of a path into short straight lines, fine enough for the scale.
class PathReader {
public:
    // The detail is the square root of the scale along the x axis. The distance between a curve
    // and its chords shrinks with the square of the number of steps, so the steps need to grow
    // only with the root of the size.
    explicit PathReader(const Affine& at) : at_(at), detail_(std::sqrt(std::hypot(at.a, at.b))) {}

    Path read(std::string_view data) {
        Numbers in(data);
        char command = 0;
        while (in.more()) {
            // Numbers without a letter repeat the last command. After "z" they end the reading,
            // because closing consumes no numbers and the loop would never get past them.
            if (const char letter = in.letter())
                command = letter;
            else if (!command || command == 'z' || command == 'Z')
                break;
            const bool near = std::islower(static_cast<unsigned char>(command));
            // The base is fixed before any point is read, so all points of a relative command
            // count from where the pen was at its start.
            const Point base = near ? pen_ : Point{};
            const auto point = [&] {
                // Separate initialisers guarantee that x is read before y.
                const float x = in.next(), y = in.next();
                return Point{x, y} + base;
            };
            switch (std::toupper(static_cast<unsigned char>(command))) {
                case 'M':
                    move(point());
                    // Further pairs after a move are lines: "M0 0 10 0 10 10" moves once and draws
                    // two lines.
                    command = near ? 'l' : 'L';
                    break;
                case 'L':
                    line(point());
                    break;
                case 'H':
                    line({in.next() + base.x, pen_.y});
                    break;
                case 'V':
                    line({pen_.x, in.next() + base.y});
                    break;
                case 'C': {
                    // The points go into variables first, because C++ does not fix the order in
                    // which function arguments are evaluated.
                    const Point a = point(), b = point();
                    curve(a, b, point());
                    break;
                }
                case 'S': {
                    const Point b = point();
                    // The first control point mirrors the last one at the pen: with the pen at
                    // (10, 0) and the handle at (8, 2), it is (12, -2). After a line the handle
                    // equals the pen, so the mirrored point is the pen itself.
                    curve(pen_ + (pen_ - handle_), b, point());
                    break;
                }
                case 'Q': {
                    const Point a = point();
                    bend(a, point());
                    break;
                }
                case 'T':
                    bend(pen_ + (pen_ - handle_), point());
                    break;
                case 'A': {
                    const float rx = in.next(), ry = in.next(), turn = in.next();
                    const bool large = in.next() != 0, sweep = in.next() != 0;
                    arc(rx, ry, turn, large, sweep, point());
                    break;
                }
                case 'Z':
                    close();
                    break;
                default:
                    // An unknown command ends the reading, but what came before it is still drawn.
                    return std::move(path_);
            }
        }
        return std::move(path_);
    }

    void move(Point to) {
        path_.push_back({{pixelAt(to)}, false});
        // `start_` is remembered for `close`, which takes the pen back there.
        start_ = pen_ = handle_ = to;
    }
    void line(Point to) {
        // A path that does not begin with a move starts at the pen.
        if (path_.empty()) move(pen_);
        path_.back().points.push_back(pixelAt(to));
        pen_ = handle_ = to;
    }
    void curve(Point a, Point b, Point to) {
        if (path_.empty()) move(pen_);
        const Point from = pen_;
        const auto length = [](Point p) { return std::hypot(p.x, p.y); };
        // The length over the control points is an upper bound for the length of the curve. With
        // 100 units at scale 1, this gives 10 * 1.5 + 2 = 17 steps; at scale 4 the detail is 2,
        // which gives 32.
        const float longest = length(a - from) + length(b - a) + length(to - b);
        const int steps = int(bounded(3, std::sqrt(longest) * detail_ * 1.5f + 2, 80));
        for (int i = 1; i <= steps; ++i) {
            const float t = float(i) / steps, s = 1 - t;
            path_.back().points.push_back(
                pixelAt(from * (s * s * s) + a * (3 * s * s * t) + b * (3 * s * t * t) + to * (t * t * t)));
        }
        handle_ = b;
        pen_ = to;
    }
    void bend(Point a, Point to) {
        // A quadratic curve is the cubic one whose control points lie two thirds of the way from
        // each end to its control point.
        curve(pen_ + (a - pen_) * (2.f / 3), to + (a - to) * (2.f / 3), to);
        // `curve` has stored the cubic control point, but a following "T" must mirror the
        // quadratic one.
        handle_ = a;
    }
    void close() {
        if (!path_.empty()) path_.back().closed = true;
        const Point start = start_;
        pen_ = handle_ = start;
    }
    void ellipse(Point centre, float rx, float ry) {
        // A radius of 25 at scale 1 gives 5 * 8 = 40 points.
        const int steps = int(bounded(12, std::sqrt(std::max(rx, ry)) * detail_ * 8, 240));
        Loop loop;
        for (int i = 0; i < steps; ++i) {
            const float angle = 6.2831853f * i / steps;
            loop.points.push_back(pixelAt({centre.x + rx * std::cos(angle), centre.y + ry * std::sin(angle)}));
        }
        path_.push_back(std::move(loop));
    }
    Path take() { return std::move(path_); }

private:
    // Numbers that make no sense must not get as far as the canvas.
    Point pixelAt(Point point) const {
        const Point at = at_(point);
        return {bounded(-10 * farthest, at.x, 10 * farthest), bounded(-10 * farthest, at.y, 10 * farthest)};
    }
    // Finds the centre of the ellipse from its two end points. The chord is turned into the axes
    // of the ellipse and divided by the radii, so that the rest of the calculation deals with a
    // unit circle; the steps at the end turn the result back.
    void arc(float rx, float ry, float turn, bool large, bool sweep, Point to) {
        const Point from = pen_;
        rx = std::abs(rx), ry = std::abs(ry);
        // Without a radius there is no ellipse, and between equal points there is no chord to
        // divide by.
        if (rx == 0 || ry == 0 || from == to) return line(to);
        const float cosine = std::cos(turn * 0.0174533f), sine = std::sin(turn * 0.0174533f);
        const Point half = (from - to) * 0.5f;
        const float x = (cosine * half.x + sine * half.y) / rx, y = (-sine * half.x + cosine * half.y) / ry;
        const float far = x * x + y * y;
        // Radii too small to span the chord grow until they just do. With radii of 5 and ends 20
        // apart, half the chord is 2 radii, so `far` is 4, the radii become 10, `fit` is 0.5, and
        // the centre falls on the middle of the chord.
        if (far > 1) rx *= std::sqrt(far), ry *= std::sqrt(far);
        // The centre lies at a right angle to the chord, sqrt(1 - far) from its middle. Half the
        // chord has the length sqrt(far), hence the quotient. Two centres are possible, and the
        // sign chooses the one that suits both flags.
        const float reach = far >= 1 ? 0 : std::sqrt((1 - far) / far) * (large == sweep ? -1 : 1);
        const float fit = far > 1 ? 1 / std::sqrt(far) : 1;
        const Point centre{reach * y * fit, -reach * x * fit};  // on the unit circle's scale
        const float start = std::atan2(y * fit - centre.y, x * fit - centre.x);
        float around = std::atan2(-y * fit - centre.y, -x * fit - centre.x) - start;
        // The difference of two angles may go the wrong way round; one full turn corrects it to
        // the direction that `sweep` demands.
        if (sweep && around < 0) around += 6.2831853f;
        if (!sweep && around > 0) around -= 6.2831853f;
        const Point middle = (from + to) * 0.5f;
        const int steps = int(bounded(3, std::abs(around) * std::sqrt(std::max(rx, ry)) * detail_ * 1.3f, 999));
        for (int i = 1; i <= steps; ++i) {
            const float angle = start + around * i / steps;
            const float u = (std::cos(angle) + centre.x) * rx, v = (std::sin(angle) + centre.y) * ry;
            // The last step uses the end point itself, so that rounding leaves no gap before the
            // next command.
            line(i == steps ? to : middle + Point{cosine * u - sine * v, sine * u + cosine * v});
        }
    }

    Affine at_;
    float detail_;
    Path path_;
    Point start_, pen_, handle_;
};

// Letters as a mask around (0, 0), the middle of their ink.
class Lettering {
public:
    struct Form {
        float size = 20;  // all in pixels
        int outline = 0;
        // `room` is the greatest length of the text along its direction, and 0 means no limit.
        float spacing = 0, room = 0;
        bool upright = false;
    };

    static Mask write(std::string_view text, Form form) {
        Mask mask = set(text, form);
        const float longest = float(form.upright ? mask.height : mask.width);
        if (form.room > 0 && longest > form.room + 1) {  // too long for its place: smaller
            // The text is rendered again at a smaller size, which is sharper than a shrunken mask.
            // If it is 200 long and has room for 100, size and spacing are halved.
            form.size *= form.room / longest;
            form.spacing *= form.room / longest;
            mask = set(text, form);
        }
        return mask;
    }

private:
    static std::vector<std::string> letters(std::string_view text) {
        std::vector<std::string> found;
        for (const char c : text) {
            // In UTF-8, a byte whose top bits are 10 continues a character; any other byte begins
            // one. The check for an empty list covers text that starts in the middle of a
            // character.
            if ((c & 0xc0) != 0x80 || found.empty()) found.emplace_back();
            found.back() += c;
        }
        return found;
    }

    static Mask set(std::string_view text, const Form& form) {
        TTF_Font* font = fonts().passing(form.size, form.outline);
        if (!font || text.empty()) return {};
        // Letters are only set one by one where this is needed, since a string rendered as a whole
        // keeps the kerning of the font.
        const bool apart = form.upright || form.spacing != 0;
        const std::vector<std::string> parts = apart ? letters(text) : std::vector<std::string>{std::string(text)};
        const int line = TTF_FontHeight(font) + 2 * form.outline;
        int width = 0, height = form.upright ? 0 : line;
        std::vector<Pixels> drawn;
        std::vector<Point> at;
        float pen = 0;
        for (const std::string& part : parts) {
            Pixels pixels(TTF_RenderUTF8_Blended(font, part.c_str(), SDL_Color{255, 255, 255, 255}));
            // A part that cannot be rendered is left out and takes no room.
            if (!pixels) continue;
            at.push_back(form.upright ? Point{0, pen} : Point{pen, 0});
            if (form.upright) {
                width = std::max(width, pixels->w);
                height = std::max(height, int(pen) + pixels->h);
                // Upright letters advance by the font size and not by their own height, so they
                // stand evenly: size 20 without spacing gives 20.8. The lower bound of 0 stops
                // negative spacing from moving the pen back out of the mask.
                pen += bounded(0, form.size * 1.04f + form.spacing, farthest);
            } else {
                width = std::max(width, int(pen) + pixels->w);
                height = std::max(height, pixels->h);
                // The outline makes each surface wider on both sides. Without it in the sum,
                // outlined letters stand as far apart as plain ones, and an edge fits its text.
                pen += bounded(0, float(pixels->w - 2 * form.outline) + form.spacing, farthest);
            }
            drawn.push_back(std::move(pixels));
        }
        Mask all(0, 0, width, height);
        // Letters do not cover the whole mask, and the loop below compares with what is already
        // there, so the mask must start out empty.
        std::memset(all.row(0), 0, all.size());
        for (std::size_t i = 0; i < drawn.size(); ++i) {
            const SDL_Surface& pixels = *drawn[i];
            const int left = form.upright ? (width - pixels.w) / 2 : int(at[i].x);
            for (int y = 0; y < pixels.h; ++y) {
                const auto* in =
                    reinterpret_cast<const Uint32*>(static_cast<const Uint8*>(pixels.pixels) + y * pixels.pitch);
                std::uint8_t* out = all.row(int(at[i].y) + y) + left;
                // The top byte of a pixel is its alpha. The maximum keeps both letters intact
                // where their surfaces overlap.
                for (int x = 0; x < pixels.w; ++x) out[x] = std::max(out[x], std::uint8_t(in[x] >> 24));
            }
        }
        return inked(all, text, form, float(TTF_FontAscent(font)));
    }

    // Cuts off what is empty. One character is centred by its ink; in a line of several, the height of the line counts,
    // so that neighbouring labels stand level.
    static Mask inked(const Mask& all, std::string_view text, const Form& form, float ascent) {
        int left = all.width, right = -1, top = all.height, bottom = -1;
        for (int y = 0; y < all.height; ++y)
            for (int x = 0; x < all.width; ++x)
                if (all.row(y)[x] > 24) {
                    left = std::min(left, x), right = std::max(right, x);
                    top = std::min(top, y), bottom = std::max(bottom, y);
                }
        // Without any ink, for example for a space, the result is an empty mask.
        if (right < left) return {};
        Mask cut(0, 0, right - left + 1, bottom - top + 1);
        for (int y = 0; y < cut.height; ++y) std::memcpy(cut.row(y), all.row(top + y) + left, std::size_t(cut.width));
        cut.x = -int(std::lround(cut.width / 2.f));
        const bool wide = std::any_of(text.begin(), text.end(), [](char c) { return (c & 0x80) != 0; });
        // `size` counts bytes. A UTF-8 character has at most four, so a longer text has several
        // characters. Text of ASCII alone, such as a number, is still centred by its ink.
        const bool several = !form.upright && text.size() > 4 && wide;
        // The line of reference lies 0.37 of the font size above the baseline, whatever the
        // letters are. With size 20 and an ascent of 22 it is at 14.6, so ink that begins at row 6
        // is placed at -9.
        cut.y =
            several ? int(std::lround(float(top) - (ascent - form.size * 0.37f))) : -int(std::lround(cut.height / 2.f));
        return cut;
    }
};

struct Look {  // what a group passes on
    std::string_view fill = "#000000", stroke = "none", clip;
    float width = 1, opacity = 1, fillOpacity = 1, strokeOpacity = 1, blur = 0;
    bool round = false;
    Affine at;
};

class SvgPainter {
public:
    SvgPainter(Canvas& canvas, Size size) : canvas_(canvas), size_(size) {}

    void draw(const pugi::xml_node& svg) {
        // Names are collected before anything is drawn, so an element may refer to a gradient or
        // clip path that stands further down.
        findNamed(svg);
        Look look;
        // The drawing is stretched to fill the canvas, with its own scale for each axis: a canvas
        // 200 wide and a size of 100 give 2.
        look.at = {canvas_.width() / size_.width, 0, 0, canvas_.height() / size_.height, 0, 0};
        for (const pugi::xml_node child : svg.children()) element(child, look);
    }

private:
    void findNamed(const pugi::xml_node& node) {
        for (const pugi::xml_node child : node.children()) {
            // If an id occurs twice, `emplace` keeps the first node.
            if (const char* id = child.attribute("id").value(); *id) named_.emplace(id, child);
            if (std::strcmp(child.name(), "defs") == 0 || std::strcmp(child.name(), "g") == 0) findNamed(child);
        }
    }

    static Affine transform(std::string_view text) {
        Affine all;
        while (true) {
            const std::size_t open = text.find('(');
            if (open == text.npos) return all;
            // What separates two transforms in the list still stands before the name and is
            // removed here.
            std::string_view name = text.substr(0, open);
            while (!name.empty() && !std::isalpha(static_cast<unsigned char>(name[0]))) name.remove_prefix(1);
            const std::size_t close = std::min(text.find(')', open), text.size());
            Numbers in(text.substr(open + 1, close - open - 1));
            const float first = in.next();
            if (name == "translate") {
                // Each transform is multiplied on the right, so the last in the list is applied to
                // a point first. Braces evaluate from left to right, which keeps the numbers in
                // order.
                all = all * Affine{1, 0, 0, 1, first, in.next()};
            } else if (name == "scale") {
                // One number scales both axes.
                all = all * Affine{first, 0, 0, in.more() ? in.next() : first, 0, 0};
            } else if (name == "rotate") {
                const float s = std::sin(first * 0.0174533f), c = std::cos(first * 0.0174533f);
                const float x = in.next(), y = in.next();
                // The offset keeps the given point in place: for "rotate(90 10 0)" it is (10,
                // -10), and (10, 0) lands on itself. Missing coordinates are read as 0, which
                // turns around the origin.
                all = all * Affine{c, s, -s, c, x - c * x + s * y, y - s * x - c * y};
            } else if (name == "matrix") {
                const float b = in.next(), c = in.next(), d = in.next(), x = in.next();
                all = all * Affine{first, b, c, d, x, in.next()};
            }
            // An unknown transform is skipped with its numbers.
            text.remove_prefix(std::min(close + 1, text.size()));
        }
    }

    void element(const pugi::xml_node& node, Look look) {
        const std::string_view name = node.name();
        // Text and comments between elements have no name in pugixml. Definitions are only drawn
        // where something refers to them.
        if (name.empty() || name == "defs" || name == "clipPath") return;
        for (const pugi::xml_attribute attribute : node.attributes()) {
            const std::string_view key = attribute.name();
            // Most settings replace the inherited value, but opacity is multiplied and transforms
            // are combined. A group at 0.5 with a child at 0.5 draws the child at 0.25. Each shape
            // is painted on its own, so overlapping children of a faint group show through each
            // other.
            if (key == "fill")
                look.fill = attribute.value();
            else if (key == "stroke")
                look.stroke = attribute.value();
            else if (key == "stroke-width")
                look.width = attribute.as_float();
            else if (key == "stroke-linecap" || key == "stroke-linejoin")
                look.round = std::string_view(attribute.value()) == "round";
            else if (key == "opacity")
                look.opacity *= attribute.as_float();
            else if (key == "fill-opacity")
                look.fillOpacity = attribute.as_float();
            else if (key == "stroke-opacity")
                look.strokeOpacity = attribute.as_float();
            else if (key == "blur")
                look.blur = attribute.as_float();
            else if (key == "clip-path")
                look.clip = attribute.value();
            else if (key == "transform")
                look.at = look.at * transform(attribute.value());
        }
        if (name == "g") {
            for (const pugi::xml_node child : node.children()) element(child, look);
        } else if (name == "text") {
            text(node, look);
        } else {
            shape(node, path(node, look.at), look);
        }
    }

    static Path path(const pugi::xml_node& node, const Affine& at) {
        const std::string_view name = node.name();
        const auto number = [&](const char* key) { return node.attribute(key).as_float(); };
        PathReader reader(at);
        if (name == "path") return reader.read(node.attribute("d").value());
        if (name == "circle") {
            reader.ellipse({number("cx"), number("cy")}, number("r"), number("r"));
        } else if (name == "ellipse") {
            reader.ellipse({number("cx"), number("cy")}, number("rx"), number("ry"));
        } else if (name == "line") {
            reader.move({number("x1"), number("y1")});
            reader.line({number("x2"), number("y2")});
        } else if (name == "polygon" || name == "polyline") {
            Numbers in(node.attribute("points").value());
            for (bool first = true; in.more(); first = false) {
                // x gets its own variable, so that it is read before y.
                const float x = in.next();
                const Point to{x, in.next()};
                first ? reader.move(to) : reader.line(to);
            }
            if (name == "polygon") reader.close();
        } else if (name == "rect") {
            const float x = number("x"), y = number("y"), w = number("width"), h = number("height");
            if (w <= 0 || h <= 0) return {};
            // The radius is limited to half of each side, so that opposite corners cannot overlap.
            // `k` is the distance of the control points from the corner; 0.4477 makes the curve
            // nearly a quarter circle, so a radius of 10 gives 4.477.
            const float r = std::min({number("rx"), w / 2, h / 2}), k = r * 0.4477f;
            reader.move({x + r, y});
            reader.line({x + w - r, y});
            if (r > 0) reader.curve({x + w - k, y}, {x + w, y + k}, {x + w, y + r});
            reader.line({x + w, y + h - r});
            if (r > 0) reader.curve({x + w, y + h - k}, {x + w - k, y + h}, {x + w - r, y + h});
            reader.line({x + r, y + h});
            if (r > 0) reader.curve({x + k, y + h}, {x, y + h - k}, {x, y + h - r});
            reader.line({x, y + r});
            if (r > 0) reader.curve({x, y + k}, {x + k, y}, {x + r, y});
            reader.close();
        }
        return reader.take();
    }

    void shape(const pugi::xml_node& node, const Path& outline, const Look& look) {
        const Mask* clip = clipping(look);
        // This is the mean scale, from the change in area: factors of 2 and 8 give 4.
        const float pixels = std::sqrt(std::abs(look.at.a * look.at.d - look.at.b * look.at.c));
        const char* const shadow = node.attribute("shadow").value();
        const char* const inset = node.attribute("inset").value();
        // Effects need the shape as a mask. Without them the outline is painted directly. The
        // order matters: shadows lie below the fill, insets above it, and the stroke on top.
        if (*shadow || *inset || look.blur > 0) {
            Mask body = canvas_.fill(outline);
            if (look.blur > 0) body = blurred(body, look.blur * pixels);
            shadows(shadow, body, look, pixels, clip);
            if (look.fill != "none")
                canvas_.paint(body, paint(look.fill, boxOf(body), look.at), look.opacity * look.fillOpacity, clip);
            insets(inset, body, look, pixels);
        } else if (look.fill != "none") {
            canvas_.paint(outline, paint(look.fill, boxOf(outline), look.at), look.opacity * look.fillOpacity, clip);
        }
        if (look.stroke == "none" || look.width <= 0) return;
        const Path line = stroked(outline, look.width * pixels, look.round);
        const Paint color = paint(look.stroke, boxOf(line), look.at);
        if (look.blur > 0)
            canvas_.paint(blurred(canvas_.fill(line), look.blur * pixels), color, look.opacity * look.strokeOpacity,
                          clip);
        else
            canvas_.paint(line, color, look.opacity * look.strokeOpacity, clip);
    }

    void text(const pugi::xml_node& node, const Look& look) {
        const std::string_view written = node.text().get();
        if (written.empty()) return;
        const float pixels = std::hypot(look.at.a, look.at.b);
        Lettering::Form form;
        // The limits keep the font size usable whatever the scale is; an element without a size
        // gets 20 units.
        form.size = bounded(1, node.attribute("font-size").as_float(20) * pixels, largestLetter);
        form.spacing = node.attribute("spacing").as_float() * pixels;
        form.room = node.attribute("width").as_float() * pixels;
        form.upright = node.attribute("upright").as_bool();
        const Point at = look.at({node.attribute("x").as_float(), node.attribute("y").as_float()});
        const Mask* clip = clipping(look);
        const float turn = std::atan2(look.at.b, look.at.a);
        // The mask is turned while its middle is still at (0, 0) and only then moved into place.
        const auto placed = [&](Mask mask) {
            if (std::abs(turn) > 0.001f) mask = turned(mask, turn);
            mask.x += pixelsIn(at.x);
            mask.y += pixelsIn(at.y);
            return look.blur > 0 ? blurred(mask, look.blur * pixels) : std::move(mask);
        };
        const Mask body = placed(Lettering::write(written, form));
        if (body.empty()) return;
        std::optional<Mask> edge;
        if (look.stroke != "none" && look.width > 0) {
            form.outline = int(bounded(1, std::round(look.width * pixels), form.size));
            // The outlined text is longer by the outline at both ends. With the same extra room it
            // shrinks by about as much as the plain text and still fits around it.
            if (form.room > 0) form.room += 2 * form.outline;
            edge = placed(Lettering::write(written, form));
            // Both masks were cut to their ink and rounded separately, so the edge is centred on
            // the body again: a body at -50 with a width of 100 puts an edge of 106 at -53.
            edge->x = body.x + (body.width - edge->width) / 2;
            edge->y = body.y + (body.height - edge->height) / 2;
        }
        shadows(node.attribute("shadow").value(), edge ? *edge : body, look, pixels, clip);
        // The edge lies below the letters, which cover its inner part.
        if (edge)
            canvas_.paint(*edge, paint(look.stroke, boxOf(*edge), look.at), look.opacity * look.strokeOpacity, clip);
        if (look.fill != "none")
            canvas_.paint(body, paint(look.fill, boxOf(body), look.at), look.opacity * look.fillOpacity, clip);
        insets(node.attribute("inset").value(), body, look, pixels);
    }

    // Around (0, 0), each pixel a mixture of the four that it comes from.
    static Mask turned(const Mask& mask, float angle) {
        if (mask.empty()) return {};
        const float c = std::cos(angle), s = std::sin(angle);
        // This is the distance from the middle to the farthest corner, with a small reserve, so
        // the square result has room for any angle.
        const int reach =
            int(std::hypot(std::max(-mask.x, mask.x + mask.width), std::max(-mask.y, mask.y + mask.height))) + 2;
        Mask result(-reach, -reach, 2 * reach, 2 * reach);
        const auto cover = [&](int x, int y) {
            return x < 0 || y < 0 || x >= mask.width || y >= mask.height ? 0 : mask.row(y)[x];
        };
        for (int y = 0; y < result.height; ++y)
            for (int x = 0; x < result.width; ++x) {
                // The loop goes over the pixels of the result and turns each one back to its
                // source; the other way round, rounding would leave holes. The halves refer to the
                // middle of a pixel.
                const float across = x - reach + 0.5f, down = y - reach + 0.5f;
                const float u = c * across + s * down - mask.x - 0.5f, v = c * down - s * across - mask.y - 0.5f;
                const int left = int(std::floor(u)), top = int(std::floor(v));
                const float right = u - left, low = v - top;
                const float above = cover(left, top) * (1 - right) + cover(left + 1, top) * right;
                const float below = cover(left, top + 1) * (1 - right) + cover(left + 1, top + 1) * right;
                result.row(y)[x] = std::uint8_t(above * (1 - low) + below * low + 0.5f);
            }
        return result;
    }

    struct Shade {
        Point by;
        float blur, strength;
        Color color;
    };
    static void eachShade(std::string_view list, const std::function<void(const Shade&)>& use) {
        while (!list.empty()) {
            const std::size_t end = std::min(list.find(';'), list.size());
            // An entry holds the offset to the right and down, the blur, a colour and perhaps a
            // strength: "0 2 4 #000 0.5" is black at half strength, 2 lower and blurred by 4.
            // Without the last number the strength is 1.
            Numbers in(list.substr(0, end));
            if (in.more()) {
                const float right = in.next(), down = in.next(), blur = in.next();
                const Color color = colorOf(in.word());
                use({{right, down}, blur, in.more() ? in.next() : 1, color});
            }
            list.remove_prefix(std::min(end + 1, list.size()));
        }
    }

    void shadows(std::string_view list, const Mask& body, const Look& look, float pixels, const Mask* clip) {
        // Later entries are painted over earlier ones. Offsets grow with the scale but do not turn
        // with the shape.
        eachShade(list, [&](const Shade& shade) {
            Mask cast = blurred(body, shade.blur * pixels);
            cast.x += pixelsIn(shade.by.x * pixels);
            cast.y += pixelsIn(shade.by.y * pixels);
            canvas_.paint(cast, {.stops = {{0, shade.color}}}, shade.strength * look.opacity, clip);
        });
    }

    // What lies outside the shape throws its shadow, or its light, inwards.
    void insets(std::string_view list, const Mask& body, const Look& look, float pixels) {
        eachShade(list, [&](const Shade& shade) {
            // The frame around the body must be wide enough that its outer edge does not come into
            // view after blurring and moving. An offset of 2 with a blur of 4 reaches 2 + 12 = 14,
            // which gives a margin of 15 at scale 1.
            const float reach = std::abs(shade.by.x) + std::abs(shade.by.y) + shade.blur * 3;
            const int margin = int(bounded(0, std::ceil(reach * pixels), farthest)) + 1;
            Mask around(body.x - margin, body.y - margin, body.width + 2 * margin, body.height + 2 * margin);
            std::memset(around.row(0), 255, around.size());
            for (int y = 0; y < body.height; ++y) {
                const std::uint8_t* in = body.row(y);
                std::uint8_t* out = around.row(y + margin) + margin;
                // Inverting the body gives its surroundings, with soft edges kept soft.
                for (int x = 0; x < body.width; ++x) out[x] = 255 - in[x];
            }
            Mask cast = blurred(around, shade.blur * pixels);
            cast.x += pixelsIn(shade.by.x * pixels);
            cast.y += pixelsIn(shade.by.y * pixels);
            // The body itself is the clip, so only what falls inwards is seen.
            canvas_.paint(cast, {.stops = {{0, shade.color}}}, shade.strength * look.opacity, &body);
        });
    }

    const Mask* clipping(const Look& look) {
        // The shortest reference, "url(#a)", has 7 characters. Five are cut off in front and one
        // at the end.
        if (look.clip.size() < 7) return nullptr;
        const std::string id(look.clip.substr(5, look.clip.size() - 6));  // url(#id)
        if (const auto known = clips_.find(id); known != clips_.end()) return &known->second;
        const auto found = named_.find(id);
        if (found == named_.end()) return nullptr;
        Path all;
        for (const pugi::xml_node child : found->second.children()) {
            // The clip path follows the transform of the element that uses it, and then that of
            // each of its own shapes.
            const Affine at = look.at * transform(child.attribute("transform").value());
            for (Loop& loop : path(child, at)) all.push_back(std::move(loop));
        }
        return &clips_.emplace(id, canvas_.fill(all)).first->second;
    }

    static Rect boxOf(const Mask& mask) {
        return {float(mask.x), float(mask.y), float(mask.width), float(mask.height)};
    }
    static Rect boxOf(const Path& path) {
        float left = 1e9f, top = 1e9f, right = -1e9f, bottom = -1e9f;
        for (const Loop& loop : path)
            for (const Point p : loop.points) {
                left = std::min(left, p.x), right = std::max(right, p.x);
                top = std::min(top, p.y), bottom = std::max(bottom, p.y);
            }
        // A horizontal or vertical line has no extent in one direction. The minimum keeps `paint`
        // from dividing by 0 and its matrix invertible.
        return {left, top, std::max(0.01f, right - left), std::max(0.01f, bottom - top)};
    }

    Paint paint(std::string_view how, const Rect& on, const Affine& at) const {
        const Affine box{on.width, 0, 0, on.height, on.x, on.y};
        if (!how.starts_with("url(")) {
            Numbers in(how);
            const Color first = colorOf(in.word());
            if (!in.more()) return {.stops = {{0, first}}};
            // Two colours, such as "#fff #000", run from the top of the box to its bottom. The
            // matrix turns the height into the position on the gradient: in a box that begins at
            // 10 and is 20 high, a pixel at 20 gets 0.5.
            return {Paint::Kind::Linear,
                    {{0, first}, {1, colorOf(in.word())}},
                    Affine{0, 0, 1 / on.height, 0, -on.y / on.height, 0}};
        }
        const auto found = named_.find(std::string(how.substr(5, how.size() - 6)));
        if (found == named_.end()) return {};
        const pugi::xml_node& node = found->second;
        Paint result;
        result.stops.clear();
        for (const pugi::xml_node stop : node.children("stop")) {
            Color color = colorOf(stop.attribute("stop-color").value());
            // The added half rounds to the nearest value: an opacity of 0.5 becomes 128.
            color.a = std::uint8_t(std::clamp(stop.attribute("stop-opacity").as_float(1), 0.f, 1.f) * 255 + 0.5f);
            result.stops.push_back({stop.attribute("offset").as_float(), color});
        }
        // Such a gradient uses the coordinates of the drawing and follows the transform; any other
        // is measured in fractions of the box of the shape.
        const bool own = std::string_view(node.attribute("gradientUnits").value()) == "userSpaceOnUse";
        const auto number = [&](const char* key, float usual) { return node.attribute(key).as_float(usual); };
        Affine unit;
        if (std::string_view(node.name()) == "radialGradient") {
            result.kind = Paint::Kind::Radial;
            const float r = number("r", 0.5f);
            unit = {r, 0, 0, r, number("cx", 0.5f), number("cy", 0.5f)};
        } else {
            result.kind = Paint::Kind::Linear;
            const float x = number("x1", 0), y = number("y1", 0), right = number("x2", 1) - x,
                        down = number("y2", 0) - y;
            // This takes (0, 0) to the start of the gradient and (1, 0) to its end, with the
            // second axis at a right angle. From (0, 0) to (0, 1) it is {0, 1, -1, 0, 0, 0}.
            unit = {right, down, -down, right, x, y};
        }
        // The product leads from the unit space to pixels, but painting needs the way back from a
        // pixel, hence the inverse.
        result.toUnit = ((own ? at : box) * unit).inverse();
        return result;
    }

    Canvas& canvas_;
    Size size_;
    std::unordered_map<std::string, pugi::xml_node> named_;
    // `clipping` hands out pointers to these masks, which stay valid because a map does not move
    // its elements when others are added.
    std::map<std::string, Mask> clips_;
};

}  // namespace

void drawSvg(Canvas& canvas, const std::string& svg, Size size) {
    // The document must outlive the painter, which keeps nodes of it and views of its attribute
    // values.
    pugi::xml_document document;
    if (const auto error = readXml(svg, document))
        throw std::runtime_error(fmt::format("{} near \"{}\"", error->reason, svg.substr(error->offset, 40)));
    SvgPainter(canvas, size).draw(document.document_element());
}
