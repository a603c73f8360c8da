#include "engine/FlickerDetector.h"

#include <SDL_image.h>

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int squareSize = 16, sampleStep = 2;                 // pixels
constexpr int strongChange = 24, slightChange = 7;             // of a square's average colour, of 255
constexpr int minBlinkingSquares = 3, minJumpingSquares = 25;  // squares
constexpr int blinkStillRadius = 4, jumpStillRadius = 1;       // squares around one that must rest as well
constexpr int minBlinkRatio = 4;  // the frames around a blink differ less than this part of what the blink changes
constexpr int maxTremble = 12;    // pixels
constexpr std::size_t judgedFrames = 5;

int difference(const std::array<int, 3>& first, const std::array<int, 3>& second) {
    return (std::abs(first[0] - second[0]) + std::abs(first[1] - second[1]) + std::abs(first[2] - second[2])) / 3;
}

std::array<int, 3> averageColor(const FramePixels& picture, int left, int top) {
    std::array<int, 3> sums{};
    int samples = 0;
    for (int y = top; y < std::min(top + squareSize, picture.height); y += sampleStep)
        for (int x = left; x < std::min(left + squareSize, picture.width); x += sampleStep, ++samples) {
            const std::uint32_t pixel = picture.pixels[std::size_t(y * picture.width + x)];
            for (int channel = 0; channel < 3; ++channel) sums[std::size_t(channel)] += int(pixel >> 8 * channel & 255);
        }
    for (int& sum : sums) sum /= samples;
    return sums;
}

// Whether a square shows the same as a place in the other picture that is so near that it may only have trembled.
bool hasMovedSlightly(const std::array<int, 3>& squareColor, const FramePixels& other, int left, int top) {
    for (int y = std::max(0, top - maxTremble); y <= std::min(other.height - squareSize, top + maxTremble); y += 2)
        for (int x = std::max(0, left - maxTremble); x <= std::min(other.width - squareSize, left + maxTremble); x += 2)
            if (difference(squareColor, averageColor(other, x, y)) <= slightChange) return true;
    return false;
}

}  // namespace

void FlickerDetector::forgetFrames() {
    frames_.clear();
}

// Whether a square and those around it look the same in the frames before the judged one, and in those after it.
bool FlickerDetector::isStillAround(int column, int row, int radius) const {
    for (int y = std::max(0, row - radius); y <= std::min(rows_ - 1, row + radius); ++y)
        for (int x = std::max(0, column - radius); x <= std::min(columns_ - 1, column + radius); ++x) {
            const auto squareIndex = std::size_t(y * columns_ + x);
            if (frames_[1].squareChanges[squareIndex] > slightChange ||
                frames_[4].squareChanges[squareIndex] > slightChange)
                return false;
        }
    return true;
}

std::optional<FlickerDetector::Finding> FlickerDetector::addFrame(std::shared_ptr<const FramePixels> pixels) {
    if (!frames_.empty()) {
        const FramePixels& lastImage = *frames_.back().image;
        if (lastImage.width != pixels->width || lastImage.height != pixels->height)
            forgetFrames();  // the window has another size
    }
    columns_ = (pixels->width + squareSize - 1) / squareSize;
    rows_ = (pixels->height + squareSize - 1) / squareSize;
    const auto squareCount = std::size_t(columns_ * rows_);

    Frame frame{std::move(pixels), {}, std::vector<int>(squareCount)};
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
    if (frames_.empty()) frames_.assign(2, frame);  // as if it had been there before
    frames_.push_back(std::move(frame));
    if (frames_.size() > judgedFrames) frames_.pop_front();
    if (frames_.size() < judgedFrames) return {};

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
            const bool isBlinking =
                changeAtEnd > strongChange && changeAcross * minBlinkRatio < std::min(changeAtStart, changeAtEnd);
            if (!isBlinking && changeAtEnd > slightChange) continue;
            if (!isStillAround(column, row, isBlinking ? blinkStillRadius : jumpStillRadius)) continue;
            const int left = column * squareSize, top = row * squareSize;
            if (hasMovedSlightly(frames_[2].squareColors[squareIndex], *frames_[1].image, left, top)) continue;
            Squares& squares = isBlinking ? blinking : jumping;
            const SDL_Rect squareArea{left, top, squareSize, squareSize};
            SDL_UnionRect(&squares.area, &squareArea, &squares.area);
            ++squares.count;
        }
    if (blinking.count >= minBlinkingSquares) return Finding{Kind::Blink, blinking.area};
    if (jumping.count >= minJumpingSquares) return Finding{Kind::Jump, jumping.area};
    return {};
}

bool FlickerDetector::saveLastFinding(const std::string& filePath) const {
    if (frames_.size() < judgedFrames) return false;
    const FramePixels& size = *frames_.back().image;
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> strip(
        SDL_CreateRGBSurfaceWithFormat(0, size.width * 3, size.height, 32, SDL_PIXELFORMAT_RGB888), SDL_FreeSurface);
    if (!strip) return false;
    for (int i = 0; i < 3; ++i) {
        const FramePixels& image = *frames_[std::size_t(i + 1)].image;
        for (int y = 0; y < size.height; ++y) {
            auto* const row = static_cast<std::uint8_t*>(strip->pixels) + y * strip->pitch;
            std::copy_n(image.pixels.begin() + y * size.width, size.width,
                        reinterpret_cast<std::uint32_t*>(row) + i * size.width);
        }
    }
    return IMG_SavePNG(strip.get(), filePath.c_str()) == 0;
}
