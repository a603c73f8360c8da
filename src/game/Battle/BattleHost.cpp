/*
 * Carries one battle from the request to its result, wave by wave. A reply becomes a record, the
 * sides are brought onto the field, stories are told in between and the record is played; then the
 * next wave is asked for or the battle finishes. In the first wave the own side can land while the
 * server is still being asked, and two counters make the steps wait for whichever comes last. The
 * steps are chained by callbacks, so one that does not call on stops the battle.
 */
#include "game/Battle/BattleHost.h"

#include <algorithm>

#include "data/Levels.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Sound.h"
#include "game/Battle/SkillShow.h"
#include "game/Core/WayOut.h"
#include "net/Wire.h"
#include "ui/Ask.h"
#include "ui/Jumps.h"
#include "ui/Toast.h"

// What the battles of one kind have in common.
struct BattleHost::Kind {
    // `Always` needs no level, `ByLevel` checks `rule`, and `Never` hides the button.
    enum class Skip { Always, ByLevel, Never };

    BattleKind kind;
    const char* table;  // tells the ground, the entrances and the stories
    int row = 0;        // 0: that of the stage
    Skip skip = Skip::Always;
    OPENCHECK_TYPE rule = {};  // by which the level decides
    // With -1 the battle has a single wave.
    int nextWave = -1;         // where in "5" a reply says that there is another wave
    int rounds = 30;
    bool recovers = false;  // the own side, before each wave
    bool secret = false;    // nobody sees the enemy's life and anger
    // If this is false, the music that is already playing goes on.
    bool ownMusic = true;
};

namespace {

const SomeRows someFights{"data_huodong_huodong", {"bgm", "arise", "arr_show"}};

constexpr double triumph = 0.8;  // before the result covers the field

constexpr double secondsForATune = 60;  // then another one takes turns with that of the battle

std::string secondTuneAfter(const std::string& first) {
    // The result differs from `first` in every case, and the two that sound alike are not paired,
    // so the change can be heard.
    const bool soundsLikeIt = first == "sound/pve02" || first == "sound/pve04";  // these two are the same tune
    return soundsLikeIt ? "sound/pve01" : "sound/pve02";
}

struct Habits {  // go with the player from battle to battle, until somebody else plays
    int speed = 1;
    bool names = false;
};

// Where nobody marches, tables need not say how far.
BattleField::Ground groundOf(const Value& stage, int waves) {
    BattleField::Ground ground{stage["ccb_bg"].toString("caoyuan")};
    for (int wave = 0; wave < waves; ++wave)
        ground.marches += Approach(stage["arr_show"][wave].toInt()) == Approach::March;
    // The table counts in thousandths of the field's height, so 500 becomes 0.5.
    if (ground.marches > 0) ground.march = float(stage["moveRate"].toDouble()) / 1000;
    return ground;
}

}  // namespace

const BattleHost::Kind& BattleHost::kindOf(BattleKind kind) {
    using enum BattleKind;
    using enum OPENCHECK_TYPE;
    using enum BattleHost::Kind::Skip;
    constexpr auto activities = "data_huodong_huodong", guildBattles = "data_union_battle_union_battle";
    static const Kind kinds[] = {
        {.kind = NORMAL_FUBEN, .table = "data_battle_battle", .skip = ByLevel, .rule = Tiaoguo_NormalFuben},
        {.kind = JINGYING_FUBEN,
         .table = "data_jingyingfuben_jingyingfuben",
         .skip = ByLevel,
         .rule = Tiaoguo_JingyingFuben,
         .nextWave = 2,
         .recovers = true},
        {.kind = HUODONG_FUBEN,
         .table = "data_huodongfuben_huodongfuben",
         .skip = ByLevel,
         .rule = Tiaoguo_HuodongFuben,
         .nextWave = 0,
         .recovers = true},
        {.kind = ZHENSHEN_FUBEN,
         .table = "data_zhenshenfuben_zhenshenfuben",
         .skip = ByLevel,
         .rule = Tiaoguo_ZhenShenFuben,
         .nextWave = 0},
        {.kind = DRAMA_FUBEN, .table = "data_drama_battle_battle", .row = 1, .skip = Never},
        {.kind = ARENA_FUBEN, .table = activities, .row = 2},
        {.kind = FRIEND_PK, .table = activities, .row = 2, .skip = Never},
        {.kind = KUAFU_ZHAN, .table = activities, .row = 2},
        {.kind = LUNJIAN, .table = activities, .row = 3, .skip = ByLevel, .rule = Tiaoguo_HuashanLunjian},
        {.kind = DUOBAO_FUBEN, .table = activities, .row = 1},
        {.kind = WORLDBOSS_FUBEN, .table = activities, .row = 6, .secret = true, .ownMusic = false},
        {.kind = GUILD_QLBOSS_FUBEN, .table = guildBattles, .row = 1, .secret = true, .ownMusic = false},
        {.kind = GUILD_BATTLE_WALL_BOSS, .table = guildBattles, .row = 1, .secret = true},
        {.kind = GUILD_BATTLE_WALL_FIGHT, .table = guildBattles, .row = 1},
        {.kind = GUILD_FUBEN,
         .table = "data_union_fuben_union_fuben",
         .skip = ByLevel,
         .rule = Tiaoguo_guildFuben,
         .rounds = 5},
    };
    // A kind without an entry is treated like the first one. The table is static, so the returned
    // reference stays valid.
    const auto found = std::ranges::find(kinds, kind, &Kind::kind);
    return found == std::end(kinds) ? kinds[0] : *found;
}

// The initialisers build on each other: the battle gives the kind, both give the row of the stage,
// and that gives the ground. The members have to be declared in this order.
BattleHost::BattleHost(Battle battle)
    : Screen(static_cast<Widget&>(*this)),
      battle_(std::move(battle)),
      kind_(kindOf(battle_.kind)),
      stage_(table(kind_.table).find(kind_.row ? kind_.row : battle_.stage)),
      field_(make<BattleField>(size(), groundOf(stage_, kind_.nextWave < 0 ? 1 : int(stage_["arr_show"].size())))),
      play_(field_) {
    field_.setPosition({size().width / 2, size().height / 2});
    load("battle/hud", *this, size());
    showRound(0);
    ui.show("roundPlate", battle_.kind != BattleKind::DRAMA_FUBEN);
    ui.show("speedBtn", battle_.kind != BattleKind::DRAMA_FUBEN);
    ui.show("skipBtn", kind_.skip != Kind::Skip::Never);
    if (skipsByLevel()) showLock(ui["skipBtn"], kind_.rule);
    ui.show("storyBtn", false);
    setSpeed(context().model<Habits>().speed);
    onTap("speedBtn", [this] { faster(); });
    onTap("skipBtn", [this] { skip(); });
    field_.showNames(context().model<Habits>().names);
    onTap(field_, [this] { touchField(); }, {.sound = sfx::none, .look = Tap::Look::None});
    onTap("storyBtn", [this] {
        storiesOver_ = true;
        finish();
    });
    // An own side that is known beforehand lands while the server is asked; otherwise `begin` lets
    // it land from the record. This comes before `ask`, which begins at once if a reply is already
    // there.
    if (!battle_.own.empty()) land(battle_.own);
    ask();
}

void BattleHost::onEnter() {
    Scene::onEnter();
    // Returning here leaves `musicBefore_` unset, which tells `quiet` and `finish` to leave the
    // music alone.
    if (over_ || !kind_.ownMusic) return;
    musicBefore_ = sound().currentMusic();
    const std::string own = "sound/" + stage_["bgm"].toString("boss1"), other = secondTuneAfter(own);
    sound().music(own);
    tunes_ =
        every(secondsForATune, [=] { sound().music(sound().currentMusic() == own ? other : own); }, {.real = true});
}

void BattleHost::onExit() {
    quiet();
    Scene::onExit();
}

void BattleHost::quiet() {
    tunes_.stop();
    // The exchange lets a second call do nothing. An empty name means that there was silence
    // before, which is not the same as having nothing to restore.
    if (const auto before = std::exchange(musicBefore_, {}))
        before->empty() ? sound().stopMusic() : sound().music(*before);
}

bool BattleHost::key(Key key) {
    // Back skips the battle instead of leaving it, under the same conditions as the button.
    if (key == Key::Back && ui["skipBtn"].visible()) skip();
    return true;
}

// Waves

void BattleHost::ask() {
    // A reply that came along with the battle serves the first wave; for later ones the server is
    // asked.
    if (wave_ == 1 && !battle_.reply.isNull()) return begin(battle_.reply);
    if (!battle_.ask) return finish();
    Question question = battle_.ask(wave_);
    question.answer.ownWords = true;
    question.answer.then = [this](const Value& reply) { begin(reply); };
    question.answer.failed = [this](const Refusal& refusal) {
        if (endsSession(refusal)) return;  // that has a way out of its own
        // A refusal without words ends the battle at once. Otherwise the player may leave or ask
        // again for the same wave, as `wave_` has not changed.
        refusal.text.empty() ? leave() : offerWayOut(refusal.text);
    };
    battle_.fullBags.send(*this, question.request, question.values, question.answer);
}

void BattleHost::offerWayOut(const std::string& trouble) {
    if (wayOut_) wayOut_->close();
    wayOut_ = open<Ask>(
        {.text = trouble,
         .answers = {{tr("@BattleLeave"), [this] { leave(); }, false}, {tr("@BattleAgain"), [this] { ask(); }}}});
}

void BattleHost::begin(const Value& reply) {
    if (wayOut_) wayOut_->close();  // it was asked again from a question above
    reply_ = reply;
    BattleRecord record(reply["2"][0]);
    // A record without enemies cannot be played, so it is answered with the same question as a
    // failed request.
    if (record.enemies.empty()) return offerWayOut(tr("@netUnsure"));
    const bool first = wave_ == 1;
    if (kind_.recovers && !first)
        for (BattleCard* card : field_.cards(1)) card->heal();
    if (!first)  // whoever skipped the wave before has not seen what became of their anger
        for (const Fighter& fighter : record.own)
            if (BattleCard* card = field_.card({1, fighter.place})) card->setAnger(fighter.anger);
    field_.leave(2);
    // The names are filled in before the record is moved to `record_`, so what is played has them
    // too.
    for (Fighter& fighter : record.enemies) {
        if (fighter.card <= 2 && fighter.name.empty()) fighter.name = battle_.opponent;
        field_.enter(2, fighter, !kind_.secret).setVisible(false);
    }
    record_ = std::move(record);
    // Kept apart, because `fight` moves the record away and `finish` still has to know who won.
    won_ = record_.won;
    std::set<std::string> pictures;
    collectPictures(record_, pictures);
    field_.prepare(std::move(pictures));
    showRound(0);
    if (!first) {
        // The larger number is taken, so a third wave with two entries in the table reads 3 of 3
        // and not 3 of 2.
        const int waves = std::max(wave_, int(stage_["arr_show"].size()));
        banner(tr("@BattleWave", numeral(wave_), numeral(waves)));
        return approach(field_, way(), [this] { fight(); });
    }
    // In the first wave the call of `bringEnemies` below reports that the server has answered;
    // `land` makes the same call when the story is over.
    if (battle_.own.empty()) land(record_.own);
    bringEnemies();
}

Approach BattleHost::way() const {
    // Waves count from 1 and the list from 0, so wave 2 reads entry 1. A missing entry counts as
    // 1.
    return Approach(stage_["arr_show"][wave_ - 1].toInt(1));
}

// The first wave: the own side lands while the server may still be asked, the enemies come once it has answered, and
// they meet when all are there. Nobody moves before the story is told.
void BattleHost::land(const List<Fighter>& own) {
    for (const Fighter& fighter : own) field_.enter(1, fighter).setVisible(false);
    tellStory(Moment::BeforeArrival, 0, [this] {
        bringEnemies();
        const auto story = [this](int place, const Handler& next) { tellStory(Moment::AfterOne, place, next); };
        arrive(field_, Arrival(stage_["arise"].toInt(2)), story, [this] { meet(); });
    });
}

// Once the story is told and the server has answered.
void BattleHost::bringEnemies() {
    // The earlier of the two calls just lowers the counter, and the later one goes on.
    if (--beforeEnemies_ > 0) return;
    // With a march the enemies do not come by themselves. The own side walks to them from `meet`,
    // after one more story.
    way() == Approach::March ? meet() : approach(field_, way(), [this] { meet(); });
}

// Once both sides are there. Who has landed early is now as the server knows him.
void BattleHost::meet() {
    if (--beforeMeeting_ > 0) return;
    const auto entry = [this](int place) { return std::ranges::find(record_.own, place, &Fighter::place); };
    // Cards whose place is empty in the record are removed. A card with the same hero takes the
    // new values, and a different hero gets a new card in that place.
    for (BattleCard* card : field_.cards(1))
        if (entry(card->spot.place) == record_.own.end()) card->remove();
    for (const Fighter& fighter : record_.own) {
        BattleCard* const card = field_.card({1, fighter.place});
        card && card->hero == fighter.card ? card->take(fighter) : void(field_.enter(1, fighter));
    }
    tellStory(Moment::BeforeWalk, 0,
              [this] { way() == Approach::March ? approach(field_, way(), [this] { fight(); }) : fight(); });
}

void BattleHost::fight() {
    tellStory(Moment::AfterWalk, 0, [this] {
        // The record is moved, so `record_` must not be read again before the next `begin`. The
        // result of `tells` says whether a story has started, which then calls `next` at its end.
        play_.start(std::move(record_),
                    {
                        .round = [this](int round) { showRound(round); },
                        .damage = battle_.damage,
                        .turn = [this](int turn, const Handler& next) { return tells(Moment::AfterTurn, turn, next); },
                        .done = [this] { endWave(); },
                    });
    });
}

void BattleHost::endWave() {
    // The reply gives the number of waves that lie behind, so 2 leads to wave 3. With 0, or if
    // nothing can be asked, the last story and the result follow.
    const int before = kind_.nextWave < 0 ? 0 : std::min(reply_["5"][kind_.nextWave].toInt(), 999);
    if (before > 0 && battle_.ask) {
        wave_ = before + 1;
        return ask();
    }
    tellStory(Moment::AfterBattle, 0, [this] { finish(); });
}

void BattleHost::finish() {
    // The story button and the end of the last wave both lead here, but the result may be shown
    // just once.
    if (std::exchange(over_, true)) return;
    field_.settle();
    // The pace goes back to 1, so the triumph takes equally long at any speed the player has
    // chosen.
    field_.setPace(1);
    for (const char* name : {"speedBtn", "skipBtn", "storyBtn"}) ui.show(name, false);
    tunes_.stop();
    // `musicBefore_` keeps its value, so that leaving the screen brings the former music back.
    if (musicBefore_) sound().stopMusic();  // for the fanfare
    if (!battle_.end) return leave();
    for (BattleCard* card : field_.cards(won_ ? 1 : 2))
        if (card->alive()) field_.run(card->figure(), play("win"));
    field_.after(triumph, [this] { battle_.end(*this, reply_); });
}

void BattleHost::leave() {
    battle_.leave ? leaveBy(battle_.leave) : stage().pop(*this);
}

// Stories

bool BattleHost::tells(Moment moment, int key, const Handler& next) {
    // Indexed by `Moment`, so the order has to be that of the enumeration.
    static constexpr std::string_view columns[] = {"arr_bef_arise", "arr_aft_one_arise", "arr_bef_walk",
                                                   "arr_aft_walk",  "arr_aft_move",      "arr_aft_battle"};
    const bool has =
        battle_.kind == BattleKind::DRAMA_FUBEN || (battle_.kind == BattleKind::NORMAL_FUBEN && battle_.isNew);
    if (!has || storiesOver_ || !battleStories().tell) return false;

    Value pages;
    for (const auto& [column, told] : stage_.entries()) {
        if (column.toString() != columns[std::size_t(moment)]) continue;
        if (moment == Moment::BeforeArrival)
            pages = told;
        else
            for (const Value& entry : told) {
                // An entry holds a wave and pages, or a wave, a key and pages; a list in second
                // place tells that there is no key. For `AfterTurn`, wave 2 with key 3 is told in
                // wave 2 after turn 3, while an entry without a key fits any turn. The first match
                // wins, because `pages` is then no longer null.
                const bool keyed = !entry[1].isList();
                if (pages.isNull() && entry[0].toInt() == wave_ && (!keyed || entry[1].toInt() == key))
                    pages = entry[keyed ? 2 : 1];
            }
    }
    // After false, `next` has not been called and the caller has to go on by itself.
    if (pages.size() == 0) return false;
    battleStories().tell(*this, pages, field_.guard([this, next](bool skipped) {
        // Whoever skips one story is told none of the later ones in this battle.
        storiesOver_ = skipped;
        next();
    }));
    return true;
}

void BattleHost::tellStory(Moment moment, int key, const Handler& next) {
    if (!tells(moment, key, next)) next();
}

// What the player may do

// Five rounds to do what one can; it cannot be lost.
bool BattleHost::isDamageTrial() const {
    return battle_.kind == BattleKind::HUODONG_FUBEN && battle_.stage == 1;
}

bool BattleHost::skipsByLevel() const {
    // The lock on the button and `skip` both ask this, so they agree.
    return kind_.skip == Kind::Skip::ByLevel && !battle_.skips && !isDamageTrial();
}

void BattleHost::showRound(int round) {
    // A repeated number is ignored, so `battle_.round` hears of a round once. Round 0, before the
    // fight, is not reported to it.
    if (round == round_) return;
    round_ = round;
    ui.text("roundLabel", fmt::format("{}/{}", round, isDamageTrial() ? 5 : kind_.rounds));
    if (round > 0 && battle_.round) battle_.round(round);
}

void BattleHost::setSpeed(int speed) {
    context().model<Habits>().speed = speed;
    // The table holds thousandths: speed 2 with 1500 gives a pace of 3, and a missing value leaves
    // the speed as it is.
    field_.setPace(float(speed) * float(table("data_atk_number_time_time").one()["game_scale"].toDouble(1000)) / 1000);
    ui.text("speedBtn", fmt::format("×{}", speed));
}

void BattleHost::faster() {
    // The speeds go round: if `fastest` is 3, they follow as 1, 2, 3 and 1 again.
    int next = context().model<Habits>().speed % fastest + 1;
    if (const Unlock rule = unlockSpeed(next); !rule.open) {
        // A locked speed 2 gives just the message. With a higher one the first tap shows the
        // message and later taps go back to 1; otherwise the player could not become slower again.
        if (next == 2 || !std::exchange(refusedSpeed_, true)) return toast(rule.message);
        next = 1;
    }
    setSpeed(next);
}

// Names come and go, and in a story the way out of it.
void BattleHost::touchField() {
    if (battle_.kind == BattleKind::DRAMA_FUBEN) ui.show("storyBtn", !over_ && !ui["storyBtn"].visible());
    // A reference into the model, so the choice also holds for the next battles.
    bool& names = context().model<Habits>().names;
    names = !names;
    field_.showNames(names);
}

void BattleHost::skip() {
    if (over_) return;
    // Back can lead here before the fight has begun, when there is nothing to skip yet.
    if (!play_.going()) return toast(tr("@NotSkip"));
    if (skipsByLevel() && !mayOpen(kind_.rule)) return;
    play_.skip();
}
