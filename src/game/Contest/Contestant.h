#pragma once
#include <string>

#include "data/Item.h"
#include "engine/List.h"
#include "ui/RichText.h"
#include "ui/Ui.h"

// A player in a list of a contest, such as an opponent or the holder of a position. It can be read from the replies of
// all contests, although their keys differ.
struct Contestant {
    Contestant() = default;
    explicit Contestant(const Json& reply);

    std::string account, name, guildName, serverName;
    // Some servers send this as a number and some as a text, and expect the same type back.
    Json roleId;
    // With 0, it is the server of this client's player.
    int serverIdIfSent = 0;
    int level = 1, position = 0;
    long long power = 0, points = 0;
    List<Item> shownHeroes;
    // The contestant is the player of this client.
    bool isSelf = false;
    // The whole entry of the reply, for values that only a single contest has.
    Json record;
};
List<Contestant> contestantsFrom(const Json& list);

// What a row shows in addition to the contestant's own data. The row's layout has to be `contestantRowLayout`.
struct ContestantRowOptions {
    // This text stands beside the power, such as the points or the rewards of the position.
    RichString details = {};
    // The button is hidden if this is empty.
    std::string actionTitle = {};
    std::string noteBelowButton = {};
    // The first three positions get a medal.
    bool showsMedal = false;
    std::size_t maxHeroes = 4;
};

// A list of contestants is made like this:
//     rows_.attachTo(ui["listView"], {.records = [this] { return opponents_; },
//                                     .layout = contestantRowLayout,
//                                     .fillRow =
//                                         [](Ui& row, const Contestant& one) {
//                                             fillContestantRow(row, one, {.actionTitle = one.isSelf ? "" :
//                                             tr("@Challenge")});
//                                         },
//                                     .onPartTap = {{"actionBtn", [this](const Contestant& one) { fight(one); }}}});
inline constexpr const char* contestantRowLayout = "contest/player_row";
void fillContestantRow(Ui& row, const Contestant& contestant, const ContestantRowOptions& options);

// Colours the frame of a row for the first three positions and for the player. Other layouts than `contestantRowLayout`
// can use it, too. The result is true if a medal shows the position, so that the row needs no text for it.
bool showFrameAndMedal(Ui& row, const Contestant& contestant, bool showsMedal = true);
