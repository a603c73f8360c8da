// Draws pictures into one PNG file: pictures sheet.png [scale] [background] [name …]
// Without names it draws all pictures that assets/pictures describes by their exact name. The name "\n" begins a new
// line.
#include <SDL.h>
#include <SDL_image.h>
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <map>
#include <string>
#include <vector>

#include "engine/PictureRenderer.h"

int main(int count, char** words) {
    if (count < 2) {
        fmt::print("pictures sheet.png [scale] [background, as #e9d8b1] [name …]\n");
        return 1;
    }
    Context context{LaunchOptions{.isOffscreen = true}};
    const float scale = count > 2 ? std::strtof(words[2], nullptr) : 1;
    // Skips the leading "#", so "#e9d8b1" is read as the hexadecimal number e9d8b1.
    const Uint32 ground = count > 3 ? Uint32(std::strtoul(words[3] + 1, nullptr, 16)) : 0x8a7a62;
    // With fewer than four words both ends of the range are the same, which leaves the list empty.
    std::vector<std::string> names(words + std::min(count, 4), words + count);
    if (names.empty()) {
        for (const auto& [name, says] : pictureRenderer().catalog().exactDescriptions()) names.push_back(name);
        std::sort(names.begin(), names.end());
    }

    struct Placed {
        RenderedPicture drawn;
        SDL_Rect at;
    };
    std::vector<Placed> all;
    // At scale 1 the gap is 10 and the width 1400; at scale 2 they are 20 and 2560.
    const int gap = int(std::lround(10 * scale)), width = std::max(1400, int(std::lround(1280 * scale)));
    int x = gap, y = gap, tall = 0, used = 0;
    std::vector<std::pair<double, std::string>> slow;
    double sum = 0;
    for (const std::string& name : names) {
        // Compares with two characters, a backslash and an n, as a shell passes them on.
        if (name == "\\n") {
            x = gap, y += tall + gap, tall = 0;
            continue;
        }
        const auto start = std::chrono::steady_clock::now();
        RenderedPicture drawn = pictureRenderer().render(name, scale);
        const double taken =
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
        sum += taken;
        slow.emplace_back(taken, name);
        const int w = drawn.pixels->w, h = drawn.pixels->h;
        // The first picture of a row stays even if it is too wide, since a new row would give it
        // no more room.
        if (x > gap && x + w + gap > width) x = gap, y += tall + gap, tall = 0;
        all.push_back({std::move(drawn), {x, y, w, h}});
        x += w + gap;
        // x already includes the gap after the picture, so the sheet ends with a margin and is no
        // wider than its longest row.
        used = std::max(used, x);
        tall = std::max(tall, h);
    }
    const SurfacePtr sheet(SDL_CreateRGBSurfaceWithFormat(0, used, y + tall + gap, 32, SDL_PIXELFORMAT_ARGB8888));
    SDL_FillRect(sheet.get(), nullptr, 0xff000000 | ground);
    // SDL writes the clipped rectangle back into at, so the elements cannot be const.
    for (Placed& one : all) SDL_BlitSurface(one.drawn.pixels.get(), nullptr, sheet.get(), &one.at);
    IMG_SavePNG(sheet.get(), words[1]);
    // Sorting through reverse iterators puts the slowest first.
    std::sort(slow.rbegin(), slow.rend());
    fmt::print("{} pictures in {:.1f} ms; the slowest:\n", all.size(), sum);
    for (std::size_t i = 0; i < std::min<std::size_t>(12, slow.size()); ++i)
        fmt::print("{:8.2f} ms  {}\n", slow[i].first, slow[i].second);
}
