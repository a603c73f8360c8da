#pragma once
#include "engine/List.h"
#include "ui/PrizesPopup.h"
#include "ui/RankingPopup.h"

// Who has hurt a boss most, as its servers list them. One of rank 0 has killed it; "##" stands for nobody.
List<RankingPopup::Entry> damageRankingFrom(const Json& list);

// The ranks that such a list brings, by a table of them; the heading tells when, and what else counts. What grows with
// a level says so.
PrizesPopup::Options bossPrizeOptions(std::string heading, const std::string& table, int level);
