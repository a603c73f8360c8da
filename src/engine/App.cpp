#include "engine/App.h"

#include <SDL.h>
#include <SDL_image.h>

#include <chrono>
#include <filesystem>

#include "engine/Carefully.h"
#include "engine/Clock.h"
#include "engine/Glyphs.h"
#include "engine/Http.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "engine/Stage.h"
#include "engine/Tasks.h"

namespace {

constexpr double longestStep = 0.1;           // after a hitch, the game goes on from where it was
constexpr double fastestDisplay = 1 / 150.0;  // seconds between its pictures
constexpr int framesPerDrawing = 60;          // offscreen nobody watches
constexpr double longestWait = 0.25;

// Goes on while the phone sleeps.
double now() {
#ifdef CLOCK_BOOTTIME
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
#else
    using namespace std::chrono;
    return duration<double>(steady_clock::now().time_since_epoch()).count();
#endif
}

std::optional<Key> keyOf(const SDL_Keysym& key) {
    switch (key.sym) {
        case SDLK_ESCAPE:
        case SDLK_AC_BACK:
            return Key::Back;
        case SDLK_RETURN:
        case SDLK_KP_ENTER:
            return Key::Enter;
        case SDLK_BACKSPACE:
            return Key::Erase;
        case SDLK_DELETE:
            return Key::Delete;
        case SDLK_LEFT:
            return Key::Left;
        case SDLK_RIGHT:
            return Key::Right;
        case SDLK_UP:
            return Key::Up;
        case SDLK_DOWN:
            return Key::Down;
        case SDLK_PAGEUP:
            return Key::PageUp;
        case SDLK_PAGEDOWN:
            return Key::PageDown;
        case SDLK_HOME:
            return Key::Home;
        case SDLK_END:
            return Key::End;
        case SDLK_TAB:
            return Key::Tab;
        case SDLK_v:
            return key.mod & (KMOD_CTRL | KMOD_GUI) ? std::optional(Key::Paste) : std::nullopt;
        case SDLK_a:
            return key.mod & (KMOD_CTRL | KMOD_GUI) ? std::optional(Key::MarkAll) : std::nullopt;
        default:
            return std::nullopt;
    }
}

// As asked for, but never taller or wider than the display has room.
std::pair<int, int> windowSize(const Options& options) {
    constexpr int titleBar = 40;
    SDL_Rect room;
    if (options.offscreen || SDL_GetDisplayUsableBounds(0, &room) != 0) return {options.width, options.height};
    const double share = std::min({1.0, double(room.w) / options.width, double(room.h - titleBar) / options.height});
    return {int(options.width * share), int(options.height * share)};
}

// Whether the processor draws what OpenGL is told, as on machines without a graphics card.
bool isDrawnByProcessor(SDL_Renderer* renderer) {
    SDL_RendererInfo info;
    if (SDL_GetRendererInfo(renderer, &info) != 0 || !std::string_view(info.name).starts_with("opengl")) return false;
    using GetString = const unsigned char* (*)(unsigned name);
    constexpr unsigned rendererName = 0x1F01;
    const auto getString = reinterpret_cast<GetString>(SDL_GL_GetProcAddress("glGetString"));
    const unsigned char* const name = getString ? getString(rendererName) : nullptr;
    const std::string_view drawnBy = name ? reinterpret_cast<const char*>(name) : "";
    return std::ranges::any_of(std::initializer_list<std::string_view>{"llvmpipe", "softpipe", "SwiftShader"},
                               [=](std::string_view one) { return drawnBy.find(one) != drawnBy.npos; });
}

}  // namespace

App::App() {
    const Options& options = context().options;
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "1");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // a click that brings the window to the front counts, too
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    SDL_SetHint(SDL_HINT_VIDEODRIVER, options.offscreen ? "dummy" : "");
    if (options.offscreen) SDL_SetHint(SDL_HINT_RENDER_DRIVER, "software");
    // Where there is no display, SDL may take a driver that shows nothing.
    const bool display =
        SDL_InitSubSystem(SDL_INIT_VIDEO) == 0 && std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
    if (!display) {
        logError("There is no display; `--offscreen --pilot FILE` plays without one.");
        return;
    }
    const auto [width, height] = windowSize(options);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);  // clearing it would take a sixth of the time of a frame
    window_ = SDL_CreateWindow("江湖", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                               SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (window_)
        renderer_ =
            SDL_CreateRenderer(window_, -1, options.offscreen ? SDL_RENDERER_SOFTWARE : SDL_RENDERER_PRESENTVSYNC);
    if (renderer_ && isDrawnByProcessor(renderer_)) {  // SDL draws the same with a fifth of the work
        SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
        SDL_DestroyRenderer(std::exchange(renderer_, nullptr));
    }
    if (window_ && !renderer_) renderer_ = SDL_CreateRenderer(window_, -1, SDL_RENDERER_SOFTWARE);
    SDL_RendererInfo info{};
    waitsForDisplay_ =
        renderer_ && SDL_GetRendererInfo(renderer_, &info) == 0 && (info.flags & SDL_RENDERER_PRESENTVSYNC) != 0;
    if (!renderer_) {
        logError("No window could be opened ({}); `--offscreen` runs without one.", SDL_GetError());
        return;
    }
    if (!options.offscreen) SDL_SetWindowMinimumSize(window_, 320, 427);  // a renderer may have made the window anew
    SDL_SetRenderDrawBlendMode(renderer_, SDL_BLENDMODE_BLEND);  // shades; only the software renderer does so unasked
    SDL_StopTextInput();                                         // desktops start with it
    textures().setScreen(renderer_, 1);
    resize(width, height);
    last_ = now();
}

App::~App() {
    textures().setScreen(nullptr, 1);
    if (renderer_) SDL_DestroyRenderer(renderer_);
    if (window_) SDL_DestroyWindow(window_);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void App::resize(int width, int height) {
    int have = 0, high = 0;
    SDL_GetWindowSize(window_, &have, &high);
    if (have != width || high != height) SDL_SetWindowSize(window_, width, height);
    SDL_GetRendererOutputSize(renderer_, &width, &height);
    stage().setWindow(width, height);
}

void App::setBackground(bool background) {
    if (background == background_) return;
    background_ = background;
    post(background ? "app.background" : "app.foreground");
    if (background) context().service<Settings>().flush();
}

void App::close() {
    if (!mayClose || mayClose()) quit();
}

void App::handleEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        const auto point = [&](int x, int y) {
            int width = 1, height = 1, pixelsWide = 1, pixelsHigh = 1;
            SDL_GetWindowSize(window_, &width, &height);
            SDL_GetRendererOutputSize(renderer_, &pixelsWide, &pixelsHigh);
            return stage().fromPixels(float(x) * float(pixelsWide) / float(width),
                                      float(y) * float(pixelsHigh) / float(height));
        };
        switch (event.type) {
            case SDL_QUIT:
                close();
                break;
            case SDL_APP_WILLENTERBACKGROUND:
                setBackground(true);
                break;
            case SDL_APP_DIDENTERFOREGROUND:
                setBackground(false);
                break;
            case SDL_WINDOWEVENT:
                if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) resize(event.window.data1, event.window.data2);
                if (event.window.event == SDL_WINDOWEVENT_EXPOSED) Node::anythingChanged = true;
                break;
            case SDL_RENDER_TARGETS_RESET:
            case SDL_RENDER_DEVICE_RESET:
                textures().setScreen(nullptr, 1);
                textures().setScreen(renderer_, stage().scale());
                break;
            case SDL_MOUSEBUTTONDOWN:
                if (event.button.button == SDL_BUTTON_LEFT)
                    stage().touch(Touch::Phase::Began, point(event.button.x, event.button.y));
                break;
            case SDL_MOUSEMOTION:
                if (event.motion.state & SDL_BUTTON_LMASK)
                    stage().touch(Touch::Phase::Moved, point(event.motion.x, event.motion.y));
                break;
            case SDL_MOUSEBUTTONUP:
                if (event.button.button == SDL_BUTTON_LEFT)
                    stage().touch(Touch::Phase::Ended, point(event.button.x, event.button.y));
                break;
            case SDL_MOUSEWHEEL:
                stage().wheel(point(event.wheel.mouseX, event.wheel.mouseY), event.wheel.preciseY);
                break;
            case SDL_KEYDOWN:
                if (const auto key = keyOf(event.key.keysym)) stage().key(*key);
                break;
            case SDL_TEXTINPUT:
                stage().typed(event.text.text);
                break;
            case SDL_TEXTEDITING:
                stage().composing(event.edit.text);
                break;
            default:
                break;
        }
        stage().settle();
    }
}

void App::update(double seconds) {
    const double game = background_ ? 0 : std::min(seconds, longestStep + slept_);
    theClock().advance(game, seconds);
    tasks().step(game, seconds);
    stage().settle();
    stage().step(game);
    context().service<Graveyard>().clear();
    if (theClock().real() - tidied_ > 1) {
        tidied_ = theClock().real();
        textures().sweep();
        context().service<Settings>().tick();
    }
}

bool App::frame(const std::function<void()>& simulatedInput) {
    const bool offscreen = context().options.offscreen;
    const double time = now(), passed = time - std::exchange(last_, time);
    update(offscreen ? stepped : passed);
    handleEvents();
    if (simulatedInput) simulatedInput();
    stage().settle();
    // For the stand-in servers stepped time stands still, and ahead of others it does not run either.
    http().pump(offscreen && http().busy() ? stepped : 0);
    mistakes().deliver();
    stage().settle();
    tasks().takeFirstPoses();
    stage().settle();
    slept_ = 0;
    if (offscreen) {
        if (Node::anythingChanged && ++undrawn_ >= framesPerDrawing) draw();
    } else if (Node::anythingChanged && !background_ && !(SDL_GetWindowFlags(window_) & SDL_WINDOW_MINIMIZED)) {
        draw();
        // A display that makes us wait sets the pace. Otherwise there are 60 frames a second at most.
        const double took = now() - time, least = waitsForDisplay_ ? fastestDisplay : stepped;
        if (took < least) SDL_Delay(Uint32((stepped - took) * 1000));
    } else {
        waitForMore();
        slept_ = now() - time;
    }
    return !quitting_;
}

void App::run() {
    while (frame()) {
    }
}

// Sleeps until there is input, an answer or a timer, so that a still screen costs nothing.
void App::waitForMore() {
    const double due = background_ ? longestWait : std::clamp(tasks().due(), stepped, longestWait);
    if (http().busy())
        http().pump(std::min(due, 0.02));
    else
        SDL_WaitEventTimeout(nullptr, int(due * 1000));
}

void App::draw() {
    Node::anythingChanged = false;
    undrawn_ = 0;
    ++drawn_;
    glyphs().tidy();
    SDL_RenderSetClipRect(renderer_, nullptr);
    SDL_SetRenderDrawColor(renderer_, 0x17, 0x15, 0x1c, 255);
    SDL_RenderClear(renderer_);
    painter_.begin(renderer_, stage().view());
    carefully([this] { stage().paint(painter_); });
    painter_.end();
    SDL_RenderPresent(renderer_);
}

bool App::screenshot(const std::string& file) {
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(file).parent_path(), ignored);
    draw();
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(renderer_, &width, &height);
    SDL_Surface* pixels = SDL_CreateRGBSurfaceWithFormat(0, width, height, 24, SDL_PIXELFORMAT_RGB24);
    const bool saved =
        pixels && SDL_RenderReadPixels(renderer_, nullptr, SDL_PIXELFORMAT_RGB24, pixels->pixels, pixels->pitch) == 0 &&
        IMG_SavePNG(pixels, file.c_str()) == 0;
    if (!saved) logError("No screenshot in {}: {}", file, SDL_GetError());
    SDL_FreeSurface(pixels);
    return saved;
}
