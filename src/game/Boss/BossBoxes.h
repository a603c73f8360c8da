#pragma once
#include "engine/List.h"
#include "ui/PrizesBox.h"
#include "ui/RankingBox.h"

// Who has hurt a boss most, as its servers list them. One of rank 0 has killed it; "##" stands for nobody.
List<RankingBox::Place> damageRanks(const Value& list);

// The ranks that such a list brings, by a table of them; the heading tells when, and what else counts. What grows with
// a level says so.
PrizesBox::Options bossPrizes(std::string heading, const std::string& table, int level);
