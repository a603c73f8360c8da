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

    SDL_Texture* sdlTexture = nullptr;
    int pixelWidth = 0, pixelHeight = 0;
    Size size;             // in design points
    Edges nineSliceEdges;  // what a nine-part picture keeps unstretched
    std::string name;
    unsigned rendererGeneration = 0;
    std::weak_ptr<void> rendererToken;  // takes its textures along when it goes
};

// All pictures on the screen. Each is drawn on first use, shared, and goes with its last user; those used a moment ago
// are kept a little longer, since the next screen often wants them again.
class TextureCache {
public:
    ~TextureCache();
    std::shared_ptr<Texture> get(const std::string& name);
    std::shared_ptr<Texture> createFromSurface(SDL_Surface& surface);
    Size pictureSize(const std::string& name);

    // The screen they are for, and its pixels per design point. A change makes every texture anew at its next use.
    void setRenderer(SDL_Renderer* renderer, float pixelsPerPoint);
    SDL_Renderer* renderer() const { return renderer_; }
    float pixelsPerPoint() const { return pixelsPerPoint_; }
    unsigned rendererGeneration() const { return rendererGeneration_; }
    void replaceIfOutdated(std::shared_ptr<Texture>& texture);  // after a change of the screen
    void releaseUnused();                                       // lets go of what nobody has used for a while
    std::size_t totalBytes() const;

private:
    struct RecentTexture {
        std::shared_ptr<Texture> texture;
        double usedAt;
    };
    SDL_Renderer* renderer_ = nullptr;
    std::shared_ptr<void> rendererToken_;
    float pixelsPerPoint_ = 1;
    unsigned rendererGeneration_ = 1;
    std::unordered_map<std::string, std::weak_ptr<Texture>> texturesByName_;
    std::vector<RecentTexture> recentTextures_;
};

inline TextureCache& textures() {
    return context().service<TextureCache>();
}
