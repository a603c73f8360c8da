/*
 * Lists the challenges of a table and shows under each how it stands at the moment. The array
 * `challenges` ties the number in a row to a screen, a request and a function that turns the reply
 * into text. On entering, the scene sends the requests; each reply stores its text by number and
 * fills the visible rows again. fillRow combines that text with the lock state from the navigator,
 * and a tap hands the screen to the navigator.
 */
#include "game/Activity/ChallengesScene.h"

#include "data/Levels.h"
#include "data/Player.h"
#include "data/ServerClock.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Contest/Duel.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/CrossContest/CrossContest.h"
#include "game/Roaming/Journeys.h"
#include "net/requests/Contest.h"
#include "net/requests/Roaming.h"

namespace {

using enum ScreenId;

// These functions return the text that a row shows about the state of its challenge, such as the remaining fights of
// today.
std::string remainingDuelsText(const Json&) {
    // Needs no reply, as the player's energy is already at hand: what is left of it, divided by
    // the cost of a duel.
    return tr("@FightsLeft", player().energy().current / duelEnergyCost);
}
std::string towerResetsText(const Json& reply) {
    return tr("@SwordfightTime", reply["resetTimes"]);
}
std::string tournamentText(const Json& reply) {
    // A reply that names a top three means that this week is decided, so the fights left no longer
    // matter.
    return reply["top3"].listSize() > 0 ? tr("@OverForTheWeek") : tr("@FightsLeft", reply["challengeTimes"]);
}
std::string worldBossText(const Json& reply) {
    const double secondsLeft = reply["1"].toDouble();
    if (secondsLeft <= 0) return tr("@BossIsThere");
    // The countdown is added to the server's time and then shown in the zone of the phone: with
    // 1800 seconds left at 11:45 on the phone, the text says 12:15.
    const std::tm startTime = serverClock().timeInPhoneZone(serverClock().now() + secondsLeft);
    return tr("@BossComes", fmt::format("{:02}:{:02}", startTime.tm_hour, startTime.tm_min));
}
std::string escortsText(const Json& reply) {
    return tr("@yabiaocs") + reply["detainTimes"].toString();
}
std::string crossContestText(const Json& reply) {
    // A number outside the known phases becomes the nearest one, so the cast cannot give a value
    // below Closed or above Results.
    return phaseName(CrossContestPhase(
        std::clamp(reply["stateId"].toInt(), int(CrossContestPhase::Closed), int(CrossContestPhase::Results))));
}
std::string roamingText(const Json& reply) {
    const auto count = [&](Journey::State state) {
        return std::count_if(reply.begin(), reply.end(),
                             [=](const Json& one) { return Journey(one).state() == state; });
    };
    // Journeys that are back go first: with two finished and three travelling, the text speaks
    // only of the two. Those under way are counted only if none is finished.
    if (const auto back = count(Journey::Finished)) return tr("@RoamersBack", back);
    return tr("@RoamersAway", count(Journey::Travelling));
}

// A challenge: its number in the column `huodong`, the screen that it opens, and where the text about its state comes
// from.
struct Challenge {
    int number;
    ScreenId screen;
    // Null if the text can be made without asking the server; stateText then gets an empty reply.
    const RequestType* stateRequest;
    std::string (*stateText)(const Json& reply);
};
constexpr Challenge challenges[] = {{1, BookVolumesScreen, nullptr, remainingDuelsText},
                                    {2, ArenaScreen, nullptr, remainingDuelsText},
                                    {3, TowerScreen, &request::towerState, towerResetsText},
                                    {4, TournamentScreen, &request::tournamentState, tournamentText},
                                    {5, WorldBossWaitingScreen, &request::worldBossHistory, worldBossText},
                                    {6, EscortScreen, &request::cartChoiceState, escortsText},
                                    {7, CrossContestScreen, &request::crossContestState, crossContestText},
                                    {8, RoamingScreen, &request::journeyStates, roamingText}};

// Null for a number that the array does not have. Such a row can still be listed: fillRow shows it
// as locked and openChallenge ignores it. The result points into a constant array, so it may be
// kept.
const Challenge* findChallenge(const Json& row) {
    const auto challenge = std::ranges::find(challenges, row["huodong"].toInt(), &Challenge::number);
    return challenge == std::end(challenges) ? nullptr : &*challenge;
}

List<Json> visibleChallengeRows() {
    List<Json> rows;
    for (const Json& row : table("data_huodong_huodong").rows()) {
        const Challenge* challenge = findChallenge(row);
        // Only a known challenge can be hidden here, hence the test for null first. Rows with
        // unknown numbers stay if the table has them open.
        const bool hidden = challenge && challenge->screen == CrossContestScreen && player().isInStoreReview();
        if (row["open"].toInt() == 1 && !hidden) rows.push_back(row);
    }
    std::ranges::sort(rows, {}, [](const Json& row) { return row["id"].toInt(); });
    return rows;
}

}  // namespace

void ChallengesScene::fillRow(Ui& row, const Json& challengeRow) const {
    const Challenge* challenge = findChallenge(challengeRow);
    const bool isOpen = challenge && navigator().isUnlocked(challenge->screen);
    const auto features = challenge ? navigator().screenEntry(challenge->screen).sufficientFeatures : List<Feature>();
    const auto stateTextEntry = stateTextByChallengeNumber_.find(challengeRow["huodong"].toInt());
    // The reason for a lock goes before any stored state. A locked challenge without such
    // features, or an open one whose reply has not come yet, shows its stored text if there is one
    // and otherwise an empty note. The note is set in every case, so filling a row again leaves no
    // old text.
    row.setText("noteLabel", !isOpen && !features.empty() ? accessTo(features.front()).lockedText
                             : stateTextEntry != stateTextByChallengeNumber_.end() ? stateTextEntry->second
                                                                                   : "");
    row.setPicture("bannerSprite", fmt::format("ui/ui_huodong/{}.jpg", challengeRow["icon"].toString()));
    row["bannerSprite"].setGreyscale(!isOpen);
    row.setText("nameLabel", challengeRow["name"].toString());
    row.setVisible("lockSprite", !isOpen);
}

ChallengesScene::ChallengesScene()
    : BaseScene({.contentLayout = "activity/challenges", .showsStaminaInsteadOfMoney = true}) {
    rows_.attachTo(ui["listView"], {.records = visibleChallengeRows,
                                    .layout = "activity/challenge_row",
                                    .fillRow = [this](Ui& row, const Json& record) { fillRow(row, record); },
                                    .onRowTap = [this](const Json& row) { openChallenge(row); }});
}

void ChallengesScene::onEnterActiveScene() {
    BaseScene::onEnterActiveScene();
    playThemeMusic();
    // Comes before the refresh because challenges without a request get their text at once, and
    // the refresh can then show it. The others follow with their replies.
    fetchChallengeStates();
    rows_.refresh();
    // The names go by place in the sorted list, not by challenge number, so another order of ids
    // in the table moves them to other rows. They are given after the refresh, when the rows have
    // been filled, and a row that is not visible gets none.
    const char* const guideNames[] = {"duobao_board", "jingjichang_board", "chuangdang_board"};
    for (int i = 0; i < int(std::size(guideNames)); ++i)
        if (Ui* row = rows_.visibleRowUi(i)) nameForGuide(guideNames[i], (*row)["bannerSprite"]);
}

// The rows are shown at once. Each is filled again when the reply about its challenge arrives, so the list keeps its
// position.
void ChallengesScene::fetchChallengeStates() {
    for (const Challenge& challenge : challenges) {
        const auto showState = [this, &challenge](const Json& reply) {
            stateTextByChallengeNumber_[challenge.number] = challenge.stateText(reply);
            // Goes through all visible rows, since nothing records which of them belongs to the
            // challenge. For a row out of view the text waits in the map until fillRow is next
            // called for it.
            for (int i = 0; i < rows_.rowCount(); ++i)
                if (Ui* row = rows_.visibleRowUi(i)) fillRow(*row, rows_.records()[std::size_t(i)]);
        };
        // A challenge without a request is settled here, an unlocked one is asked about, and a
        // locked one is left alone, so it has no new text.
        if (!challenge.stateRequest)
            stateTextByChallengeNumber_[challenge.number] = challenge.stateText({});
        else if (navigator().isUnlocked(challenge.screen))
            fetchUntilSuccessful(*this, {*challenge.stateRequest, {}, {.then = showState, .isBackground = true}});
    }
}

// The lock is not tested here: a tap on a locked row reaches the navigator too.
void ChallengesScene::openChallenge(const Json& challengeRow) {
    const Challenge* challenge = findChallenge(challengeRow);
    if (!challenge) return;
    navigator().goToScreen(challenge->screen);
}

void registerChallengesScreen(Navigator& navigator) {
    // Asks for nothing in advance, as the scene sends its own requests each time it is entered.
    const auto build = [](const Json&, const List<Json>&) { return std::make_unique<ChallengesScene>(); };
    navigator.add(ChallengesScreen, {.build = build});
}
