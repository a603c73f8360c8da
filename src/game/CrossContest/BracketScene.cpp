#include "game/CrossContest/BracketScene.h"

#include "data/Reward.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "game/Contest/Duel.h"
#include "game/LineUp/OpponentBox.h"
#include "net/requests/Contest.h"
#include "ui/Toast.h"

namespace {

constexpr int pairs = Bracket::places / 2;
constexpr float edge = 8, plateWidth = 186;                     // of the players at both sides
constexpr float across[] = {edge + plateWidth, 218, 256, 289};  // where they stand, and then the matches of each round
constexpr float finalAbove = 74;                                // the semi-finals
constexpr float belowChampion = 0.765f;                         // of the height: where the last line ends
constexpr float farthest = 112;                                 // from each other
constexpr double letGo = 1, beat = 0.5;

// The later a round, the nearer to the middle; half of its matches on either side.
Point placeOf(int round, int index, Size board) {
    const int half = pairs >> round;  // matches of this round on one side
    if (half == 0) return {board.width / 2, board.height / 2 + finalAbove};
    const bool left = index <= half;
    const float x = across[round], line = float((index - 1) % half) + 0.5f;
    return {left ? x : board.width - x, board.height * (1 - line / float(half))};
}

// The two who meet first stand close together, however high the screen is.
Point placeOf(int slot, Size board) {
    const Point match = placeOf(1, slot / 2 + 1, board);
    const float apart = std::min(board.height / float(pairs), farthest) / 2;
    return {slot < pairs ? across[0] : board.width - across[0], match.y + (slot % 2 ? -apart : apart)};
}

// First along, then up or down, as brackets go.
enum class Fate { Lost, WonOnce, StillThere };  // of who has come this way
void way(Sketch& lines, Point from, Point to, Fate fate) {
    const Point corner{to.x, from.y};
    const auto stroke = [&](float width, Color color) {
        lines.line(from, corner, width, color);
        lines.line(corner, to, width, color);
        for (const Point joint : {from, corner, to}) lines.dot(joint, width / 2, color);
    };
    if (fate == Fate::Lost) return stroke(2, rgb(0x5b6179));
    if (fate == Fate::WonOnce) return stroke(4, rgb(0xa07a48));
    stroke(8, rgb(0x3f2408));
    stroke(5, rgb(0xe0a53c));
    stroke(1.6f, rgb(0xfff0b8));
}

// So that the own side's leader bears the name of whoever he is, too.
Value named(const Value& record, const std::string& leader) {
    const Value first = record["d"][0];
    List<Value> cards, steps(record["d"].begin(), record["d"].end());
    bool found = false;
    for (const Value& card : first["f1"]) {
        const bool leads = !found && Thing::hero(card["id"].toInt()).isOwnFigure();
        found |= leads;
        cards.push_back(leads ? card.with({{"name", leader}}) : card);
    }
    steps[0] = first.with({{"f1", cards}});
    return record.with({{"d", steps}});
}

}  // namespace

BracketScene::BracketScene()
    : BaseScene({.content = "kuafu/bracket", .top = "", .bottom = "", .background = "kuafu/arena"}),
      phase_(crossContest().phase()) {
    ui.text("kuafu_title", crossContest().title());
    onTap("MasterHero_btn", [this] { ask(false); });
    followContest(*this, [this] { follow(); });
    ask(false);
}

// The drawing counts as that of the phase only once it has come.
void BracketScene::ask(bool quiet) {
    const auto then = [this, phase = crossContest().phase()](const Value& reply) {
        bracket_ = Bracket(reply);
        phase_ = phase;
        known_ = true;
        drawAll();
    };
    send(request::crossBracket, {}, {.then = then, .quiet = quiet});
}

void BracketScene::follow() {
    const KuafuState now = crossContest().phase();
    if (now <= KuafuState::knockout) {
        toast(tr("@kuafuStateChangeTip"));
        after(letGo, [this] {
            if (stage().scene() == this) back();
        });
    } else if (now != phase_ || !known_) {
        ask(true);
    }
}

void BracketScene::drawAll() {
    ui.show("MasterHero_btn", false);
    ui["board"].removeChildren();
    Node& board = ui["board"];
    Sketch* const lines[] = {&board.make<Sketch>(board.size()), &board.make<Sketch>(board.size()),
                             &board.make<Sketch>(board.size())};  // the brighter ones on top
    for (int round = 1; round <= Bracket::rounds; ++round)
        for (int index = 1; index <= Bracket::places >> round; ++index) {
            const Bracket::Match match = bracket_.match(round, index);
            const Point to = placeOf(round, index, board.size());
            for (const int side : {0, 1}) {
                const int number = 2 * index - 1 + side, who = side ? match.b : match.a;
                const Point from =
                    round == 1 ? placeOf(number - 1, board.size()) : placeOf(round - 1, number, board.size());
                const Fate fate = who < 0 || (match.winner >= 0 && match.winner != who) ? Fate::Lost
                                  : bracket_.isOut(who)                                 ? Fate::WonOnce
                                                                                        : Fate::StillThere;
                way(*lines[int(fate)], from, to, fate);
            }
        }
    if (bracket_.champion() >= 0) {
        const Point last = placeOf(Bracket::rounds, 1, board.size());
        way(*lines[int(Fate::StillThere)], last, {last.x, board.size().height * belowChampion}, Fate::StillThere);
    }
    for (int slot = 0; slot < Bracket::places; ++slot) drawPlayer(slot);
    for (int round = 1; round <= Bracket::rounds; ++round)
        for (int index = 1; index <= Bracket::places >> round; ++index) drawMatch(round, index);
    drawMiddle();
}

void BracketScene::drawPlayer(int slot) {
    Node& board = ui["board"];
    const bool left = slot < pairs, there = slot < int(bracket_.players().size());
    const Point at = placeOf(slot, board.size());
    Ui plate;
    Node& node = board.add(loadLayout("kuafu/player", plate, {.size = {plateWidth, 0}}),
                           {.at = Point{at.x + (left ? -1.f : 1.f) * plateWidth / 2, at.y}});
    const PlayerRow player = there ? bracket_.players()[std::size_t(slot)] : PlayerRow();
    plate.text("player_name", player.name, palette(player.self ? "good" : "gold"));
    plate.text("player_servers", player.server);
    plate.text("player_battle", there ? countText(player.power) : "");
    if (!there || bracket_.isOut(slot)) {
        node.setGrey(true);
        node.setOpacity(there ? 190.f : 90.f);
    }
    if (there) ::onTap(node, [this, slot] { look(slot); });
}

void BracketScene::drawMatch(int round, int index) {
    Node& board = ui["board"];
    const Bracket::Match match = bracket_.match(round, index);
    const bool decided = match.winner >= 0, open = !decided && match.b >= 0;
    const bool next = open && int(phase_) == 2 + 2 * round, now = open && int(phase_) == 3 + 2 * round;
    const std::string picture = decided ? "kuafu/fought" : now ? "kuafu/now" : next ? "kuafu/next" : "kuafu/open";
    auto& button = board.make<Button>(picture);
    button.setFace(Button::Disabled, {picture});
    button.place({.at = placeOf(round, index, board.size()), .anchor = Point{0.5f, 0.5f}});
    button.setName(fmt::format("race_btn_{}_{}", round, index));
    button.setEnabled(decided || next);
    if (now) run(button, forever(sequence(scaleTo(beat, 1.2f, Ease::InOut), scaleTo(beat, 1, Ease::InOut))));
    onTap(button, [=, this] { watch(round, index); });
}

void BracketScene::drawMiddle() {
    const int champion = bracket_.champion();
    ui.show("winner_node", champion >= 0);
    ui.show("kuafu_state_title", champion < 0);
    const bool races = phase_ >= KuafuState::Bet16To8 && phase_ < KuafuState::zhanshi;
    ui.text("kuafu_state_title", races ? nameOf(phase_) : "");
    if (champion < 0) return;
    const PlayerRow& best = bracket_.players()[std::size_t(champion)];
    ui.text("player_name", best.name);
    ui.text("player_server", fmt::format("[{}]", best.server));
    if (!best.heroes.empty()) ui.icon("player_icon", best.heroes[0]);
}

void BracketScene::look(int slot) {
    const PlayerRow& one = bracket_.players()[std::size_t(slot)];
    openOnce<OpponentBox>(
        {.title = tr("@chakanzhenrong"), .name = one.name, .power = one.power, .heroes = one.told["resTeam"]});
}

// Nobody can watch what has not been fought yet.
void BracketScene::watch(int round, int index) {
    const Bracket::Match match = bracket_.match(round, index);
    if (match.b < 0) return;
    const PlayerRow a = bracket_.players()[std::size_t(match.a)], b = bracket_.players()[std::size_t(match.b)];
    const auto then = [=, this](const Value& record) {
        if (!record["d"][0].isObject()) return toast(tr("@KuafuNotFought"));
        Duel duel;
        duel.record = named(record, a.name);
        duel.self = {a.name, a.power};
        duel.other = {b.name, b.power};
        duel.kind = BattleKind::KUAFU_ZHAN;
        watchDuel(*this, duel);
    };
    send(request::crossMatch, {{"round", round}, {"index", index}}, {.then = then});
}
