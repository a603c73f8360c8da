/*
 * Lists the contests that the table `data_huodong_huodong` marks as open and leads from a tapped
 * row to the screen of its contest. The constant list `ways` ties the number of a contest to its
 * screen, to the request for its state and to the function that turns the reply into a short text.
 * On entry the requests are started first and the rows are refreshed next. A reply stores its text
 * in `stateTexts_` and fills the rows again; `fillRow` reads that map, so an unlocked row has an
 * empty note until its text is there.
 */
#include "game/Activity/ContestsScene.h"

#include "data/GameTime.h"
#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/CrossContest/CrossContest.h"
#include "game/Roaming/Journeys.h"
#include "net/requests/Contest.h"
#include "net/requests/Roaming.h"

namespace {

using enum ScreenId;

constexpr int energyOfFight = 2;

// These functions return the text that a row shows about the state of its contest, such as the remaining fights of
// today.
std::string fights(const Json&) {
    // The count comes from the player's own energy and not from the reply, so a contest with this
    // text needs no request. With 10 energy and 2 for a fight, the row shows 5.
    return tr("@FightsLeft", player().energy().current / energyOfFight);
}
std::string climbs(const Json& reply) {
    return tr("@SwordfightTime", reply["resetTimes"]);
}
std::string duels(const Json& reply) {
    // As soon as `top3` has an entry, the row says that the week is over, even if `challengeTimes`
    // still holds tries.
    return reply["top3"].size() > 0 ? tr("@OverForTheWeek") : tr("@FightsLeft", reply["challengeTimes"]);
}
std::string boss(const Json& reply) {
    // The value is a remaining time and not a time of day, so it is added to the current time
    // below. If it is 11:50 and ten minutes are left, the row shows 12:00. Zero or less means that
    // the boss is there already.
    const double left = reply["1"].toDouble();
    if (left <= 0) return tr("@BossIsThere");
    const std::tm at = gameTime().localTime(gameTime().now() + left);
    return tr("@BossComes", fmt::format("{:02}:{:02}", at.tm_hour, at.tm_min));
}
std::string carts(const Json& reply) {
    return tr("@yabiaocs") + reply["detainTimes"].toString();
}
std::string week(const Json& reply) {
    // The number is clamped before the cast, so a state outside the known phases still gets a
    // name: below `Closed` it reads as `Closed`, above `Results` as `Results`.
    return nameOf(CrossContestPhase(
        std::clamp(reply["stateId"].toInt(), int(CrossContestPhase::Closed), int(CrossContestPhase::Results))));
}
std::string travellers(const Json& reply) {
    const auto count = [&](Journey::State state) {
        return std::count_if(reply.begin(), reply.end(),
                             [=](const Json& one) { return Journey(one).state() == state; });
    };
    // Finished journeys take precedence: with 2 finished and 3 travelling, the row mentions only
    // the 2. The travellers are counted only if nobody is back, and that count may be 0.
    if (const auto back = count(Journey::Finished)) return tr("@RoamersBack", back);
    return tr("@RoamersAway", count(Journey::Travelling));
}

// A contest: its number in the column `huodong`, the screen that it opens, and where the text about its state comes
// from.
struct Way {
    int kind;
    ScreenId screen;
    // Null means that the text needs no reply. `note` is then called at once with an empty one, so
    // it must not read anything from it.
    const RequestType* asks;
    std::string (*note)(const Json& reply);
};
constexpr Way ways[] = {{1, TreasuresScreen, nullptr, fights},
                        {2, ArenaScreen, nullptr, fights},
                        {3, TowerScreen, &request::towerState, climbs},
                        {4, TournamentScreen, &request::tournamentState, duels},
                        {5, WorldBossWaitingScreen, &request::worldBossHistory, boss},
                        {6, EscortScreen, &request::cartChoice, carts},
                        {7, CrossContestScreen, &request::crossContestState, week},
                        {8, RoamingScreen, &request::journeyStates, travellers}};

// Returns null for a number that is not in `ways`, so callers must check the result. The pointer
// leads into the constant array and therefore stays valid.
const Way* wayOf(const Json& row) {
    const auto way = std::ranges::find(ways, row["huodong"].toInt(), &Way::kind);
    return way == std::end(ways) ? nullptr : &*way;
}

List<Json> rows() {
    List<Json> open;
    for (const Json& row : table("data_huodong_huodong").rows()) {
        const Way* way = wayOf(row);
        const bool hidden = way && way->screen == CrossContestScreen && player().isInStoreReview();
        // An open row with a number that is not in `ways` is kept: `fillRow` shows it as locked,
        // and a tap on it does nothing.
        if (row["open"].toInt() == 1 && !hidden) open.push_back(row);
    }
    std::ranges::sort(open, {}, [](const Json& row) { return row["id"].toInt(); });
    return open;
}

}  // namespace

void ContestsScene::fillRow(Ui& row, const Json& record) const {
    const Way* way = wayOf(record);
    const bool open = way && navigator().isUnlocked(way->screen);
    const auto rules = way ? navigator().screenEntry(way->screen).unlockingFeatures : List<Feature>();
    const auto note = stateTexts_.find(record["huodong"].toInt());
    // For a locked contest, the text about its first unlocking feature wins over the text about
    // its state. A locked contest without such features falls through to the state text, if there
    // is one.
    row.setText("noteLabel", !open && !rules.empty()     ? accessTo(rules.front()).lockedText
                             : note != stateTexts_.end() ? note->second
                                                         : "");
    row.setPicture("bannerSprite", fmt::format("ui/ui_huodong/{}.jpg", record["icon"].toString()));
    row["bannerSprite"].setGreyscale(!open);
    row.setText("nameLabel", record["name"].toString());
    row.setVisible("lockSprite", !open);
}

ContestsScene::ContestsScene() : BaseScene({.contentLayout = "activity/challenges", .showsStamina = true}) {
    rows_.attachTo(ui["listView"], {.records = rows,
                                    .layout = "activity/challenge_row",
                                    .fillRow = [this](Ui& row, const Json& record) { fillRow(row, record); },
                                    .onRowTap = [this](const Json& row) { openContest(row); }});
}

void ContestsScene::onEnter() {
    BaseScene::onEnter();
    playTitleMusic();
    fetchStates();
    rows_.refresh();
    // The names for the guide go to the first three rows by position, whatever contests these are.
    // This must follow the refresh, which puts the rows in place; a row without a `Ui` is skipped.
    const char* const lessons[] = {"duobao_board", "jingjichang_board", "chuangdang_board"};
    for (int i = 0; i < int(std::size(lessons)); ++i)
        if (Ui* row = rows_.rowUi(i)) nameForGuide(lessons[i], (*row)["bannerSprite"]);
}

// The rows are shown at once. Each is filled again when the reply about its contest arrives, so the list keeps its
// position.
void ContestsScene::fetchStates() {
    for (const Way& way : ways) {
        // The reply arrives after the loop has moved on. Capturing `way` by reference works
        // because it refers to an element of the constant array and not to a copy in the loop.
        const auto tell = [this, &way](const Json& reply) {
            stateTexts_[way.kind] = way.note(reply);
            // Rows are ordered by `id` and not by contest number, so the row of this contest is
            // not known here and all existing rows are filled again.
            for (int i = 0; i < rows_.rowCount(); ++i)
                if (Ui* row = rows_.rowUi(i)) fillRow(*row, rows_.records()[std::size_t(i)]);
        };
        // Locked contests are not asked about, since their rows tell what unlocks them instead.
        if (!way.asks)
            stateTexts_[way.kind] = way.note({});
        else if (navigator().isUnlocked(way.screen))
            fetchWithRetries(*this, {*way.asks, {}, {.then = tell, .isBackground = true}});
    }
}

void ContestsScene::openContest(const Json& row) {
    const Way* way = wayOf(row);
    if (!way) return;
    navigator().goToScreen(way->screen);
}

void registerContestsScreen(Navigator& navigator) {
    const auto build = [](const Json&, const List<Json>&) { return std::make_unique<ContestsScene>(); };
    navigator.add(ContestsScreen, {.build = build});
}
