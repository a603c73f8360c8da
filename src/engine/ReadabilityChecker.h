#pragma once
#include <SDL.h>

#include <string>
#include <vector>

#include "engine/Geometry.h"

class Node;
class Painter;
class Picture;
class Text;

// Finds texts on the screen that players cannot read well, and misplaced numbers and icons. It examines the frame that
// is drawn while it exists: after each node it compares the pixels, so it knows what lies behind and over each text.
//     ReadabilityChecker checker(app().painter());
//     app().drawFrame();
//     for (const std::string& problem : checker.tabSeparatedProblems()) …
class ReadabilityChecker {
public:
    explicit ReadabilityChecker(Painter& painter);
    ~ReadabilityChecker();
    ReadabilityChecker(const ReadabilityChecker&) = delete;

    // Returns a line for each problem. Its columns are separated by tabs: the problem, the node's path, its text or
    // picture, details, and its bounds in pixels.
    std::vector<std::string> tabSeparatedProblems() const;

private:
    using Pixel = std::uint32_t;
    struct DrawnText {
        const Text* text;
        SDL_Rect inkBounds{};
        std::vector<int> inkPixelIndices{};
        std::vector<Pixel> inkPixels{};  // These are the pixels before other nodes covered them.
        Color textColor{}, backgroundColor{};
        const Node* crossedPicture = nullptr;  // The text runs over the edge of this picture.
        const Node* coveringNode = nullptr;
        float coveredShare = 0;
    };
    struct DrawnPicture {
        const Picture* picture;
        SDL_Rect bounds, visibleBounds;
    };

    void recordDrawnNode(const Node& node);
    void forgetHiddenTexts();
    SDL_Rect captureAreaChangedByNode();  // Reads the screen into `pixelsAfterNode_`.
    bool hidesMostOfScreen(const SDL_Rect& changedArea) const;
    void recordIfCoversMore(DrawnText& text, const Node& coveringNode, const SDL_Rect& changedArea) const;
    DrawnText examineText(const Text& text, const SDL_Rect& changedArea) const;
    const Node* findCrossedPicture(const Text& text, const SDL_Rect& inkBounds) const;
    void addTextProblems(const DrawnText& drawnText, std::vector<std::string>& problems) const;
    void addMisalignedNumberProblems(std::vector<std::string>& problems) const;
    void addCutOffIconProblems(std::vector<std::string>& problems) const;

    Painter& painter_;
    int width_ = 0, height_ = 0;
    std::vector<Pixel> pixelsBeforeNode_, pixelsAfterNode_;
    std::vector<DrawnText> drawnTexts_;
    std::vector<DrawnPicture> drawnPictures_;
};
