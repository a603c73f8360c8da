/*
 * Looks for squares of the screen that flash for one frame, or that suddenly change and then stay.
 * addAndExamineMiddleFrame keeps the last five frames, with the average colour of each square and
 * its change since the frame before, and judges the middle one, so a finding comes two frames
 * late. Squares whose surroundings change, or that look like something shifted by a few pixels,
 * are passed over. saveExaminedFrames draws from the same five frames, so it must be called before
 * the next one is added.
 */
#include "engine/FlickerDetector.h"

#include <SDL_image.h>

#include <algorithm>
#include <cstdlib>

#include "engine/Canvas.h"

namespace {

constexpr int squareSize = 16, sampleStep = 2;  // The unit is pixels.
// Changes of average colours go up to 255.
constexpr int strongChange = 24, slightChange = 7;
constexpr int minBlinkingSquares = 3, minJumpingSquares = 25;
// A changed square counts only if the squares around it are still before and afterwards.
constexpr int blinkStillRadius = 4, jumpStillRadius = 1;
// A blink must change a square this many times as much as the frames around it differ.
constexpr int minBlinkRatio = 4;
constexpr int maxShift = 12;  // The unit is pixels.
constexpr std::size_t judgedFrames = 5;

// The mean over the channels, rounded down: a change of 75 in one channel alone gives 25, just
// above strongChange, while 74 gives 24, which is not.
int difference(const std::array<int, 3>& first, const std::array<int, 3>& second) {
    return (std::abs(first[0] - second[0]) + std::abs(first[1] - second[1]) + std::abs(first[2] - second[2])) / 3;
}

// A full square gives 64 samples; one cut off by the right or bottom edge gives fewer. `left` and
// `top` must lie within the picture, or the division below would be by 0.
std::array<int, 3> averageColor(const FramePixels& picture, int left, int top) {
    std::array<int, 3> sums{};
    int samples = 0;
    for (int y = top; y < std::min(top + squareSize, picture.height); y += sampleStep)
        for (int x = left; x < std::min(left + squareSize, picture.width); x += sampleStep, ++samples) {
            const std::uint32_t pixel = picture.argbPixels[std::size_t(y * picture.width + x)];
            // The shift binds tighter than &, so this takes blue, green and red in turn.
            for (int channel = 0; channel < 3; ++channel) sums[std::size_t(channel)] += int(pixel >> 8 * channel & 255);
        }
    for (int& sum : sums) sum /= samples;
    return sums;
}

// Whether a square looks like one nearby in the other picture, so that it may only have moved a little.
bool hasMovedSlightly(const std::array<int, 3>& squareColor, const FramePixels& other, int left, int top) {
    // Tries up to 13 by 13 places, in steps of 2 pixels, as far as a whole square fits into the
    // picture.
    for (int y = std::max(0, top - maxShift); y <= std::min(other.height - squareSize, top + maxShift); y += 2)
        for (int x = std::max(0, left - maxShift); x <= std::min(other.width - squareSize, left + maxShift); x += 2)
            if (difference(squareColor, averageColor(other, x, y)) <= slightChange) return true;
    return false;
}

}  // namespace

// The next frame then counts as a first one again.
void FlickerDetector::forgetFrames() {
    frames_.clear();
}

// Whether the squares within the radius look the same in the two frames before the examined one, and in the two after
// it.
bool FlickerDetector::isStillBeforeAndAfter(int column, int row, int radiusInSquares) const {
    for (int y = std::max(0, row - radiusInSquares); y <= std::min(rows_ - 1, row + radiusInSquares); ++y)
        for (int x = std::max(0, column - radiusInSquares); x <= std::min(columns_ - 1, column + radiusInSquares);
             ++x) {
            const auto squareIndex = std::size_t(y * columns_ + x);
            // A frame's changes are those since the frame before it: entry 1 compares frames 0 and
            // 1, entry 4 compares frames 3 and 4. The changes into and out of frame 2 are left
            // out, being the ones under examination.
            if (frames_[1].squareChanges[squareIndex] > slightChange ||
                frames_[4].squareChanges[squareIndex] > slightChange)
                return false;
        }
    return true;
}

std::optional<FlickerDetector::Finding> FlickerDetector::addAndExamineMiddleFrame(
    std::shared_ptr<const FramePixels> pixels) {
    if (!frames_.empty()) {
        const FramePixels& lastImage = *frames_.back().image;
        // Squares of pictures of different sizes do not match, and saveExaminedFrames relies on
        // equal sizes as well.
        if (lastImage.width != pixels->width || lastImage.height != pixels->height) forgetFrames();
    }
    // Rounded up: a width of 100 gives 7 columns, the last one 4 pixels wide. This has to come
    // before `pixels` is moved from.
    columns_ = (pixels->width + squareSize - 1) / squareSize;
    rows_ = (pixels->height + squareSize - 1) / squareSize;
    const auto squareCount = std::size_t(columns_ * rows_);

    Frame frame{std::move(pixels), {}, std::vector<int>(squareCount)};
    // The same image again means that nothing was drawn anew: the colours are copied and the
    // changes stay 0.
    if (!frames_.empty() && frames_.back().image == frame.image) {
        frame.squareColors = frames_.back().squareColors;
    } else {
        frame.squareColors.reserve(squareCount);
        for (int row = 0; row < rows_; ++row)
            for (int column = 0; column < columns_; ++column)
                frame.squareColors.push_back(averageColor(*frame.image, column * squareSize, row * squareSize));
        for (std::size_t i = 0; i < squareCount && !frames_.empty(); ++i)
            frame.squareChanges[i] = difference(frames_.back().squareColors[i], frame.squareColors[i]);
    }
    // With the frame itself this makes three, so the third call is the first to have five frames
    // and examine one.
    if (frames_.empty()) frames_.assign(2, frame);  // The first frame counts as if the screen had been still before.
    frames_.push_back(std::move(frame));
    if (frames_.size() > judgedFrames) frames_.pop_front();
    return frames_.size() < judgedFrames ? std::nullopt : examineMiddleFrame();
}

std::optional<FlickerDetector::Finding> FlickerDetector::examineMiddleFrame() const {
    struct Squares {
        int count = 0;
        SDL_Rect area{};
    } blinking, jumping;
    for (int row = 0; row < rows_; ++row)
        for (int column = 0; column < columns_; ++column) {
            const auto squareIndex = std::size_t(row * columns_ + column);
            const int changeAtStart = frames_[2].squareChanges[squareIndex],
                      changeAtEnd = frames_[3].squareChanges[squareIndex];
            if (changeAtStart <= strongChange) continue;
            const int changeAcross =
                difference(frames_[1].squareColors[squareIndex], frames_[3].squareColors[squareIndex]);
            // A blink returns to nearly the old colour. Greys of 40, 140 and 42 change by 100 and
            // 98 but only by 2 across, and 2 * 4 is below 98. With 65 at the end, the changes are
            // 100 and 75, and 25 * 4 is not below 75.
            const bool isBlinking =
                changeAtEnd > strongChange && changeAcross * minBlinkRatio < std::min(changeAtStart, changeAtEnd);
            // Without a blink, the square counts as a jump only if it then stays as it is;
            // otherwise it is still moving.
            if (!isBlinking && changeAtEnd > slightChange) continue;
            if (!isStillBeforeAndAfter(column, row, isBlinking ? blinkStillRadius : jumpStillRadius)) continue;
            const int left = column * squareSize, top = row * squareSize;
            // Averages up to 169 squares, so the cheaper tests come first.
            if (hasMovedSlightly(frames_[2].squareColors[squareIndex], *frames_[1].image, left, top)) continue;
            Squares& squares = isBlinking ? blinking : jumping;
            const SDL_Rect squareArea{left, top, squareSize, squareSize};
            // While the area is empty, the union is just the new square. Squares at the edge count
            // in full, so the area can reach beyond the picture.
            SDL_UnionRect(&squares.area, &squareArea, &squares.area);
            ++squares.count;
        }
    // If both kinds reach their minimum, the blink is reported.
    if (blinking.count >= minBlinkingSquares) return Finding{Kind::Blink, blinking.area};
    if (jumping.count >= minJumpingSquares) return Finding{Kind::Jump, jumping.area};
    return {};
}

bool FlickerDetector::saveExaminedFrames(const std::string& filePath) const {
    if (frames_.size() < judgedFrames) return false;
    const int width = frames_.back().image->width, height = frames_.back().image->height;
    const SurfacePtr strip(SDL_CreateRGBSurfaceWithFormat(0, width * 3, height, 32, SDL_PIXELFORMAT_RGB888));
    if (!strip) return false;
    // Puts frames 1 to 3 side by side: the one before, the examined one and the one after.
    for (int i = 0; i < 3; ++i) {
        const FramePixels& image = *frames_[std::size_t(i + 1)].image;
        for (int y = 0; y < height; ++y) {
            // `pitch` counts bytes, hence the byte pointer. The surface has 32 bits for each pixel
            // and ignores the top byte, so ARGB pixels can be copied as they are.
            auto* const row = static_cast<std::uint8_t*>(strip->pixels) + y * strip->pitch;
            std::copy_n(image.argbPixels.begin() + y * width, width, reinterpret_cast<std::uint32_t*>(row) + i * width);
        }
    }
    return IMG_SavePNG(strip.get(), filePath.c_str()) == 0;
}
