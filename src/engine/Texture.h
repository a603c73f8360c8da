#pragma once
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Context.h"
#include "engine/Geometry.h"

struct SDL_Renderer;
struct SDL_Surface;
struct SDL_Texture;

// Pixels that the screen can show, with the size that layouts give them.
struct Texture {
    Texture() = default;
    Texture(const Texture&) = delete;
    ~Texture();

    SDL_Texture* handle = nullptr;
    int pixelWidth = 0, pixelHeight = 0;
    Size size;      // in design points
    Edges stretch;  // what a nine-part picture keeps unstretched
    std::string name;
    unsigned generation = 0;
    std::weak_ptr<void> screen;  // takes its textures along when it goes
};

// All pictures on the screen. Each is drawn on first use, shared, and goes with its last user; those used a moment ago
// are kept a little longer, since the next screen often wants them again.
class Textures {
public:
    ~Textures();
    std::shared_ptr<Texture> get(const std::string& name);
    std::shared_ptr<Texture> fromSurface(SDL_Surface& pixels);
    Size sizeOf(const std::string& name);

    // The screen they are for, and its pixels per design point. A change makes every texture anew at its next use.
    void setScreen(SDL_Renderer* renderer, float scale);
    SDL_Renderer* renderer() const { return renderer_; }
    float scale() const { return scale_; }
    unsigned generation() const { return generation_; }
    void renew(std::shared_ptr<Texture>& texture);  // after a change of the screen
    void sweep();                                   // lets go of what nobody has used for a while
    std::size_t bytes() const;

private:
    struct Recent {
        std::shared_ptr<Texture> texture;
        double usedAt;
    };
    SDL_Renderer* renderer_ = nullptr;
    std::shared_ptr<void> screen_;
    float scale_ = 1;
    unsigned generation_ = 1;
    std::unordered_map<std::string, std::weak_ptr<Texture>> known_;
    std::vector<Recent> recent_;
};

inline Textures& textures() {
    return context().service<Textures>();
}
