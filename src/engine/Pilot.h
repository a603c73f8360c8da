#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/Geometry.h"
#include "engine/Random.h"

class Node;

// Plays the game like a person, for tests and scripts. Nodes are found by their name in the layout or by their text; an
// exact match has priority over a part of a longer text. Each command waits up to two seconds until it is possible, and
// then throws a `Failure` that describes the screen.
class Pilot {
public:
    struct Failure : std::runtime_error {
        using runtime_error::runtime_error;
    };

    // If `checksReadability` is true, each screenshot prints the texts on it that are hard to read.
    explicit Pilot(std::string screenshotFolder = "shots", bool checksReadability = false);
    ~Pilot();
    void enableFlickerReports();  // Prints each area that blinks or jumps, and saves a picture of the frames.

    // Scrolls lists if necessary. If several nodes match, `besideNameOrText` selects the one at the height of another
    // node; otherwise the topmost one is tapped.
    void tap(std::string_view nameOrText, std::string_view besideNameOrText = {});
    void expectVisible(std::string_view nameOrText) { waitUntilVisible(nameOrText, defaultTimeoutSeconds); }
    void waitUntilVisible(std::string_view nameOrText, double timeoutSeconds);
    void expectGone(std::string_view nameOrText);
    void typeText(const std::string& text);
    void drag(Point from, Point to);
    void turnWheelAtCenter(float stepsUp);
    void pressBack();
    void wait(double realSeconds);
    void resizeWindow(int pixelWidth, int pixelHeight);
    void settleAndSaveScreenshot(const std::string& fileName);
    // Saves a picture of one frame in `frameInterval`.
    void startRecordingScreenshots(const std::string& screenshotSubfolder, int frameInterval);
    void stopRecordingScreenshots();
    void expectLogged(std::string_view text);
    void touchRandomly(int touchCount);

    // Adds a command to the script language. `arguments` is the rest of the line.
    void addCommand(const std::string& name, std::function<void(Pilot& pilot, std::string_view arguments)> handler);

    void runCommand(std::string_view line);  // Runs one line of a script.
    // Prints the first failure to stderr and returns false. With `checksReadability`, only errors of the script itself
    // end it; other failures are printed and count as success.
    bool runScript(const std::string& path);

    bool isVisible(std::string_view nameOrText) const;
    std::string screenDescription() const;  // Lists the names and texts of all visible nodes.

private:
    static constexpr double defaultTimeoutSeconds = 2;

    template <class F>
    bool runFramesUntil(double timeoutSeconds, const F& condition);
    bool scrollUntilFound(const std::function<const Node*()>& findNode);
    void runFrame(const std::function<void()>& input = {});
    void findAndReportFlicker();
    void performTouch(ScenePoint from, ScenePoint to, int frameCount);
    [[noreturn]] void fail(const std::string& reason) const;

    struct ScreenRecording {
        std::string screenshotSubfolder;
        int frameInterval = 1, elapsedFrames = 0;
    };

    std::string screenshotFolder_;
    std::string scriptFileStem_, currentCommand_;
    bool checksReadability_;
    std::optional<ScreenRecording> screenRecording_;
    std::unique_ptr<class FlickerWatch> flickerWatch_;
    std::map<std::string, std::function<void(Pilot& pilot, std::string_view arguments)>, std::less<>> customCommands_;
    Random random_;
    double lastTouchEndedAtRealSeconds_ = -1;  // See `Clock::realSecondsSinceStart`.
};
