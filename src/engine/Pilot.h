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
    explicit Pilot(std::string shots = "shots", bool eye = false);
    ~Pilot();
    void reportFlicker();  // from now on, each place that blinks or jumps is printed, with a picture of its frames

    // Of several: the one at that height. What lies further down a list is scrolled to.
    void tap(std::string_view what, std::string_view beside = {});
    void see(std::string_view what) { until(what, patience); }
    void until(std::string_view what, double seconds);
    void gone(std::string_view what);
    void type(const std::string& text);
    void drag(Point from, Point to);
    void wheel(float steps);  // in the middle of the screen; more than 0 is away from the user
    void back();
    void wait(double seconds);
    void size(int width, int height);
    void shot(const std::string& file);
    void film(const std::string& folder, int every);  // saves each so many-th frame there, until `cut`
    void cut();
    void log(std::string_view text);  // it was logged
    void monkey(int touches);         // anywhere

    // Another command, for what only this program can do.
    void teach(const std::string& name, std::function<void(Pilot& pilot, std::string_view rest)> carryOut);

    void command(std::string_view line);  // any of these, as scripts write them
    bool run(const std::string& file);    // a whole script; false after the first failure, which goes to stderr

    bool sees(std::string_view what) const;  // now
    std::string screen() const;              // all names and texts that can be seen

private:
    static constexpr double patience = 2;

    template <class F>
    bool within(double seconds, const F& happens);
    bool bringToLight(const std::function<const Node*()>& wanted);
    void frame(const std::function<void()>& input = {});
    void lookForFlicker();
    void touch(ScreenPoint from, ScreenPoint to, int frames);
    [[noreturn]] void fail(const std::string& why) const;

    struct Film {
        std::string folder;
        int every = 1, passed = 0;  // frames
    };

    std::string shots_;
    std::string script_, command_;  // that are carried out
    bool eye_;
    std::optional<Film> film_;
    std::unique_ptr<class FlickerWatch> flickerWatch_;
    std::map<std::string, std::function<void(Pilot& pilot, std::string_view rest)>, std::less<>> taught_;
    Random random_;
    double touched_ = -1;  // when, in real time
};
