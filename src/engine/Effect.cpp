#include "engine/Effect.h"

#include <algorithm>
#include <cmath>

#include "engine/Figure.h"
#include "engine/Log.h"
#include "engine/Painter.h"
#include "engine/Random.h"
#include "engine/Stage.h"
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
    Sprites(std::shared_ptr<const Figure> figure, const Layer& layer, bool loops)
        : figure_(std::move(figure)), layer_(layer), seed_(unsigned(theRandom().between(0, 1 << 30))), loops_(loops) {
        setZ(layer.z);
    }
    void fit(Point spread, bool mirrored) {
        spread_ = spread;
        backwards_ = mirrored && layer_.picture.find("glyph=") != std::string::npos;  // so that it reads forwards
    }
    void show(double time) {
        time_ = time;
        changed();
    }

protected:
    void draw(Painter& painter) override {
        double time = time_;
        if (!loops_) {
            if (time < layer_.from || time > layer_.to) return;
            time = (time - layer_.from) / (layer_.to - layer_.from);
        }
        if (texture_)
            textures().renew(texture_);
        else if (!layer_.picture.empty())
            texture_ = textures().get(layer_.picture);
        for (int copy = 0; copy < layer_.copies; ++copy) drawCopy(painter, copy, time);
    }

private:
    struct Copy {
        int number;
        unsigned seed;
    };

    void drawCopy(Painter& painter, int number, double time) {
        const double born = double(layer_.over) * number / layer_.copies, age = (time - born) / layer_.life;
        const double lives = loops_ || layer_.again ? std::floor(age) : 0;  // those behind it
        const bool inTime = !layer_.again || born + (lives + 1) * layer_.life < 1.001;
        if (!loops_ && (age < 0 || age - lives > 1 || !inTime)) return;
        const Copy copy{number, seed_ + unsigned(int(lives)) * 7919u};
        const float now = float(age - lives);

        const float fade = std::clamp(value(copy, Trait::Fade, now), 0.f, 1.f);
        const float head = std::clamp(value(copy, Trait::Head, now), 0.f, 1.f);
        const float tail = std::clamp(value(copy, Trait::Tail, now), 0.f, head);
        const float scale = value(copy, Trait::Scale, now);
        const Size own = texture_ ? texture_->size : Size{1, 1};
        const Size size{own.width * scale * value(copy, Trait::Wide, now) * (backwards_ ? -1 : 1),
                        own.height * scale * value(copy, Trait::High, now)};
        if (fade < 0.02f || head <= tail || size.width == 0 || size.height == 0) return;

        const Point at = place(copy, now);
        float turn = value(copy, Trait::Turn, now);
        if (layer_.ahead) {
            const Point way = now < 0.98f ? place(copy, now + 0.02f) - at : at - place(copy, now - 0.02f);
            if (way != Point{}) turn += std::atan2(way.x, way.y) * 180 / float(M_PI);
        }
        const auto mixed = [&](std::uint8_t a, std::uint8_t b) { return std::uint8_t(float(a) + float(b - a) * now); };
        const Color &first = layer_.color, &last = layer_.later;
        const Color color{mixed(first.r, last.r), mixed(first.g, last.g), mixed(first.b, last.b),
                          std::uint8_t(fade * 255 + 0.5f)};
        if (turn == 0) return paint(painter, at, size, tail, head, color);
        const float angle = -turn * float(M_PI) / 180, cos = std::cos(angle), sin = std::sin(angle);
        const Painter::State before = painter.enter({cos, sin, -sin, cos, at.x, at.y}, {}, 255, false);
        paint(painter, {}, size, tail, head, color);
        painter.leave(before);
    }

    // Places and angles differ by so many points or degrees, everything else by a share of itself.
    float value(const Copy& copy, Trait trait, float now) const {
        const auto i = std::size_t(trait);
        float more = layer_.step[i] * float(copy.number);
        if (layer_.vary[i] != 0) more += layer_.vary[i] * chance(copy.seed, unsigned(copy.number), unsigned(i));
        const float here = layer_.course.at(trait, now);
        return trait < Trait::Reach ? here + more : here * (1 + more);
    }

    Point place(const Copy& copy, float now) const {
        Point at{value(copy, Trait::X, now), value(copy, Trait::Y, now)};
        if (const float reach = value(copy, Trait::Reach, now); reach != 0) {
            const float angle = value(copy, Trait::Angle, now) * float(M_PI) / 180;
            at = at + Point{std::sin(angle) * reach, std::cos(angle) * reach * layer_.flat};
        }
        return {at.x * spread_.x, at.y * spread_.y};
    }

    // From one share of the width to another. An end inside the picture runs out softly, like a brush.
    void paint(Painter& painter, Point at, Size size, float tail, float head, Color color) const {
        const auto piece = [&](float from, float to, float strength) {
            const Color shade = color.withAlpha(std::uint8_t(float(color.a) * strength));
            const Rect place{at.x + size.width * (from - layer_.pivot.x), at.y - size.height * layer_.pivot.y,
                             size.width * (to - from), size.height};
            if (texture_)
                painter.image(*texture_, place, {from, 0, to - from, 1}, shade);
            else
                painter.fill(place, shade);
        };
        const float soft = std::min({0.16f, (head - tail) / 2, 48 / std::abs(size.width)});
        const int steps = std::clamp(int(soft * std::abs(size.width) / 12), 1, 4);
        const float first = tail > 0 ? tail + soft : 0, last = head < 1 ? head - soft : 1;
        for (int i = 0; i < steps; ++i) {
            const float from = float(i) / float(steps), to = float(i + 1) / float(steps), strength = (from + to) / 2;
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
    bool loops_, backwards_ = false;
    double time_ = 0;
};

// A movement that a scope plays.
class Playing : public Motion {
public:
    Playing(std::string name, int index, const Play& how)
        : name_(std::move(name)), index_(index), speed_(how.speed > 0 ? how.speed : 1), loop_(how.loop) {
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
        if (seconds <= 0) return -1;  // its first pose is shown, and no event has its time yet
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
        auto found =
            std::find_if(movements.begin(), movements.end(), [&](const Movement& m) { return m.name == name_; });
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
                if (event.name == wanted.event)
                    due.push_back({wanted.event, std::min<double>(event.at, length_), wanted.tell});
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
    // By chance, so that neighbours are out of step.
    explicit Resting(Effect& effect) : effect_(effect), time_(theRandom().between(0.0, 1.0)) {}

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

Effect::Effect(const std::string& name) : Effect(figures().get(name)) {
    setName(name);
}

Effect::Effect(std::shared_ptr<const Figure> figure) : figure_(std::move(figure)), body_(make<Node>()) {
    setAnchor({0.5f, 0.5f});
    setSize(figure_->fillsScreen ? stage().size() : figure_->size * figure_->scale);
    if (!figure_->movements.front().loop) return;
    begin(figure_->movements.front(), true);
    run(*this, Action([this] { return std::make_unique<Resting>(*this); }));
}

std::string Effect::words() const {
    return figure_->word;
}

void Effect::begin(const Movement& movement, bool loops) {
    movement_ = &movement;
    loops_ = loops;
    rests_ = !movement.stays;
    for (const Ref<Sprites>& old : sprites_)
        if (old) old->remove();
    sprites_.clear();
    if (!body_) return;
    for (const Layer& layer : movement.layers) {
        Sprites& sprites = body_->make<Sprites>(figure_, layer, loops);
        sprites.fit(spread(), mirrored_);
        sprites_.push_back(sprites);
    }
    show(0);
}

void Effect::show(double time) {
    if (!body_) return;
    const Course& body = movement_->body;
    const float now = float(loops_ ? time - std::floor(time) : time);
    const float scale = figure_->scale * body.at(Trait::Scale, now);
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
    return {size().width / figure_->scale / figure_->drawn.width,
            size().height / figure_->scale / figure_->drawn.height};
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
        if (found != figure_->parts.end())
            child->setPosition({found->second.x * spread().x, found->second.y * spread().y});
        if (!child->name().empty()) child->setScale(mirrored_ ? -1 : 1, 1);
    }
}

void Effect::setMirrored(bool mirrored) {
    mirrored_ = mirrored;
    onSize();
}

// It may have been made for a scene of another shape.
void Effect::onEnter() {
    if (figure_->fillsScreen) setSize(stage().room());
}

void Effect::onSize() {
    if (!body_) return;
    body_->setPosition({size().width / 2, size().height / 2});
    for (const Ref<Sprites>& sprites : sprites_)
        if (sprites) sprites->fit(spread(), mirrored_);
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
