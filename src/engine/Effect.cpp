#include "engine/Effect.h"

#include <algorithm>
#include <cmath>

#include "engine/Figure.h"
#include "engine/Log.h"
#include "engine/Painter.h"
#include "engine/Random.h"
#include "engine/Texture.h"

namespace {

// The same number from -1 to 1 for the same question, so that a picture among hundreds needs no memory of its own.
float chance(unsigned seed, unsigned copy, unsigned trait) {
    unsigned mixed = seed + copy * 0x9e3779b9u + trait * 0x85ebca6bu;
    mixed = (mixed ^ mixed >> 16) * 0x7feb352du;
    mixed = (mixed ^ mixed >> 15) * 0x846ca68bu;
    return float((mixed ^ mixed >> 16) & 0xffffff) / float(0x7fffff) - 1;
}

}  // namespace

// One layer of a figure, at one moment of a movement.
class Sprites : public Node {
public:
    Sprites(std::shared_ptr<const Figure> figure, const Layer& layer, bool loops, Point spread)
        : figure_(std::move(figure)), layer_(layer), spread_(spread), seed_(unsigned(theRandom().between(0, 1 << 30))), loops_(loops) {
        setZ(layer.z);
    }
    void setSpread(Point spread) { spread_ = spread; }
    void show(double time) {
        time_ = time;
        changed();
    }

protected:
    void draw(Painter& painter) override {
        if (layer_.picture.empty()) return;
        double time = time_;
        if (!loops_) {
            if (time < layer_.from || time > layer_.to) return;
            time = (time - layer_.from) / (layer_.to - layer_.from);
        }
        if (!texture_)
            texture_ = textures().get(layer_.picture);
        else
            textures().renew(texture_);
        for (int copy = 0; copy < layer_.copies; ++copy) drawCopy(painter, copy, time);
    }

private:
    void drawCopy(Painter& painter, int copy, double time) {
        const double set = double(layer_.over) * copy / layer_.copies;
        const double lived = (time - set) / layer_.life, round = std::floor(std::min(lived, loops_ ? lived : layer_.again ? lived : 0.0));
        if (!loops_ && (lived < 0 || (layer_.again ? set + (round + 1) * layer_.life > 1.001 : lived > 1))) return;
        const float now = float(lived - round);
        const unsigned seed = seed_ + unsigned(int(round)) * 7919u;
        const auto at = [&](Trait trait, float when) {
            const auto i = std::size_t(trait);
            const float value = layer_.course.at(trait, when);
            const float more = layer_.step[i] * float(copy) + (layer_.vary[i] != 0 ? layer_.vary[i] * chance(seed, unsigned(copy), unsigned(i)) : 0);
            return trait < Trait::Reach || trait == Trait::Turn ? value + more : value * (1 + more);
        };
        const float fade = std::clamp(at(Trait::Fade, now), 0.f, 1.f);
        if (fade <= 0.004f) return;
        const auto place = [&](float when) {
            Point p{at(Trait::X, when) * spread_.x, at(Trait::Y, when) * spread_.y};
            if (const float reach = at(Trait::Reach, when); reach != 0) {
                const float angle = at(Trait::Angle, when) * float(M_PI) / 180;
                p = p + Point{std::sin(angle) * reach * spread_.x, std::cos(angle) * reach * layer_.flat * spread_.y};
            }
            return p;
        };
        const Point p = place(now);
        float turn = at(Trait::Turn, now);
        if (layer_.ahead) {
            const Point way = now < 0.98f ? place(now + 0.02f) - p : p - place(now - 0.02f);
            if (way != Point{}) turn += std::atan2(way.x, way.y) * 180 / float(M_PI);
        }
        const float scale = at(Trait::Scale, now);
        const float width = texture_->size.width * scale * at(Trait::Wide, now);
        const float height = texture_->size.height * scale * at(Trait::High, now);
        const float head = std::clamp(at(Trait::Head, now), 0.f, 1.f), tail = std::clamp(at(Trait::Tail, now), 0.f, head);
        if (width == 0 || height == 0 || head <= tail) return;

        const auto mixed = [&](std::uint8_t a, std::uint8_t b) { return std::uint8_t(float(a) + float(b - a) * now); };
        const Color &first = layer_.color, &last = layer_.later;
        const Color color{mixed(first.r, last.r), mixed(first.g, last.g), mixed(first.b, last.b), std::uint8_t(fade * 255 + 0.5f)};
        if (turn == 0) return paint(painter, p, {width, height}, tail, head, color);
        const float angle = -turn * float(M_PI) / 180, cos = std::cos(angle), sin = std::sin(angle);
        const Painter::State before = painter.enter({cos, sin, -sin, cos, p.x, p.y}, {}, 255, false);
        paint(painter, {}, {width, height}, tail, head, color);
        painter.leave(before);
    }

    // From one share of the width to another. An end inside the picture runs out softly, like a brush.
    void paint(Painter& painter, Point at, Size size, float tail, float head, Color color) const {
        const auto piece = [&](float from, float to, float strength) {
            painter.image(*texture_, {at.x + size.width * (from - layer_.pivot.x), at.y - size.height * layer_.pivot.y, size.width * (to - from), size.height},
                          {from, 0, to - from, 1}, color.withAlpha(std::uint8_t(float(color.a) * strength)));
        };
        constexpr int steps = 6;
        const float soft = std::min({0.16f, (head - tail) / 2, 48 / std::abs(size.width)}), first = tail > 0 ? tail + soft : 0, last = head < 1 ? head - soft : 1;
        for (int i = 0; i < steps; ++i) {
            const float from = float(i) / steps, to = float(i + 1) / steps, strength = (from + to) / 2;
            if (tail > 0) piece(tail + soft * from, tail + soft * to, strength);
            if (head < 1) piece(head - soft * to, head - soft * from, strength);
        }
        if (last > first) piece(first, last, 1);
    }

    std::shared_ptr<const Figure> figure_;  // keeps the layer
    const Layer& layer_;
    std::shared_ptr<Texture> texture_;
    Point spread_;
    unsigned seed_;
    bool loops_;
    double time_ = 0;
};

// A movement that a scope plays.
class Playing : public Motion {
public:
    Playing(std::string name, int index, const Play& how) : name_(std::move(name)), index_(index), speed_(how.speed > 0 ? how.speed : 1), loop_(how.loop) {
        for (const auto& [event, tell] : how.events) due_.push_back({event, 0, tell});
    }
    ~Playing() override {
        if (effect_ && effect_->player_ == this) effect_->player_ = nullptr;
    }

    double advance(Act& act, double seconds) override {
        if (!begun_) begin(act.node);
        if (!effect_ || effect_->player_ != this) {  // another has taken over
            tellRest(act);
            return seconds;
        }
        double left = seconds * speed_;
        while (true) {
            const double until = time_ + left;
            while (told_ < due_.size() && due_[told_].at <= until) {
                const Due& due = due_[told_++];
                effect_->show(round_ + due.at / length_);
                due.tell();
                if (act.over()) return 0;
            }
            if (until < length_) {
                time_ = until;
                effect_->show(round_ + time_ / length_);
                return -1;
            }
            left = until - length_;
            if (!loops_) {
                effect_->show(1);
                return left / speed_;
            }
            time_ = 0;
            told_ = 0;
            ++round_;
        }
    }

    bool cut(Act& act) override {
        if (!loops_) tellRest(act);
        return !loops_;
    }

private:
    struct Due {
        std::string event;
        double at;
        std::function<void()> tell;
    };

    void begin(Node& node) {
        begun_ = true;
        auto* effect = dynamic_cast<Effect*>(&node);
        if (!effect) return logMissing("only effects can play the movement \"{}\"", name_);
        const auto& movements = effect->figure_->movements;
        auto found = std::find_if(movements.begin(), movements.end(), [&](const Movement& m) { return m.name == name_; });
        if (name_.empty()) found = movements.begin() + std::clamp(index_, 0, int(movements.size()) - 1);
        if (found == movements.end()) {
            logMissing("the effect {} has no movement \"{}\"", effect->name(), name_);
            found = movements.begin();
        }
        const Movement& movement = *found;
        const bool known = name_.empty() || movement.name == name_;
        loops_ = loop_.value_or(movement.loop && known);
        length_ = known ? movement.seconds : std::min(movement.seconds, 0.5f);
        std::vector<Due> due;
        for (const Due& wanted : due_) {
            const std::size_t before = due.size();
            for (const Movement::Event& event : movement.events)
                if (event.name == wanted.event) due.push_back({wanted.event, std::min<double>(event.at, length_), wanted.tell});
            if (due.size() == before) due.push_back({wanted.event, length_, wanted.tell});
        }
        std::stable_sort(due.begin(), due.end(), [](const Due& a, const Due& b) { return a.at < b.at; });
        due_ = std::move(due);
        effect_ = *effect;
        effect->player_ = this;
        effect->begin(movement, loops_);
    }

    void tellRest(Act& act) {
        while (told_ < due_.size() && !act.silenced()) due_[told_++].tell();
    }

    std::string name_;
    int index_;
    double speed_, length_ = 1, time_ = 0;
    std::optional<bool> loop_;
    std::vector<Due> due_;  // in the order of their times
    std::size_t told_ = 0;
    int round_ = 0;
    bool begun_ = false, loops_ = false;
    Ref<Effect> effect_;
};

// What a figure does by itself while nobody plays it.
class Resting : public Motion {
public:
    explicit Resting(Effect& effect) : effect_(effect), time_(theRandom().between(0.0, 1.0)) {}  // neighbours out of step

    double advance(Act&, double seconds) override {
        const Movement& first = effect_.figure_->movements.front();
        if (effect_.player_ || !effect_.rests_) {
            time_ = 0;
            return -1;
        }
        if (effect_.movement_ != &first) effect_.begin(first, true);
        time_ += seconds / first.seconds;
        effect_.show(time_);
        return -1;
    }

private:
    Effect& effect_;
    double time_;
};

Action play(std::string movement, Play how) {
    return Action([=] { return std::make_unique<Playing>(movement, 0, how); }, "movement");
}

Action play(int movement, Play how) {
    return Action([=] { return std::make_unique<Playing>("", movement, how); }, "movement");
}

Effect::Effect(const std::string& name) : Effect(figures().get(name)) { setName(name); }

Effect::Effect(std::shared_ptr<const Figure> figure) : figure_(std::move(figure)), body_(make<Node>()) {
    setAnchor({0.5f, 0.5f});
    setSize(figure_->size * figure_->scale);
    if (!figure_->movements.front().loop) return;
    begin(figure_->movements.front(), true);
    run(*this, Action([this] { return std::make_unique<Resting>(*this); }));
}

std::string Effect::words() const { return figure_->word; }

void Effect::begin(const Movement& movement, bool loops) {
    movement_ = &movement;
    loops_ = loops;
    rests_ = !movement.stays;
    for (const Ref<Sprites>& old : sprites_)
        if (old) old->remove();
    sprites_.clear();
    if (!body_) return;
    for (const Layer& layer : movement.layers)
        sprites_.push_back(body_->add(std::make_unique<Sprites>(figure_, layer, loops, spread())));
    show(0);
}

void Effect::show(double time) {
    if (!body_) return;
    const Course& body = movement_->body;
    const float now = float(loops_ ? time - std::floor(time) : time), scale = figure_->scale * body.at(Trait::Scale, now);
    const Point by{body.at(Trait::X, now) * (mirrored_ ? -1 : 1), body.at(Trait::Y, now)};
    body_->setPosition(Point{size().width / 2, size().height / 2} + by * figure_->scale);
    body_->setScale(scale * body.at(Trait::Wide, now) * (mirrored_ ? -1 : 1), scale * body.at(Trait::High, now));
    body_->setRotation(body.at(Trait::Turn, now) * (mirrored_ ? -1 : 1));
    body_->setOpacity(body.at(Trait::Fade, now) * 255);
    for (const Ref<Sprites>& sprites : sprites_)
        if (sprites) sprites->show(time);
}

// How much wider and higher the figure is than it was drawn.
Point Effect::spread() const {
    return {size().width / figure_->scale / figure_->drawn.width, size().height / figure_->scale / figure_->drawn.height};
}

Node& Effect::part(const std::string& name, int z) {
    if (!body_) body_ = make<Node>();
    for (const auto& child : body_->children())
        if (child->name() == name && child->z() == z) return *child;
    const auto found = figure_->parts.find(name);
    if (found == figure_->parts.end()) logMissing("the effect {} has no part \"{}\"", this->name(), name);
    Node& part = body_->make<Node>();
    part.setName(name);
    part.setZ(z);
    placeParts();
    return part;
}

void Effect::placeParts() {
    for (const auto& child : body_->children()) {
        const auto found = figure_->parts.find(child->name());
        if (found != figure_->parts.end()) child->setPosition({found->second.x * spread().x, found->second.y * spread().y});
        if (!child->name().empty()) child->setScale(mirrored_ ? -1 : 1, 1);
    }
}

void Effect::setMirrored(bool mirrored) {
    mirrored_ = mirrored;
    onSize();
}

void Effect::onSize() {
    if (!body_) return;
    body_->setPosition({size().width / 2, size().height / 2});
    for (const Ref<Sprites>& sprites : sprites_)
        if (sprites) sprites->setSpread(spread());
    placeParts();
}

Effect& showEffect(Scope& scope, Node& parent, const std::string& name, Show how) {
    const bool placed = how.at || how.from;
    Effect& effect = parent.add(std::make_unique<Effect>(name),
                                {.at = how.at, .from = placed ? how.from : Point{0.5f, 0.5f}, .z = how.z});
    effect.setScale(how.scale);
    effect.every(0, [&effect, watch = scope.watch()] {
        if (!watch()) effect.remove();
    });
    scope.run(effect, play(0, {.speed = how.speed, .loop = how.loop, .events = std::move(how.events)}),
              [shown = Ref<Effect>(effect), done = std::move(how.done)] {
                  if (shown) shown->remove();
                  if (done) done();
              });
    return effect;
}
