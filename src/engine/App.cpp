/*
 * Opens the window through SDL and drives the game from a single loop. A frame advances time and
 * tasks, passes events on to the scenes, polls for HTTP replies, and then either draws or sleeps
 * until something is due. Pending scene changes are applied between these stages, so that each one
 * works on what the stage before it left behind. Offscreen runs take the same path, but with fixed
 * time steps, few drawings and no idle sleep. All drawing goes through the one renderer, which
 * textures and window must agree on; this sets the order of set-up and tear-down.
 */
#include "engine/App.h"

#include <SDL.h>
#include <SDL_image.h>

#include <chrono>
#include <filesystem>

#include "engine/Clock.h"
#include "engine/GlyphAtlas.h"
#include "engine/HandlerErrors.h"
#include "engine/HttpClient.h"
#include "engine/Log.h"
#include "engine/SceneManager.h"
#include "engine/Settings.h"
#include "engine/TaskScheduler.h"

namespace {

// Game time passes no faster than this in one frame, so that nothing is skipped after a hitch.
constexpr double maxStepSeconds = 0.1;
// A display that lets frames through faster than this is not taken to wait for its refresh.
constexpr double minVsyncFrameSeconds = 1 / 150.0;
// Only frames in which the scene needs a redraw are counted.
constexpr int offscreenFramesPerDrawing = 60;
// The longest idle sleep. It bounds how late the loop gets back to regular work, such as saving
// settings that are due.
constexpr double maxWaitSeconds = 0.25;

// This clock also runs while the device sleeps, unlike std::chrono::steady_clock on some systems.
double monotonicSeconds() {
#ifdef CLOCK_BOOTTIME
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
#else
    using namespace std::chrono;
    return duration<double>(steady_clock::now().time_since_epoch()).count();
#endif
}

// Returns nothing for keys that merely type a character, since text arrives through
// `SDL_TEXTINPUT`. V and A count only together with Ctrl, or Command on a Mac.
std::optional<Key> keyOf(const SDL_Keysym& key) {
    switch (key.sym) {
        case SDLK_ESCAPE:
        case SDLK_AC_BACK:
            return Key::Back;
        case SDLK_RETURN:
        case SDLK_KP_ENTER:
            return Key::Enter;
        case SDLK_BACKSPACE:
            return Key::Backspace;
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
            return key.mod & (KMOD_CTRL | KMOD_GUI) ? std::optional(Key::SelectAll) : std::nullopt;
        default:
            return std::nullopt;
    }
}

// Returns the requested size, scaled down to fit the display.
std::pair<int, int> initialWindowSize(const LaunchOptions& options) {
    // SDL measures a window without its frame, so room for the title bar is set aside from the
    // height.
    constexpr int titleBarHeight = 40;
    SDL_Rect displayArea;
    if (options.isOffscreen || SDL_GetDisplayUsableBounds(0, &displayArea) != 0)
        return {options.windowWidth, options.windowHeight};
    // One factor for both sides keeps the proportions, and 1.0 keeps the window from growing. For
    // 720 x 1280 on a usable area of 1920 x 1040, the height decides: 1000 / 1280 gives 562 x
    // 1000.
    const double scale = std::min({1.0, double(displayArea.w) / options.windowWidth,
                                   double(displayArea.h - titleBarHeight) / options.windowHeight});
    return {int(options.windowWidth * scale), int(options.windowHeight * scale)};
}

// Whether OpenGL runs on the processor, as on machines without a graphics card.
bool usesSoftwareOpenGl(SDL_Renderer* renderer) {
    SDL_RendererInfo info;
    // The OpenGL function below may be called only if SDL draws with OpenGL. The prefix also
    // matches the names of its OpenGL ES renderers.
    if (SDL_GetRendererInfo(renderer, &info) != 0 || !std::string_view(info.name).starts_with("opengl")) return false;
    using GetString = const unsigned char* (*)(unsigned name);
    constexpr unsigned rendererName = 0x1F01;
    // Fetched through SDL, so the program need not link to OpenGL itself. If the function or its
    // answer is null, the text stays empty and the renderer counts as hardware.
    const auto getString = reinterpret_cast<GetString>(SDL_GL_GetProcAddress("glGetString"));
    const unsigned char* const name = getString ? getString(rendererName) : nullptr;
    const std::string_view rendererText = name ? reinterpret_cast<const char*>(name) : "";
    return std::ranges::any_of(
        std::initializer_list<std::string_view>{"llvmpipe", "softpipe", "SwiftShader"},
        [=](std::string_view softwareRenderer) { return rendererText.find(softwareRenderer) != rendererText.npos; });
}

}  // namespace

App::App() {
    const LaunchOptions& options = context().options;
    // This pair of hints turns touches into mouse events but not the reverse, so `handleEvents`
    // needs only the mouse cases for both and gets no tap twice.
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "1");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // The click that activates the window is a tap, too.
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    // SDL picks its video driver when the subsystem starts, so this has to come before
    // `SDL_InitSubSystem`.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, options.isOffscreen ? "dummy" : "");
    if (options.isOffscreen) SDL_SetHint(SDL_HINT_RENDER_DRIVER, "software");
    // Without a display, SDL may choose its driver "offscreen", which shows nothing.
    const bool hasDisplay =
        SDL_InitSubSystem(SDL_INIT_VIDEO) == 0 && std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
    if (!hasDisplay) {
        logError("no display found; use `--offscreen --pilot FILE` to run without one");
        return;
    }
    const auto [width, height] = initialWindowSize(options);
    // Applies only to windows created afterwards.
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);  // Clearing a depth buffer takes a sixth of the time of a frame.
    window_ = SDL_CreateWindow("江湖", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                               SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (window_)
        renderer_ =
            SDL_CreateRenderer(window_, -1, options.isOffscreen ? SDL_RENDERER_SOFTWARE : SDL_RENDERER_PRESENTVSYNC);
    if (renderer_ && usesSoftwareOpenGl(renderer_)) {  // SDL's own software renderer is five times as fast.
        // Keeps SDL from showing the software renderer's picture through the same slow OpenGL.
        SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
        // A window can have only one renderer, so the old one goes first. The emptied pointer
        // makes the next line create the replacement.
        SDL_DestroyRenderer(std::exchange(renderer_, nullptr));
    }
    // Also the fallback if the accelerated renderer could not be created at all.
    if (window_ && !renderer_) renderer_ = SDL_CreateRenderer(window_, -1, SDL_RENDERER_SOFTWARE);
    SDL_RendererInfo info{};
    // Asks the renderer that was finally chosen, as vsync may have been refused and the fallback
    // does not request it.
    hasVsync_ =
        renderer_ && SDL_GetRendererInfo(renderer_, &info) == 0 && (info.flags & SDL_RENDERER_PRESENTVSYNC) != 0;
    if (!renderer_) {
        logError("could not open a window: {}; use `--offscreen` to run without one", SDL_GetError());
        return;
    }
    // SDL may create the window anew for a renderer, so the window's properties are set after that.
    if (!options.isOffscreen) SDL_SetWindowMinimumSize(window_, 320, 427);
    SDL_SetRenderDrawBlendMode(renderer_, SDL_BLENDMODE_BLEND);
    SDL_StopTextInput();  // SDL starts text input by itself on desktops.
    textures().setRenderer(renderer_, 1);
    resizeWindow(width, height);
    // Set last, so that the time taken by the set-up does not count as part of the first frame.
    lastFrameAtMonotonicSeconds_ = monotonicSeconds();
}

// Textures belong to the renderer and the renderer to the window, so they are let go in that
// order. The checks cover a constructor that returned early.
App::~App() {
    textures().setRenderer(nullptr, 1);
    if (renderer_) SDL_DestroyRenderer(renderer_);
    if (window_) SDL_DestroyWindow(window_);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void App::resizeWindow(int width, int height) {
    int currentWidth = 0, currentHeight = 0;
    SDL_GetWindowSize(window_, &currentWidth, &currentHeight);
    // When called for a size event, the window already has this size. Setting it only if it
    // differs keeps one event from causing the next.
    if (currentWidth != width || currentHeight != height) SDL_SetWindowSize(window_, width, height);
    // From here on, width and height are in pixels. On a high-density display, a window 400 wide
    // may have 800 of them.
    SDL_GetRendererOutputSize(renderer_, &width, &height);
    scenes().setWindowSize(width, height);
}

void App::handleBackgroundChange(bool isInBackground) {
    // Repeated events for the same state must not post the notice again.
    if (isInBackground == isInBackground_) return;
    isInBackground_ = isInBackground;
    postNotice(isInBackground ? "app.background" : "app.foreground");
    // Mobile systems may end an app in the background without another event, so this can be the
    // last chance to save.
    if (isInBackground) context().service<Settings>().save();
}

void App::quitIfAllowed() {
    // Without a handler, a close request quits at once.
    if (!mayQuitOnCloseRequest || mayQuitOnCloseRequest()) quit();
}

void App::handleEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        // Mouse positions come in window units and are first scaled to pixels. With a window 400
        // wide and an output of 800, x = 100 becomes pixel 200, which the scenes then convert to
        // their own coordinates.
        const auto toScenePoint = [&](int x, int y) {
            int width = 1, height = 1, outputWidth = 1, outputHeight = 1;
            SDL_GetWindowSize(window_, &width, &height);
            SDL_GetRendererOutputSize(renderer_, &outputWidth, &outputHeight);
            return scenes().pixelToScene(float(x) * float(outputWidth) / float(width),
                                         float(y) * float(outputHeight) / float(height));
        };
        switch (event.type) {
            case SDL_QUIT:
                quitIfAllowed();
                break;
            case SDL_APP_WILLENTERBACKGROUND:
                handleBackgroundChange(true);
                break;
            case SDL_APP_DIDENTERFOREGROUND:
                handleBackgroundChange(false);
                break;
            case SDL_WINDOWEVENT:
                if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
                    resizeWindow(event.window.data1, event.window.data2);
                // The system may have lost the picture although nothing in the scene changed, so
                // the redraw has to be requested here.
                if (event.window.event == SDL_WINDOWEVENT_EXPOSED) Node::sceneNeedsRedraw = true;
                break;
            // The contents of textures may be lost after these events, so none of them can be
            // reused as they are.
            case SDL_RENDER_TARGETS_RESET:
            case SDL_RENDER_DEVICE_RESET:
                textures().invalidateAll();
                break;
            case SDL_MOUSEBUTTONDOWN:
                if (event.button.button == SDL_BUTTON_LEFT)
                    scenes().dispatchTouch(Touch::Phase::Began, toScenePoint(event.button.x, event.button.y));
                break;
            case SDL_MOUSEMOTION:
                // Moves without the left button held are mere hovering, not touches.
                if (event.motion.state & SDL_BUTTON_LMASK)
                    scenes().dispatchTouch(Touch::Phase::Moved, toScenePoint(event.motion.x, event.motion.y));
                break;
            case SDL_MOUSEBUTTONUP:
                if (event.button.button == SDL_BUTTON_LEFT)
                    scenes().dispatchTouch(Touch::Phase::Ended, toScenePoint(event.button.x, event.button.y));
                break;
            case SDL_MOUSEWHEEL:
                scenes().dispatchWheel(toScenePoint(event.wheel.mouseX, event.wheel.mouseY), event.wheel.preciseY);
                break;
            case SDL_KEYDOWN:
                if (const auto key = keyOf(event.key.keysym)) scenes().dispatchKey(*key);
                break;
            case SDL_TEXTINPUT:
                scenes().dispatchTextInput(event.text.text);
                break;
            case SDL_TEXTEDITING:
                scenes().dispatchTextComposition(event.edit.text);
                break;
            default:
                break;
        }
        // Applied after each event and not once per frame, so that a second tap in the same batch
        // meets the scene that the first one led to.
        scenes().applyPendingChangesAndCalls();
    }
}

void App::advanceTime(double elapsedSeconds) {
    // A hitch of 2 seconds advances the game by only 0.1, but time slept on purpose is added to
    // the limit: after an idle sleep of 0.25, an elapsed 0.26 counts in full, and timers stay
    // punctual. In the background game time stands still, while real time is passed on uncut.
    const double gameSeconds = isInBackground_ ? 0 : std::min(elapsedSeconds, maxStepSeconds + lastIdleSleepSeconds_);
    theClock().addElapsedTime(gameSeconds, elapsedSeconds);
    taskScheduler().advanceTasks(gameSeconds, elapsedSeconds);
    scenes().applyPendingChangesAndCalls();
    scenes().advanceFade(gameSeconds);
    // Done at a fixed point between tasks and events, when this loop is not in the middle of
    // calling either.
    context().service<DestroyedNodes>().clear();
    // Measured in real time, so that the clean-up goes on in the background too.
    if (theClock().realSecondsSinceStart() - lastCleanupAtRealSeconds_ > 1) {
        lastCleanupAtRealSeconds_ = theClock().realSecondsSinceStart();
        textures().releaseLongUnused();
        context().service<Settings>().saveIfDue();
    }
}

// Runs one turn of the loop and returns false once quitting was requested. The simulated input
// comes after real events and is settled in the same way.
bool App::runFrame(const std::function<void()>& simulatedInput) {
    const bool isOffscreen = context().options.isOffscreen;
    // Measured from the start of one frame to the start of the next, so drawing and sleeping are
    // included.
    const double frameStart = monotonicSeconds(),
                 elapsedSeconds = frameStart - std::exchange(lastFrameAtMonotonicSeconds_, frameStart);
    // Fixed steps offscreen make the game's progress independent of the speed of the machine.
    advanceTime(isOffscreen ? frameSeconds : elapsedSeconds);
    handleEvents();
    if (simulatedInput) simulatedInput();
    scenes().applyPendingChangesAndCalls();
    // Offscreen frames run faster than real time, so each waits up to the length of a frame for a reply. For replies of
    // stand-in servers, `poll` waits by itself.
    httpClient().poll(isOffscreen && httpClient().hasPendingRequests() ? frameSeconds : 0);
    handlerErrors().postNoticeIfNewErrors();
    scenes().applyPendingChangesAndCalls();
    // Comes after input and replies, which may have started tasks, and before anything is drawn.
    taskScheduler().applyFirstStates();
    scenes().applyPendingChangesAndCalls();
    // Only the idle branch below sets this again, so the extra allowance in `advanceTime` covers
    // the latest sleep alone.
    lastIdleSleepSeconds_ = 0;
    if (isOffscreen) {
        if (Node::sceneNeedsRedraw && ++offscreenFramesSinceDrawing_ >= offscreenFramesPerDrawing) drawFrame();
    } else if (Node::sceneNeedsRedraw && !isInBackground_ && !(SDL_GetWindowFlags(window_) & SDL_WINDOW_MINIMIZED)) {
        drawFrame();
        // With vsync, the display sets the pace, unless it does not wait after all. Otherwise the limit is 60 frames a
        // second.
        const double frameDuration = monotonicSeconds() - frameStart;
        // With vsync, a frame of 0.004 seconds is below 1 / 150, so the display did not wait and
        // the delay fills up the usual frame length. A display with 120 hertz takes about 0.0083
        // seconds and is left alone.
        const double minDuration = hasVsync_ ? minVsyncFrameSeconds : frameSeconds;
        if (frameDuration < minDuration) SDL_Delay(Uint32((frameSeconds - frameDuration) * 1000));
    } else {
        // Also taken while minimised or in the background. `sceneNeedsRedraw` then stays set, so
        // the scene is drawn once the window is back.
        sleepWhileIdle();
        lastIdleSleepSeconds_ = monotonicSeconds() - frameStart;
    }
    return !isQuitting_;
}

void App::runUntilQuit() {
    while (runFrame()) {
    }
}

// Sleeps until there is input, a reply or a timer, so that a still screen needs no processor time.
void App::sleepWhileIdle() {
    // A timer due in 0.1 seconds is waited for exactly, one due in 5 seconds in portions of 0.25.
    // The lower bound of one frame keeps overdue timers from turning the loop into a busy one.
    const double waitSeconds =
        isInBackground_ ? maxWaitSeconds : std::clamp(taskScheduler().secondsUntilDue(), frameSeconds, maxWaitSeconds);
    // Input cannot interrupt the wait for a reply, so that wait is kept to 20 milliseconds.
    // Otherwise SDL wakes up at the first event and, given a null pointer, leaves it in the queue
    // for `handleEvents`.
    if (httpClient().hasPendingRequests())
        httpClient().poll(std::min(waitSeconds, 0.02));
    else
        SDL_WaitEventTimeout(nullptr, int(waitSeconds * 1000));
}

void App::drawFrame() {
    // Cleared before painting, so that a change made while painting still leads to another frame.
    Node::sceneNeedsRedraw = false;
    offscreenFramesSinceDrawing_ = 0;
    ++drawnFrameCount_;
    // Has to happen before the first text of the frame is painted, not between two texts that
    // share the atlas.
    glyphAtlas().clearIfFullOrOutdated();
    SDL_RenderSetClipRect(renderer_, nullptr);
    SDL_SetRenderDrawColor(renderer_, 0x17, 0x15, 0x1c, 255);
    SDL_RenderClear(renderer_);
    painter_.beginFrame(renderer_, scenes().sceneToPixels());
    // A failure while painting is recorded here, so the frame is still ended and shown.
    callAndRecordException([this] { scenes().paintScene(painter_); });
    painter_.endFrame();
    SDL_RenderPresent(renderer_);
}

bool App::saveScreenshot(const std::string& filePath) {
    std::error_code ignored;
    // An error here needs no handling of its own: without the folder, saving fails below and is
    // logged.
    std::filesystem::create_directories(std::filesystem::path(filePath).parent_path(), ignored);
    // Draws even if no redraw is due, because offscreen the last picture may be many frames old.
    drawFrame();
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(renderer_, &width, &height);
    SDL_Surface* pixels = SDL_CreateRGBSurfaceWithFormat(0, width, height, 24, SDL_PIXELFORMAT_RGB24);
    // Each step runs only if the one before it succeeded. The surface is freed in either case, and
    // SDL accepts null there.
    const bool saved =
        pixels && SDL_RenderReadPixels(renderer_, nullptr, SDL_PIXELFORMAT_RGB24, pixels->pixels, pixels->pitch) == 0 &&
        IMG_SavePNG(pixels, filePath.c_str()) == 0;
    if (!saved) logError("could not save the screenshot {}: {}", filePath, SDL_GetError());
    SDL_FreeSurface(pixels);
    return saved;
}
