#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/Context.h"
#include "engine/Painter.h"

struct SDL_Window;

// The window and the frame loop: clocks, actions, input, network, picture. In this order, what a touch starts is seen
// from its beginning. Offscreen there is no window and each frame is a sixtieth of a second, however long it took.
class App {
public:
    static constexpr double frameSeconds = 1 / 60.0;

    App();
    ~App();
    App(const App&) = delete;

    bool isReady() const { return renderer_; }  // false: no display, and the log says so
    // One turn: returns false once somebody closed the window. Simulated input takes effect at the same point as real
    // input.
    bool runFrame(const std::function<void()>& simulatedInput = {});
    void runUntilQuit();  // until then
    void quit() { isQuitting_ = true; }
    void requestClose();  // as whoever closes the window does: `onCloseRequest` may ask him first
    std::function<bool()> onCloseRequest;

    void resizeWindow(int width, int height);
    void setInBackground(bool isInBackground);  // game time stands still; posts `app.background` and `app.foreground`
    bool isInBackground() const { return isInBackground_; }
    bool saveScreenshot(const std::string& filePath);  // a PNG of what is on the screen now
    void drawFrame();
    int drawnFrameCount() const { return drawnFrameCount_; }
    Painter& painter() { return painter_; }

private:
    void handleEvents();
    void advanceTime(double elapsedSeconds);
    void waitForEvents();

    SDL_Window* window_ = nullptr;
    SDL_Renderer* renderer_ = nullptr;
    Painter painter_;
    double lastFrameAt_ = 0, lastCleanupAt_ = 0, sleptSeconds_ = 0;
    int drawnFrameCount_ = 0, undrawnFrameCount_ = 0;
    bool hasVsync_ = false;  // each picture, until the display is ready for it
    bool isQuitting_ = false, isInBackground_ = false;
};

inline App& app() {
    return context().service<App>();
}
