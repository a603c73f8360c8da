#pragma once
#include <memory>
#include <string>

#include "data/ItemStack.h"
#include "data/Modes.h"
#include "engine/List.h"
#include "engine/Scope.h"

class Scene;

// A fight against another player that the server has already decided. It is shown as a battle, followed by a popup with
// the result: the winner turns over a card with a reward, and the loser sees ways to become stronger. The screen of
// such a battle is built from the reply:
//     Duel duel(reply);
//     duel.leaveBattleOverride = [] { navigator().goToScreen(ScreenId::ArenaScreen); };
//     return makeDuelScene(duel);
// The handler `updateModels` of the request has to call `applyDuelResult(reply)`.
struct Duel {
    struct NameAndPower {
        std::string name;
        long long power = 0;
    };
    // An entry of the result, such as prestige and "+5".
    struct ResultLine {
        std::string name, value;
    };
    // A button of the result that appears after a victory, in addition to the usual ones.
    struct VictoryButton {
        std::string title;
        std::function<void(Scope& result)> onTap;
        // Newly unlocked features are announced before the button's action.
        bool announcesFeaturesFirst = false;
    };

    Duel() = default;
    explicit Duel(const Json& reply);

    bool isWon = false;
    Json battleRecord;
    NameAndPower player, opponent;
    // The player gets only the first one. The others are shown on the remaining cards.
    List<ItemStack> wonCardRewardThenOthers;
    // The player gets these rewards without turning over a card.
    List<ItemStack> extraRewards = {};
    List<ResultLine> resultLines;
    // At most two buttons are shown.
    List<VictoryButton> extraVictoryButtons = {};
    BattleKind battleKind = BattleKind::ContestBattle;
    // Without it, leaving the battle returns to the screen below.
    Scope::Handler leaveBattleOverride = {};
};

std::unique_ptr<Scene> makeDuelScene(const Duel& duel);

// Shows a recorded duel above the screen of `opener`, without a result at the end.
void replayDuelWithoutResult(const Node& opener, const Duel& duel);

// Each fight in a contest costs this much energy.
inline constexpr int duelEnergyCost = 2;

// The player gets only the first of the cards.
List<ItemStack> wonCardRewardIfAny(const Json& cards);

// Adds the rewards, the new level and the cost of a duel to the player's data.
void applyDuelResult(const Json& reply);
// Also updates currencies that are spent only in the shops of contests.
void addContestGains(const List<ItemStack>& items);
