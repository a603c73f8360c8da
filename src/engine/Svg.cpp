/*
 * Draws an SVG text onto a canvas by turning its elements into pixel outlines or coverage masks
 * and painting those with a colour or gradient. drawSvg parses the XML and hands the tree to
 * SvgPainter, which first indexes nodes by id and then walks the tree, passing a copy of the
 * current style down to each child. PathBuilder, fed by TokenReader, flattens shapes into lines
 * already in pixels, while TextMask renders text through SDL_ttf. Besides standard attributes it
 * understands its own, such as shadow, inset, blur, spacing and upright. Clip masks are built on
 * first use and kept by id until the drawing ends.
 */
#include "engine/Svg.h"

#include <SDL.h>
#include <SDL_ttf.h>
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <map>
#include <optional>
#include <stdexcept>
#include <string_view>
#include <unordered_map>

#include "engine/Fonts.h"
#include "engine/ParseFloat.h"
#include "engine/Xml.h"

namespace {

// Reads the numbers and words of an attribute one after the other. Invalid characters are skipped.
class TokenReader {
public:
    // Keeps a view and no copy, so the attribute text must outlive the reader.
    explicit TokenReader(std::string_view text) : text_(text) {}
    // Skips separators before it answers, so trailing spaces or commas do not count as more input.
    // The other methods call it first and then rely on text_[0] being the start of a token.
    bool hasMore() {
        while (!text_.empty() && (std::isspace(static_cast<unsigned char>(text_[0])) || text_[0] == ','))
            text_.remove_prefix(1);
        return !text_.empty();
    }
    // Returns the next command of a path, or 0 if a number follows.
    char takeCommand() {
        if (!hasMore() || !std::isalpha(static_cast<unsigned char>(text_[0]))) return 0;
        const char command = text_[0];
        text_.remove_prefix(1);
        return command;
    }
    // Missing numbers read as 0. Where parseFloat reports an error, one character is dropped, so a
    // call with input left shortens the text and loops over hasMore() come to an end.
    float nextNumber() {
        float value = 0;
        if (!hasMore()) return 0;
        if (text_[0] == '+') text_.remove_prefix(1);
        if (text_.empty()) return 0;
        const auto [end, error] = parseFloat(text_, value);
        text_.remove_prefix(error == std::errc() ? std::size_t(end - text_.data()) : 1);
        return value;
    }
    // The character that ends the word stays in the text. A space or comma is skipped by the next
    // hasMore(), but a semicolon is not, so lists with semicolons have to be cut apart beforehand,
    // as forEachShadow does.
    std::string_view nextWord() {
        if (!hasMore()) return {};
        const std::size_t end = std::min(text_.find_first_of(" ,;"), text_.size());
        const std::string_view word = text_.substr(0, end);
        text_.remove_prefix(end);
        return word;
    }

private:
    std::string_view text_;
};

// These limits, in pixels, keep invalid numbers from using up memory or time.
constexpr float maxCoordinate = 2000, maxFontSize = 1000;

// Clamps to 20000 pixels either way before the conversion, because converting a float that does
// not fit into an int is undefined behaviour.
int roundToPixels(float length) {
    return int(std::round(clampNanToMin(length, -10 * maxCoordinate, 10 * maxCoordinate)));
}

// Accepts "#rrggbb", "#rgb" and "white". Everything else is black.
Color parseColor(std::string_view text) {
    if (text == "white") return rgb(0xffffff);
    // A text of four characters is taken for the short form, in which each digit is doubled:
    // "#1af" becomes "#11aaff". Other lengths go to colorFromHexCode unchanged and come out
    // opaque, as transparency is given by separate opacity attributes.
    if (text.size() != 4) return colorFromHexCode(text).value_or(rgb(0)).withAlpha(255);
    const char longForm[] = {text[0], text[1], text[1], text[2], text[2], text[3], text[3]};
    return colorFromHexCode({longForm, sizeof longForm}).value_or(rgb(0));
}

// Turns a path into straight lines in pixels. Curves become as many short lines as the scale needs.
class PathBuilder {
public:
    // The scale is the length in pixels of one unit along x. Its square root is kept because the
    // number of lines per curve grows with the root of the size: four times the scale gives about
    // twice as many lines.
    explicit PathBuilder(const AffineTransform& transform)
        : transform_(transform), sqrtScale_(std::sqrt(std::hypot(transform.a, transform.b))) {}

    // The last command stays in force while numbers follow, so "L 10 0 10 10" draws two lines. An
    // unknown letter ends the parsing, and the part of the path read up to there is returned.
    Path parse(std::string_view data) {
        TokenReader numbers(data);
        char command = 0;
        while (numbers.hasMore()) {
            // Numbers before the first command or after a Z have no meaning and end the path.
            // Without this check, a number after Z would repeat the Z, which consumes nothing, and
            // the loop would never end.
            if (const char nextCommand = numbers.takeCommand())
                command = nextCommand;
            else if (!command || command == 'z' || command == 'Z')
                break;
            const bool isRelative = std::islower(static_cast<unsigned char>(command));
            // Fixed once per round, so the control points and the end point of a relative curve
            // are all measured from the point where the curve starts.
            const Point origin = isRelative ? currentPoint_ : Point{};
            const auto nextPoint = [&] {
                const float x = numbers.nextNumber(), y = numbers.nextNumber();
                return Point{x, y} + origin;
            };
            switch (std::toupper(static_cast<unsigned char>(command))) {
                case 'M':
                    moveTo(nextPoint());
                    // Further pairs after a move are lines: "M0 0 10 0 10 10" is one move and two
                    // lines.
                    command = isRelative ? 'l' : 'L';
                    break;
                case 'L':
                    lineTo(nextPoint());
                    break;
                case 'H':
                    lineTo({numbers.nextNumber() + origin.x, currentPoint_.y});
                    break;
                case 'V':
                    lineTo({currentPoint_.x, numbers.nextNumber() + origin.y});
                    break;
                case 'C': {
                    // The control points are read in statements of their own because C++ leaves
                    // the order of evaluating function arguments open. Only the last point may be
                    // read inside the call.
                    const Point a = nextPoint(), b = nextPoint();
                    curveTo(a, b, nextPoint());
                    break;
                }
                case 'S': {
                    const Point b = nextPoint();
                    // The first control point is the previous one mirrored at the current point:
                    // with the current point (10, 10) and the previous control point (8, 6) it is
                    // (12, 14). After a move or line both points are equal, so the mirrored point
                    // is the current point itself.
                    curveTo(currentPoint_ + (currentPoint_ - lastControlPoint_), b, nextPoint());
                    break;
                }
                case 'Q': {
                    const Point a = nextPoint();
                    quadraticCurveTo(a, nextPoint());
                    break;
                }
                case 'T':
                    quadraticCurveTo(currentPoint_ + (currentPoint_ - lastControlPoint_), nextPoint());
                    break;
                case 'A': {
                    const float rx = numbers.nextNumber(), ry = numbers.nextNumber(),
                                rotationDegrees = numbers.nextNumber();
                    const bool isLargeArc = numbers.nextNumber() != 0, isClockwise = numbers.nextNumber() != 0;
                    arcTo(rx, ry, rotationDegrees, isLargeArc, isClockwise, nextPoint());
                    break;
                }
                case 'Z':
                    closeSubpath();
                    break;
                default:
                    return std::move(path_);
            }
        }
        return std::move(path_);
    }

    // The path stores pixels, but the three remembered points stay in the units of the SVG text,
    // since relative commands and mirrored control points are worked out before the transform.
    void moveTo(Point to) {
        path_.push_back({{toPixels(to)}, false});
        subpathStart_ = currentPoint_ = lastControlPoint_ = to;
    }
    void lineTo(Point to) {
        // A path that does not begin with a move starts at the current point, which is (0, 0) at
        // first. This also guarantees that path_.back() exists.
        if (path_.empty()) moveTo(currentPoint_);
        path_.back().points.push_back(toPixels(to));
        currentPoint_ = lastControlPoint_ = to;
    }
    // The length of the control polygon stands in for the length of the curve. With a length of
    // 100 at scale 1 this gives 10 * 1.5 + 2 = 17 lines, and the result is kept between 3 and 80.
    void curveTo(Point a, Point b, Point to) {
        if (path_.empty()) moveTo(currentPoint_);
        const Point from = currentPoint_;
        const auto length = [](Point p) { return std::hypot(p.x, p.y); };
        const float controlLength = length(a - from) + length(b - a) + length(to - b);
        const int steps = int(clampNanToMin(std::sqrt(controlLength) * sqrtScale_ * 1.5f + 2, 3, 80));
        // Starts at 1 because the start point is already in the path. In the last step t is
        // exactly 1, so the curve ends exactly at its end point.
        for (int i = 1; i <= steps; ++i) {
            const float t = float(i) / steps, s = 1 - t;
            path_.back().points.push_back(
                toPixels(from * (s * s * s) + a * (3 * s * s * t) + b * (3 * s * t * t) + to * (t * t * t)));
        }
        lastControlPoint_ = b;
        currentPoint_ = to;
    }
    // Raises the curve to a cubic one, whose control points lie two thirds of the way from each
    // end to the quadratic control point: from (0, 0) over (3, 3) to (6, 0) they are (2, 2) and
    // (4, 2).
    void quadraticCurveTo(Point a, Point to) {
        curveTo(currentPoint_ + (a - currentPoint_) * (2.f / 3), to + (a - to) * (2.f / 3), to);
        // Must follow curveTo, which has just stored the cubic control point. A following T has to
        // mirror the quadratic one.
        lastControlPoint_ = a;
    }
    void closeSubpath() {
        if (!path_.empty()) path_.back().isClosed = true;
        currentPoint_ = lastControlPoint_ = subpathStart_;
    }
    // A radius of 25 at scale 1 gives 5 * 8 = 40 corners, within limits of 12 and 240. The loop
    // stops one step before the full turn, because that point would repeat the first one.
    void addEllipse(Point center, float rx, float ry) {
        const int steps = int(clampNanToMin(std::sqrt(std::max(rx, ry)) * sqrtScale_ * 8, 12, 240));
        Subpath subpath;
        for (int i = 0; i < steps; ++i) {
            const float angle = 6.2831853f * i / steps;
            subpath.points.push_back(toPixels({center.x + rx * std::cos(angle), center.y + ry * std::sin(angle)}));
        }
        path_.push_back(std::move(subpath));
    }
    Path takePath() { return std::move(path_); }

private:
    // Points pass through here on their way into the path, so no coordinate goes beyond 20000
    // pixels in either direction, whatever numbers the SVG contains.
    Point toPixels(Point point) const {
        const Point pixel = transform_(point);
        return {clampNanToMin(pixel.x, -10 * maxCoordinate, 10 * maxCoordinate),
                clampNanToMin(pixel.y, -10 * maxCoordinate, 10 * maxCoordinate)};
    }
    // Finds the centre of the ellipse from its two end points. The chord is turned back by the
    // rotation and divided by the radii, which makes the ellipse a unit circle; the angles are
    // worked out there and the points are mapped back.
    void arcTo(float rx, float ry, float rotationDegrees, bool isLargeArc, bool isClockwise, Point to) {
        const Point from = currentPoint_;
        rx = std::abs(rx), ry = std::abs(ry);
        // With a zero radius or equal end points the divisions below would have no usable result,
        // so the arc becomes a straight line.
        if (rx == 0 || ry == 0 || from == to) return lineTo(to);
        const float cosine = std::cos(rotationDegrees * 0.0174533f), sine = std::sin(rotationDegrees * 0.0174533f);
        const Point halfChord = (from - to) * 0.5f;
        const float x = (cosine * halfChord.x + sine * halfChord.y) / rx,
                    y = (-sine * halfChord.x + cosine * halfChord.y) / ry;
        const float chordSquared = x * x + y * y;
        // Radii too short to span the chord grow until they just do. From (0, 0) to (10, 0) with
        // radii of 4, x is -1.25 and chordSquared 1.5625, so the radii are multiplied by 1.25 and
        // become 5, which gives a half circle around the middle of the chord.
        if (chordSquared > 1) rx *= std::sqrt(chordSquared), ry *= std::sqrt(chordSquared);
        // The two possible centres lie on either side of the chord, and the two flags together
        // choose one. From (10, 0) to (0, 10) with radii of 10, a small clockwise arc has
        // chordSquared 0.5 and distance 1, so the centre is (-0.5, -0.5) from the middle of the
        // chord, which is (0, 0) in the SVG.
        const float centerDistance =
            chordSquared >= 1 ? 0 : std::sqrt((1 - chordSquared) / chordSquared) * (isLargeArc == isClockwise ? -1 : 1);
        const float scaleToFit = chordSquared > 1 ? 1 / std::sqrt(chordSquared) : 1;
        // The following points are those of a unit circle around the center of the chord.
        const Point center{centerDistance * y * scaleToFit, -centerDistance * x * scaleToFit};
        const float startAngle = std::atan2(y * scaleToFit - center.y, x * scaleToFit - center.x);
        // The difference of the two angles can have the wrong sign for the wanted direction, and a
        // full turn is then added or subtracted. Angles grow clockwise because y points down.
        float sweepAngle = std::atan2(-y * scaleToFit - center.y, -x * scaleToFit - center.x) - startAngle;
        if (isClockwise && sweepAngle < 0) sweepAngle += 6.2831853f;
        if (!isClockwise && sweepAngle > 0) sweepAngle -= 6.2831853f;
        const Point chordCenter = (from + to) * 0.5f;
        const int steps =
            int(clampNanToMin(std::abs(sweepAngle) * std::sqrt(std::max(rx, ry)) * sqrtScale_ * 1.3f, 3, 999));
        for (int i = 1; i <= steps; ++i) {
            // The last step uses the given end point and not the computed one, so rounding errors
            // do not carry over into the commands that follow.
            const float angle = startAngle + sweepAngle * i / steps;
            const float u = (std::cos(angle) + center.x) * rx, v = (std::sin(angle) + center.y) * ry;
            lineTo(i == steps ? to : chordCenter + Point{cosine * u - sine * v, sine * u + cosine * v});
        }
    }

    AffineTransform transform_;
    float sqrtScale_;
    Path path_;
    Point subpathStart_, currentPoint_, lastControlPoint_;
};

// Creates masks of texts, whose middle is at (0, 0). All lengths are in pixels.
class TextMask {
public:
    // The outline is the number of pixels added on each side of the letters. The maximum length is
    // measured along the direction of the text, so it limits the height of vertical text, and 0
    // means no limit.
    struct Style {
        float size = 20;
        int outline = 0;
        float spacing = 0, maxLength = 0;
        bool isVertical = false;
    };

    static Mask create(std::string_view text, Style style) {
        Mask mask = layOut(text, style);
        const float length = float(style.isVertical ? mask.height : mask.width);
        // The length is known only after a first layout, so text that is too long is laid out
        // again at a smaller size: 200 pixels with a limit of 100 turn size 20 into 10. Spacing
        // shrinks by the same factor, the outline does not, and one pixel too many is tolerated.
        if (style.maxLength > 0 && length > style.maxLength + 1) {
            style.size *= style.maxLength / length;
            style.spacing *= style.maxLength / length;
            mask = layOut(text, style);
        }
        return mask;
    }

private:
    static std::vector<std::string> splitCharacters(std::string_view text) {
        std::vector<std::string> characters;
        for (const char c : text) {
            // In UTF-8 the bytes that continue a character have the bits 10 at the top; other
            // bytes start a new one. The check for an empty list keeps back() valid if the text
            // begins with a continuing byte.
            if ((c & 0xc0) != 0x80 || characters.empty()) characters.emplace_back();
            characters.back() += c;
        }
        return characters;
    }

    static Mask layOut(std::string_view text, const Style& style) {
        TTF_Font* font = fonts().temporaryFont(style.size, style.outline);
        if (!font || text.empty()) return {};
        // Text is split only if the characters have to be placed one by one. Otherwise SDL_ttf
        // renders it in a single call, which keeps the kerning of the font.
        const bool isSplit = style.isVertical || style.spacing != 0;
        const std::vector<std::string> parts =
            isSplit ? splitCharacters(text) : std::vector<std::string>{std::string(text)};
        const int lineHeight = TTF_FontHeight(font) + 2 * style.outline;
        int width = 0, height = style.isVertical ? 0 : lineHeight;
        std::vector<SurfacePtr> renderedParts;
        std::vector<Point> positions;
        float penPosition = 0;
        for (const std::string& part : parts) {
            SurfacePtr pixels(TTF_RenderUTF8_Blended(font, part.c_str(), SDL_Color{255, 255, 255, 255}));
            // A part that cannot be rendered adds neither a position nor a surface, so both lists
            // keep matching indices, and the pen does not move.
            if (!pixels) continue;
            positions.push_back(style.isVertical ? Point{0, penPosition} : Point{penPosition, 0});
            if (style.isVertical) {
                width = std::max(width, pixels->w);
                height = std::max(height, int(penPosition) + pixels->h);
                // The clamp keeps a strongly negative spacing from moving the pen backwards.
                // Positions therefore never become negative, and the copying below does not write
                // in front of the mask.
                penPosition += clampNanToMin(style.size * 1.04f + style.spacing, 0, maxCoordinate);
            } else {
                width = std::max(width, int(penPosition) + pixels->w);
                height = std::max(height, pixels->h);
                // Each surface includes the outline on both sides. Taking it off gives outlined
                // text the same advance as plain text, so that the two masks of drawText lie on
                // top of each other.
                penPosition += clampNanToMin(float(pixels->w - 2 * style.outline) + style.spacing, 0, maxCoordinate);
            }
            renderedParts.push_back(std::move(pixels));
        }
        Mask mask(0, 0, width, height);
        // The copying below compares with the pixels already there, so the mask has to start at
        // zero.
        std::memset(mask.row(0), 0, mask.pixelCount());
        for (std::size_t i = 0; i < renderedParts.size(); ++i) {
            const SDL_Surface& pixels = *renderedParts[i];
            const int left = style.isVertical ? (width - pixels.w) / 2 : int(positions[i].x);
            for (int y = 0; y < pixels.h; ++y) {
                // The pitch counts bytes and can be larger than the width of a row, so the row is
                // found with a byte pointer before the cast to 32-bit pixels.
                const auto* in =
                    reinterpret_cast<const Uint32*>(static_cast<const Uint8*>(pixels.pixels) + y * pixels.pitch);
                std::uint8_t* out = mask.row(int(positions[i].y) + y) + left;
                // Blended surfaces hold the coverage in the topmost byte. Where neighbouring
                // characters overlap, the larger value wins, so the empty part of one surface does
                // not erase its neighbour.
                for (int x = 0; x < pixels.w; ++x) out[x] = std::max(out[x], std::uint8_t(in[x] >> 24));
            }
        }
        return cropToInk(mask, text, style, float(TTF_FontAscent(font)));
    }

    // A single character is centred by its pixels. Longer texts are centred by the height of the line, so that labels
    // next to each other have the same baseline.
    static Mask cropToInk(const Mask& mask, std::string_view text, const Style& style, float ascent) {
        // The box starts inside out and grows with each pixel above a coverage of 24, so faint
        // edges do not count. If none is found, right stays below left and the result is an empty
        // mask.
        int left = mask.width, right = -1, top = mask.height, bottom = -1;
        for (int y = 0; y < mask.height; ++y)
            for (int x = 0; x < mask.width; ++x)
                if (mask.row(y)[x] > 24) {
                    left = std::min(left, x), right = std::max(right, x);
                    top = std::min(top, y), bottom = std::max(bottom, y);
                }
        if (right < left) return {};
        Mask cropped(0, 0, right - left + 1, bottom - top + 1);
        for (int y = 0; y < cropped.height; ++y)
            std::memcpy(cropped.row(y), mask.row(top + y) + left, std::size_t(cropped.width));
        cropped.x = -int(std::lround(cropped.width / 2.f));
        // Lengths are in bytes, and a UTF-8 character has at most four, so more than four bytes
        // are at least two characters. Text without a byte above 127 is centred by its pixels,
        // whatever its length.
        const bool hasWideCharacters = std::any_of(text.begin(), text.end(), [](char c) { return (c & 0x80) != 0; });
        const bool isLineOfText = !style.isVertical && text.size() > 4 && hasWideCharacters;
        // Puts the origin 0.37 of the font size above the baseline, whichever letters the text
        // has. With an ascent of 18, size 20 and the first ink in row 4, y is 4 - (18 - 7.4) =
        // -6.6, rounded to -7.
        cropped.y = isLineOfText ? int(std::lround(float(top) - (ascent - style.size * 0.37f)))
                                 : -int(std::lround(cropped.height / 2.f));
        return cropped;
    }
};

// The attributes that a group passes on to its children.
struct InheritedStyle {
    // The views point into the attributes of the parsed document and are valid only as long as it
    // exists.
    std::string_view fill = "#000000", stroke = "none", clipUrl;
    float strokeWidth = 1, opacity = 1, fillOpacity = 1, strokeOpacity = 1, blurDeviation = 0;
    bool hasRoundStroke = false;
    AffineTransform transform;
};

// Serves one document and one canvas, because the nodes and masks it remembers belong to them.
class SvgPainter {
public:
    SvgPainter(Canvas& canvas, Size viewBoxSize) : canvas_(canvas), viewBoxSize_(viewBoxSize) {}

    void draw(const pugi::xml_node& svg) {
        // Runs before the drawing, so an element can refer to a gradient or clip path that stands
        // further down in the document.
        collectIds(svg);
        InheritedStyle style;
        // Width and height are scaled independently, so a canvas with other proportions stretches
        // the picture. A view box 400 wide on a canvas 800 wide gives a horizontal scale of 2.
        style.transform = {canvas_.width() / viewBoxSize_.width, 0, 0, canvas_.height() / viewBoxSize_.height, 0, 0};
        for (const pugi::xml_node child : svg.children()) drawElement(child, style);
    }

private:
    void collectIds(const pugi::xml_node& node) {
        for (const pugi::xml_node child : node.children()) {
            // With duplicate ids the first node stays, because emplace does not replace an
            // existing entry.
            if (const char* id = child.attribute("id").value(); *id) nodesById_.emplace(id, child);
            if (std::strcmp(child.name(), "defs") == 0 || std::strcmp(child.name(), "g") == 0) collectIds(child);
        }
    }

    // Multiplies from left to right, so the rightmost transform acts on a point first:
    // "translate(10, 0) scale(2)" moves x = 3 to 16. Names that are not known change nothing.
    static AffineTransform parseTransform(std::string_view text) {
        AffineTransform result;
        while (true) {
            const std::size_t open = text.find('(');
            if (open == text.npos) return result;
            std::string_view name = text.substr(0, open);
            while (!name.empty() && !std::isalpha(static_cast<unsigned char>(name[0]))) name.remove_prefix(1);
            // Without a closing bracket the rest of the text counts as the arguments.
            const std::size_t close = std::min(text.find(')', open), text.size());
            TokenReader numbers(text.substr(open + 1, close - open - 1));
            const float first = numbers.nextNumber();
            if (name == "translate") {
                result = result * AffineTransform{1, 0, 0, 1, first, numbers.nextNumber()};
            } else if (name == "scale") {
                result = result * AffineTransform{first, 0, 0, numbers.hasMore() ? numbers.nextNumber() : first, 0, 0};
            } else if (name == "rotate") {
                const float s = std::sin(first * 0.0174533f), c = std::cos(first * 0.0174533f);
                const float x = numbers.nextNumber(), y = numbers.nextNumber();
                // The offset keeps the given centre in place, and a missing centre reads as (0,
                // 0). For rotate(90, 10, 0) the offset is (10, -10), so the point (10, 0) turns to
                // (0, 10) and is moved back to (10, 0).
                result = result * AffineTransform{c, s, -s, c, x - c * x + s * y, y - s * x - c * y};
            } else if (name == "matrix") {
                const float b = numbers.nextNumber(), c = numbers.nextNumber(), d = numbers.nextNumber(),
                            x = numbers.nextNumber();
                result = result * AffineTransform{first, b, c, d, x, numbers.nextNumber()};
            }
            text.remove_prefix(std::min(close + 1, text.size()));
        }
    }

    // The style is taken by value, so changes made here reach the children of this node but not
    // its siblings. Opacity is multiplied with the inherited one, the transform is appended to it,
    // and the other attributes replace what was inherited.
    void drawElement(const pugi::xml_node& node, InheritedStyle style) {
        const std::string_view name = node.name();
        // Text and comment nodes have no name in pugixml. Definitions and clip paths are not
        // painted themselves but used through their ids.
        if (name.empty() || name == "defs" || name == "clipPath") return;
        for (const pugi::xml_attribute attribute : node.attributes()) {
            const std::string_view key = attribute.name();
            if (key == "fill")
                style.fill = attribute.value();
            else if (key == "stroke")
                style.stroke = attribute.value();
            else if (key == "stroke-width")
                style.strokeWidth = attribute.as_float();
            else if (key == "stroke-linecap" || key == "stroke-linejoin")
                style.hasRoundStroke = std::string_view(attribute.value()) == "round";
            else if (key == "opacity")
                style.opacity *= attribute.as_float();
            else if (key == "fill-opacity")
                style.fillOpacity = attribute.as_float();
            else if (key == "stroke-opacity")
                style.strokeOpacity = attribute.as_float();
            else if (key == "blur")
                style.blurDeviation = attribute.as_float();
            else if (key == "clip-path")
                style.clipUrl = attribute.value();
            else if (key == "transform")
                style.transform = style.transform * parseTransform(attribute.value());
        }
        if (name == "g") {
            // A group has no layer of its own: its opacity and blur are applied to each child
            // separately, so overlapping children of a half transparent group show through each
            // other.
            for (const pugi::xml_node child : node.children()) drawElement(child, style);
        } else if (name == "text") {
            drawText(node, style);
        } else {
            drawShape(node, outlineOf(node, style.transform), style);
        }
    }

    // Also serves the children of clip paths. Missing attributes read as 0, and names that are not
    // known give an empty path.
    static Path outlineOf(const pugi::xml_node& node, const AffineTransform& transform) {
        const std::string_view name = node.name();
        const auto number = [&](const char* key) { return node.attribute(key).as_float(); };
        PathBuilder builder(transform);
        if (name == "path") return builder.parse(node.attribute("d").value());
        if (name == "circle") {
            builder.addEllipse({number("cx"), number("cy")}, number("r"), number("r"));
        } else if (name == "ellipse") {
            builder.addEllipse({number("cx"), number("cy")}, number("rx"), number("ry"));
        } else if (name == "line") {
            builder.moveTo({number("x1"), number("y1")});
            builder.lineTo({number("x2"), number("y2")});
        } else if (name == "polygon" || name == "polyline") {
            TokenReader numbers(node.attribute("points").value());
            for (bool first = true; numbers.hasMore(); first = false) {
                const float x = numbers.nextNumber();
                const Point to{x, numbers.nextNumber()};
                first ? builder.moveTo(to) : builder.lineTo(to);
            }
            if (name == "polygon") builder.closeSubpath();
        } else if (name == "rect") {
            const float x = number("x"), y = number("y"), w = number("width"), h = number("height");
            if (w <= 0 || h <= 0) return {};
            // The radius is limited to half of the shorter side: a width of 10 turns rx = 20 into
            // 5. The value k is the distance from the corner to the control points that make a
            // cubic curve look like a quarter circle, 4.477 for a radius of 10.
            const float r = std::min({number("rx"), w / 2, h / 2}), k = r * 0.4477f;
            builder.moveTo({x + r, y});
            builder.lineTo({x + w - r, y});
            if (r > 0) builder.curveTo({x + w - k, y}, {x + w, y + k}, {x + w, y + r});
            builder.lineTo({x + w, y + h - r});
            if (r > 0) builder.curveTo({x + w, y + h - k}, {x + w - k, y + h}, {x + w - r, y + h});
            builder.lineTo({x + r, y + h});
            if (r > 0) builder.curveTo({x + k, y + h}, {x, y + h - k}, {x, y + h - r});
            builder.lineTo({x, y + r});
            if (r > 0) builder.curveTo({x, y + k}, {x + k, y}, {x + r, y});
            builder.closeSubpath();
        }
        return builder.takePath();
    }

    // Paints from back to front: shadows, fill, inner shadows, stroke. A mask is made only where
    // shadows or a blur need one; otherwise the canvas paints the outline directly.
    void drawShape(const pugi::xml_node& node, const Path& outline, const InheritedStyle& style) {
        const Mask* clipMask = findClipMask(style);
        // The outline is already in pixels, so stroke widths, blurs and shadow offsets have to be
        // scaled separately. An uneven transform gives the geometric mean: 2 by 8 becomes 4.
        const float scale =
            std::sqrt(std::abs(style.transform.a * style.transform.d - style.transform.b * style.transform.c));
        const char* const shadowList = node.attribute("shadow").value();
        const char* const innerShadowList = node.attribute("inset").value();
        if (*shadowList || *innerShadowList || style.blurDeviation > 0) {
            // The mask is made even if the fill is "none", so such a shape still casts its
            // shadows. They start from the blurred body if the shape has a blur.
            Mask body = canvas_.maskOf(outline);
            if (style.blurDeviation > 0) body = blurred(body, style.blurDeviation * scale);
            drawShadows(shadowList, body, style, scale, clipMask);
            if (style.fill != "none")
                canvas_.paint(body, parsePaint(style.fill, boundsOf(body), style.transform),
                              style.opacity * style.fillOpacity, clipMask);
            drawInnerShadows(innerShadowList, body, style, scale);
        } else if (style.fill != "none") {
            canvas_.paint(outline, parsePaint(style.fill, boundsOf(outline), style.transform),
                          style.opacity * style.fillOpacity, clipMask);
        }
        if (style.stroke == "none" || style.strokeWidth <= 0) return;
        const Path strokePath = strokeOutline(outline, style.strokeWidth * scale, style.hasRoundStroke);
        const ColorOrGradient strokePaint = parsePaint(style.stroke, boundsOf(strokePath), style.transform);
        if (style.blurDeviation > 0)
            canvas_.paint(blurred(canvas_.maskOf(strokePath), style.blurDeviation * scale), strokePaint,
                          style.opacity * style.strokeOpacity, clipMask);
        else
            canvas_.paint(strokePath, strokePaint, style.opacity * style.strokeOpacity, clipMask);
    }

    void drawText(const pugi::xml_node& node, const InheritedStyle& style) {
        const std::string_view content = node.text().get();
        if (content.empty()) return;
        // Of the transform, text takes over the scale and direction of the x axis and the position
        // of its centre. Uneven scaling and skewing do not deform the letters.
        const float scale = std::hypot(style.transform.a, style.transform.b);
        TextMask::Style textStyle;
        textStyle.size = clampNanToMin(node.attribute("font-size").as_float(20) * scale, 1, maxFontSize);
        textStyle.spacing = node.attribute("spacing").as_float() * scale;
        textStyle.maxLength = node.attribute("width").as_float() * scale;
        textStyle.isVertical = node.attribute("upright").as_bool();
        const Point center = style.transform({node.attribute("x").as_float(), node.attribute("y").as_float()});
        const Mask* clipMask = findClipMask(style);
        const float rotation = std::atan2(style.transform.b, style.transform.a);
        // The rotation has to come before the move, because rotated() turns around (0, 0), where
        // the middle of the text still is. Tiny angles are left out, as resampling would blur the
        // letters for nothing.
        const auto placeMask = [&](Mask mask) {
            if (std::abs(rotation) > 0.001f) mask = rotated(mask, rotation);
            mask.x += roundToPixels(center.x);
            mask.y += roundToPixels(center.y);
            return style.blurDeviation > 0 ? blurred(mask, style.blurDeviation * scale) : std::move(mask);
        };
        const Mask body = placeMask(TextMask::create(content, textStyle));
        if (body.empty()) return;
        std::optional<Mask> outlineMask;
        if (style.stroke != "none" && style.strokeWidth > 0) {
            textStyle.outline = int(clampNanToMin(std::round(style.strokeWidth * scale), 1, textStyle.size));
            // The outlined text is longer by the outline at both ends. With a width of 100 and an
            // outline of 3 the limit becomes 106, so both layouts shrink by nearly the same
            // factor.
            if (textStyle.maxLength > 0) textStyle.maxLength += 2 * textStyle.outline;
            outlineMask = placeMask(TextMask::create(content, textStyle));
            // Both masks were cropped and rounded on their own, so the outline is centred on the
            // body again. A body 100 wide and an outline 106 wide give an offset of -3.
            outlineMask->x = body.x + (body.width - outlineMask->width) / 2;
            outlineMask->y = body.y + (body.height - outlineMask->height) / 2;
        }
        drawShadows(node.attribute("shadow").value(), outlineMask ? *outlineMask : body, style, scale, clipMask);
        // The outline mask is larger than the letters and is painted first. The fill then covers
        // its middle, unlike with shapes, whose stroke lies on top of the fill.
        if (outlineMask)
            canvas_.paint(*outlineMask, parsePaint(style.stroke, boundsOf(*outlineMask), style.transform),
                          style.opacity * style.strokeOpacity, clipMask);
        if (style.fill != "none")
            canvas_.paint(body, parsePaint(style.fill, boundsOf(body), style.transform),
                          style.opacity * style.fillOpacity, clipMask);
        drawInnerShadows(node.attribute("inset").value(), body, style, scale);
    }

    // Rotates the mask around (0, 0) with bilinear interpolation.
    static Mask rotated(const Mask& mask, float angle) {
        if (mask.empty()) return {};
        const float c = std::cos(angle), s = std::sin(angle);
        // The distance of the farthest corner from the origin is enough for any angle, and 2 more
        // pixels leave room for the interpolation. A mask of 60 by 80 around the origin gives 50 +
        // 2, so the result is 104 pixels wide and high.
        const int reach =
            int(std::hypot(std::max(-mask.x, mask.x + mask.width), std::max(-mask.y, mask.y + mask.height))) + 2;
        Mask result(-reach, -reach, 2 * reach, 2 * reach);
        const auto coverageAt = [&](int x, int y) {
            return x < 0 || y < 0 || x >= mask.width || y >= mask.height ? 0 : mask.row(y)[x];
        };
        for (int y = 0; y < result.height; ++y)
            for (int x = 0; x < result.width; ++x) {
                // Goes through the pixels of the result and turns each back into the source, so
                // the result has no gaps. The halves convert between pixel indices and pixel
                // centres.
                const float across = x - reach + 0.5f, down = y - reach + 0.5f;
                const float u = c * across + s * down - mask.x - 0.5f, v = c * down - s * across - mask.y - 0.5f;
                // A plain cast would round negative values towards zero: -0.3 has to become -1 and
                // not 0, or the left and upper edges would blend with the wrong pixels.
                const int left = int(std::floor(u)), top = int(std::floor(v));
                const float right = u - left, low = v - top;
                const float above = coverageAt(left, top) * (1 - right) + coverageAt(left + 1, top) * right;
                const float below = coverageAt(left, top + 1) * (1 - right) + coverageAt(left + 1, top + 1) * right;
                result.row(y)[x] = std::uint8_t(above * (1 - low) + below * low + 0.5f);
            }
        return result;
    }

    struct Shadow {
        Point offset;
        float blur, opacity;
        Color color;
    };
    // Entries have the form "right down blur colour opacity" and are separated by semicolons;
    // without an opacity it is 1. The list "0 2 4 #000 0.5; 0 0 8 #fff" gives a black shadow at
    // half opacity, moved down by 2, and then an opaque white one without an offset. Blank entries
    // are skipped.
    static void forEachShadow(std::string_view shadowList, const std::function<void(const Shadow&)>& draw) {
        while (!shadowList.empty()) {
            const std::size_t end = std::min(shadowList.find(';'), shadowList.size());
            TokenReader numbers(shadowList.substr(0, end));
            if (numbers.hasMore()) {
                const float right = numbers.nextNumber(), down = numbers.nextNumber(), blur = numbers.nextNumber();
                const Color color = parseColor(numbers.nextWord());
                draw({{right, down}, blur, numbers.hasMore() ? numbers.nextNumber() : 1, color});
            }
            shadowList.remove_prefix(std::min(end + 1, shadowList.size()));
        }
    }

    void drawShadows(std::string_view shadowList, const Mask& body, const InheritedStyle& style, float scale,
                     const Mask* clipMask) {
        forEachShadow(shadowList, [&](const Shadow& shadow) {
            Mask shadowMask = blurred(body, shadow.blur * scale);
            // The offset is scaled but not rotated, so the shadows of a turned shape fall in the
            // same direction on the canvas as those of an upright one.
            shadowMask.x += roundToPixels(shadow.offset.x * scale);
            shadowMask.y += roundToPixels(shadow.offset.y * scale);
            canvas_.paint(shadowMask, {.colorStops = {{0, shadow.color}}}, shadow.opacity * style.opacity, clipMask);
        });
    }

    // An inner shadow is the shadow of everything outside the shape.
    void drawInnerShadows(std::string_view shadowList, const Mask& body, const InheritedStyle& style, float scale) {
        forEachShadow(shadowList, [&](const Shadow& shadow) {
            // The inverted mask must extend so far beyond the body that its own outer edge stays
            // out of sight after blurring and moving. An offset of (0, 2) with a blur of 4 at
            // scale 1 needs 2 + 12 = 14 pixels, and one more is added.
            const float reach = std::abs(shadow.offset.x) + std::abs(shadow.offset.y) + shadow.blur * 3;
            const int margin = int(clampNanToMin(std::ceil(reach * scale), 0, maxCoordinate)) + 1;
            Mask outsideMask(body.x - margin, body.y - margin, body.width + 2 * margin, body.height + 2 * margin);
            std::memset(outsideMask.row(0), 255, outsideMask.pixelCount());
            for (int y = 0; y < body.height; ++y) {
                const std::uint8_t* in = body.row(y);
                std::uint8_t* out = outsideMask.row(y + margin) + margin;
                for (int x = 0; x < body.width; ++x) out[x] = 255 - in[x];
            }
            Mask shadowMask = blurred(outsideMask, shadow.blur * scale);
            shadowMask.x += roundToPixels(shadow.offset.x * scale);
            shadowMask.y += roundToPixels(shadow.offset.y * scale);
            // The blurred outside covers the surroundings as well. Using the body as the clip
            // leaves just the part that reaches into the shape.
            canvas_.paint(shadowMask, {.colorStops = {{0, shadow.color}}}, shadow.opacity * style.opacity, &body);
        });
    }

    const Mask* findClipMask(const InheritedStyle& style) {
        // The shortest possible reference, "url(#a)", has seven characters. Shorter texts, such as
        // "none" or the empty default, mean that nothing is clipped.
        if (style.clipUrl.size() < 7) return nullptr;
        const std::string id(style.clipUrl.substr(5, style.clipUrl.size() - 6));  // The form is "url(#id)".
        if (const auto known = clipMasksById_.find(id); known != clipMasksById_.end()) return &known->second;
        const auto found = nodesById_.find(id);
        if (found == nodesById_.end()) return nullptr;
        Path clipPath;
        for (const pugi::xml_node child : found->second.children()) {
            const AffineTransform transform = style.transform * parseTransform(child.attribute("transform").value());
            // The children of a clip path are joined into one path, so they give a single mask
            // together.
            for (Subpath& subpath : outlineOf(child, transform)) clipPath.push_back(std::move(subpath));
        }
        // The pointer stays valid while further masks are added, because std::map does not move
        // its entries.
        return &clipMasksById_.emplace(id, canvas_.maskOf(clipPath)).first->second;
    }

    static Rect boundsOf(const Mask& mask) {
        return {float(mask.x), float(mask.y), float(mask.width), float(mask.height)};
    }
    static Rect boundsOf(const Path& path) {
        float left = 1e9f, top = 1e9f, right = -1e9f, bottom = -1e9f;
        for (const Subpath& subpath : path)
            for (const Point p : subpath.points) {
                left = std::min(left, p.x), right = std::max(right, p.x);
                top = std::min(top, p.y), bottom = std::max(bottom, p.y);
            }
        // A horizontal or vertical line has no height or width. The minimum of 0.01 keeps
        // parsePaint from dividing by zero and the transform of the bounds invertible.
        return {left, top, std::max(0.01f, right - left), std::max(0.01f, bottom - top)};
    }

    // Understands one colour, two colours that blend from top to bottom, and "url(#id)" for a
    // gradient node. The word "none" has no special meaning here, so callers check for it first.
    ColorOrGradient parsePaint(std::string_view paintText, const Rect& bounds, const AffineTransform& transform) const {
        const AffineTransform boundsTransform{bounds.width, 0, 0, bounds.height, bounds.x, bounds.y};
        if (!paintText.starts_with("url(")) {
            TokenReader numbers(paintText);
            const Color first = parseColor(numbers.nextWord());
            if (!numbers.hasMore()) return {.colorStops = {{0, first}}};
            // Maps the height of a pixel to the position between the colours: with bounds that
            // start at y = 100 and are 50 high, y = 125 gives 125 / 50 - 100 / 50 = 0.5.
            return {ColorOrGradient::Kind::LinearGradient,
                    {{0, first}, {1, parseColor(numbers.nextWord())}},
                    AffineTransform{0, 0, 1 / bounds.height, 0, -bounds.y / bounds.height, 0}};
        }
        const auto found = nodesById_.find(std::string(paintText.substr(5, paintText.size() - 6)));
        if (found == nodesById_.end()) return {};
        const pugi::xml_node& node = found->second;
        ColorOrGradient result;
        result.colorStops.clear();
        for (const pugi::xml_node stop : node.children("stop")) {
            Color color = parseColor(stop.attribute("stop-color").value());
            // Limited to 0 to 1 before the conversion, so the result fits into a byte; 0.5 becomes
            // 128.
            color.a = std::uint8_t(std::clamp(stop.attribute("stop-opacity").as_float(1), 0.f, 1.f) * 255 + 0.5f);
            result.colorStops.push_back({stop.attribute("offset").as_float(), color});
        }
        const bool usesUserSpace = std::string_view(node.attribute("gradientUnits").value()) == "userSpaceOnUse";
        const auto number = [&](const char* key, float fallback) { return node.attribute(key).as_float(fallback); };
        AffineTransform gradientToPixels;
        if (std::string_view(node.name()) == "radialGradient") {
            result.kind = ColorOrGradient::Kind::RadialGradient;
            const float r = number("r", 0.5f);
            // In gradient space a radial gradient is the unit circle around (0, 0). This transform
            // places it at its centre with its radius.
            gradientToPixels = {r, 0, 0, r, number("cx", 0.5f), number("cy", 0.5f)};
        } else {
            result.kind = ColorOrGradient::Kind::LinearGradient;
            const float x = number("x1", 0), y = number("y1", 0), right = number("x2", 1) - x,
                        down = number("y2", 0) - y;
            // The start of a linear gradient is (0, 0) in gradient space and its end is (1, 0).
            // The second axis is perpendicular to the first, so the colour changes along the
            // direction of the gradient alone.
            gradientToPixels = {right, down, -down, right, x, y};
        }
        // Coordinates are relative to the painted bounds unless the node asks for user space, in
        // which case the transform of the element applies. The inverse is taken because the paint
        // needs the way from a pixel to its place in the gradient.
        result.pixelsToGradient = ((usesUserSpace ? transform : boundsTransform) * gradientToPixels).inverse();
        return result;
    }

    Canvas& canvas_;
    Size viewBoxSize_;
    // The nodes are light handles into the document and do not keep it alive.
    std::unordered_map<std::string, pugi::xml_node> nodesById_;
    std::map<std::string, Mask> clipMasksById_;
};

}  // namespace

// Invalid XML throws std::runtime_error with the reason and up to 40 bytes of the text from the
// place of the error, before anything is painted. The document is a local of this function so that
// it outlives the painter, which holds views and handles into it.
void drawSvg(Canvas& canvas, const std::string& svg, Size viewBoxSize) {
    pugi::xml_document document;
    if (const auto error = parseXml(svg, document))
        throw std::runtime_error(fmt::format("{} near \"{}\"", error->reason, svg.substr(error->byteOffset, 40)));
    SvgPainter(canvas, viewBoxSize).draw(document.document_element());
}
