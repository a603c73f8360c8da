#pragma once
#include <string>

#include "data/Thing.h"
#include "engine/List.h"
#include "ui/RichText.h"
#include "ui/Ui.h"

// Somebody in a list of a contest: an opponent, an enemy, or who holds a rank. One record, whatever the reply calls his
// name, his power or his heroes.
struct PlayerRow {
    PlayerRow() = default;
    explicit PlayerRow(const Value& reply);

    std::string account, name, guild, server;
    Value id;          // as the server has told it, which is how it wants it back
    int serverId = 0;  // 0: that of the player
    int level = 1, rank = 0;
    long long power = 0, score = 0;
    List<Thing> heroes;  // who fight for him
    bool self = false;   // it is the player
    Value told;          // all that the reply says of him, for what only one list knows
};
List<PlayerRow> playersFrom(const Value& list);

// What a list shows of him besides, in a row whose layout is "contest/player_row".
struct PlayerLook {
    Words facts = {};         // below his heroes: what his rank brings, or his points
    std::string action = {};  // the title of "actionBtn"; "": it has none
    std::string note = {};    // "noteLabel", in the button's place
    bool medal = false;       // the first three stand out
    std::size_t heroes = 4;   // how many of them are shown
};

//     rows_.open(ui["listView"], {.rows = [this] { return opponents_; },
//                                 .layout = playerRow,
//                                 .bind = [](Ui& row, const PlayerRow& one) {
//                                     show(row, one, {.action = one.self ? "" : tr("@Challenge")});
//                                 },
//                                 .touch = {{"actionBtn", [this](const PlayerRow& one) { fight(one); }}}});
inline constexpr const char* playerRow = "contest/player_row";
void show(Ui& row, const PlayerRow& player, const PlayerLook& look);

// What all such rows share, also those of other layouts: the colours of the first three and of the player himself. True
// if he is one of the three: a medal tells his place then.
bool showFrame(Ui& row, const PlayerRow& player, bool medals = true);
