/*
 * Reads the screen back after each drawn node and learns from the changed pixels where the ink of
 * a text lies, what was behind it and which later node covers it. The constructor hooks
 * `recordDrawnNode` into the painter; it fills the records of texts and pictures in drawing order,
 * and `tabSeparatedProblems` judges them afterwards. The judgement also asks the nodes for their
 * present bounds, style and animation, through plain pointers. So the problems must be fetched
 * after the frame and before its nodes are destroyed or moved.
 */
#include "engine/ReadabilityChecker.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>

#include "engine/Clock.h"
#include "engine/ListView.h"
#include "engine/Painter.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "engine/TaskScheduler.h"
#include "engine/Texture.h"

namespace {

// The contrasts are computed as for web pages (WCAG), with limits of our own.
constexpr float largeFontSize = 24, minContrast = 3.6f, minContrastOfLargeText = 3;
// An outline blurs into thin strokes, so its contrast counts less.
constexpr float outlineBlurFactor = 3.4f;
// The share refers to the ink pixels of a text: if 15 of 200 are hidden, it passes, and with 17 it
// is reported.
constexpr float maxCoveredShare = 0.08f;
// A pixel is hidden if another node changes a colour channel by more than this.
constexpr int hidingDifference = 64;
// Numbers below each other are a column. In pixels, they may be shifted by the first value; from the second on, they
// are different columns.
constexpr int maxColumnShift = 3, minSeparateColumnShift = 60;
// The longer side counts. Larger pictures are often backgrounds that run over an edge, so they are
// not examined.
constexpr int maxIconSize = 200;  // The unit is pixels.
constexpr double readingSeconds = 3;

// The screen is read as ARGB8888, so red is in bits 16 to 23. The alpha byte is dropped.
Color colorOf(std::uint32_t pixel) {
    return {std::uint8_t(pixel >> 16), std::uint8_t(pixel >> 8), std::uint8_t(pixel)};
}

// Returns the largest change of one channel, not the sum: 0x102030 and 0x105030 differ by 48. A
// change of alpha alone gives 0.
int difference(std::uint32_t first, std::uint32_t second) {
    const Color a = colorOf(first), b = colorOf(second);
    return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)});
}

// The order of the colours does not matter. Equal colours give 1, and black on white gives 1.05 /
// 0.05 = 21.
float contrast(Color a, Color b) {
    // The braces matter: this overload of `std::minmax` returns copies, whereas the one with two
    // arguments would return references to temporaries that are gone after this line.
    const auto [dark, light] = std::minmax({relativeLuminance(a), relativeLuminance(b)});
    return (light + 0.05f) / (dark + 0.05f);
}

// Applies the tints and opacities of the text and of all nodes around it.
Color shownColor(const Text& text, Color background) {
    float opacityShare = 1, r = 1, g = 1, b = 1;
    // Tints multiply each other channel by channel. Opacities do so too: an alpha of 128 and an
    // opacity of 128 leave about a quarter.
    const auto tint = [&](Color color, float opacity) {
        r *= float(color.r) / 255;
        g *= float(color.g) / 255;
        b *= float(color.b) / 255;
        opacityShare *= float(color.a) / 255 * opacity / 255;
    };
    // The opacity is 255 here because the loop starts at the text itself and applies its tint and
    // opacity there.
    tint(text.style().color.on(text.adaptiveColorBackground()), 255);
    for (const Node* node = &text; node; node = node->parent()) tint(node->tint(), node->opacity255());
    // `opacityShare` is copied into the lambda, so this must stay below the loop. With a share of
    // 0.5, white on black becomes 127.
    const auto mix = [opacityShare](float own, std::uint8_t backgroundChannel) {
        return std::uint8_t(own * 255 * opacityShare + float(backgroundChannel) * (1 - opacityShare));
    };
    return {mix(r, background.r), mix(g, background.g), mix(b, background.b)};
}

// A text is measured by its `textBounds`, since its node may have another size than its letters.
SDL_Rect pixelBoundsOf(const Node& node) {
    const auto* text = dynamic_cast<const Text*>(&node);
    const Rect localBounds = text ? text->textBounds() : Rect{0, 0, node.size().width, node.size().height};
    const AffineTransform nodeToPixels = scenes().sceneToPixels() * node.transformToScene();
    const Rect bounds = nodeToPixels.boundingBoxOf(localBounds);
    const int x = int(std::lround(bounds.x)), y = int(std::lround(bounds.y));
    // Both edges are rounded, not the width, so that areas that touch each other still do so in
    // pixels. From x = 10.4 with a width of 5.2, the area reaches from 10 to 16 and is 6 wide.
    return {x, y, int(std::lround(bounds.x + bounds.width)) - x, int(std::lround(bounds.y + bounds.height)) - y};
}

// Moves each side outwards, so the size grows by twice the amount. Negative amounts shrink the
// area.
SDL_Rect expanded(const SDL_Rect& area, int x, int y) {
    return {area.x - x, area.y - y, area.w + 2 * x, area.h + 2 * y};
}

// Areas that do not overlap give a width or height that is not positive, which `SDL_RectEmpty`
// recognises. That is why the result of the SDL call is not needed.
SDL_Rect intersection(const SDL_Rect& a, const SDL_Rect& b) {
    SDL_Rect both;
    SDL_IntersectRect(&a, &b, &both);
    return both;
}

// The part of an area that the ancestors of its node leave visible. `clippingNode` is the ancestor that cuts something
// off, unless the player can scroll to it.
struct Clipping {
    // Climbs from the parent to the root and narrows `visibleArea` at each clipping ancestor,
    // until nothing is left of it.
    Clipping(const Node& node, const SDL_Rect& area) : visibleArea(area) {
        const Node* child = &node;
        for (const Node* ancestor = node.parent(); ancestor && !SDL_RectEmpty(&visibleArea);
             child = ancestor, ancestor = ancestor->parent()) {
            // The root counts even if it does not clip, because it stands for the edge of the
            // scene.
            if (!ancestor->clipsChildren() && ancestor->parent()) continue;
            // The margin of one pixel keeps rounding from looking like a cut.
            const SDL_Rect clippedArea = intersection(visibleArea, expanded(pixelBoundsOf(*ancestor), 1, 1));
            // `child` is the ancestor's direct child on the way to the node. If it is larger than
            // the ancestor in the direction of the cut, such as content 900 high in a view 400
            // high, the player can scroll.
            const bool scrolls = (clippedArea.w < visibleArea.w && child->size().width > ancestor->size().width) ||
                                 (clippedArea.h < visibleArea.h && child->size().height > ancestor->size().height);
            // The innermost ancestor that cuts is kept. A scrolling one is not blamed but still
            // narrows the area, so outer ancestors are judged by what remains.
            if (!clippingNode && !scrolls && !SDL_RectEquals(&clippedArea, &visibleArea)) clippingNode = ancestor;
            visibleArea = clippedArea;
        }
    }
    SDL_Rect visibleArea;
    const Node* clippingNode = nullptr;
};

// A popup takes all touches, and is meant to cover the rest.
bool isInPopupOver(const Node& above, const Node& below) {
    const Size sceneSize = scenes().topSceneSize();
    // Stops at the first common ancestor of both nodes, since a node that contains `below` does
    // not lie over it.
    for (const Node* node = &above; node && !below.isSelfOrDescendantOf(*node); node = node->parent())
        if (node->isTouchable() && node->size().width >= sceneSize.width && node->size().height >= sceneSize.height)
            return true;
    return false;
}

// Whether the player would want to read a text because it has just changed. Lists fill their texts anew while they
// scroll, which does not count.
bool hasJustChanged(const Text& text) {
    for (const Node* node = &text; node; node = node->parent())
        if (dynamic_cast<const ListView*>(node)) return false;
    return theClock().gameSecondsSinceStart() - text.lastVisibleChangeAtGameSeconds() < readingSeconds;
}

// The state is inherited: a text in a greyscale or disabled ancestor counts as disabled too.
bool isDisabled(const Node& node) {
    const auto* control = dynamic_cast<const Control*>(&node);
    return node.isGreyscale() || (control && !control->isEnabled()) || (node.parent() && isDisabled(*node.parent()));
}

// A slash in the name marks the root of a layout. Paths start there, and so do the rows of lists.
bool isLayout(const Node& node) {
    return node.name().find('/') != std::string::npos;
}

// The path begins at the nearest layout: a node "price" in the layout "shop/row" gives "shop/row >
// price". Nodes without a name add nothing. The same place in two rows gives the same path, on
// which the comparison of columns relies.
std::string nodePath(const Node& node) {
    const std::string parentPath = isLayout(node) || !node.parent() ? "" : nodePath(*node.parent());
    return parentPath + (parentPath.empty() || node.name().empty() ? "" : " > ") + node.name();
}

std::string contentOf(const Node& node) {
    const auto* picture = dynamic_cast<const Picture*>(&node);
    return picture ? picture->pictureName() : node.displayedText();
}

std::string hex(Color color) {
    return fmt::format("#{:02x}{:02x}{:02x}", color.r, color.g, color.b);
}

std::string problemLine(const std::string& problem, const Node& node, const std::string& details) {
    const SDL_Rect bounds = pixelBoundsOf(node);
    std::string result = fmt::format("{}\t{}\t{}\t{}\t{},{} {}x{}", problem, nodePath(node), contentOf(node), details,
                                     bounds.x, bounds.y, bounds.w, bounds.h);
    // A text may have several lines, but each problem must remain a single one.
    std::replace(result.begin(), result.end(), '\n', ' ');
    return result;
}

// Returns by how many pixels the texts of a column miss a common alignment: left, centred or right.
int columnShift(const std::vector<const Text*>& column) {
    // This is also the largest result. The caller takes it as a sign of separate columns.
    int minShift = minSeparateColumnShift;
    // The values stand for the left edge, the centre and the right edge. Texts at x = 100 with
    // width 20 and at x = 90 with width 30 differ by 10, 5 and 0 pixels, so they are aligned at
    // the right and the result is 0.
    for (const int halfWidths : {0, 1, 2}) {
        std::vector<int> positions;
        for (const Text* text : column)
            positions.push_back(pixelBoundsOf(*text).x + pixelBoundsOf(*text).w * halfWidths / 2);
        // The column must not be empty, since both iterators are dereferenced.
        const auto [first, last] = std::minmax_element(positions.begin(), positions.end());
        minShift = std::min(minShift, *last - *first);
    }
    return minShift;
}

// Numbers may run over the end of a gauge.
bool isGauge(const Picture& picture) {
    return dynamic_cast<const Gauge*>(&picture) || dynamic_cast<const Gauge*>(picture.parent());
}

}  // namespace

ReadabilityChecker::ReadabilityChecker(Painter& painter) : painter_(painter) {
    // The observer captures `this`, so the checker must stay at its address as long as it is
    // registered.
    painter.setDrawObserver([this](const Node& node) { recordDrawnNode(node); });
}

ReadabilityChecker::~ReadabilityChecker() {
    // Without this, the painter would call a destroyed checker at the next node. The painter must
    // therefore outlive the checker.
    painter_.setDrawObserver({});
}

void ReadabilityChecker::recordDrawnNode(const Node& node) {
    const SDL_Rect changedArea = captureAreaChangedByNode();
    // Nodes that change no pixel leave no record, so a text that is fully transparent or clipped
    // away causes no problems.
    if (SDL_RectEmpty(&changedArea)) return;
    const auto* text = dynamic_cast<const Text*>(&node);
    const auto* picture = dynamic_cast<const Picture*>(&node);
    // This comes before the node's own text or picture is recorded, so that a full-screen picture
    // does not remove itself.
    if (hidesMostOfScreen(changedArea)) {
        forgetHiddenTexts();
        drawnPictures_.clear();
    }
    // Only earlier texts are compared. The new text is added afterwards, so it cannot cover
    // itself.
    for (DrawnText& drawnText : drawnTexts_) recordIfCoversMore(drawnText, node, changedArea);
    if (text) drawnTexts_.push_back(examineText(*text, changedArea));
    if (picture && !picture->pictureName().empty())
        drawnPictures_.push_back({picture, pixelBoundsOf(node), Clipping(node, pixelBoundsOf(node)).visibleArea});
    // Makes both buffers equal again for the next node. The other rows have not changed, so whole
    // rows of the changed area suffice.
    std::copy(pixelsAfterNode_.begin() + changedArea.y * width_,
              pixelsAfterNode_.begin() + (changedArea.y + changedArea.h) * width_,
              pixelsBeforeNode_.begin() + changedArea.y * width_);
}

// Texts behind a full-screen node are not meant to be read, except where it has holes.
void ReadabilityChecker::forgetHiddenTexts() {
    const auto hasChanged = [this](int pixel) {
        return pixelsAfterNode_[std::size_t(pixel)] != pixelsBeforeNode_[std::size_t(pixel)];
    };
    std::erase_if(drawnTexts_, [&](const DrawnText& drawnText) {
        const auto changedCount = std::ranges::count_if(drawnText.inkPixelIndices, hasChanged);
        // More than a quarter of the ink must have changed: of 100 pixels, 26 drop the text and 25
        // keep it.
        return std::size_t(changedCount) * 4 > drawnText.inkPixelIndices.size();
    });
}

SDL_Rect ReadabilityChecker::captureAreaChangedByNode() {
    // The size is taken once, at the first node, so each window size needs a new checker. The
    // first comparison is with zeros, so all other pixel values then count as changed by the first
    // node.
    if (pixelsAfterNode_.empty()) {
        SDL_GetRendererOutputSize(textures().renderer(), &width_, &height_);
        pixelsAfterNode_.resize(std::size_t(width_ * height_));
        pixelsBeforeNode_ = pixelsAfterNode_;
    }
    const std::size_t bytes = std::size_t(width_) * sizeof(Pixel);
    SDL_RenderReadPixels(textures().renderer(), nullptr, SDL_PIXELFORMAT_ARGB8888, pixelsAfterNode_.data(), int(bytes));
    SDL_Rect changedArea{};
    for (int y = 0; y < height_; ++y) {
        const Pixel *rowAfterNode = &pixelsAfterNode_[std::size_t(y * width_)],
                    *rowBeforeNode = &pixelsBeforeNode_[std::size_t(y * width_)];
        // Skips equal rows quickly. It also guarantees that the two searches below find a
        // different pixel and stop inside the row.
        if (std::memcmp(rowAfterNode, rowBeforeNode, bytes) == 0) continue;
        int left = 0, right = width_;
        while (rowAfterNode[left] == rowBeforeNode[left]) ++left;
        while (rowAfterNode[right - 1] == rowBeforeNode[right - 1]) --right;
        // `right` is exclusive: if the pixels 2 and 5 differ, the row area starts at 2 and is 4
        // wide.
        const SDL_Rect rowArea{left, y, right - left, 1};
        // SDL ignores an empty rectangle in a union, so the first changed row replaces the initial
        // one.
        SDL_UnionRect(&changedArea, &rowArea, &changedArea);
    }
    return changedArea;
}

bool ReadabilityChecker::hidesMostOfScreen(const SDL_Rect& changedArea) const {
    // This cheap test of the bounds spares most nodes the count of all pixels.
    if (changedArea.w * changedArea.h * 2 < width_ * height_) return false;
    int unchangedCount = 0;
    for (std::size_t pixel = 0; pixel < pixelsAfterNode_.size(); ++pixel)
        unchangedCount += pixelsAfterNode_[pixel] == pixelsBeforeNode_[pixel];
    // The bounds alone would mislead: marks in two opposite corners span the whole screen but
    // change little of it.
    return unchangedCount * 2 < width_ * height_;
}

void ReadabilityChecker::recordIfCoversMore(DrawnText& text, const Node& coveringNode,
                                            const SDL_Rect& changedArea) const {
    // For ink 30 pixels high, changes up to 14 pixels high are ignored.
    const bool isThinLine = changedArea.h * 2 < text.inkBounds.h;  // A line may strike out an old price.
    if (isThinLine || !SDL_HasIntersection(&text.inkBounds, &changedArea)) return;
    int hiddenCount = 0;
    // Compares with the pixels as the text left them, so the share is the total loss since then,
    // not only that of this node.
    for (std::size_t i = 0; i < text.inkPixelIndices.size(); ++i)
        hiddenCount +=
            difference(pixelsAfterNode_[std::size_t(text.inkPixelIndices[i])], text.inkPixels[i]) > hidingDifference;
    const float coveredShare = float(hiddenCount) / float(text.inkPixelIndices.size());
    // The node that brings the loss to its highest value is blamed. If a shadow hides 10% and a
    // panel then raises it to 30%, the panel is named.
    if (coveredShare <= text.coveredShare) return;
    text.coveredShare = coveredShare;
    text.coveringNode = &coveringNode;
}

// The letters are the pixels that the text has changed most. The background is their median colour before that.
ReadabilityChecker::DrawnText ReadabilityChecker::examineText(const Text& text, const SDL_Rect& changedArea) const {
    DrawnText drawnText{&text};
    const auto forEachPixel = [&](const auto& visit) {
        for (int y = changedArea.y; y < changedArea.y + changedArea.h; ++y)
            for (int x = changedArea.x; x < changedArea.x + changedArea.w; ++x) {
                const auto pixel = std::size_t(y * width_ + x);
                visit(pixel, SDL_Rect{x, y, 1, 1}, difference(pixelsAfterNode_[pixel], pixelsBeforeNode_[pixel]));
            }
    };
    // The threshold depends on the largest change, so the pixels are visited twice.
    int maxChange = 0;
    forEachPixel([&](std::size_t, const SDL_Rect&, int change) { maxChange = std::max(maxChange, change); });
    std::vector<std::pair<int, Pixel>> backgroundPixels;
    forEachPixel([&](std::size_t pixel, const SDL_Rect& pixelArea, int change) {
        // With a largest change of 200, pixels below 100 are left out. These are mainly the soft
        // edges of letters, which would blur the measurement.
        if (change * 2 < maxChange) return;
        SDL_UnionRect(&drawnText.inkBounds, &pixelArea, &drawnText.inkBounds);
        drawnText.inkPixelIndices.push_back(int(pixel));
        drawnText.inkPixels.push_back(pixelsAfterNode_[pixel]);
        const Color backgroundColor = colorOf(pixelsBeforeNode_[pixel]);
        // The weighted sum is a rough brightness by which the pixels are sorted. The pixel goes
        // along, so the median is a colour that really occurs and not a mixture.
        backgroundPixels.emplace_back(2 * backgroundColor.r + 7 * backgroundColor.g + backgroundColor.b,
                                      pixelsBeforeNode_[pixel]);
    });
    // There is at least one element, because the changed area is not empty and its most changed
    // pixel always passes the threshold.
    const auto middle = backgroundPixels.begin() + std::ptrdiff_t(backgroundPixels.size() / 2);
    std::nth_element(backgroundPixels.begin(), middle, backgroundPixels.end());
    drawnText.backgroundColor = colorOf(middle->second);
    // The text colour is computed from the nodes instead of read from the screen, where thin
    // strokes are mixed with the background. It needs the background for transparent texts.
    drawnText.textColor = shownColor(text, drawnText.backgroundColor);
    drawnText.crossedPicture = findCrossedPicture(text, drawnText.inkBounds);
    return drawnText;
}

// Returns the topmost stretchable picture behind the text if the text runs over its edge, or null.
const Node* ReadabilityChecker::findCrossedPicture(const Text& text, const SDL_Rect& inkBounds) const {
    // Takes the width from the visible line and the height from the ink. Two pixels less on each
    // side allow a text to touch an edge.
    const SDL_Rect visibleLine = Clipping(text, pixelBoundsOf(text)).visibleArea,
                   textArea = expanded({visibleLine.x, inkBounds.y, visibleLine.w, inkBounds.h}, -2, -2);
    for (auto drawnPicture = drawnPictures_.rbegin(); drawnPicture != drawnPictures_.rend(); ++drawnPicture) {
        // The full bounds are used, since the place where a list clips a picture is not the
        // picture's own edge.
        const SDL_Rect overlap = intersection(textArea, drawnPicture->bounds);
        // Skips pictures that overlap less than half of the text's height, are not visible there,
        // belong to a gauge or have no nine-slice edges.
        if (overlap.h * 2 < textArea.h || !SDL_HasIntersection(&textArea, &drawnPicture->visibleBounds) ||
            isGauge(*drawnPicture->picture) ||
            textures().getOrRender(drawnPicture->picture->pictureName())->nineSliceEdgesInPoints == Edges{})
            continue;
        // The first suitable picture decides. If it contains the text, the edges of pictures
        // further behind do not matter.
        return SDL_RectEquals(&overlap, &textArea) ? nullptr : drawnPicture->picture;
    }
    return nullptr;
}

void ReadabilityChecker::addTextProblems(const DrawnText& drawnText, std::vector<std::string>& problems) const {
    const Text& text = *drawnText.text;
    const auto addProblem = [&](const char* problem, const std::string& details) {
        problems.push_back(problemLine(problem, text, details));
    };
    if (text.isTruncated()) addProblem("is shortened", text.textAsDrawn());

    const bool isMoving = taskScheduler().isNodeOrAncestorAnimated(text);
    const bool isPassing =
        isMoving || (drawnText.coveringNode && taskScheduler().isNodeOrAncestorAnimated(*drawnText.coveringNode));
    // A share above the limit implies that `coveringNode` is set, as both are recorded together.
    // Covers in motion are tolerated unless the text is new to the player.
    if (drawnText.coveredShare > maxCoveredShare && !isInPopupOver(*drawnText.coveringNode, text) &&
        (!isPassing || hasJustChanged(text)))
        addProblem("is covered", contentOf(*drawnText.coveringNode));
    // Position and opacity are only temporary during an animation, so the remaining checks would
    // judge a transition.
    if (isMoving) return;

    const SDL_Rect bounds = pixelBoundsOf(text);
    // Ignores a fifth of a line at the top and bottom, where letters have little ink. Two lines
    // with 60 pixels in total lose 6 on each side, so 48 remain.
    const SDL_Rect inkRows = expanded(bounds, 0, -bounds.h / text.lineCount() / 5);
    if (const Clipping clipping(text, inkRows); clipping.clippingNode)
        addProblem("is cut off", nodePath(*clipping.clippingNode));
    if (drawnText.crossedPicture) addProblem("crosses an edge", contentOf(*drawnText.crossedPicture));

    const TextStyle& style = text.style();
    const bool hasOutline = style.outlineColor.a >= 128;
    // An outline contrast of 17 counts as 5. Without a sufficiently opaque outline, only the
    // background counts.
    const float outlineContrast =
        hasOutline ? contrast(drawnText.textColor, style.outlineColor) / outlineBlurFactor : 0;
    // The better of both is enough, since either the outline or the background can set the letters
    // off.
    const float visibleContrast = std::max(contrast(drawnText.textColor, drawnText.backgroundColor), outlineContrast);
    const float requiredContrast = style.fontSize < largeFontSize ? minContrast : minContrastOfLargeText;
    if (visibleContrast < requiredContrast && !isDisabled(text))
        addProblem("is faint", fmt::format("{:.1f}: {} on {}", visibleContrast, hex(drawnText.textColor),
                                           hex(drawnText.backgroundColor)));
}

// Compares the numbers that have the same place in the rows of a list.
void ReadabilityChecker::addMisalignedNumberProblems(std::vector<std::string>& problems) const {
    using ListAndPath = std::pair<const Node*, std::string>;
    std::map<ListAndPath, std::vector<const Text*>> columns;
    for (const DrawnText& drawnText : drawnTexts_) {
        const Text& text = *drawnText.text;
        // The nearest layout around the text is its row, and the parent of that is taken as the
        // list.
        const Node* row = &text;
        while (row->parent() && !isLayout(*row)) row = row->parent();
        const bool isNumber = text.text().find_first_not_of("0123456789.,/%+-万亿") == std::string::npos;
        if (isNumber && !taskScheduler().isNodeOrAncestorAnimated(text) && text.parent()->displayedText().empty())
            columns[{row->parent(), nodePath(text)}].push_back(&text);
    }
    // A single number has a shift of 0 and is never reported. Shifts from 4 to 59 pixels are, at
    // the number drawn last.
    for (const auto& [_, column] : columns)
        if (const int shift = columnShift(column); shift > maxColumnShift && shift < minSeparateColumnShift)
            problems.push_back(problemLine("leaves its column", *column.back(), {}));
}

void ReadabilityChecker::addCutOffIconProblems(std::vector<std::string>& problems) const {
    for (const auto& [picture, bounds, visibleBounds] : drawnPictures_) {
        const bool isIcon = std::max(bounds.w, bounds.h) <= maxIconSize;
        // A tenth of the area may be missing: of an icon with 40 x 40 pixels, 40 x 36 count as
        // whole and 40 x 35 do not.
        const bool isWhole = visibleBounds.w * visibleBounds.h * 10 >= bounds.w * bounds.h * 9;
        if (!isIcon || isWhole || taskScheduler().isNodeOrAncestorAnimated(*picture)) continue;
        // Only the visible area was stored during drawing, so the clipping is computed again to
        // find the node to blame. It is null if the icon can be scrolled into view.
        if (const Clipping clipping(*picture, bounds); clipping.clippingNode)
            problems.push_back(problemLine("is cut off", *picture, nodePath(*clipping.clippingNode)));
    }
}

std::vector<std::string> ReadabilityChecker::tabSeparatedProblems() const {
    std::vector<std::string> problems;
    for (const DrawnText& drawnText : drawnTexts_) addTextProblems(drawnText, problems);
    addMisalignedNumberProblems(problems);
    addCutOffIconProblems(problems);
    return problems;
}
