#pragma once
#include <SDL.h>

#include <array>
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
// - a blink: an area looks different for one frame, and then as before;
// - a jump: much of the screen changes within one frame.
// Both count only where the picture rests before and afterwards, so that nothing that moves is reported. The average
// colours of small squares are compared, so that neither sparks nor letters count.
// A pixel of the pictures should be about two points of the screen wide.
class FlickerDetector {
public:
    enum class Kind { Blink, Jump };
    struct Finding {
        Kind kind;
        SDL_Rect changedArea;  // that changed, in pixels
    };

    // The frame that follows the last one. The same pointer again says that nothing was drawn. A finding is about the
    // frame two before this one.
    std::optional<Finding> addFrame(std::shared_ptr<const FramePixels> pixels);
    void forgetFrames();  // the next frame has nothing to do with the last one

    // Saves the frames around the last finding side by side: before, during and after. False if that fails.
    bool saveLastFinding(const std::string& filePath) const;

private:
    struct Frame {
        std::shared_ptr<const FramePixels> image;
        std::vector<std::array<int, 3>> squareColors;  // the average colour of each, row by row
        std::vector<int> squareChanges;                // how much each differs from the frame before, of 255
    };
    bool isStillAround(int column, int row, int radius) const;

    std::deque<Frame> frames_;  // the last five; the middle one is judged
    int columns_ = 0, rows_ = 0;
};
