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

// Plays the way a person does: by what is on the screen. A thing is named by its name in the layout or by a text that
// stands there; an exact text wins over a part of a longer one. Every command waits a little for a screen that is still
// moving; one that cannot be carried out throws a `Failure` that tells what there was instead.
class Pilot {
public:
    struct Failure : std::runtime_error {
        using runtime_error::runtime_error;
    };

    // Where pictures go, and whether it is told what cannot be read on them.
    explicit Pilot(std::string screenshotFolder = "shots", bool checksReadability = false);
    ~Pilot();
    void
    enableFlickerReports();  // from now on, each place that blinks or jumps is printed, with a picture of its frames

    // Of several: the one at that height. What lies further down a list is scrolled to.
    void tap(std::string_view nameOrText, std::string_view besideNameOrText = {});
    void expectVisible(std::string_view nameOrText) { waitUntilVisible(nameOrText, defaultTimeoutSeconds); }
    void waitUntilVisible(std::string_view nameOrText, double timeoutSeconds);
    void expectGone(std::string_view nameOrText);
    void typeText(const std::string& text);
    void drag(Point from, Point to);
    void turnWheel(float steps);  // in the middle of the screen; more than 0 is away from the user
    void pressBack();
    void wait(double seconds);
    void resizeWindow(int pixelWidth, int pixelHeight);
    void saveScreenshot(const std::string& fileName);
    void startRecording(const std::string& folder,
                        int frameInterval);  // saves each so many-th frame there, until `cut`
    void stopRecording();
    void expectLogged(std::string_view text);  // it was logged
    void touchRandomly(int touchCount);        // anywhere

    // Another command, for what only this program can do.
    void addCommand(const std::string& name, std::function<void(Pilot& pilot, std::string_view rest)> handler);

    void runCommand(std::string_view line);   // any of these, as scripts write them
    bool runScript(const std::string& path);  // a whole script; false after the first failure, which goes to stderr

    bool isVisible(std::string_view nameOrText) const;  // now
    std::string screenDescription() const;              // all names and texts that can be seen

private:
    static constexpr double defaultTimeoutSeconds = 2;

    template <class F>
    bool runFramesUntil(double timeoutSeconds, const F& condition);
    bool scrollUntilFound(const std::function<const Node*()>& findNode);
    void runFrame(const std::function<void()>& input = {});
    void reportNewFlicker();
    void performTouch(ScreenPoint from, ScreenPoint to, int frameCount);
    [[noreturn]] void fail(const std::string& reason) const;

    struct Recording {
        std::string folder;
        int frameInterval = 1, frameCount = 0;  // frames
    };

    std::string screenshotFolder_;
    std::string scriptName_, currentCommand_;  // that are carried out
    bool checksReadability_;
    std::optional<Recording> recording_;
    std::unique_ptr<class FlickerWatch> flickerWatch_;
    std::map<std::string, std::function<void(Pilot& pilot, std::string_view rest)>, std::less<>> customCommands_;
    Random random_;
    double lastTouchAt_ = -1;  // when, in real time
};
