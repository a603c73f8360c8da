#pragma once
#include "engine/List.h"
#include "engine/Scope.h"
#include "net/Sender.h"

// The checks before a duel: the player needs enough energy, and the server confirms that the opponent is still the same
// and that the bags have enough space. If the opponent has changed, the player can fight the new one.
//     checkOpponentThenFight(*this, {.requestType = request::checkArenaRank,
//                                    .values = {{"acc2", opponent.account}, {"rank", opponent.position}},
//                                    .onFight = [=, this] { fight(opponent); },
//                                    .onChangedOpponentDeclined = [this] { refetch(); }});
struct OpponentCheckOptions {
    // The reply's key "1" is 1 if the fight can begin, 2 if the opponent has changed, and 3 if the bags in "2" are
    // full.
    const RequestType& requestType;
    List<Json::Entry> values = {};
    Scope::Handler onFight;
    // This is called if the player declines to fight the new opponent.
    Scope::Handler onChangedOpponentDeclined;
};
bool checkDuelEnergy();
void checkOpponentThenFight(Scope& owner, const OpponentCheckOptions& options);
