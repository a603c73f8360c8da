#include "game/Player/Gains.h"

#include "data/Player.h"
#include "game/Core/Heart.h"
#include "game/Player/Bag.h"

void keepGains(const std::vector<Reward>& gains) {
    for (const Reward& gain : gains) player().outdate(gain.kind);
    if (!gains.empty()) bag().outdate();
    heart().askForPlayer();
}
