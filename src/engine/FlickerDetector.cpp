#include "engine/FlickerDetector.h"

#include <SDL_image.h>

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int squareSize = 16, sampleStep = 2;         // pixels
constexpr int strongChange = 24, slightChange = 7;     // of a square's average colour, of 255
constexpr int fewestBlinking = 3, fewestJumping = 25;  // squares
constexpr int blinkReach = 4, jumpReach = 1;           // squares around one that must rest as well
constexpr int alikeShare = 4;       // the frames around a blink differ less than this part of what the blink changes
constexpr int longestTremble = 12;  // pixels
constexpr std::size_t judgedFrames = 5;

int difference(const std::array<int, 3>& one, const std::array<int, 3>& other) {
    return (std::abs(one[0] - other[0]) + std::abs(one[1] - other[1]) + std::abs(one[2] - other[2])) / 3;
}

std::array<int, 3> averageColour(const FramePixels& picture, int left, int top) {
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
bool hasTrembled(const std::array<int, 3>& square, const FramePixels& other, int left, int top) {
    for (int y = std::max(0, top - longestTremble); y <= std::min(other.height - squareSize, top + longestTremble);
         y += 2)
        for (int x = std::max(0, left - longestTremble); x <= std::min(other.width - squareSize, left + longestTremble);
             x += 2)
            if (difference(square, averageColour(other, x, y)) <= slightChange) return true;
    return false;
}

}  // namespace

void FlickerDetector::restart() {
    frames_.clear();
}

// Whether a square and those around it look the same in the frames before the judged one, and in those after it.
bool FlickerDetector::rests(int column, int row, int reach) const {
    for (int y = std::max(0, row - reach); y <= std::min(rows_ - 1, row + reach); ++y)
        for (int x = std::max(0, column - reach); x <= std::min(columns_ - 1, column + reach); ++x) {
            const auto square = std::size_t(y * columns_ + x);
            if (frames_[1].changes[square] > slightChange || frames_[4].changes[square] > slightChange) return false;
        }
    return true;
}

std::optional<FlickerDetector::Finding> FlickerDetector::add(std::shared_ptr<const FramePixels> picture) {
    if (!frames_.empty()) {
        const FramePixels& last = *frames_.back().picture;
        if (last.width != picture->width || last.height != picture->height) restart();  // the window has another size
    }
    columns_ = (picture->width + squareSize - 1) / squareSize;
    rows_ = (picture->height + squareSize - 1) / squareSize;
    const auto count = std::size_t(columns_ * rows_);

    Frame frame{std::move(picture), {}, std::vector<int>(count)};
    if (!frames_.empty() && frames_.back().picture == frame.picture) {
        frame.squares = frames_.back().squares;
    } else {
        frame.squares.reserve(count);
        for (int row = 0; row < rows_; ++row)
            for (int column = 0; column < columns_; ++column)
                frame.squares.push_back(averageColour(*frame.picture, column * squareSize, row * squareSize));
        for (std::size_t i = 0; i < count && !frames_.empty(); ++i)
            frame.changes[i] = difference(frames_.back().squares[i], frame.squares[i]);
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
            const auto square = std::size_t(row * columns_ + column);
            const int appears = frames_[2].changes[square], vanishes = frames_[3].changes[square];
            if (appears <= strongChange) continue;
            const int around = difference(frames_[1].squares[square], frames_[3].squares[square]);
            const bool blinks = vanishes > strongChange && around * alikeShare < std::min(appears, vanishes);
            if (!blinks && vanishes > slightChange) continue;
            if (!rests(column, row, blinks ? blinkReach : jumpReach)) continue;
            const int left = column * squareSize, top = row * squareSize;
            if (hasTrembled(frames_[2].squares[square], *frames_[1].picture, left, top)) continue;
            Squares& into = blinks ? blinking : jumping;
            const SDL_Rect place{left, top, squareSize, squareSize};
            SDL_UnionRect(&into.area, &place, &into.area);
            ++into.count;
        }
    if (blinking.count >= fewestBlinking) return Finding{Kind::Blink, blinking.area};
    if (jumping.count >= fewestJumping) return Finding{Kind::Jump, jumping.area};
    return {};
}

bool FlickerDetector::save(const std::string& file) const {
    if (frames_.size() < judgedFrames) return false;
    const FramePixels& size = *frames_.back().picture;
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> strip(
        SDL_CreateRGBSurfaceWithFormat(0, size.width * 3, size.height, 32, SDL_PIXELFORMAT_RGB888), SDL_FreeSurface);
    if (!strip) return false;
    for (int i = 0; i < 3; ++i) {
        const FramePixels& picture = *frames_[std::size_t(i + 1)].picture;
        for (int y = 0; y < size.height; ++y) {
            auto* const row = static_cast<std::uint8_t*>(strip->pixels) + y * strip->pitch;
            std::copy_n(picture.pixels.begin() + y * size.width, size.width,
                        reinterpret_cast<std::uint32_t*>(row) + i * size.width);
        }
    }
    return IMG_SavePNG(strip.get(), file.c_str()) == 0;
}
