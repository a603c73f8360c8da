/*
 * Starts a duel only if the player has enough energy and the server's answer allows it, and
 * otherwise offers pills or asks again.
 */
#include "game/Contest/DuelGate.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Contest/Duel.h"
#include "game/Owned/PillBox.h"
#include "ui/Ask.h"

namespace {
enum Verdict { Fight = 1, OpponentChanged };
}

bool hasDuelEnergy() {
    const bool has = player().energy().now >= duelEnergy;
    if (!has) openPopup<PillBox>({PillBox::Energy});
    return has;
}

void passGate(Scope& asking, const DuelGate& gate) {
    if (!hasDuelEnergy()) return;
    const auto then = [&asking, gate](const Value& reply) {
        // Fight starts at once. OpponentChanged lets the player choose between `changed` and
        // fighting anyway, and other verdicts do nothing.
        const int verdict = reply["1"].toInt();
        if (verdict == Fight) gate.fight();
        if (verdict != OpponentChanged) return;
        openPopup<Ask>(
            {.text = tr("@StillFight"),
             .answers = {{tr("@quxiao"), asking.guard(gate.changed)}, {tr("@Challenge"), asking.guard(gate.fight)}}});
    };
    send(asking, gate.request, gate.values, {.then = then});
}
