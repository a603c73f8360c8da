/*
 * Gates a duel behind two checks, first the player's energy and then the server's verdict on the
 * opponent. Nothing is sent when the energy is too low.
 */
#include "game/Contest/OpponentCheck.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Contest/Duel.h"
#include "game/Owned/StaminaOrEnergyPillPopup.h"
#include "ui/QuestionPopup.h"

namespace {
enum CheckResult { Fight = 1, OpponentChanged };
}

bool checkDuelEnergy() {
    const bool hasEnergy = player().energy().current >= duelEnergyCost;
    if (!hasEnergy) openPopup<StaminaOrEnergyPillPopup>({StaminaOrEnergyPillPopup::Energy});
    return hasEnergy;
}

void checkOpponentThenFight(Scope& owner, const OpponentCheckOptions& options) {
    if (!checkDuelEnergy()) return;
    // The reply comes later, so the options are copied; the copy still refers to the caller's
    // request type.
    const auto then = [&owner, options](const Json& reply) {
        const int verdict = reply["1"].toInt();
        if (verdict == Fight) options.onFight();
        // Verdicts other than 1 and 2 end here without calling a handler.
        if (verdict != OpponentChanged) return;
        // The question may be answered after its owner is gone, hence the guards.
        openPopup<QuestionPopup>({.text = tr("@StillFight"),
                                  .answers = {{tr("@quxiao"), owner.onlyWhileAlive(options.onChangedOpponentDeclined)},
                                              {tr("@Challenge"), owner.onlyWhileAlive(options.onFight)}}});
    };
    send(owner, options.requestType, options.values, {.then = then});
}
