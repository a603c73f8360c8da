#pragma once
#include <SDL.h>

#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// One picture of the screen, in ARGB.
struct FramePixels {
    int width = 0, height = 0;
    std::vector<std::uint32_t> pixels;
};

// Compares the pictures of consecutive frames and finds what a viewer would take for a flicker:
// - a blink: an area differs strongly from the frame before and the frame after, which look alike;
// - a jump: much of the screen changes within one frame, while it is at rest before and afterwards.
// A pixel of the pictures should be about two points of the screen wide.
class FlickerDetector {
public:
    enum class Kind { Blink, Jump };
    struct Finding {
        Kind kind;
        SDL_Rect area;  // that changed, in pixels
    };

    // The frame that follows the last one. The same pointer again says that nothing was drawn. A finding is about the
    // frame before this one.
    std::optional<Finding> add(std::shared_ptr<const FramePixels> frame);

    // Saves the frames around the last finding side by side: before, during and after. False if that fails.
    bool save(const std::string& file) const;

private:
    struct Change {
        int blocks = 0;  // that differ strongly from the frame before
        SDL_Rect area{};
    };
    std::deque<std::shared_ptr<const FramePixels>> frames_;  // the last three
    std::deque<Change> changes_;                             // those that led to them
};
