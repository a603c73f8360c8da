#pragma once
class Navigator;

// Registers two screens of the boss that all players of a server fight each evening: the waiting screen and the fight.
// During the fight, the waiting screen leads to the fight.
void registerWorldBoss(Navigator& navigator);
