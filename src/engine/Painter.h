#pragma once
#include <SDL.h>

#include <functional>
#include <utility>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Texture.h"

class Node;

// Puts quads on the screen. It carries the place and look that the nodes above pass on, and collects quads of one
// texture so that they go out in one piece.
class Painter {
public:
    struct State {
        AffineTransform transform;
        float red = 1, green = 1, blue = 1, alpha = 1;
        bool isGreyscale = false;
    };

    // A frame: `view` turns scene points into pixels.
    void beginFrame(SDL_Renderer* renderer, const AffineTransform& sceneToPixels);
    void endFrame();

    State pushState(const AffineTransform& transform, Color tint, float opacity, bool isGreyscale);
    void restoreState(const State& previousState) { state_ = previousState; }
    const State& state() const { return state_; }

    bool pushClip(Rect localRect);  // false when nothing is left to see; `popClip` is due all the same
    void popClip();

    void drawImage(const Texture& texture, Rect target, Rect textureRegion = {0, 0, 1, 1},
                   Color tint = {});  // share: of the texture, downwards
    void drawNineSlice(const Texture& texture, Size targetSize, Color tint = {});
    void fillRect(Rect rect, Color color);
    void drawLine(Point from, Point to, float width, Color color);
    void fillTriangle(Point a, Point b, Point c, Color color);

    // Somebody is told of each node that has drawn itself, once that is on the screen.
    void setDrawObserver(std::function<void(const Node& node)> observer) { drawObserver_ = std::move(observer); }
    void notifyDrawn(const Node& node) {
        if (drawObserver_) callDrawObserver(node);
    }

private:
    // What is collected is written in place, into room that is kept from one batch to the next.
    template <class T>
    struct GrowingBuffer {
        std::vector<T> elements;
        int usedCount = 0;
        T* allocate(int count) {
            if (std::size_t(usedCount + count) > elements.size()) elements.resize(2 * elements.size() + 64);
            return elements.data() + std::exchange(usedCount, usedCount + count);
        }
    };

    SDL_Color toOutputColor(Color tint) const;
    void addQuad(const Texture* texture, const SDL_FPoint (&corners)[4], Rect textureRegion, SDL_Color color);
    void setTexture(SDL_Texture* texture);
    void flush();
    void callDrawObserver(const Node& node);

    SDL_Renderer* renderer_ = nullptr;
    SDL_Texture* texture_ = nullptr;
    State state_;
    std::vector<SDL_Rect> clipRects_;
    GrowingBuffer<SDL_Vertex> vertices_;
    GrowingBuffer<int> indices_;
    int quadCount_ = 0, reportedQuadCount_ = 0;  // of this frame; before the last node
    std::function<void(const Node& node)> drawObserver_;
};
