/*
 * Renders pictures into textures and shares them by name through weak references, while
 * `recentTextures_` holds strong ones to bridge short times without a user. A generation number
 * marks textures of an earlier renderer or scale as outdated, and a token tells their destructor
 * whether the renderer still exists. `releaseLongUnused` has to be called regularly, as nothing
 * else here ends that waiting time.
 */
#include "engine/Texture.h"

#include <SDL.h>

#include "engine/Clock.h"
#include "engine/Log.h"
#include "engine/PictureRenderer.h"

namespace {

constexpr double unusedSecondsKept = 5;

}  // namespace

Texture::~Texture() {
    if (sdlTexture && !rendererToken.expired()) SDL_DestroyTexture(sdlTexture);
}

TextureCache::~TextureCache() {
    // The textures must go while `rendererToken_` is alive, or their destructor would skip
    // `SDL_DestroyTexture`.
    recentTextures_.clear();
}

std::shared_ptr<Texture> TextureCache::createFromSurface(SDL_Surface& surface) {
    auto texture = std::make_shared<Texture>();
    texture->pixelWidth = surface.w;
    texture->pixelHeight = surface.h;
    texture->sizeInPoints = Size{float(surface.w), float(surface.h)} * (1 / pixelsPerPoint_);
    texture->rendererGeneration = rendererGeneration_;
    texture->rendererToken = rendererToken_;
    if (renderer_) {
        texture->sdlTexture = SDL_CreateTextureFromSurface(renderer_, &surface);
        if (texture->sdlTexture)
            SDL_SetTextureBlendMode(texture->sdlTexture, SDL_BLENDMODE_BLEND);
        else
            logError("could not create a texture of {} x {} pixels: {}", surface.w, surface.h, SDL_GetError());
    }
    return texture;
}

std::shared_ptr<Texture> TextureCache::getOrRender(const std::string& pictureName) {
    std::weak_ptr<Texture>& known = texturesByName_[pictureName];
    if (auto texture = known.lock(); texture && texture->rendererGeneration == rendererGeneration_) return texture;

    const RenderedPicture picture = pictureRenderer().render(pictureName, pixelsPerPoint_);
    auto texture = picture.pixels ? createFromSurface(*picture.pixels) : std::make_shared<Texture>();
    texture->sizeInPoints = picture.sizeInPoints;
    texture->nineSliceEdgesInPoints = picture.nineSliceEdgesInPoints;
    texture->pictureName = pictureName;
    known = texture;
    recentTextures_.push_back({texture, theClock().realSecondsSinceStart()});
    return texture;
}

Size TextureCache::pictureSize(const std::string& pictureName) {
    return pictureRenderer().sizeOf(pictureName);
}

void TextureCache::replaceIfOutdated(std::shared_ptr<Texture>& texture) {
    // A texture from `createFromSurface` has no name to render it from, so it stays as it is.
    if (!texture || texture->rendererGeneration == rendererGeneration_ || texture->pictureName.empty()) return;
    texture = getOrRender(std::string(texture->pictureName));
}

void TextureCache::setRenderer(SDL_Renderer* renderer, float pixelsPerPoint) {
    if (renderer == renderer_ && pixelsPerPoint == pixelsPerPoint_) return;
    // A mere change of scale keeps the token, because the old textures still have to be destroyed
    // one by one.
    if (renderer != renderer_) rendererToken_ = std::make_shared<char>();
    renderer_ = renderer;
    pixelsPerPoint_ = pixelsPerPoint;
    ++rendererGeneration_;
    recentTextures_.clear();
}

void TextureCache::invalidateAll() {
    SDL_Renderer* const renderer = renderer_;
    const float pixelsPerPoint = pixelsPerPoint_;
    // The detour through null is needed because `setRenderer` ignores values that are already set.
    setRenderer(nullptr, 1);
    setRenderer(renderer, pixelsPerPoint);
}

void TextureCache::releaseLongUnused() {
    const double now = theClock().realSecondsSinceStart();
    std::erase_if(recentTextures_, [&](RecentTexture& recent) {
        // The cache itself holds one reference, so a higher count means that someone uses the
        // texture. One last seen in use at 10 s is dropped by the first call after 15 s.
        if (recent.texture.use_count() > 1) recent.usedAtRealSeconds = now;
        return now - recent.usedAtRealSeconds > unusedSecondsKept;
    });
    std::erase_if(texturesByName_, [](const auto& entry) { return entry.second.expired(); });
}
