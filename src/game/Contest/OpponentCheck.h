#pragma once
#include "engine/List.h"
#include "engine/Scope.h"
#include "net/Sender.h"

// What stands before a fight with another player. Who lacks energy is offered some; then the server is asked whether
// the opponent is still who he was, and whether the bags have room for what might be won. Where all is well, or the
// player wants to fight whoever is there now, `fight` comes:
//
//     checkOpponentThenFight(*this, {.request = request::checkArenaRank, .values = {{"acc2", one.account}, {"rank",
//     one.rank}},
//                      .fight = [=, this] { dare(one); }, .changed = [this] { reload(); }});
struct OpponentCheck {
    const RequestType&
        requestType;  // answers "1": 1 all is well, 2 the opponent has changed, 3 bags are full, which are "2"
    List<Json::Entry> values = {};
    Scope::Handler onFight;
    Scope::Handler onOpponentChanged;  // the player would rather look who is there now
};
bool checkDuelEnergy();  // who lacks it is offered some
void checkOpponentThenFight(Scope& owner, const OpponentCheck& check);
