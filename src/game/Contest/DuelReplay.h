#pragma once
#include <memory>
#include <string>

#include "data/ItemStack.h"
#include "data/Modes.h"
#include "engine/List.h"
#include "engine/Scope.h"

class Scene;

// A fight with another player that the server has fought already, from the reply that tells it:
//
//     const auto keep = [](const Json& reply) { applyDuelResult(reply); };      // of the answer that brings it
//
//     DuelReplay duelData(reply);                                                     // in the `build` of its screen's
//     entry duelData.leave = [] { navigator().goToScreen(ScreenId::ArenaScreen); }; return makeDuelScene(duelData);
//
// It is played, and then a popup shows how it went: whoever has won turns a card, whoever has lost reads where to grow
// stronger. It can be watched again from there, as often as one likes.
struct DuelReplay {
    struct Side {
        std::string name;
        long long power = 0;
    };
    struct ResultLine {  // one of those that tell what it has brought or cost
        std::string name, value;
    };
    struct ExtraButton {  // beside the usual ones, once the cards are turned
        std::string title;
        std::function<void(Scope& result)> onTap;
        bool leavesBattle = false;  // what the fight has opened is told before
    };

    DuelReplay() = default;
    explicit DuelReplay(const Json& reply);  // fills all that the reply tells

    bool isWon = false;                   // from "1": [1] for a victory
    Json battleRecord;                    // from "2"
    Side player, opponent;                // from "5": {"name1", "attack1", "name2", "attack2"}
    List<ItemStack> cardRewards;          // from "3"; the first one is what the player gets
    List<ItemStack> extraRewards = {};    // what he gets besides, without turning anything
    List<ResultLine> resultLines;         // from "4", and the energy
    List<ExtraButton> extraButtons = {};  // at most two, after a victory
    BattleKind battleKind = BattleKind::ContestBattle;
    Scope::Handler onLeave = {};  // else back to the screen below
};

std::unique_ptr<Scene> makeDuelScene(const DuelReplay& duel);

// Over the screen that asked for it, and back to it, without a popup at the end: any record that was kept.
void replayDuel(const Node& below, const DuelReplay& duel);

inline constexpr int duelEnergyCost = 2;  // what a fight in a contest takes

List<ItemStack> wonCards(const Json& cards);  // what the player gets of them

// What such a fight has changed about the player: what he has won, his level, and the energy that it took.
void applyDuelResult(const Json& reply);
void addContestGains(const List<ItemStack>& items);  // by a fight or its cards: also what only shops there take
