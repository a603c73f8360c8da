#pragma once
#include "engine/List.h"
#include "ui/PrizesPopup.h"
#include "ui/RankingPopup.h"

// Reads a server's list of the players who have damaged a boss most. Position 0 is the player who killed the boss, and
// the account "##" marks an empty position.
List<RankingPopup::Entry> damageRankingFrom(const Json& list);

// Reads the prizes for the positions of such a list from a table. Some prizes grow with the level of the player or
// of the boss.
PrizesPopup::Options bossPrizeOptions(std::string heading, const std::string& tableName, int playerOrBossLevel);
