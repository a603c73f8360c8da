#include "engine/Texture.h"

#include <SDL.h>

#include "engine/Artist.h"
#include "engine/Clock.h"
#include "engine/Log.h"

namespace {

constexpr double keepSeconds = 5;

}  // namespace

Texture::~Texture() {
    if (handle && !screen.expired()) SDL_DestroyTexture(handle);
}

Textures::~Textures() {
    recent_.clear();
}

std::shared_ptr<Texture> Textures::fromSurface(SDL_Surface& pixels) {
    auto texture = std::make_shared<Texture>();
    texture->pixelWidth = pixels.w;
    texture->pixelHeight = pixels.h;
    texture->size = Size{float(pixels.w), float(pixels.h)} * (1 / scale_);
    texture->generation = generation_;
    texture->screen = screen_;
    if (renderer_) {
        texture->handle = SDL_CreateTextureFromSurface(renderer_, &pixels);
        if (texture->handle)
            SDL_SetTextureBlendMode(texture->handle, SDL_BLENDMODE_BLEND);
        else
            logError("No texture of {} x {}: {}", pixels.w, pixels.h, SDL_GetError());
    }
    return texture;
}

std::shared_ptr<Texture> Textures::get(const std::string& name) {
    std::weak_ptr<Texture>& known = known_[name];
    if (auto texture = known.lock(); texture && texture->generation == generation_) return texture;

    Drawn drawn = artist().draw(name, scale_);
    auto texture = drawn.pixels ? fromSurface(*drawn.pixels) : std::make_shared<Texture>();
    texture->size = drawn.size;
    texture->stretch = drawn.stretch;
    texture->name = name;
    known = texture;
    recent_.push_back({texture, theClock().real()});
    return texture;
}

Size Textures::sizeOf(const std::string& name) {
    return artist().sizeOf(name);
}

void Textures::renew(std::shared_ptr<Texture>& texture) {
    if (!texture || texture->generation == generation_ || texture->name.empty()) return;
    texture = get(std::string(texture->name));
}

void Textures::setScreen(SDL_Renderer* renderer, float scale) {
    if (renderer == renderer_ && scale == scale_) return;
    if (renderer != renderer_) screen_ = std::make_shared<char>();
    renderer_ = renderer;
    scale_ = scale;
    ++generation_;
    recent_.clear();
}

void Textures::sweep() {
    const double now = theClock().real();
    std::erase_if(recent_, [&](Recent& recent) {
        if (recent.texture.use_count() > 1) recent.usedAt = now;
        return now - recent.usedAt > keepSeconds;
    });
    std::erase_if(known_, [](const auto& entry) { return entry.second.expired(); });
}

std::size_t Textures::bytes() const {
    std::size_t sum = 0;
    for (const auto& [name, known] : known_)
        if (const auto texture = known.lock()) sum += std::size_t(texture->pixelWidth) * texture->pixelHeight * 4;
    return sum;
}
