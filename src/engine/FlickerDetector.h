#pragma once
#include <SDL.h>

#include <array>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// The pixels of one frame, as ARGB.
struct FramePixels {
    int width = 0, height = 0;
    std::vector<std::uint32_t> argbPixels;
};

// Compares consecutive frames and finds what a viewer would see as flicker:
// - a blink: an area looks different for one frame, and then as before;
// - a jump: much of the screen changes within one frame.
// Both count only where the screen is still before and afterwards, so that movements are not reported. Sparks and
// letters do not count either, since the average colours of small squares are compared.
// A pixel of the frames should be about two points of the screen wide.
class FlickerDetector {
public:
    enum class Kind { Blink, Jump };
    struct Finding {
        Kind kind;
        SDL_Rect changedPixelArea;
    };

    // If nothing was drawn, the caller passes the pointer of the last frame again. A finding is about the frame that
    // was added two calls before.
    std::optional<Finding> addAndExamineMiddleFrame(std::shared_ptr<const FramePixels> pixels);
    // Must be called when the next frame does not follow the last one.
    void forgetFrames();

    // Saves the frames before, during and after the last finding side by side as a PNG.
    bool saveExaminedFrames(const std::string& filePath) const;

private:
    struct Frame {
        std::shared_ptr<const FramePixels> image;
        std::vector<std::array<int, 3>> squareColors;  // The average colours are stored row by row.
        std::vector<int> squareChanges;                // These are the differences from the frame before, up to 255.
    };
    std::optional<Finding> examineMiddleFrame() const;
    bool isStillBeforeAndAfter(int column, int row, int radiusInSquares) const;

    std::deque<Frame> frames_;  // The last five. The one with the index 2 is examined.
    int columns_ = 0, rows_ = 0;
};
