#include "engine/Scope.h"

#include <algorithm>

#include "engine/Carefully.h"
#include "engine/Tasks.h"

namespace {

struct Timer : Task {
    Timer(Scope::Watch watching, Node* on, Timing when, double seconds, bool again, Scope::Handler handler)
        : Task(std::move(watching), on, when),
          interval(seconds),
          left(seconds),
          repeats(again),
          what(std::move(handler)) {}

    bool step(double game, double real) override {
        if (stopped) return false;
        left -= timing.real ? real : game * (host ? host->speedInAll() : 1);
        while (left <= 1e-9) {
            if (!repeats) {
                what();
                return false;
            }
            left += interval;
            const bool onceAFrame = timing.real || interval <= 0;
            if (onceAFrame) left = std::max(left, interval <= 0 ? 0 : 1e-6);
            what();
            if (stopped || !watch()) return false;
            if (onceAFrame) break;
        }
        return true;
    }
    double due() const override { return std::max(0.0, left); }

    double interval, left;
    bool repeats;
    Scope::Handler what;
};

struct Asked : Act {
    Asked(Node& on, const Scope::Watch& watching) : Act(on), watch(watching) {}
    bool silenced() const override { return !watch(); }
    const Scope::Watch& watch;
};

struct Performance : Task {
    Performance(Scope::Watch watching, Node* on, Timing when, Node& node, const Action& action, Scope::Handler handler)
        : Task(std::move(watching), on, when),
          act(node, watch),
          target(node),
          motion(action.start()),
          done(std::move(handler)),
          channel(action.channel()) {}

    bool step(double game, double) override {
        if (!act.over() && !hasEnded) {
            if (!mayMove()) return true;
            hasBegun = true;
            if (motion->advance(act, game * target->speedInAll()) < 0 && !act.over()) return true;
        }
        if (act.over() && !motion->cut(act)) return false;
        if (done && watch()) done();
        return false;
    }
    void takeFirstPose() override {
        if (hasBegun || act.over() || !mayMove()) return;
        hasBegun = true;
        hasEnded = motion->advance(act, 0) >= 0;  // the next step reports it
    }
    bool mayMove() const { return target->entered() || timing.whileCovered; }
    double due() const override { return 0; }
    void stop() override { act.stopped = true; }
    const Node* actor() const override { return target.get(); }

    Asked act;
    Ref<Node> target;
    std::unique_ptr<Motion> motion;
    Scope::Handler done;
    std::string channel;
    bool hasBegun = false, hasEnded = false;
};

}  // namespace

void Running::stop() {
    if (const auto task = task_.lock()) task->stop();
}

bool Running::going() const {
    const auto task = task_.lock();
    return task && !task->stopped && task->watch();
}

Running Scope::every(double seconds, Handler what, Timing timing) {
    return Running(tasks().start(std::make_shared<Timer>(watch(), host_, timing, seconds, true, std::move(what))));
}

Running Scope::after(double seconds, Handler what, Timing timing) {
    return Running(tasks().start(std::make_shared<Timer>(watch(), host_, timing, seconds, false, std::move(what))));
}

Running Scope::run(Node& node, const Action& action, Handler done, Timing timing) {
    if (!action.channel().empty())
        for (const auto& task : tasks().all())
            if (auto* other = dynamic_cast<Performance*>(task.get()))
                if (other->target.get() == &node && other->channel == action.channel()) other->stop();
    auto task = std::make_shared<Performance>(watch(), host_, timing, node, action, std::move(done));
    // A movement of an effect takes its first pose now: its first step may come only after the next picture.
    if (!action.channel().empty()) task->motion->advance(task->act, 0);
    return Running(tasks().start(std::move(task)));
}

void Scope::stop(Node& node) {
    for (const auto& task : tasks().all())
        if (auto* run = dynamic_cast<Performance*>(task.get()))
            if (run->target.get() == &node && run->watch.scope.lock() == alive_) run->stop();
}

void Scope::listen(std::string notice, std::function<void(const std::any&)> what) {
    notices().listen(std::move(notice), watch(), host_, std::move(what));
}

void post(const std::string& notice, const std::any& what) {
    notices().post(notice, what);
}

bool Task::awake() const {
    if (!host) return true;
    return host->entered() || (timing.whileCovered && host->everEntered());
}

std::weak_ptr<Task> Tasks::start(std::shared_ptr<Task> task) {
    tasks_.push_back(task);
    return task;
}

// What a handler starts waits for the next frame; what it ends is passed over at once.
void Tasks::step(double game, double real) {
    const std::size_t count = tasks_.size();
    std::size_t kept = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const std::shared_ptr<Task> task = tasks_[i];
        bool stays = false;
        carefully([&] { stays = task->watch() && (!task->awake() || task->step(game, real)); });
        if (stays) tasks_[kept++] = task;
    }
    tasks_.erase(tasks_.begin() + std::ptrdiff_t(kept), tasks_.begin() + std::ptrdiff_t(count));
}

void Tasks::takeFirstPoses() {
    const std::size_t count = tasks_.size();  // an action may start others
    for (std::size_t i = 0; i < count; ++i) {
        const std::shared_ptr<Task> task = tasks_[i];
        carefully([&] {
            if (task->watch() && task->awake()) task->takeFirstPose();
        });
    }
}

double Tasks::due() const {
    double least = std::numeric_limits<double>::infinity();
    for (const auto& task : tasks_)
        if (task->watch() && task->awake()) least = std::min(least, task->due());
    return least;
}

bool Tasks::moves(const Node& node) const {
    return std::any_of(tasks_.begin(), tasks_.end(), [&](const auto& task) {
        const Node* actor = task->watch() && task->awake() ? task->actor() : nullptr;
        return actor && node.isWithin(*actor);
    });
}

bool Notices::isGone(const std::shared_ptr<Listener>& listener) {
    return !listener->watch();
}

void Notices::listen(std::string notice, Scope::Watch watch, Node* host, std::function<void(const std::any&)> what) {
    auto& listeners = listeners_[std::move(notice)];
    std::erase_if(listeners, isGone);
    listeners.push_back(std::make_shared<Listener>(Listener{std::move(watch), host, std::move(what), {}, false}));
}

void Notices::post(const std::string& notice, const std::any& what) {
    const auto found = listeners_.find(notice);
    if (found == listeners_.end()) return;
    std::erase_if(found->second, isGone);
    const auto now = found->second;
    for (const auto& listener : now) {
        if (!listener->watch()) continue;
        if (!listener->host || listener->host->entered()) {
            carefully([&] { listener->what(what); });
        } else {
            listener->waiting = what;
            if (!std::exchange(listener->waits, true)) waiting_.push_back(listener);
        }
    }
}

void Notices::deliverWaiting() {
    for (const auto& listener : std::exchange(waiting_, {})) {
        if (!listener->watch()) continue;
        if (!listener->host->entered()) {
            waiting_.push_back(listener);
            continue;
        }
        listener->waits = false;
        const std::any what = std::move(listener->waiting);
        carefully([&] { listener->what(what); });
    }
}
