#pragma once
#include <SDL.h>

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Texture.h"

class Node;

// Draws nodes with the SDL renderer. It keeps the transform and colours that nodes inherit from their ancestors, and
// draws consecutive quads with the same texture in one call.
class Painter {
public:
    struct State {
        AffineTransform transform;
        float red = 1, green = 1, blue = 1, alpha = 1;
        bool isGreyscale = false;
    };

    void beginFrame(SDL_Renderer* renderer, const AffineTransform& sceneToPixels);
    void endFrame();

    State combineStateAndGetPrevious(const AffineTransform& transform, Color tint, float opacity255, bool isGreyscale);
    void restoreState(const State& previousState) { state_ = previousState; }
    const State& state() const { return state_; }

    // Returns false if nothing in the rectangle is visible. `popClip` is needed in any case.
    bool pushClipAndTestVisibility(Rect localRect);
    void popClip();

    // The texture region is a share of the texture, counted from the upper left corner.
    void drawImage(const Texture& texture, Rect target, Rect normalizedTextureRegion = {0, 0, 1, 1}, Color tint = {});
    void drawNineSlice(const Texture& texture, Size targetSize, Color tint = {});
    void fillRect(Rect rect, Color color);
    void drawLine(Point from, Point to, float width, Color color);
    void fillTriangle(Point a, Point b, Point c, Color color);

    // The observer is called after each node that has drawn anything, when its pixels have reached the renderer.
    void setDrawObserver(std::function<void(const Node& node)> observer) { drawObserver_ = std::move(observer); }
    void notifyDrawn(const Node& node) {
        if (drawObserver_) callObserverIfAnythingDrawn(node);
    }

private:
    // An array that keeps its memory between the batches.
    template <class T>
    struct ReusedArray {
        std::vector<T> elements;
        int usedCount = 0;
        T* allocate(int count) {
            const auto neededSize = std::size_t(usedCount + count);
            if (neededSize > elements.size()) elements.resize(std::max(2 * elements.size() + 64, neededSize));
            return elements.data() + std::exchange(usedCount, usedCount + count);
        }
    };

    SDL_Color toOutputColor(Color tint) const;
    void addQuad(const Texture* texture, const SDL_FPoint (&corners)[4], Rect normalizedTextureRegion, SDL_Color color);
    void setTexture(SDL_Texture* texture);
    void flush();
    void callObserverIfAnythingDrawn(const Node& node);

    SDL_Renderer* renderer_ = nullptr;
    SDL_Texture* texture_ = nullptr;
    State state_;
    std::vector<SDL_Rect> clipRects_;
    ReusedArray<SDL_Vertex> vertices_;
    ReusedArray<int> indices_;
    int primitiveCount_ = 0;  // Counts the quads and triangles of this frame.
    int primitiveCountAtLastObserverCall_ = 0;
    std::function<void(const Node& node)> drawObserver_;
};
