#include "game/Contest/OpponentCheck.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Contest/Duel.h"
#include "game/Owned/PillPopup.h"
#include "ui/QuestionPopup.h"

namespace {
enum CheckResult { Fight = 1, OpponentChanged };
}

bool checkDuelEnergy() {
    const bool hasEnergy = player().energy().current >= duelEnergyCost;
    if (!hasEnergy) openPopup<PillPopup>({PillPopup::Energy});
    return hasEnergy;
}

void checkOpponentThenFight(Scope& owner, const OpponentCheck& check) {
    if (!checkDuelEnergy()) return;
    const auto then = [&owner, check](const Json& reply) {
        const int verdict = reply["1"].toInt();
        if (verdict == Fight) check.onFight();
        if (verdict != OpponentChanged) return;
        openPopup<QuestionPopup>({.text = tr("@StillFight"),
                                  .answers = {{tr("@quxiao"), owner.onlyWhileAlive(check.onChangedOpponentDeclined)},
                                              {tr("@Challenge"), owner.onlyWhileAlive(check.onFight)}}});
    };
    send(owner, check.requestType, check.values, {.then = then});
}
