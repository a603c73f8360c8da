#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/Scope.h"

struct Figure;
struct Movement;
class Sprites;

// How a movement is played.
struct Play {
    float speed = 1;
    std::optional<bool> loop;                             // else as the effect has it
    std::map<std::string, std::function<void()>> events;  // each comes, at the latest just before the end
};

// An action for effects: one of their movements, by its name or its number. It takes the place of the one before.
//   run(card, play("attack", {.events = {{"atkEff", [this] { land(); }}}}), [this] { next(); });
Action play(std::string movement, Play how = {});
Action play(int movement = 0, Play how = {});

// An animated figure by its name: a slash, a burst of coins, a battle card. assets/effects says how each looks and
// moves. Scopes play its movements; one that begins with a loop does that by itself while nobody plays another. A name
// can carry words for the figure: "stamp?word=胜".
class Effect : public Widget {
public:
    explicit Effect(const std::string& name);

    // Goes along with a part of the figure. What is added to it does so too, and is drawn by this z among the figure's
    // own pictures, which have 0 where nothing else is said.
    Node& part(const std::string& name, int z = 1);
    void setMirrored(bool mirrored);  // what was added stays readable

    std::string words() const override;

protected:
    explicit Effect(std::shared_ptr<const Figure> figure);
    void onEnter() override;
    void onSize() override;

private:
    friend class Playing;
    friend class Resting;
    void begin(const Movement& movement, bool loops);
    void show(double time);  // 1 is the end of the movement; a loop goes on beyond it
    Point spread() const;
    void placeParts();

    std::shared_ptr<const Figure> figure_;
    const Movement* movement_ = nullptr;
    Ref<Node> body_;                     // moves as a whole
    std::vector<Ref<Sprites>> sprites_;  // of this movement
    const void* player_ = nullptr;       // the movement under way
    bool loops_ = false, rests_ = true, mirrored_ = false;
};

// Where and how `showEffect` plays.
struct Show {
    std::optional<Point> at, from;  // as for any node; else the parent's middle
    int z = 0;
    float scale = 1, speed = 1;
    bool loop = false;  // stays until it is removed
    std::function<void()> done;
    std::map<std::string, std::function<void()>> events;
};

// The common case: an effect that plays once, leaves the tree, then calls back. It goes with the scope.
Effect& showEffect(Scope& scope, Node& parent, const std::string& name, Show how = {});
