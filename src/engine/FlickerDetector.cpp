#include "engine/FlickerDetector.h"

#include <SDL_image.h>

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int blockSize = 8, sampleStep = 2;  // pixels
constexpr int strongDifference = 18;          // on average over a block, of 255
constexpr int fewestBlinkingBlocks = 6, fewestJumpingBlocks = 25;
constexpr int restShare = 5;   // a screen at rest changes less than this part of what a jump changes
constexpr int alikeShare = 4;  // the frames around a blink differ less than this part of what the blink changes

int pixelDifference(std::uint32_t one, std::uint32_t other) {
    const auto channel = [&](int shift) { return std::abs(int(one >> shift & 255) - int(other >> shift & 255)); };
    return channel(16) + channel(8) + channel(0);
}

// The average difference of a block's pixels, of 255.
int blockDifference(const FramePixels& one, const FramePixels& other, int left, int top) {
    int sum = 0, samples = 0;
    for (int y = top; y < std::min(top + blockSize, one.height); y += sampleStep)
        for (int x = left; x < std::min(left + blockSize, one.width); x += sampleStep, ++samples) {
            const auto pixel = std::size_t(y * one.width + x);
            if (one.pixels[pixel] != other.pixels[pixel])
                sum += pixelDifference(one.pixels[pixel], other.pixels[pixel]);
        }
    return sum / (3 * samples);
}

}  // namespace

std::optional<FlickerDetector::Finding> FlickerDetector::add(std::shared_ptr<const FramePixels> frame) {
    if (!frames_.empty() && (frames_.back()->width != frame->width || frames_.back()->height != frame->height)) {
        frames_.clear();  // the window has another size
        changes_.clear();
    }
    frames_.push_back(std::move(frame));
    if (frames_.size() > 3) frames_.pop_front();
    if (frames_.size() < 2) return {};

    const FramePixels &now = *frames_.back(), &last = **(frames_.end() - 2);
    const FramePixels* const beforeLast = frames_.size() > 2 ? (frames_.end() - 3)->get() : nullptr;
    Change change, blink;
    const auto count = [](Change& into, int x, int y) {
        const SDL_Rect block{x, y, blockSize, blockSize};
        SDL_UnionRect(&into.area, &block, &into.area);
        ++into.blocks;
    };
    for (int y = 0; &now != &last && y < now.height; y += blockSize)
        for (int x = 0; x < now.width; x += blockSize) {
            const int after = blockDifference(last, now, x, y);
            if (after <= strongDifference) continue;
            count(change, x, y);
            if (!beforeLast || beforeLast == &last) continue;
            const int before = blockDifference(*beforeLast, last, x, y);
            const int around = blockDifference(*beforeLast, now, x, y);
            if (before > strongDifference && around * alikeShare < std::min(before, after)) count(blink, x, y);
        }
    changes_.push_back(change);
    if (changes_.size() > 3) changes_.pop_front();
    if (blink.blocks >= fewestBlinkingBlocks) return Finding{Kind::Blink, blink.area};

    if (changes_.size() < 3) return {};
    const Change& jump = changes_[1];
    const auto rests = [&](const Change& other) { return other.blocks * restShare < jump.blocks; };
    if (jump.blocks >= fewestJumpingBlocks && rests(changes_[0]) && rests(changes_[2]))
        return Finding{Kind::Jump, jump.area};
    return {};
}

bool FlickerDetector::save(const std::string& file) const {
    if (frames_.size() < 3) return false;
    const FramePixels& size = *frames_.back();
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> strip(
        SDL_CreateRGBSurfaceWithFormat(0, size.width * 3, size.height, 32, SDL_PIXELFORMAT_RGB888), SDL_FreeSurface);
    if (!strip) return false;
    for (int i = 0; i < 3; ++i) {
        const FramePixels& frame = **(frames_.end() - 3 + i);
        for (int y = 0; y < size.height; ++y) {
            auto* const row = static_cast<std::uint8_t*>(strip->pixels) + y * strip->pitch;
            std::copy_n(frame.pixels.begin() + y * size.width, size.width,
                        reinterpret_cast<std::uint32_t*>(row) + i * size.width);
        }
    }
    return IMG_SavePNG(strip.get(), file.c_str()) == 0;
}
