#include "engine/Eye.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>

#include "engine/Clock.h"
#include "engine/ListView.h"
#include "engine/Painter.h"
#include "engine/Picture.h"
#include "engine/Stage.h"
#include "engine/Tasks.h"
#include "engine/Texture.h"

namespace {

constexpr float large = 24, leastContrast = 3.6f, leastOfLarge = 3;  // counted as for web pages
constexpr float blur = 3.4f;                                         // of thin strokes with their outline
constexpr float mostCovered = 0.08f;
constexpr int another = 64;               // of 255: what changes a pixel so much hides it
constexpr int ragged = 3, farApart = 60;  // pixels between figures of one column
constexpr int largestIcon = 200;
constexpr double timeToRead = 3;

Color colorOf(std::uint32_t pixel) {
    return {std::uint8_t(pixel >> 16), std::uint8_t(pixel >> 8), std::uint8_t(pixel)};
}

int difference(std::uint32_t one, std::uint32_t other) {
    const Color a = colorOf(one), b = colorOf(other);
    return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)});
}

float contrast(Color a, Color b) {
    const auto [dark, light] = std::minmax({lightness(a), lightness(b)});
    return (light + 0.05f) / (dark + 0.05f);
}

// What a text's own colour becomes by all that is passed on to it, and on this ground.
Color shownColor(const Text& text, Color ground) {
    float share = 1, r = 1, g = 1, b = 1;
    const auto tint = [&](Color by, float opacity) {
        r *= float(by.r) / 255;
        g *= float(by.g) / 255;
        b *= float(by.b) / 255;
        share *= float(by.a) / 255 * opacity / 255;
    };
    tint(text.style().color.on(text.ground()), 255);
    for (const Node* node = &text; node; node = node->parent()) tint(node->color(), node->opacity());
    const auto mix = [share](float own, std::uint8_t below) {
        return std::uint8_t(own * 255 * share + float(below) * (1 - share));
    };
    return {mix(r, ground.r), mix(g, ground.g), mix(b, ground.b)};
}

SDL_Rect pixelsOf(const Node& node) {
    const auto* text = dynamic_cast<const Text*>(&node);
    const Rect own = text ? text->written() : Rect{0, 0, node.size().width, node.size().height};
    const Affine at = stage().view() * node.toScene();
    const Point corners[] = {at({own.x, own.y}), at({own.x + own.width, own.y}), at({own.x, own.y + own.height}),
                             at({own.x + own.width, own.y + own.height})};
    const auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
    const auto [top, bottom] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
    const int x = int(std::lround(left)), y = int(std::lround(top));
    return {x, y, int(std::lround(right)) - x, int(std::lround(bottom)) - y};
}

SDL_Rect grown(const SDL_Rect& area, int x, int y) {
    return {area.x - x, area.y - y, area.w + 2 * x, area.h + 2 * y};
}

SDL_Rect common(const SDL_Rect& a, const SDL_Rect& b) {
    SDL_Rect both;
    SDL_IntersectRect(&a, &b, &both);
    return both;
}

// What the edges around a node leave of it; and whose they are, unless what lies there scrolls.
struct Cutting {
    Cutting(const Node& node, const SDL_Rect& area) : left(area) {
        const Node* inside = &node;
        for (const Node* one = node.parent(); one && !SDL_RectEmpty(&left); inside = one, one = one->parent()) {
            if (!one->clips() && one->parent()) continue;
            const SDL_Rect shown = common(left, grown(pixelsOf(*one), 1, 1));
            const bool scrolls = (shown.w < left.w && inside->size().width > one->size().width) ||
                                 (shown.h < left.h && inside->size().height > one->size().height);
            if (!by && !scrolls && !SDL_RectEquals(&shown, &left)) by = one;
            left = shown;
        }
    }
    SDL_Rect left;
    const Node* by = nullptr;
};

// A popup takes all touches, and means to lie over the rest.
bool popsUpOver(const Node& above, const Node& below) {
    const Size room = stage().room();
    for (const Node* node = &above; node && !below.isWithin(*node); node = node->parent())
        if (node->touchable() && node->size().width >= room.width && node->size().height >= room.height) return true;
    return false;
}

// It has changed before the player's eyes, and not because a list was filled anew. Two such flaws are meant so: in low
// windows ten new spirits lie for a moment over how many there are, and a tip may rest where words come only later.
bool isNews(const Text& text) {
    for (const Node* node = &text; node; node = node->parent())
        if (dynamic_cast<const ListView*>(node)) return false;
    return theClock().game() - text.changedAt() < timeToRead;
}

bool isOff(const Node& node) {
    const auto* control = dynamic_cast<const Control*>(&node);
    return node.grey() || (control && !control->enabled()) || (node.parent() && isOff(*node.parent()));
}

bool isLayout(const Node& node) {
    return node.name().find('/') != std::string::npos;
}

std::string pathOf(const Node& node) {
    const std::string around = isLayout(node) || !node.parent() ? "" : pathOf(*node.parent());
    return around + (around.empty() || node.name().empty() ? "" : " > ") + node.name();
}

std::string lookOf(const Node& node) {
    const auto* picture = dynamic_cast<const Picture*>(&node);
    return picture ? picture->picture() : node.words();
}

std::string hex(Color color) {
    return fmt::format("#{:02x}{:02x}{:02x}", color.r, color.g, color.b);
}

std::string line(const std::string& what, const Node& node, const std::string& more) {
    const SDL_Rect at = pixelsOf(node);
    std::string told =
        fmt::format("{}\t{}\t{}\t{}\t{},{} {}x{}", what, pathOf(node), lookOf(node), more, at.x, at.y, at.w, at.h);
    std::replace(told.begin(), told.end(), '\n', ' ');
    return told;
}

// How far figures below each other are from sharing their left ends, their middles or their right ends.
int shiftOf(const std::vector<const Text*>& column) {
    int least = farApart;
    for (const int halves : {0, 1, 2}) {
        std::vector<int> at;
        for (const Text* text : column) at.push_back(pixelsOf(*text).x + pixelsOf(*text).w * halves / 2);
        const auto [first, last] = std::minmax_element(at.begin(), at.end());
        least = std::min(least, *last - *first);
    }
    return least;
}

// Numbers stand where they belong along a gauge, also at its end.
bool isGauge(const Picture& plate) {
    return dynamic_cast<const Gauge*>(&plate) || dynamic_cast<const Gauge*>(plate.parent());
}

}  // namespace

Eye::Eye(Painter& painter) : painter_(painter) {
    painter.watch([this](const Node& node) { see(node); });
}

Eye::~Eye() {
    painter_.watch({});
}

void Eye::see(const Node& node) {
    const SDL_Rect area = change();
    if (SDL_RectEmpty(&area)) return;
    const auto* text = dynamic_cast<const Text*>(&node);
    const auto* picture = dynamic_cast<const Picture*>(&node);
    if (isCurtain(area)) {  // nobody is to read what lies behind it, but what its holes show
        std::erase_if(readings_, [this](const Reading& reading) {
            const auto changed = [this](int pixel) { return now_[std::size_t(pixel)] != before_[std::size_t(pixel)]; };
            const auto gone = std::count_if(reading.letters.begin(), reading.letters.end(), changed);
            return std::size_t(gone) * 4 > reading.letters.size();
        });
        plates_.clear();
    }
    for (Reading& below : readings_) lieOver(below, node, area);
    if (text) readings_.push_back(read(*text, area));
    if (picture && !picture->picture().empty())
        plates_.push_back({picture, pixelsOf(node), Cutting(node, pixelsOf(node)).left});
    std::copy(now_.begin() + area.y * width_, now_.begin() + (area.y + area.h) * width_,
              before_.begin() + area.y * width_);
}

// Where the screen has changed: `now_` has what is there, `before_` what was.
SDL_Rect Eye::change() {
    if (now_.empty()) {
        SDL_GetRendererOutputSize(textures().renderer(), &width_, &height_);
        now_.resize(std::size_t(width_ * height_));
        before_ = now_;
    }
    const std::size_t bytes = std::size_t(width_) * sizeof(Pixel);
    SDL_RenderReadPixels(textures().renderer(), nullptr, SDL_PIXELFORMAT_ARGB8888, now_.data(), int(bytes));
    SDL_Rect changed{};
    for (int y = 0; y < height_; ++y) {
        const Pixel *now = &now_[std::size_t(y * width_)], *before = &before_[std::size_t(y * width_)];
        if (std::memcmp(now, before, bytes) == 0) continue;
        int left = 0, right = width_;
        while (now[left] == before[left]) ++left;
        while (now[right - 1] == before[right - 1]) --right;
        const SDL_Rect row{left, y, right - left, 1};
        SDL_UnionRect(&changed, &row, &changed);
    }
    return changed;
}

bool Eye::isCurtain(const SDL_Rect& area) const {
    if (area.w * area.h * 2 < width_ * height_) return false;
    int same = 0;
    for (std::size_t pixel = 0; pixel < now_.size(); ++pixel) same += now_[pixel] == before_[pixel];
    return same * 2 < width_ * height_;
}

void Eye::lieOver(Reading& below, const Node& above, const SDL_Rect& area) const {
    const bool stroke = area.h * 2 < below.ink.h;  // through an old price
    if (stroke || !SDL_HasIntersection(&below.ink, &area)) return;
    int gone = 0;
    for (std::size_t i = 0; i < below.letters.size(); ++i)
        gone += difference(now_[std::size_t(below.letters[i])], below.drawn[i]) > another;
    const float covered = float(gone) / float(below.letters.size());
    if (covered <= below.covered) return;
    below.covered = covered;
    below.cover = &above;
}

// Its letters are where it has changed the screen most.
Eye::Reading Eye::read(const Text& text, const SDL_Rect& area) const {
    Reading reading{&text};
    const auto each = [&](const auto& what) {
        for (int y = area.y; y < area.y + area.h; ++y)
            for (int x = area.x; x < area.x + area.w; ++x) {
                const auto pixel = std::size_t(y * width_ + x);
                what(pixel, SDL_Rect{x, y, 1, 1}, difference(now_[pixel], before_[pixel]));
            }
    };
    int most = 0;
    each([&](std::size_t, const SDL_Rect&, int change) { most = std::max(most, change); });
    std::vector<std::pair<int, Pixel>> behind;
    each([&](std::size_t pixel, const SDL_Rect& dot, int change) {
        if (change * 2 < most) return;
        SDL_UnionRect(&reading.ink, &dot, &reading.ink);
        reading.letters.push_back(int(pixel));
        reading.drawn.push_back(now_[pixel]);
        const Color was = colorOf(before_[pixel]);
        behind.emplace_back(2 * was.r + 7 * was.g + was.b, before_[pixel]);
    });
    const auto middle = behind.begin() + std::ptrdiff_t(behind.size() / 2);
    std::nth_element(behind.begin(), middle, behind.end());
    reading.behind = colorOf(middle->second);
    reading.color = shownColor(text, reading.behind);
    reading.crossed = plateCrossed(text, reading.ink);
    return reading;
}

// The plate on which it lies, or into which it runs; nothing if it keeps within it.
const Node* Eye::plateCrossed(const Text& text, const SDL_Rect& ink) const {
    const SDL_Rect line = Cutting(text, pixelsOf(text)).left, own = grown({line.x, ink.y, line.w, ink.h}, -2, -2);
    for (auto plate = plates_.rbegin(); plate != plates_.rend(); ++plate) {
        const SDL_Rect on = common(own, plate->box);
        if (on.h * 2 < own.h || !SDL_HasIntersection(&own, &plate->shown) || isGauge(*plate->picture) ||
            textures().get(plate->picture->picture())->stretch == Edges{})
            continue;
        return SDL_RectEquals(&on, &own) ? nullptr : plate->picture;
    }
    return nullptr;
}

std::vector<std::string> Eye::flaws() const {
    std::vector<std::string> all;
    std::map<std::pair<const Node*, std::string>, std::vector<const Text*>> columns;  // by what holds the rows
    for (const Reading& reading : readings_) {
        const Text& text = *reading.text;
        const auto tell = [&](const char* what, const std::string& more) { all.push_back(line(what, text, more)); };
        const bool moves = tasks().moves(text), passes = moves || (reading.cover && tasks().moves(*reading.cover));
        if (text.cut()) tell("is shortened", text.shown());
        if (reading.covered > mostCovered && !popsUpOver(*reading.cover, text) && (!passes || isNews(text)))
            tell("is covered", lookOf(*reading.cover));
        if (moves) continue;
        const SDL_Rect own = pixelsOf(text);
        if (const Cutting cutting(text, grown(own, 0, -own.h / text.lines() / 5)); cutting.by)
            tell("is cut off", pathOf(*cutting.by));
        if (reading.crossed) tell("crosses an edge", lookOf(*reading.crossed));

        const TextStyle& style = text.style();
        const float outlined = style.outline.a < 128 ? 0 : contrast(reading.color, style.outline) / blur;
        const float shown = std::max(contrast(reading.color, reading.behind), outlined);
        if (shown < (style.size < large ? leastContrast : leastOfLarge) && !isOff(text))
            tell("is faint", fmt::format("{:.1f}: {} on {}", shown, hex(reading.color), hex(reading.behind)));

        const Node* row = &text;
        while (row->parent() && !isLayout(*row)) row = row->parent();
        const bool figure = text.text().find_first_not_of("0123456789.,/%+-万亿") == std::string::npos;
        if (figure && text.parent()->words().empty()) columns[{row->parent(), pathOf(text)}].push_back(&text);
    }
    for (const auto& [_, column] : columns)
        if (const int shift = shiftOf(column); shift > ragged && shift < farApart)
            all.push_back(line("leaves its column", *column.back(), {}));
    for (const auto& [picture, box, left] : plates_)
        if (std::max(box.w, box.h) <= largestIcon && left.w * left.h * 10 < box.w * box.h * 9)
            if (const Cutting cutting(*picture, box); cutting.by && !tasks().moves(*picture))
                all.push_back(line("is cut off", *picture, pathOf(*cutting.by)));
    return all;
}
