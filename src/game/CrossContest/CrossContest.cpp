/*
 * Keeps the state of the cross-server contest and carries out the steps that its screens share:
 * polling the phase, naming phases and their times, choosing squads, fighting and editing the
 * defence. A fight begins with `openOpponentPopup`, which checks the remaining tries, renews
 * outdated heroes and shows the opponent. From there the player picks heroes or fights at once
 * with the saved squad, and both ways end in `fight`. Its reply books the gains and replaces the
 * screen with the duel. The state is loaded by the navigator before the contest screen is built
 * and later by the poll.
 */
#include "game/CrossContest/CrossContest.h"

#include <cstdio>

#include "data/OptionalColumnsRegistrar.h"
#include "data/Player.h"
#include "data/ServerClock.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/PendingCalls.h"
#include "engine/Settings.h"
#include "engine/Utf8.h"
#include "game/Contest/Duel.h"
#include "game/Core/Navigator.h"
#include "game/CrossContest/CrossContestScene.h"
#include "game/LineUp/HeroPickerScene.h"
#include "game/LineUp/OpponentPopup.h"
#include "game/Player/Gains.h"
#include "game/Player/PlayerSettingsKey.h"
#include "game/Player/SupportLineUp.h"
#include "net/Refetch.h"
#include "net/requests/Contest.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

const OptionalColumnsRegistrar optionalPhaseColumns{"data_kuafuzhanconfig_kuafuzhanconfig", {"checktime"}};
const OptionalColumnsRegistrar optionalSettingColumns{"data_kuafu_configelse_kuafu_configelse",
                                                      {"value", "item", "num", "type", "prob"}};

constexpr int minHeroLevel = 40;
constexpr double pollSeconds = 10;
constexpr const char* digitTexts[] = {"@ZeroTxt", "@OneTxt", "@TwoTxt",   "@ThreeTxt", "@FourTxt",
                                      "@FiveTxt", "@SixTxt", "@SevenTxt", "@EightTxt", "@NineTxt"};

Json rowOf(CrossContestPhase phase) {
    return table("data_kuafuzhanconfig_kuafuzhanconfig").find(int(phase));
}

// Reading stops at the first character that does not fit, so only the first time of a longer text
// counts. "09:30" leaves the seconds at 0 and gives 34200, and an empty text gives 0.
int secondOfDay(const std::string& time) {
    int hours = 0, minutes = 0, seconds = 0;
    std::sscanf(time.c_str(), "%d:%d:%d", &hours, &minutes, &seconds);
    return hours * 3600 + minutes * 60 + seconds;
}

Duel duelFrom(const Json& reply, const Contestant& opponent) {
    const long long points = reply["winPoint"].toLong();
    Duel duel;
    duel.isWon = reply["win"].toInt() == 1;
    duel.battleRecord = reply["battleInfo"];
    duel.player = {player().name(), reply["battlePower"].toLong()};
    duel.opponent = {opponent.name, opponent.power};
    duel.wonCardRewardThenOthers = itemStacksFrom(reply["item"]);
    // Only gains need a sign of their own: 12 becomes "+12", while a loss already carries its
    // minus and 0 stays plain.
    duel.resultLines = {{tr("@jifen"), fmt::format("{}{}", points > 0 ? "+" : "", points)}};
    duel.battleKind = BattleKind::CrossContestBattle;
    // Leaving the battle opens the contest screen anew, since the screen that led to the battle
    // has been replaced.
    duel.leaveBattleOverride = [] { navigator().openNewScreen(ScreenId::CrossContestScreen); };
    return duel;
}

// Everything a fight needs, copied by value into the handlers of the popups and the hero picker,
// because these run long after `openOpponentPopup` has returned.
struct Challenge {
    // The screen on which the player chose the opponent.
    WeakRef<Scene> from;
    Contestant opponent;
    CrossFightKind kind;
    Scope::Handler onRefused;
};

// The battle replaces the screen `from`.
void fight(Scene& from, const Squad& squad, const Challenge& challenge) {
    // The time is checked at the last moment, because the player may have spent a while choosing
    // heroes.
    if (crossContest().isDailyTallyTime()) return showToast(tr("@kuafuChallengeTip1"));
    // Booking the gains is kept apart from `then`, which deals only with the screens.
    const auto updateModels = [](const Json& reply) {
        List<ItemStack> gains = wonCardRewardIfAny(reply["item"]);
        for (const ItemStack& gain : itemStacksFrom(reply["coin"])) gains.push_back(gain);
        addContestGains(gains);
    };
    // The opponent is copied, because the challenge passed by reference need not exist any more
    // when the reply comes.
    const auto then = [&from, opponent = challenge.opponent](const Json& reply) {
        scenes().replaceTop(from, makeDuelScene(duelFrom(reply, opponent)));
        audio().play(sfx::confirm);
    };
    // The signature from the opponent's record goes back with the request. If the record has none,
    // an empty text is sent in its place.
    const Json signature = challenge.opponent.record["sign"];
    // Without a reply, the fight may have taken place, so the contest is loaded again.
    const auto openContest = [] { navigator().openNewScreen(ScreenId::CrossContestScreen); };
    send(from, request::fightInCrossContest,
         {{"fmt", squadToText(squad)},
          {"type", int(challenge.kind)},
          {"z", signature.isNull() ? "" : signature},
          {"targetAcc", challenge.opponent.account},
          {"targetIdx", challenge.opponent.serverIdIfSent}},
         {.updateModels = updateModels,
          .then = then,
          .onFailure = [onRefused = challenge.onRefused](const RequestError&) { onRefused(); },
          .onLostReply = openContest});
}

void chooseAndFight(const Challenge& challenge) {
    // The picker becomes the screen that `fight` replaces, so the screen with the list of
    // opponents remains below the duel.
    scenes().push(
        *challenge.from,
        std::make_unique<HeroPickerScene>(HeroPickerScene::Options{
            .mode = SquadMode::CrossContestSquad,
            .candidates = crossContest().eligibleHeroes(),
            .savedSquadSettingsKey = playerSettingsKey(attackSquadSettingsKey),
            .mustIncludePlayerCharacter = true,
            .hintTextOverride = tr("@kfs_shangzhenxianzhi", minHeroLevel),
            .startButtonTitleOverride = tr("@Kaishitiaozhan"),
            .onStart = [=](HeroPickerScene& picker, const Squad& squad) { fight(picker, squad, challenge); }}));
}

void fightAtOnce(const Challenge& challenge) {
    const Squad squad = crossContest().findOrSaveAttackSquad();
    // A full squad fights without a question. With fewer heroes the player has to confirm first.
    if (int(squad.size()) >= maxSquadSize) return fight(*challenge.from, squad, challenge);
    // The question stays open until the fight begins, so that the player cannot start a second one.
    challenge.from->addChild(std::make_unique<QuestionPopup>(QuestionPopup::Options{
        .text = tr("@IsChallenge"),
        .answers = {{tr("@NO")}, {tr("@Confirm"), [=] { fight(*challenge.from, squad, challenge); }, false}}}));
}

void showOpponent(const Challenge& challenge) {
    challenge.from->addChild(std::make_unique<OpponentPopup>(OpponentPopup::Options{
        .title = tr("@Challenge"),
        .name = challenge.opponent.name,
        .power = challenge.opponent.power,
        .heroRecords = challenge.opponent.record["resTeam"],
        .onChooseHeroes = [=] { chooseAndFight(challenge); },
        .onFightWithoutWatching = [=] { fightAtOnce(challenge); },
    }));
}

// Climbs to the topmost parent. The cast to a reference throws if that is no scene, so the part
// must already belong to one.
Scene& sceneOf(Node& part) {
    Node* root = &part;
    while (root->parent()) root = root->parent();
    return dynamic_cast<Scene&>(*root);
}

}  // namespace

void CrossContest::load(const Json& reply) {
    // The number is limited to the known phases before the cast, so that a value outside the range
    // becomes the nearest end.
    phase_ = CrossContestPhase(
        std::clamp(reply["stateId"].toInt(), int(CrossContestPhase::Closed), int(CrossContestPhase::Results)));
    edition_ = reply["phase"].toInt();
    // A reply replaces the names, and without this they would pile up with every poll.
    serverNames_.clear();
    for (const Json& name : reply["serverNames"]) serverNames_.push_back(name.toString());
}

std::string CrossContest::titleOf(int edition) {
    std::string text;
    // The number is spelled digit by digit, so 12 becomes the texts for one and two. For 0 or less
    // the text is empty, which also keeps a minus sign away from the array index.
    for (const char digit : edition > 0 ? std::to_string(edition) : "") text += tr(digitTexts[digit - '0']);
    return tr("@KuafuTitle", text);
}

// Heroes below the minimum level are left out. The instance's id, its level and its place in the
// line-up are written over the record, so that `Candidate` reads current values.
List<Candidate> CrossContest::eligibleHeroes() const {
    List<Candidate> all;
    for (const OwnedItem& hero : player().heroes().all())
        if (hero.level >= minHeroLevel)
            all.emplace_back(
                hero.record.with({{"id", hero.instanceId}, {"level", hero.level}, {"pos", hero.lineUpSlotNumber}}));
    return all;
}

Squad CrossContest::findOrSaveAttackSquad() {
    const List<Candidate> available = eligibleHeroes();
    const std::string settingsKey = playerSettingsKey(attackSquadSettingsKey);
    // Without a saved squad, the eligible heroes of the normal line-up become the first one. If
    // none of them qualifies, the saved text is made from an empty squad.
    if (settings()[settingsKey].toString().empty()) {
        Squad lineUpSquad;
        for (const Candidate& hero : available)
            if (hero.cellInDefaultSquad > 0) lineUpSquad.push_back({hero.instanceId, hero.cellInDefaultSquad});
        settings().set(settingsKey, squadToText(lineUpSquad));
    }
    // A new squad is read back from the settings too, so both cases pass through the same
    // corrections.
    Squad squad = squadFromText(settings()[settingsKey].toString());
    // Saved heroes may be gone or no longer eligible. The corrections apply to the returned squad
    // only, and the saved text stays as it is.
    removeUnavailable(squad, available, SupporterRule::Excluded);
    ensurePlayerCharacter(squad, available);
    return squad;
}

bool CrossContest::isDailyTallyTime() const {
    // Of the times in this text, only the first and the last one count.
    const std::string times = rowOf(CrossContestPhase::Selection)["checktime"].toString();
    const std::tm now = serverClock().timeInPhoneZone();
    const int currentSecond = now.tm_hour * 3600 + now.tm_min * 60 + now.tm_sec;
    // Both ends are exclusive. In "21:00:00_21:30:00", `rfind` leads to the second time. Without
    // an underscore, npos + 1 wraps to 0, both ends are the same time and the result is false, as
    // it is for an empty text.
    return currentSecond > secondOfDay(times) && currentSecond < secondOfDay(times.substr(times.rfind('_') + 1));
}

std::string phaseName(CrossContestPhase phase) {
    // A name in the table takes precedence, and the texts below are used when the row has none.
    if (const std::string name = rowOf(phase)["lang"].toString(); !name.empty()) return name;
    using enum CrossContestPhase;
    const auto roundName = [&](int playerCount, const char* nameKey) {
        // This relies on the numbering of the phases, in which waiting for a round is even and
        // playing it is odd.
        const bool isBeforeRound = int(phase) % 2 == 0;
        // Early rounds are named by their players and matches, such as 16 and 8. The semi-finals
        // and the final have texts of their own.
        return (nameKey ? tr(nameKey) : tr("@raceType1", playerCount, playerCount / 2)) +
               (isBeforeRound ? tr("@Bet") : "");
    };
    switch (phase) {
        case Closed:
            return "";
        case Selection:
            return tr("@kfs_xuanbasai");
        case SignUp:
            return tr("@baoming");
        case BracketDraw:
            return tr("@KuafuDraw");
        case BeforeRoundOf16:
        case RoundOf16:
            return roundName(16, nullptr);
        case BeforeQuarterFinals:
        case QuarterFinals:
            return roundName(8, nullptr);
        case BeforeSemiFinals:
        case SemiFinals:
            return roundName(4, "@raceType2");
        case BeforeFinal:
        case Final:
            return roundName(2, "@raceType3");
        case Results:
            return tr("@KuafuResults");
    }
    return "";
}

// If a phase has no day in the table, it begins on the same day as the one before.
std::string startTimeText(CrossContestPhase phase) {
    std::string day, time;
    // The loop carries the last day seen forward, while the time is replaced at each step. If
    // phase 5 has "3_20:00:00" and phase 6 has "21:00:00", phase 6 begins on day 3 at 21:00.
    for (int i = 1; i <= int(phase); ++i) {
        time = rowOf(CrossContestPhase(i))["starttime"].toString();
        if (const std::size_t separator = time.find('_'); separator != time.npos) {
            day = time.substr(0, separator);
            time = time.substr(separator + 1);
        }
    }
    // The first five characters drop the seconds, so "21:00:00" is shown as "21:00".
    return fmt::format("{} {}", tr(fmt::format("@Weekday{}", day)), time.substr(0, 5));
}

Json crossContestSettingRow(int settingId) {
    return table("data_kuafu_configelse_kuafu_configelse").find(settingId);
}

ContestantRowOptions crossContestRowOptions(const Contestant& contestant) {
    // The server's name is never wrapped. Long names are smaller or get a line of their own.
    constexpr float inlineWidth = 110, lineWidth = 190, minFontSize = 12, maxFontSize = 18;
    const float length = float(utf8::characterCount(contestant.serverName));
    const bool needsOwnLine = length * minFontSize > inlineWidth;
    // Nine characters fit beside the points at a size of about 12.2. Ten would need 120 of 110, so
    // they move to their own line, where 190 / 10 is cut to 18. The lower limit of 1 avoids a
    // division by zero for an empty name.
    const float fontSize =
        std::clamp((needsOwnLine ? lineWidth : inlineWidth) / std::max(1.f, length), minFontSize, maxFontSize);
    return {.details = {{" " + tr("@jifen")},
                        {std::to_string(contestant.points), paletteColor("gold")},
                        {(needsOwnLine ? "\n" : "  ") + contestant.serverName, {}, fontSize}}};
}

ContestantRowOptions crossContestRowOptionsWithMedal(const Contestant& contestant) {
    ContestantRowOptions options = crossContestRowOptions(contestant);
    options.showsMedal = true;
    return options;
}

// The handler gets no reply, because the new phase is already stored in the contest's state and
// can be read there.
void fetchPhase(Scope& owner, std::function<void()> then) {
    const auto updateModels = [](const Json& reply) { crossContest().load(reply); };
    send(owner, request::crossContestState, {},
         {.updateModels = updateModels,
          .then = [then = std::move(then)](const Json&) { then(); },
          .isBackground = true});
}

void pollPhase(Scope& owner, std::function<void()> onReply) {
    // The timer is started on `owner`, which the handler also holds by reference. `onReply` is
    // passed on as a copy, so that it is still there for the next round.
    owner.runEvery(pollSeconds, [&owner, onReply = std::move(onReply)] { fetchPhase(owner, onReply); },
                   {.usesRealTime = true});
}

void openOpponentPopup(Widget& owner, const Contestant& opponent, CrossFightKind fightKind, int remainingFightsToday,
                       std::function<void()> onListOutdated) {
    if (remainingFightsToday <= 0) {
        // The list may be from yesterday, and the player gets new tries each day.
        callAfterCurrentHandler(owner, std::move(onListOutdated));
        return showToast(tr("@NotDareNumber"));
    }
    // The handler for an outdated list is tied to the owner, which may be closed while the popup
    // or the hero picker is still open.
    const Challenge challenge{sceneOf(owner), opponent, fightKind, owner.onlyWhileAlive(std::move(onListOutdated))};
    // Eligibility and squads are computed from the player's own heroes, so outdated lists are
    // renewed before the opponent is shown.
    List<Request> requests = outdatedListRequests({ItemKind::Hero});
    if (supportLineUp().isOutdated()) requests.push_back(supportLineUp().stateRequest());
    refetch(owner, std::move(requests), [=] { showOpponent(challenge); });
}

void openDefenceEditor(Widget& owner, std::function<void()> onSaved) {
    // The picker can outlive the widget that opened it, so the caller's handler is bound to the
    // life of `owner`.
    const auto save = [onSaved = Scope::Handler(owner.onlyWhileAlive(std::move(onSaved)))](HeroPickerScene& picker,
                                                                                           const Squad& squad) {
        // The picker closes only after the servers have accepted the squad. If the request fails,
        // this handler does not close it, and the selection is not lost.
        const auto then = [&picker, onSaved](const Json&) {
            scenes().pop(picker);
            showToast(tr("@PlayRotation") + tr("@SuccessLabel"));
            onSaved();
        };
        send(picker, request::saveCrossContestDefence, {{"fmt", squadToText(squad)}}, {.then = then});
    };
    const auto openPicker = [=, &owner](const Json& reply) {
        // The stored defence is the starting selection. If the reply holds no heroes, the picker
        // gets no initial squad instead of an empty one.
        Squad squad;
        for (const Json& one : reply["info"]) squad.push_back({one["onlyId"].toString(), one["pos"].toInt()});
        scenes().push(
            owner, std::make_unique<HeroPickerScene>(HeroPickerScene::Options{
                       .mode = SquadMode::CrossContestSquad,
                       .candidates = crossContest().eligibleHeroes(),
                       .initialSquad = squad.empty() ? std::nullopt : std::optional(squadFromText(squadToText(squad))),
                       .mustIncludePlayerCharacter = true,
                       .hintTextOverride = tr("@kfs_xuanzexiake", minHeroLevel),
                       .startButtonTitleOverride = tr("@Save"),
                       .onStart = save}));
    };
    // Three steps follow each other: the heroes are renewed, the stored defence is fetched, and
    // then the picker opens. The candidates are taken in the last step and so include the renewed
    // heroes.
    refetchOutdatedItems(owner, {ItemKind::Hero},
                         [=, &owner] { send(owner, request::crossContestDefence, {}, {.then = openPicker}); });
}

// If the contest is closed, players who were on its screen are sent to the list of challenges.
void registerCrossContest(Navigator& navigator) {
    const auto updateModels = [](const Json& reply) { crossContest().load(reply); };
    const auto build = [](const Json& page, const List<Json>&) -> std::unique_ptr<Scene> {
        // The request registered below has loaded the phase by now, so this decides on fresh
        // state. The page number falls back to 1.
        if (crossContest().phase() != CrossContestPhase::Closed)
            return std::make_unique<CrossContestScene>(page.toInt(1));
        showToast(tr("@KuafuNotOpenTip"));
        // Only players on the contest screen or the logo screen have to be sent elsewhere. From
        // any other screen they stay where they are and just see the message.
        const ScreenId currentScreen = ::navigator().currentScreenId();
        if (currentScreen == ScreenId::CrossContestScreen || currentScreen == ScreenId::LogoScreen)
            ::navigator().goToScreen(ScreenId::ChallengesScreen);
        // No scene is built, which tells the navigator that there is nothing to open.
        return nullptr;
    };
    navigator.add(ScreenId::CrossContestScreen,
                  {.sufficientFeatures = {Feature::CrossContest},
                   .requests =
                       [=](const Json&) {
                           return List<Request>{{request::crossContestState, {}, {.updateModels = updateModels}}};
                       },
                   .build = build});
}
