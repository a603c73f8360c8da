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
        Affine at;
        float red = 1, green = 1, blue = 1, alpha = 1;
        bool grey = false;
    };

    // A frame: `view` turns scene points into pixels.
    void begin(SDL_Renderer* renderer, const Affine& view);
    void end();

    State enter(const Affine& transform, Color tint, float opacity, bool grey);
    void leave(const State& before) { state_ = before; }
    const State& state() const { return state_; }

    bool clip(Rect local);  // false when nothing is left to see; `unclip` is due all the same
    void unclip();

    void image(const Texture& texture, Rect to, Rect share = {0, 0, 1, 1},
               Color tint = {});  // share: of the texture, downwards
    void ninePart(const Texture& texture, Size to, Color tint = {});
    void fill(Rect to, Color color);
    void line(Point from, Point to, float width, Color color);
    void triangle(Point a, Point b, Point c, Color color);

    // Somebody is told of each node that has drawn itself, once that is on the screen.
    void watch(std::function<void(const Node& node)> watcher) { watcher_ = std::move(watcher); }
    void drawn(const Node& node) {
        if (watcher_) tell(node);
    }

private:
    // What is collected is written in place, into room that is kept from one batch to the next.
    template <class T>
    struct Batch {
        std::vector<T> all;
        int used = 0;
        T* more(int count) {
            if (std::size_t(used + count) > all.size()) all.resize(2 * all.size() + 64);
            return all.data() + std::exchange(used, used + count);
        }
    };

    SDL_Color shade(Color tint) const;
    void quad(const Texture* texture, const SDL_FPoint (&corners)[4], Rect share, SDL_Color color);
    void use(SDL_Texture* texture);
    void flush();
    void tell(const Node& node);

    SDL_Renderer* renderer_ = nullptr;
    SDL_Texture* texture_ = nullptr;
    State state_;
    std::vector<SDL_Rect> clips_;
    Batch<SDL_Vertex> corners_;
    Batch<int> indices_;
    int quads_ = 0, told_ = 0;  // of this frame; before the last node
    std::function<void(const Node& node)> watcher_;
};
