/*
 * Plays a battle that the server has decided, wave by wave. A wave passes through
 * requestCurrentWave, beginWave, playRecord and endWave, which asks for the next wave or moves on
 * to endBattle. In the first wave, the player's entrance and the server's reply run side by side,
 * and flags let whichever finishes last start the next step. Stories can hold up the steps
 * between, so these continue in handlers. The rules for the kind of battle choose the table row,
 * the skipping, the music and whether there are further waves.
 */
#include "game/Battle/BattleScene.h"

#include <algorithm>

#include "data/Levels.h"
#include "data/OptionalColumnsRegistrar.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "game/Battle/SkillAnimation.h"
#include "game/Core/LeaveOrGoHome.h"
#include "net/Wire.h"
#include "ui/FeatureLock.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

// The properties of a kind of battle.
struct BattleScene::Rules {
    // Never hides the skip button, which also stops the Back key from skipping. ByLevel shows the
    // button with a lock as long as the feature is closed.
    enum class Skip { Always, ByLevel, Never };

    BattleKind kind;
    // The table whose row names the ground, the entrances, the music and the stories.
    const char* table;
    // The row of that table, or 0 for the row of the stage.
    int fixedRow = 0;
    Skip skip = Skip::Always;
    // With `Skip::ByLevel`, the battle can be skipped once this feature is open.
    Feature skipFeature = {};
    // The index in the reply's key "5" at which the server announces another wave, or -1 for battles of a single wave.
    int nextWaveIndex = -1;
    // The number behind the slash in the round label, as in 3/30. The record decides how many
    // rounds are really fought.
    int maxRounds = 30;
    // The player's side is healed before each further wave.
    bool healsBetweenWaves = false;
    bool hidesEnemyBars = false;
    // If false, the scene never takes over the music: previousMusic_ stays unset, and the piece
    // that was playing goes on even under the result.
    bool hasOwnMusic = true;
};

namespace {

const OptionalColumnsRegistrar someFights{"data_huodong_huodong", {"bgm", "arise", "arr_show"}};

// The pause in seconds before the result covers the field.
constexpr double resultDelaySeconds = 0.8;

// After this time, the battle switches between its own music and a second piece.
constexpr double musicChangeSeconds = 60;

// The result always differs from the first piece, which the switching relies on. "sound/boss1"
// alternates with "sound/pve02", and "sound/pve04" with "sound/pve01".
std::string alternateMusicFor(const std::string& first) {
    // These two files contain the same melody.
    const bool isSameMelody = first == "sound/pve02" || first == "sound/pve04";
    return isSameMelody ? "sound/pve01" : "sound/pve02";
}

// These choices are kept from battle to battle until another player logs in.
struct BattleSettings {
    int speed = 1;
    bool showsNames = false;
};

// The column `moveRate` is only read for stages with a march, because other rows may lack it.
BattleField::GroundOptions groundOf(const Json& stage, int waves) {
    BattleField::GroundOptions ground{stage["ccb_bg"].toString("caoyuan")};
    // Counts the waves in which the player's side marches.
    for (int wave = 0; wave < waves; ++wave)
        ground.marchCount += EnemyEntrance(stage["arr_show"][wave].toInt()) == EnemyEntrance::PlayerMarches;
    // The table holds thousandths, so a moveRate of 1500 means one and a half field heights per
    // march.
    if (ground.marchCount > 0) ground.marchDistancePerFieldHeight = float(stage["moveRate"].toDouble()) / 1000;
    return ground;
}

}  // namespace

const BattleScene::Rules& BattleScene::rulesFor(BattleKind kind) {
    using enum BattleKind;
    using enum Feature;
    using enum BattleScene::Rules::Skip;
    constexpr auto activities = "data_huodong_huodong", guildBattles = "data_union_battle_union_battle";
    // The list is static because the function returns a reference into it. What an entry leaves
    // out keeps its default: it can always be skipped, has a single wave and shows 30 rounds.
    static const Rules kinds[] = {
        {.kind = CampaignBattle, .table = "data_battle_battle", .skip = ByLevel, .skipFeature = SkipCampaignBattle},
        {.kind = EliteDungeonBattle,
         .table = "data_jingyingfuben_jingyingfuben",
         .skip = ByLevel,
         .skipFeature = SkipEliteDungeonBattle,
         .nextWaveIndex = 2,
         .healsBetweenWaves = true},
        {.kind = ActivityDungeonBattle,
         .table = "data_huodongfuben_huodongfuben",
         .skip = ByLevel,
         .skipFeature = SkipActivityDungeonBattle,
         .nextWaveIndex = 0,
         .healsBetweenWaves = true},
        {.kind = TrueBodyDungeonBattle,
         .table = "data_zhenshenfuben_zhenshenfuben",
         .skip = ByLevel,
         .skipFeature = SkipTrueBodyDungeonBattle,
         .nextWaveIndex = 0},
        {.kind = StoryBattle, .table = "data_drama_battle_battle", .fixedRow = 1, .skip = Never},
        {.kind = ContestBattle, .table = activities, .fixedRow = 2},
        {.kind = FriendBattle, .table = activities, .fixedRow = 2, .skip = Never},
        {.kind = CrossContestBattle, .table = activities, .fixedRow = 2},
        {.kind = TowerBattle, .table = activities, .fixedRow = 3, .skip = ByLevel, .skipFeature = SkipTowerBattle},
        {.kind = SnatchBattle, .table = activities, .fixedRow = 1},
        {.kind = WorldBossBattle, .table = activities, .fixedRow = 6, .hidesEnemyBars = true, .hasOwnMusic = false},
        {.kind = GuildBossBattle, .table = guildBattles, .fixedRow = 1, .hidesEnemyBars = true, .hasOwnMusic = false},
        {.kind = CityBeastBattle, .table = guildBattles, .fixedRow = 1, .hidesEnemyBars = true},
        {.kind = CityWallBattle, .table = guildBattles, .fixedRow = 1},
        {.kind = GuildDungeonBattle,
         .table = "data_union_fuben_union_fuben",
         .skip = ByLevel,
         .skipFeature = SkipGuildDungeonBattle,
         .maxRounds = 5},
    };
    const auto found = std::ranges::find(kinds, kind, &Rules::kind);
    // A kind without an entry gets the rules of the campaign, so that entry must stay the first.
    return found == std::end(kinds) ? kinds[0] : *found;
}

// The members build on each other: the options give the kind, the kind the rules, the rules the
// table row, and the row the ground of the field. A fixed row of the rules takes precedence over
// the stage's own number.
BattleScene::BattleScene(BattleOptions options)
    : UiController(static_cast<Widget&>(*this)),
      options_(std::move(options)),
      rules_(rulesFor(options_.kind)),
      battleRow_(table(rules_.table).find(rules_.fixedRow ? rules_.fixedRow : options_.stageOrDungeonId)),
      field_(makeChild<BattleField>(
          size(), groundOf(battleRow_, rules_.nextWaveIndex < 0 ? 1 : int(battleRow_["arr_show"].listSize())))),
      playback_(field_) {
    field_.setPosition({size().width / 2, size().height / 2});
    addLayout("battle/hud", *this, size());
    showRoundAndNotify(0);
    ui.setVisible("roundPlate", options_.kind != BattleKind::StoryBattle);
    ui.setVisible("speedBtn", options_.kind != BattleKind::StoryBattle);
    ui.setVisible("skipBtn", rules_.skip != Rules::Skip::Never);
    if (requiresLevelToSkip()) updateFeatureLock(ui["skipBtn"], rules_.skipFeature);
    ui.setVisible("storyBtn", false);
    setSpeed(context().model<BattleSettings>().speed);
    onTap("speedBtn", [this] { cycleSpeed(); });
    onTap("skipBtn", [this] { skipWaveIfAllowed(); });
    field_.setNamesVisible(context().model<BattleSettings>().showsNames);
    onTap(field_, [this] { toggleNamesAndStoryButton(); },
          {.soundName = sfx::none, .pressEffect = TapOptions::PressEffect::None});
    onTap("storyBtn", [this] {
        skipsStories_ = true;
        endBattle();
    });
    // Fighters known beforehand enter while the reply is still on its way. Otherwise beginWave
    // takes them from the record.
    if (!options_.playerFightersIfKnown.empty()) enterPlayerFighters(options_.playerFightersIfKnown);
    // If the options already contain the first reply, the wave begins within this call, so the
    // field and the layout have to be complete by now.
    requestCurrentWave();
}

void BattleScene::onEnterActiveScene() {
    Scene::onEnterActiveScene();
    // When the scene becomes active again after the battle has ended, the battle music must not
    // start over.
    if (isOver_ || !rules_.hasOwnMusic) return;
    // An empty name means that there was silence before. An unset value means that this scene has
    // not taken over the music.
    previousMusic_ = audio().requestedMusicName();
    const std::string mainMusic = "sound/" + battleRow_["bgm"].toString("boss1"),
                      otherMusic = alternateMusicFor(mainMusic);
    audio().playMusic(mainMusic);
    // The handler compares with the piece requested at that moment, so the two take turns, and any
    // other piece is followed by the main one.
    musicRotation_ =
        runEvery(musicChangeSeconds,
                 [=] { audio().playMusic(audio().requestedMusicName() == mainMusic ? otherMusic : mainMusic); },
                 {.usesRealTime = true});
}

void BattleScene::onExitActiveScene() {
    restorePreviousMusic();
    Scene::onExitActiveScene();
}

void BattleScene::restorePreviousMusic() {
    // The rotation stops first, or it could later replace the music that is restored here.
    musicRotation_.stop();
    if (!previousMusic_) return;
    if (previousMusic_->empty())
        audio().stopMusic();
    else
        audio().playMusic(*previousMusic_);
    // Once this is reset, another call restores nothing.
    previousMusic_.reset();
}

// Back acts like a tap on the skip button and does nothing while that is hidden, as in story
// battles or after the end. The method returns true for all keys.
bool BattleScene::handleKey(Key key) {
    if (key == Key::Back && ui["skipBtn"].isVisible()) skipWaveIfAllowed();
    return true;
}

// The number in waveNumber_ decides what is fetched, so it must be set before the call. The first
// wave can come from the options without a request. Without a function that makes requests, the
// battle goes straight to its end.
void BattleScene::requestCurrentWave() {
    if (waveNumber_ == 1 && !options_.firstWaveReply.isNull()) return beginWave(options_.firstWaveReply);
    if (!options_.requestForEachWave) return endBattle();
    Request waveRequest = options_.requestForEachWave(waveNumber_);
    // The scene presents the error itself, as the text of the question whether to retry.
    waveRequest.handlers.callerShowsErrors = true;
    waveRequest.handlers.then = [this](const Json& reply) { beginWave(reply); };
    waveRequest.handlers.onFailure = [this](const RequestError& error) {
        // Errors that end the session show their own message.
        if (endsSession(error)) return;
        // Without a message there is nothing to ask the player about.
        if (error.message.empty())
            leaveBattle();
        else
            offerRetryOrLeave(error.message);
    };
    options_.fullBagsIfRefused.sendAndRetryAfterBagExtension(*this, waveRequest.type, waveRequest.values,
                                                             waveRequest.handlers);
}

void BattleScene::offerRetryOrLeave(const std::string& problem) {
    // An older question is closed first, so that two never lie on top of each other. A retry asks
    // for the same wave, because waveNumber_ has not moved.
    if (waveRetryPopup_) waveRetryPopup_->close();
    waveRetryPopup_ = open<QuestionPopup>({.text = problem,
                                           .answers = {{tr("@BattleLeave"), [this] { leaveBattle(); }, false},
                                                       {tr("@BattleAgain"), [this] { requestCurrentWave(); }}}});
}

void BattleScene::beginWave(const Json& reply) {
    // The player may have repeated the request from this question.
    if (waveRetryPopup_) waveRetryPopup_->close();
    // The reply outlives this method: endWave reads from it whether another wave follows, and the
    // result receives the last one.
    waveReply_ = reply;
    BattleRecord record(reply["2"][0]);
    // A record without enemies cannot be played. It is treated like a failed request, before any
    // card is touched.
    if (record.enemies.empty()) return offerRetryOrLeave(tr("@netUnsure"));
    const bool isFirstWave = waveNumber_ == 1;
    if (rules_.healsBetweenWaves && !isFirstWave)
        for (BattleCard* card : field_.livingAndDeadCards(1)) card->healIfAliveAndRemoveBuffs();
    // If the last wave was skipped, the cards do not show the rage that the fighters have now.
    if (!isFirstWave)
        for (const Fighter& fighter : record.playerFighters)
            if (BattleCard* card = field_.livingOrDeadCard({1, fighter.cellNumber})) card->setRage(fighter.rage);
    // The last wave's cards have to go before the new enemies take the same cells.
    field_.removeCards(2);
    for (Fighter& fighter : record.enemies) {
        // A hero number of 2 or less without a name in the record shows the opponent's name. A
        // name from the record takes precedence.
        if (fighter.heroId <= 2 && fighter.nameOverride.empty()) fighter.nameOverride = options_.opponentPlayerName;
        // The cards start out hidden, because the entrance comes later.
        field_.placeCardInCell(2, fighter, !rules_.hidesEnemyBars).setVisible(false);
    }
    recordToPlay_ = std::move(record);
    // Kept separately, because playRecord moves the record away and endBattle still needs the
    // result.
    isWon_ = recordToPlay_.isWon;
    std::set<std::string> pictures;
    addFightPictureNames(recordToPlay_, pictures);
    field_.preloadPictures(std::move(pictures));
    // Back to 0 for each wave. If one wave ended in round 1 and the next began with round 1, the
    // number would otherwise be unchanged and onRoundStart would not be called.
    showRoundAndNotify(0);
    if (!isFirstWave) {
        // The total is never below the current number: in wave 4 with a list of three, the banner
        // names 4 of 4.
        const int waves = std::max(waveNumber_, int(battleRow_["arr_show"].listSize()));
        showBanner(tr("@BattleWave", chineseNumeralUpToTen(waveNumber_), chineseNumeralUpToTen(waves)));
        // In later waves the player's side already stands on the field, so the flags of the first
        // wave are passed over and the fight follows the entrance directly.
        return playEnemyEntrance(field_, enemyEntrance(), [this] { playRecord(); });
    }
    if (options_.playerFightersIfKnown.empty()) enterPlayerFighters(recordToPlay_.playerFighters);
    // This has to come after enterPlayerFighters. Without a first story, that call reaches
    // enterEnemiesIfReady at once, and if the flag were set by then, the enemies would enter there
    // and again on the next line.
    hasLoadedFirstWave_ = true;
    enterEnemiesIfReady();
}

EnemyEntrance BattleScene::enemyEntrance() const {
    // The list counts from 0 and the waves from 1, so wave 2 reads entry 1. A missing entry means
    // entrance 1.
    return EnemyEntrance(battleRow_["arr_show"][waveNumber_ - 1].toInt(1));
}

// In the first wave, the player's side enters while the server prepares the battle. The enemies enter after its reply,
// and the fight begins when both sides are there. The first story is told before anything else.
void BattleScene::enterPlayerFighters(const List<Fighter>& playerFighters) {
    for (const Fighter& fighter : playerFighters) field_.placeCardInCell(1, fighter).setVisible(false);
    playStoryThen(StoryCue::BeforeArrival, 0, [this] {
        isFirstStoryOver_ = true;
        // The enemies do not wait for the player's cards to land, so both entrances can overlap.
        enterEnemiesIfReady();
        // The story for a cell is told when its card has landed, and the entrance goes on through
        // `next`.
        const auto onCardLanded = [this](int cell, const Handler& next) {
            playStoryThen(StoryCue::AfterCardArrival, cell, next);
        };
        playPlayerEntrance(field_, PlayerEntrance(battleRow_["arise"].toInt(2)), onCardLanded, [this] {
            hasPlayerSideEntered_ = true;
            startFightIfReady();
        });
    });
}

void BattleScene::enterEnemiesIfReady() {
    // Called after the first story and after the first reply. The earlier call returns here, and
    // the later one lets the enemies in, so they enter once.
    if (!isFirstStoryOver_ || !hasLoadedFirstWave_) return;
    const auto onEntered = [this] {
        areEnemiesReady_ = true;
        startFightIfReady();
    };
    // If the player's side marches, it meets the enemies later.
    if (enemyEntrance() == EnemyEntrance::PlayerMarches)
        onEntered();
    else
        playEnemyEntrance(field_, enemyEntrance(), onEntered);
}

// The fighters who entered early are replaced by those of the server's reply.
void BattleScene::startFightIfReady() {
    // Both entrances end here, in either order, and the second one to finish starts the fight.
    if (!hasPlayerSideEntered_ || !areEnemiesReady_) return;
    const auto findFighter = [this](int cell) {
        return std::ranges::find(recordToPlay_.playerFighters, cell, &Fighter::cellNumber);
    };
    for (BattleCard* card : field_.livingAndDeadCards(1))
        if (findFighter(card->battlePosition.cellNumber) == recordToPlay_.playerFighters.end()) card->destroy();
    for (const Fighter& fighter : recordToPlay_.playerFighters) {
        BattleCard* const card = field_.livingOrDeadCard({1, fighter.cellNumber});
        // The same hero keeps the card and takes over health and rage. If hero 5 entered in cell 2
        // but the reply has hero 7 there, a new card is placed, visible at once because the
        // entrance is over.
        if (card && card->heroId == fighter.heroId)
            card->setHealthAndRageFrom(fighter);
        else
            field_.placeCardInCell(1, fighter);
    }
    playStoryThen(StoryCue::BeforeWalk, 0, [this] {
        // The march was put off in enterEnemiesIfReady. It takes place now, after the story that
        // precedes it.
        if (enemyEntrance() == EnemyEntrance::PlayerMarches)
            playEnemyEntrance(field_, enemyEntrance(), [this] { playRecord(); });
        else
            playRecord();
    });
}

void BattleScene::playRecord() {
    playStoryThen(StoryCue::AfterWalk, 0, [this] {
        // The record is moved into the playback, so recordToPlay_ must not be read again until the
        // next beginWave fills it.
        playback_.start(std::move(recordToPlay_), {
                                                      .onRoundStart = [this](int round) { showRoundAndNotify(round); },
                                                      .onSkillDamageToEnemies = options_.onSkillDamageToEnemies,
                                                      .onTurnEndMayPause =
                                                          [this](int entryNumber, const Handler& next) {
                                                              // The return value tells the playback whether a
                                                              // story has begun. If so, `next` is called when the
                                                              // story is over.
                                                              return startStory(StoryCue::AfterTurn, entryNumber, next);
                                                          },
                                                      .onEnd = [this] { endWave(); },
                                                  });
    });
}

void BattleScene::endWave() {
    // The server reports how many waves are done, and 0 means that no other follows. After the
    // first wave, 1 leads to wave 2. The cap keeps the addition below from overflowing.
    const int wavesFinished =
        rules_.nextWaveIndex < 0 ? 0 : std::min(waveReply_["5"][rules_.nextWaveIndex].toInt(), 999);
    if (wavesFinished > 0 && options_.requestForEachWave) {
        waveNumber_ = wavesFinished + 1;
        // Returning here keeps the story after the battle for the end of the last wave.
        return requestCurrentWave();
    }
    playStoryThen(StoryCue::AfterBattle, 0, [this] { endBattle(); });
}

void BattleScene::endBattle() {
    // The end can be reached from the playback and from the story button. The first call counts,
    // and later ones do nothing.
    if (std::exchange(isOver_, true)) return;
    field_.stopEverythingAndResetCards();
    // Sets the field alone, so that the speed the player chose is still stored for the next
    // battle.
    field_.setSpeed(1);
    for (const char* name : {"speedBtn", "skipBtn", "storyBtn"}) ui.setVisible(name, false);
    musicRotation_.stop();
    // The result has a fanfare of its own.
    if (previousMusic_) audio().stopMusic();
    if (!options_.showResult) return leaveBattle();
    // The survivors of the winning side celebrate, which is side 1 after a victory and side 2
    // after a defeat. This has to follow the reset above, which would stop their clips.
    for (BattleCard* card : field_.livingAndDeadCards(isWon_ ? 1 : 2))
        if (card->isAlive()) field_.runAction(card->animatedCard(), playClip("win"));
    field_.runAfter(resultDelaySeconds, [this] { options_.showResult(*this, waveReply_); });
}

void BattleScene::leaveBattle() {
    if (options_.leaveBattleOverride)
        leaveOrGoHomeIfRefused(options_.leaveBattleOverride);
    else
        scenes().pop(*this);
}

// Returns true if a story has begun, and `then` follows when it ends. With false, `then` is not
// called and the caller has to go on by itself, as playStoryThen does.
bool BattleScene::startStory(StoryCue cue, int cellOrEntryNumber, const Handler& then) {
    // The order must match that of StoryCue, whose value is used as the index.
    static constexpr std::string_view columns[] = {"arr_bef_arise", "arr_aft_one_arise", "arr_bef_walk",
                                                   "arr_aft_walk",  "arr_aft_move",      "arr_aft_battle"};
    const bool hasStories = options_.kind == BattleKind::StoryBattle ||
                            (options_.kind == BattleKind::CampaignBattle && options_.wasStageNeverWon);
    if (!hasStories || skipsStories_ || !storyTeller().showPages) return false;

    Json pages;
    for (const auto& [column, value] : battleRow_.entries()) {
        if (column.toString() != columns[std::size_t(cue)]) continue;
        // This column holds the pages directly. In the others, an entry is either [wave, pages] or
        // [wave, number, pages]. In wave 2, [2, 5, pages] fits cell or record entry 5, while [2,
        // pages] fits any number.
        if (cue == StoryCue::BeforeArrival)
            pages = value;
        else
            for (const Json& entry : value) {
                const bool hasNumber = !entry[1].isList();
                // The first entry that fits wins, because the pages are no longer null after it.
                if (pages.isNull() && entry[0].toInt() == waveNumber_ &&
                    (!hasNumber || entry[1].toInt() == cellOrEntryNumber))
                    pages = entry[hasNumber ? 2 : 1];
            }
    }
    if (pages.listSize() == 0) return false;
    storyTeller().showPages(*this, pages, field_.onlyWhileAlive([this, then](bool skipped) {
        // Skipping one story skips the rest of the battle's stories. This is stored before going
        // on, since `then` may reach the next story immediately.
        skipsStories_ = skipped;
        then();
    }));
    return true;
}

void BattleScene::playStoryThen(StoryCue cue, int cellOrEntryNumber, const Handler& then) {
    if (!startStory(cue, cellOrEntryNumber, then)) then();
}

// In this dungeon, the player deals as much damage as possible within five rounds, and cannot lose.
bool BattleScene::isRobbingTheRich() const {
    return options_.kind == BattleKind::ActivityDungeonBattle && options_.stageOrDungeonId == 1;
}

bool BattleScene::requiresLevelToSkip() const {
    // Battles that can never be skipped give false as well. There, the hidden button keeps
    // skipWaveIfAllowed from being called.
    return rules_.skip == Rules::Skip::ByLevel && !options_.canSkipAtAnyLevel && !isRobbingTheRich();
}

void BattleScene::showRoundAndNotify(int roundNumber) {
    // An unchanged number is ignored, so onRoundStart is called once per change.
    if (roundNumber == roundNumber_) return;
    roundNumber_ = roundNumber;
    ui.setText("roundLabel", fmt::format("{}/{}", roundNumber, isRobbingTheRich() ? 5 : rules_.maxRounds));
    // Round 0 stands for the time before the fight and is not reported.
    if (roundNumber > 0 && options_.onRoundStart) options_.onRoundStart(roundNumber);
}

void BattleScene::setSpeed(int speed) {
    context().model<BattleSettings>().speed = speed;
    // The table's scale is in thousandths: speed 2 with a scale of 1200 runs the field at 2.4,
    // while the button still shows ×2.
    field_.setSpeed(float(speed) * float(table("data_atk_number_time_time").onlyRow()["game_scale"].toDouble(1000)) /
                    1000);
    ui.setText("speedBtn", fmt::format("×{}", speed));
}

void BattleScene::cycleSpeed() {
    // After the highest speed, the count starts again at 1.
    int next = context().model<BattleSettings>().speed % maxSpeed + 1;
    if (const FeatureAccess access = accessToBattleSpeed(next); !access.isOpen) {
        // If speed 3 is locked, the first tap at speed 2 explains the lock and changes nothing,
        // and later taps in this battle go back to 1. At speed 1 there is nothing to go back to,
        // so each tap explains the lock.
        if (next == 2 || !std::exchange(hasShownSpeedLock_, true)) return showToast(access.lockedText);
        next = 1;
    }
    setSpeed(next);
}

// A tap on the field also shows or hides the button that skips a story battle.
void BattleScene::toggleNamesAndStoryButton() {
    if (options_.kind == BattleKind::StoryBattle) ui.setVisible("storyBtn", !isOver_ && !ui["storyBtn"].isVisible());
    // The reference leads into the stored settings, so the choice also applies to the next battle.
    bool& showsNames = context().model<BattleSettings>().showsNames;
    showsNames = !showsNames;
    field_.setNamesVisible(showsNames);
}

void BattleScene::skipWaveIfAllowed() {
    if (isOver_) return;
    // During the entrances and the stories before the fight, no record is being played that could
    // be skipped.
    if (!playback_.isInProgress()) return showToast(tr("@NotSkip"));
    if (requiresLevelToSkip() && !checkAccess(rules_.skipFeature)) return;
    // Skips the current wave alone. A further wave is played from its start again.
    playback_.skipToEnd();
}
