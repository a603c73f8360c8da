#include "game/Contest/DuelGate.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Contest/Duel.h"
#include "game/Owned/PillBox.h"
#include "ui/Ask.h"

namespace {
enum Verdict { Fight = 1, OpponentChanged };
}

void passGate(Scope& asking, const DuelGate& gate) {
    if (player().energy().now < duelEnergy) return void(openPopup<PillBox>({PillBox::Energy}));
    const auto then = [&asking, gate](const Value& reply) {
        const int verdict = reply["1"].toInt();
        if (verdict == Fight) gate.fight();
        if (verdict != OpponentChanged) return;
        openPopup<Ask>(
            {.text = tr("@StillFight"),
             .answers = {{tr("@quxiao"), asking.guard(gate.changed)}, {tr("@Challenge"), asking.guard(gate.fight)}}});
    };
    send(asking, gate.request, gate.values, {.then = then});
}
