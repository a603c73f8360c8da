#pragma once
class Navigator;

// The boss that the whole server fights every evening: the screen of the fight, and the one before it wakes. Whoever
// asks for the latter while it is awake comes to the fight.
void registerWorldBoss(Navigator& navigator);
