#pragma once
#include <string>

#include "data/Item.h"
#include "engine/List.h"
#include "ui/RichText.h"
#include "ui/Ui.h"

// Somebody in a list of a contest: an opponent, an enemy, or who holds a rank. One record, whatever the reply calls his
// name, his power or his heroes.
struct Contestant {
    Contestant() = default;
    explicit Contestant(const Json& reply);

    std::string account, name, guildName, serverName;
    Json roleId;       // as the server has told it, which is how it wants it back
    int serverId = 0;  // 0: that of the player
    int level = 1, position = 0;
    long long power = 0, score = 0;
    List<Item> lineUp;      // who fight for him
    bool isPlayer = false;  // it is the player
    Json record;            // all that the reply says of him, for what only one list knows
};
List<Contestant> contestantsFrom(const Json& list);

// What a list shows of him besides, in a row whose layout is "contest/player_row".
struct ContestantRowOptions {
    RichString details = {};       // below his heroes: what his rank brings, or his points
    std::string actionTitle = {};  // the title of "actionBtn"; "": it has none
    std::string note = {};         // "noteLabel", in the button's place
    bool showsMedal = false;       // the first three stand out
    std::size_t maxHeroes = 4;     // how many of them are shown
};

//     rows_.open(ui["listView"], {.rows = [this] { return opponents_; },
//                                 .layout = contestantRowLayout,
//                                 .bind = [](Ui& row, const Contestant& one) {
//                                     show(row, one, {.actionTitle = one.self ? "" : tr("@Challenge")});
//                                 },
//                                 .touch = {{"actionBtn", [this](const Contestant& one) { fight(one); }}}});
inline constexpr const char* contestantRowLayout = "contest/player_row";
void show(Ui& row, const Contestant& contestant, const ContestantRowOptions& options);

// What all such rows share, also those of other layouts: the colours of the first three and of the player himself. True
// if he is one of the three: a medal tells his place then.
bool showRankFrame(Ui& row, const Contestant& contestant, bool showsMedal = true);
