#pragma once
#include <SDL.h>

#include <string>
#include <vector>

#include "engine/Geometry.h"

class Node;
class Painter;
class Picture;
class Text;

// Looks at a picture of the screen as its readers do, and tells what they cannot read. It hears of every node that has
// drawn itself: so it knows what lies behind each letter, and what came to lie over it.
class ReadabilityChecker {
public:
    explicit ReadabilityChecker(Painter& painter);  // of the next frame
    ~ReadabilityChecker();
    ReadabilityChecker(const ReadabilityChecker&) = delete;

    // A line each, with tabs between what is wrong, where in which layout, the text, more about it, and its place in
    // pixels.
    std::vector<std::string> problems() const;

private:
    using Pixel = std::uint32_t;
    struct DrawnText {
        const Text* text;
        SDL_Rect inkBounds{};                // around its letters
        std::vector<int> inkPixelIndices{};  // their pixels, by number,
        std::vector<Pixel> inkPixels{};      // and how these were
        Color textColor{}, backgroundColor{};
        const Node* crossedPicture = nullptr;  // the plate whose edge it crosses
        const Node* coveringNode = nullptr;
        float coveredShare = 0;  // its share
    };
    struct DrawnPicture {
        const Picture* picture;
        SDL_Rect bounds, visibleBounds;
    };

    void examineDrawnNode(const Node& node);
    SDL_Rect captureChangedArea();
    bool hidesScreen(const SDL_Rect& changedArea) const;
    void recordCovering(DrawnText& text, const Node& coveringNode, const SDL_Rect& changedArea) const;
    DrawnText examineText(const Text& text, const SDL_Rect& changedArea) const;
    const Node* findCrossedPicture(const Text& text, const SDL_Rect& inkBounds) const;

    Painter& painter_;
    int width_ = 0, height_ = 0;
    std::vector<Pixel> previousPixels_, currentPixels_;
    std::vector<DrawnText> drawnTexts_;
    std::vector<DrawnPicture> drawnPictures_;
};
