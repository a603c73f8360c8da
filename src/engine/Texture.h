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

// A picture in the memory of the graphics card.
struct Texture {
    Texture() = default;
    Texture(const Texture&) = delete;
    ~Texture();

    SDL_Texture* sdlTexture = nullptr;
    int pixelWidth = 0, pixelHeight = 0;
    Size sizeInPoints;
    Edges nineSliceEdgesInPoints;  // The edges that are not stretched. If all are 0, everything is stretched.
    std::string pictureName;
    unsigned rendererGeneration = 0;    // See `TextureCache::rendererGeneration`.
    std::weak_ptr<void> rendererToken;  // Expires with the renderer, which frees its textures itself.
};

// Creates each texture at its first use and shares it between all users. A texture is freed some seconds after its last
// use, since the next screen often needs it again.
class TextureCache {
public:
    ~TextureCache();
    std::shared_ptr<Texture> getOrRender(const std::string& pictureName);
    std::shared_ptr<Texture> createFromSurface(SDL_Surface& surface);
    Size pictureSize(const std::string& pictureName);

    // If the renderer or the scale changes, all textures are outdated and are created again at their next use.
    void setRenderer(SDL_Renderer* renderer, float pixelsPerPoint);
    void setPixelsPerPoint(float pixelsPerPoint) { setRenderer(renderer_, pixelsPerPoint); }
    void invalidateAll();  // Call this if picture files have changed or the graphics card has lost its textures.
    SDL_Renderer* renderer() const { return renderer_; }
    float pixelsPerPoint() const { return pixelsPerPoint_; }
    unsigned rendererGeneration() const { return rendererGeneration_; }  // Grows with each effective `setRenderer`.
    void replaceIfOutdated(std::shared_ptr<Texture>& texture);
    void releaseLongUnused();

private:
    struct RecentTexture {
        std::shared_ptr<Texture> texture;
        double usedAtRealSeconds;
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
