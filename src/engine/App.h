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
    static constexpr double stepped = 1 / 60.0;

    App();
    ~App();
    App(const App&) = delete;

    bool ready() const { return renderer_; }  // false: no display, and the log says so
    // One turn: returns false once somebody closed the window. Simulated input takes effect at the same point as real
    // input.
    bool frame(const std::function<void()>& simulatedInput = {});
    void run();  // until then
    void quit() { quitting_ = true; }
    void close();  // as whoever closes the window does: `mayClose` may ask him first
    std::function<bool()> mayClose;

    void resize(int width, int height);
    void setBackground(bool background);  // game time stands still; posts `app.background` and `app.foreground`
    bool inBackground() const { return background_; }
    bool screenshot(const std::string& file);  // a PNG of what is on the screen now
    void draw();
    int drawnFrames() const { return drawn_; }
    Painter& painter() { return painter_; }

private:
    void handleEvents();
    void update(double seconds);
    void waitForMore();

    SDL_Window* window_ = nullptr;
    SDL_Renderer* renderer_ = nullptr;
    Painter painter_;
    double last_ = 0, tidied_ = 0, slept_ = 0;
    int drawn_ = 0, undrawn_ = 0;
    bool waitsForDisplay_ = false;  // each picture, until the display is ready for it
    bool quitting_ = false, background_ = false;
};

inline App& app() {
    return context().service<App>();
}
