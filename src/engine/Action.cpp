#include "engine/Action.h"

#include <algorithm>
#include <cmath>

#include "engine/Node.h"

namespace {

// From 0 to 1 in a given time. `begin` is told the node when the motion starts, since "by" and "to" count from there.
class Tween : public Motion {
public:
    using Set = std::function<void(Node&, float)>;
    Tween(double seconds, Ease ease, std::function<Set(Node&)> begin)
        : seconds_(seconds), ease_(ease), begin_(std::move(begin)) {}

    double advance(Act& act, double seconds) override {
        if (!set_) set_ = begin_(act.node);
        passed_ += seconds;
        const bool over = passed_ >= seconds_ - 1e-9;  // as for timers: frames never add up exactly
        set_(act.node, over ? 1 : eased(ease_, float(passed_ / seconds_)));
        return over ? std::max(0.0, passed_ - seconds_) : -1;
    }

private:
    double seconds_, passed_ = 0;
    Ease ease_;
    std::function<Set(Node&)> begin_;
    Set set_;
};

Action from(double seconds, Ease ease, std::function<Tween::Set(Node&)> begin) {
    return Action([=] { return std::make_unique<Tween>(seconds, ease, begin); });
}

class Once : public Motion {
public:
    explicit Once(std::function<void(Node&)> what) : what_(std::move(what)) {}
    double advance(Act& act, double seconds) override {
        what_(act.node);
        return seconds;
    }

private:
    std::function<void(Node&)> what_;
};

Action once(std::function<void(Node&)> what) {
    return Action([=] { return std::make_unique<Once>(what); });
}

class Sequence : public Motion {
public:
    explicit Sequence(std::vector<Action> actions) : actions_(std::move(actions)) {}
    double advance(Act& act, double seconds) override {
        for (; next_ < actions_.size(); ++next_, now_.reset()) {
            if (!now_) now_ = actions_[next_].start();
            seconds = now_->advance(act, seconds);
            if (seconds < 0 || act.over()) return seconds;
        }
        return seconds;
    }
    bool cut(Act& act) override {
        bool ends = true;
        for (; next_ < actions_.size(); ++next_, now_.reset()) {
            if (!now_) now_ = actions_[next_].start();
            ends = now_->cut(act) && ends;
        }
        return ends;
    }

private:
    std::vector<Action> actions_;
    std::size_t next_ = 0;
    std::unique_ptr<Motion> now_;
};

class Together : public Motion {
public:
    explicit Together(const std::vector<Action>& actions) {
        for (const Action& action : actions) motions_.push_back(action.start());
    }
    double advance(Act& act, double seconds) override {
        double least = seconds;
        bool going = false;
        for (auto& motion : motions_) {
            if (!motion) continue;
            const double left = motion->advance(act, seconds);
            if (act.over()) return seconds;
            if (left < 0) {
                going = true;
            } else {
                least = std::min(least, left);
                motion.reset();
            }
        }
        return going ? -1 : least;
    }
    bool cut(Act& act) override {
        bool ends = true;
        for (const auto& motion : motions_)
            if (motion) ends = motion->cut(act) && ends;
        return ends;
    }

private:
    std::vector<std::unique_ptr<Motion>> motions_;
};

class Repeat : public Motion {
public:
    Repeat(int times, Action what) : times_(times), what_(std::move(what)) {}
    double advance(Act& act, double seconds) override {
        while (times_ != 0) {
            if (!now_) now_ = what_.start();
            const double left = now_->advance(act, seconds);
            if (left < 0 || act.over()) return left;
            now_.reset();
            if (times_ > 0) --times_;
            if (times_ < 0 && left >= seconds) return -1;  // takes no time: once a frame is enough
            seconds = left;
        }
        return seconds;
    }
    bool cut(Act& act) override {
        const bool ends = !now_ || now_->cut(act);
        return ends && times_ >= 0;
    }

private:
    int times_;  // less than 0: for ever
    Action what_;
    std::unique_ptr<Motion> now_;
};

float mix(float a, float b, float share) {
    return a + (b - a) * share;
}

}  // namespace

Act::Act(Node& on) : node(on), life(on.life().watch()) {}

float eased(Ease ease, float t) {
    switch (ease) {
        case Ease::Linear:
            return t;
        case Ease::In:
            return t * t;
        case Ease::Out:
            return 1 - (1 - t) * (1 - t);
        case Ease::InOut:
            return t < 0.5f ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t);
        case Ease::Back: {
            const float u = t - 1;
            return 1 + 2.7f * u * u * u + 1.7f * u * u;
        }
        case Ease::Bounce: {
            const float k = 7.5625f;
            if (t < 1 / 2.75f) return k * t * t;
            if (t < 2 / 2.75f) return k * (t - 1.5f / 2.75f) * (t - 1.5f / 2.75f) + 0.75f;
            if (t < 2.5f / 2.75f) return k * (t - 2.25f / 2.75f) * (t - 2.25f / 2.75f) + 0.9375f;
            return k * (t - 2.625f / 2.75f) * (t - 2.625f / 2.75f) + 0.984375f;
        }
        case Ease::Elastic:
            return t == 0 || t == 1 ? t : std::pow(2.f, -10 * t) * std::sin((t * 10 - 0.75f) * 2 * float(M_PI) / 3) + 1;
    }
    return t;
}

Action moveTo(double seconds, Point to, Ease ease) {
    return from(seconds, ease, [=](Node& node) -> Tween::Set {
        return [=, start = node.position()](Node& n, float share) { n.setPosition(start + (to - start) * share); };
    });
}

// Adds to wherever the node is, so that two of them may run together.
Action moveBy(double seconds, Point by, Ease ease) {
    return from(seconds, ease, [=](Node&) -> Tween::Set {
        return [=, done = 0.f](Node& n, float share) mutable {
            n.setPosition(n.position() + by * (share - done));
            done = share;
        };
    });
}

Action scaleTo(double seconds, float scale, Ease ease) {
    return scaleTo(seconds, scale, scale, ease);
}

Action scaleTo(double seconds, float x, float y, Ease ease) {
    return from(seconds, ease, [=](Node& node) -> Tween::Set {
        return [=, fromX = node.scaleX(), fromY = node.scaleY()](Node& n, float share) {
            n.setScale(mix(fromX, x, share), mix(fromY, y, share));
        };
    });
}

Action rotateTo(double seconds, float clockwise, Ease ease) {
    return from(seconds, ease, [=](Node& node) -> Tween::Set {
        return [=, start = node.rotation()](Node& n, float share) { n.setRotation(mix(start, clockwise, share)); };
    });
}

Action fadeTo(double seconds, float opacity, Ease ease) {
    return from(seconds, ease, [=](Node& node) -> Tween::Set {
        return [=, start = node.opacity()](Node& n, float share) { n.setOpacity(mix(start, opacity, share)); };
    });
}

Action tintTo(double seconds, Color color, Ease ease) {
    return from(seconds, ease, [=](Node& node) -> Tween::Set {
        return [=, start = node.color()](Node& n, float share) {
            const auto part = [&](std::uint8_t a, std::uint8_t b) {
                return std::uint8_t(std::lround(mix(a, b, share)));
            };
            n.setColor(
                {part(start.r, color.r), part(start.g, color.g), part(start.b, color.b), part(start.a, color.a)});
        };
    });
}

Action tween(double seconds, std::function<void(Node&, float)> set, Ease ease) {
    return from(seconds, ease, [=](Node&) -> Tween::Set { return set; });
}

Action wait(double seconds) {
    return from(seconds, Ease::Linear, [](Node&) -> Tween::Set { return [](Node&, float) {}; });
}

Action call(std::function<void()> what) {
    return once([what = std::move(what)](Node&) { what(); });
}
Action show() {
    return once([](Node& node) { node.setVisible(true); });
}
Action hide() {
    return once([](Node& node) { node.setVisible(false); });
}
Action removeSelf() {
    return once([](Node& node) { node.remove(); });
}

Action repeat(int times, Action what) {
    return Action([=] { return std::make_unique<Repeat>(std::max(0, times), what); });
}
Action forever(Action what) {
    return Action([=] { return std::make_unique<Repeat>(-1, what); });
}
Action inSequence(std::vector<Action> actions) {
    return Action([actions = std::move(actions)] { return std::make_unique<Sequence>(actions); });
}
Action atOnce(std::vector<Action> actions) {
    return Action([actions = std::move(actions)] { return std::make_unique<Together>(actions); });
}
