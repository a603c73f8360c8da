/*
 * Draws a knockout bracket on a board, with the players at both edges, the matches moving towards
 * the middle and the champion's line above the final. A reply becomes a `Bracket`, and the whole
 * board is rebuilt from it. A poll compares the contest's phase with the one drawn: a new phase
 * fetches the bracket again, and a phase before the rounds leaves the scene. Lines, plates and
 * buttons take their places from the same two position functions, so they stay aligned. Tapping a
 * plate shows a line-up, and tapping a match fetches its record for a replay.
 */
#include "game/CrossContest/BracketScene.h"

#include "data/ItemStack.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "game/Contest/Duel.h"
#include "game/LineUp/OpponentPopup.h"
#include "net/requests/Contest.h"
#include "ui/Toast.h"

namespace {

constexpr int firstRoundMatches = Bracket::slotCount / 2;
// The size of the plates with the players' names, and their distance from the edge of the board.
constexpr float plateMargin = 8, plateWidth = 186;
// The distances from the edge to the players, and to the matches of the first three rounds.
constexpr float roundX[] = {plateMargin + plateWidth, 218, 256, 289};
// The final stands higher than the semi-finals by this distance.
constexpr float finalOffsetY = 74;
// The line to the champion ends at this share of the board's height.
constexpr float championLineEnd = 0.765f;
// The largest distance between the two players of a match.
constexpr float maxOpponentDistance = 112;
constexpr double leaveDelaySeconds = 1, pulseSeconds = 0.5;

// Returns the position of a match. Later rounds are closer to the middle, with half of their matches on each side.
Point positionOf(int round, int index, Size board) {
    // This is the number of matches of the round on each side.
    const int matchesPerSide = firstRoundMatches >> round;
    // The final belongs to neither side, since 8 >> 4 is 0. Returning here also keeps that zero
    // out of the modulo and the division below, and keeps round 4 from reading past the end of
    // `roundX`.
    if (matchesPerSide == 0) return {board.width / 2, board.height / 2 + finalOffsetY};
    const bool isLeft = index <= matchesPerSide;
    // Match numbers run down the left side first, then down the right. In round 1, match 6 is on
    // the right with row 1.5 of 4, which puts it at 0.625 of the height.
    const float x = roundX[round], row = float((index - 1) % matchesPerSide) + 0.5f;
    return {isLeft ? x : board.width - x, board.height * (1 - row / float(matchesPerSide))};
}

// Returns the position of a player. Opponents of the first round stand close together, even on high screens.
Point positionOf(int slot, Size board) {
    // Slots 4 and 5 both give match 3. The even slot stands above the match and the odd one below
    // it.
    const Point match = positionOf(1, slot / 2 + 1, board);
    // On a board 800 high, opponents are 100 apart. From a height of 896 on, the distance stays at
    // 112.
    const float halfDistance = std::min(board.height / float(firstRoundMatches), maxOpponentDistance) / 2;
    return {slot < firstRoundMatches ? roundX[0] : board.width - roundX[0],
            match.y + (slot % 2 ? -halfDistance : halfDistance)};
}

enum class PathState { Lost, WonBefore, StillIn };
// Draws the line from one match to the next: first horizontally, then vertically.
void drawPath(LinesAndDots& lines, Point from, Point to, PathState state) {
    const Point corner{to.x, from.y};
    const auto stroke = [&](float width, Color color) {
        lines.addLine(from, corner, width, color);
        lines.addLine(corner, to, width, color);
        // The dots round off both ends and the corner, where two separate strokes would leave a
        // notch.
        for (const Point joint : {from, corner, to}) lines.addDot(joint, width / 2, color);
    };
    if (state == PathState::Lost) return stroke(2, rgb(0x5b6179));
    if (state == PathState::WonBefore) return stroke(4, rgb(0xa07a48));
    // The three strokes lie on top of each other and get thinner, so the order matters: dark
    // border, golden line, bright core.
    stroke(8, rgb(0x3f2408));
    stroke(5, rgb(0xe0a53c));
    stroke(1.6f, rgb(0xfff0b8));
}

// Adds the name of the player who leads the first side to the record. `Duel::opponent` already names the second
// one.
Json withLeaderName(const Json& record, const std::string& leader) {
    // Only the first step of the record is changed. The steps are copied, so the caller's record
    // keeps its old content.
    const Json first = record["d"][0];
    List<Json> cards, steps(record["d"].begin(), record["d"].end());
    bool found = false;
    for (const Json& card : first["f1"]) {
        // The name goes to the first card that can be a player's character, and `found` keeps it
        // from any later one.
        const bool isLeader = !found && Item::hero(card["id"].toInt()).isAnyPlayersCharacter();
        found |= isLeader;
        cards.push_back(isLeader ? card.with({{"name", leader}}) : card);
    }
    steps[0] = first.with({{"f1", cards}});
    return record.with({{"d", steps}});
}

}  // namespace

BracketScene::BracketScene()
    : BaseScene(
          {.contentLayout = "kuafu/bracket", .topLayout = "", .bottomLayout = "", .backgroundPicture = "kuafu/arena"}),
      drawnPhase_(crossContest().phase()) {
    ui.setText("kuafu_title", crossContest().title());
    // This button loads the bracket by hand while none has been drawn. `drawAll` hides it.
    onTap("MasterHero_btn", [this] { fetchAndDrawBracket(false); });
    pollPhase(*this, [this] { refetchOrLeaveIfPhaseChanged(); });
    fetchAndDrawBracket(false);
}

void BracketScene::fetchAndDrawBracket(bool isBackground) {
    // The phase is taken when the request is sent. If it changes before the reply arrives, the
    // next poll still sees a difference from `drawnPhase_` and fetches again.
    const auto then = [this, phase = crossContest().phase()](const Json& reply) {
        bracket_ = Bracket(reply);
        drawnPhase_ = phase;
        isLoaded_ = true;
        drawAll();
    };
    send(request::crossContestBracket, {}, {.then = then, .isBackground = isBackground});
}

void BracketScene::refetchOrLeaveIfPhaseChanged() {
    const CrossContestPhase now = crossContest().phase();
    // Up to the draw there is no bracket to show, so the scene tells the player and closes itself
    // after a moment.
    if (now <= CrossContestPhase::BracketDraw) {
        showToast(tr("@kuafuStateChangeTip"));
        runAfter(leaveDelaySeconds, [this] {
            // Something else may have been opened on top during the delay, and going back would
            // then close the wrong scene.
            if (scenes().topScene() == this) goBack();
        });
    } else if (now != drawnPhase_ || !isLoaded_) {
        // This also repeats a first load that failed, because only a reply sets `isLoaded_`.
        fetchAndDrawBracket(true);
    }
}

void BracketScene::drawAll() {
    ui.setVisible("MasterHero_btn", false);
    ui["board"].destroyChildren();
    Node& board = ui["board"];
    // There is a layer for each value of `PathState`, so that the brighter lines lie above the darker ones.
    LinesAndDots* const lines[] = {&board.makeChild<LinesAndDots>(board.size()),
                                   &board.makeChild<LinesAndDots>(board.size()),
                                   &board.makeChild<LinesAndDots>(board.size())};
    for (int round = 1; round <= Bracket::roundCount; ++round)
        for (int index = 1; index <= Bracket::slotCount >> round; ++index) {
            const Bracket::Match match = bracket_.match(round, index);
            const Point end = positionOf(round, index, board.size());
            for (const int side : {0, 1}) {
                // A match is fed by two neighbours of the round before: match 3 of round 2 has the
                // numbers 5 and 6. In round 1 these numbers stand for slots, which count from 0,
                // hence the `number - 1` below.
                const int number = 2 * index - 1 + side, slot = side ? match.secondSlotIndex : match.firstSlotIndex;
                const Point start =
                    round == 1 ? positionOf(number - 1, board.size()) : positionOf(round - 1, number, board.size());
                // An empty place is drawn like a lost one. That test comes first because
                // `isEliminated` uses the slot as an index and must not get -1. `WonBefore` marks
                // a match won by a player who has dropped out since.
                const PathState state = slot < 0 || (match.winnerSlotIndex >= 0 && match.winnerSlotIndex != slot)
                                            ? PathState::Lost
                                        : bracket_.isEliminated(slot) ? PathState::WonBefore
                                                                      : PathState::StillIn;
                // The value of the state is the index of its layer, so the order of `PathState`
                // must match the order in which the layers are added.
                drawPath(*lines[int(state)], start, end, state);
            }
        }
    if (bracket_.championSlotIndex() >= 0) {
        const Point last = positionOf(Bracket::roundCount, 1, board.size());
        drawPath(*lines[int(PathState::StillIn)], last, {last.x, board.size().height * championLineEnd},
                 PathState::StillIn);
    }
    // Plates and buttons are added after the line layers, so that they cover the ends of the
    // lines.
    for (int slot = 0; slot < Bracket::slotCount; ++slot) drawPlayer(slot);
    for (int round = 1; round <= Bracket::roundCount; ++round)
        for (int index = 1; index <= Bracket::slotCount >> round; ++index) drawMatchButton(round, index);
    drawChampionOrPhase();
}

void BracketScene::drawPlayer(int slotIndex) {
    Node& board = ui["board"];
    const bool isLeft = slotIndex < firstRoundMatches, hasPlayer = slotIndex < int(bracket_.players().size());
    // This point is the inner edge of the plate, so the centre lies half a plate width further
    // out. On the left that is 194 - 93 = 101.
    const Point position = positionOf(slotIndex, board.size());
    Ui plate;
    Node& node = board.addChild(loadLayout("kuafu/player", plate, {.sizeOverride = {plateWidth, 0}}),
                                {.offset = Point{position.x + (isLeft ? -1.f : 1.f) * plateWidth / 2, position.y}});
    const Contestant player = hasPlayer ? bracket_.players()[std::size_t(slotIndex)] : Contestant();
    plate.setText("player_name", player.name, paletteColor(player.isSelf ? "good" : "gold"));
    plate.setText("player_servers", player.serverName);
    plate.setText("player_battle", hasPlayer ? abbreviateAboveFiveDigits(player.power) : "");
    // The test for a player must come first, since an empty slot has no entry in the list of wins.
    if (!hasPlayer || bracket_.isEliminated(slotIndex)) {
        node.setGreyscale(true);
        node.setOpacity(hasPlayer ? 190.f : 90.f);
    }
    if (hasPlayer) ::makeTappable(node, [this, slotIndex] { openLineUpPopup(slotIndex); });
}

void BracketScene::drawMatchButton(int roundNumber, int matchNumber) {
    Node& board = ui["board"];
    const Bracket::Match match = bracket_.match(roundNumber, matchNumber);
    // A match is open once both of its players are known and neither has won it.
    const bool isDecided = match.winnerSlotIndex >= 0, isOpen = !isDecided && match.secondSlotIndex >= 0;
    // From `BeforeRoundOf16` on, the phases must alternate between waiting for a round and playing
    // it. Round 3 adds 4 and gives `BeforeSemiFinals`; one more is the round being played.
    const int phaseBefore = int(CrossContestPhase::BeforeRoundOf16) + 2 * (roundNumber - 1);
    const bool isNext = isOpen && int(drawnPhase_) == phaseBefore,
               isRunning = isOpen && int(drawnPhase_) == phaseBefore + 1;
    const std::string picture = isDecided   ? "kuafu/fought"
                                : isRunning ? "kuafu/now"
                                : isNext    ? "kuafu/next"
                                            : "kuafu/open";
    auto& button = board.makeChild<Button>(picture);
    button.overrideAppearance(Button::Disabled, {});
    button.place({.offset = positionOf(roundNumber, matchNumber, board.size()), .anchor = Point{0.5f, 0.5f}});
    button.setName(fmt::format("race_btn_{}_{}", roundNumber, matchNumber));
    // A decided match can be watched. One that is about to begin accepts a tap too, and
    // `watchMatch` answers with a hint if there is no record. While it is running, the button is
    // off.
    button.setEnabled(isDecided || isNext);
    if (isRunning)
        runAction(button, repeatForever(sequence(scaleTo(pulseSeconds, 1.2f, Easing::InOut),
                                                 scaleTo(pulseSeconds, 1, Easing::InOut))));
    onTap(button, [=, this] { watchMatch(roundNumber, matchNumber); });
}

void BracketScene::drawChampionOrPhase() {
    const int champion = bracket_.championSlotIndex();
    ui.setVisible("winner_node", champion >= 0);
    ui.setVisible("kuafu_state_title", champion < 0);
    // Outside the rounds the title stays empty, even though it is visible when there is no
    // champion.
    const bool showsPhase =
        drawnPhase_ >= CrossContestPhase::BeforeRoundOf16 && drawnPhase_ < CrossContestPhase::Results;
    ui.setText("kuafu_state_title", showsPhase ? phaseName(drawnPhase_) : "");
    if (champion < 0) return;
    const Contestant& winner = bracket_.players()[std::size_t(champion)];
    ui.setText("player_name", winner.name);
    ui.setText("player_server", fmt::format("[{}]", winner.serverName));
    if (!winner.shownHeroes.empty()) ui.setIcon("player_icon", winner.shownHeroes[0]);
}

void BracketScene::openLineUpPopup(int slotIndex) {
    const Contestant& one = bracket_.players()[std::size_t(slotIndex)];
    findOrOpen<OpponentPopup>(
        {.title = tr("@chakanzhenrong"), .name = one.name, .power = one.power, .heroRecords = one.record["resTeam"]});
}

void BracketScene::watchMatch(int roundNumber, int matchNumber) {
    const Bracket::Match match = bracket_.match(roundNumber, matchNumber);
    // The first place of a match is filled before the second, so this one test makes both indexes
    // below valid.
    if (match.secondSlotIndex < 0) return;
    // The names and powers are copied for the reply handler, because a poll may replace `bracket_`
    // before the record arrives.
    const Contestant first = bracket_.players()[std::size_t(match.firstSlotIndex)],
                     second = bracket_.players()[std::size_t(match.secondSlotIndex)];
    const auto then = [=, this](const Json& record) {
        // A record without a first step holds no battle to replay.
        if (!record["d"][0].isObject()) return showToast(tr("@KuafuNotFought"));
        Duel duel;
        duel.battleRecord = withLeaderName(record, first.name);
        duel.player = {first.name, first.power};
        duel.opponent = {second.name, second.power};
        duel.battleKind = BattleKind::CrossContestBattle;
        replayDuelWithoutResult(*this, duel);
    };
    send(request::crossContestMatch, {{"round", roundNumber}, {"index", matchNumber}}, {.then = then});
}
