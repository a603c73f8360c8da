#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/Context.h"
#include "engine/Painter.h"

struct SDL_Window;

// The window and the frame loop. Each frame advances the time and all actions, handles input and server replies, and
// draws the screen. Offscreen there is no window, and each frame lasts `frameSeconds` of game time however long it
// took.
class App {
public:
    static constexpr double frameSeconds = 1 / 60.0;

    App();
    ~App();
    App(const App&) = delete;

    bool isReady() const { return renderer_; }  // Without a display this is false, and the log has the reason.
    // Returns false after `quit`. Simulated input takes effect at the same point of the frame as real input.
    bool runFrame(const std::function<void()>& simulatedInput = {});
    void runUntilQuit();
    void quit() { isQuitting_ = true; }
    // Does what closing the window does: quits unless `mayQuitOnCloseRequest` returns false.
    void quitIfAllowed();
    std::function<bool()> mayQuitOnCloseRequest;

    void resizeWindow(int width, int height);
    // Game time stands still in the background. Posts the notices `app.background` and `app.foreground`.
    void handleBackgroundChange(bool isInBackground);
    bool isInBackground() const { return isInBackground_; }
    bool saveScreenshot(const std::string& filePath);  // The file is a PNG.
    void drawFrame();
    int drawnFrameCount() const { return drawnFrameCount_; }
    Painter& painter() { return painter_; }

private:
    void handleEvents();
    void advanceTime(double elapsedSeconds);
    void sleepWhileIdle();

    SDL_Window* window_ = nullptr;
    SDL_Renderer* renderer_ = nullptr;
    Painter painter_;
    double lastFrameAtMonotonicSeconds_ = 0, lastCleanupAtRealSeconds_ = 0, lastIdleSleepSeconds_ = 0;
    int drawnFrameCount_ = 0, offscreenFramesSinceDrawing_ = 0;
    bool hasVsync_ = false;
    bool isQuitting_ = false, isInBackground_ = false;
};

inline App& app() {
    return context().service<App>();
}
