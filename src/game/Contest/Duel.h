#pragma once
#include <memory>
#include <string>

#include "data/Modes.h"
#include "data/Reward.h"
#include "engine/List.h"
#include "engine/Scope.h"

class Scene;

// A fight with another player that the server has fought already, from the reply that tells it:
//
//     const auto keep = [](const Value& reply) { settleDuel(reply); };      // of the answer that brings it
//
//     Duel duel(reply);                                                     // in the `build` of its screen's entry
//     duel.leave = [] { navigator().changeState(GAME_STATE::STATE_ARENA); };
//     return duelScene(duel);
//
// It is played, and then a popup shows how it went: whoever has won turns a card, whoever has lost reads where to grow
// stronger. It can be watched again from there, as often as one likes.
struct Duel {
    struct Side {
        std::string name;
        long long power = 0;
    };
    struct Line {  // one of those that tell what it has brought or cost
        std::string name, value;
    };
    struct Button {  // beside the usual ones, once the cards are turned
        std::string title;
        std::function<void(Scope& result)> what;
        bool leaves = false;  // what the fight has opened is told before
    };

    Duel() = default;
    explicit Duel(const Value& reply);  // fills all that the reply tells

    bool won = false;           // from "1": [1] for a victory
    Value record;               // from "2"
    Side self, other;           // from "5": {"name1", "attack1", "name2", "attack2"}
    List<Reward> cards;         // from "3"; the first one is what the player gets
    List<Reward> things = {};   // what he gets besides, without turning anything
    List<Line> lines;           // from "4", and the energy
    List<Button> buttons = {};  // at most two, after a victory
    BattleKind kind = BattleKind::ARENA_FUBEN;
    Scope::Handler leave = {};  // else back to the screen below
};

std::unique_ptr<Scene> duelScene(const Duel& duel);

// Over the screen that asked for it, and back to it, without a popup at the end: any record that was kept.
void watchDuel(const Node& over, const Duel& duel);

inline constexpr int duelEnergy = 2;  // what a fight in a contest takes

List<Reward> turned(const Value& cards);  // what the player gets of them

// What such a fight has changed about the player: what he has won, his level, and the energy that it took.
void settleDuel(const Value& reply);
void wonInContest(const List<Reward>& things);  // by a fight or its cards: also what only shops there take
