#include "game/CrossContest/CrossContest.h"

#include <cstdio>

#include "data/GameTime.h"
#include "data/OptionalColumns.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/CallSoon.h"
#include "engine/Settings.h"
#include "engine/Utf8.h"
#include "game/Contest/DuelReplay.h"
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

const OptionalColumns somePhases{"data_kuafuzhanconfig_kuafuzhanconfig", {"checktime"}};
const OptionalColumns someConstants{"data_kuafu_configelse_kuafu_configelse", {"value", "item", "num", "type", "prob"}};

constexpr int leastLevel = 40;
constexpr double period = 10;
constexpr const char* digits[] = {"@ZeroTxt", "@OneTxt", "@TwoTxt",   "@ThreeTxt", "@FourTxt",
                                  "@FiveTxt", "@SixTxt", "@SevenTxt", "@EightTxt", "@NineTxt"};

Json rowOf(CrossContestPhase phase) {
    return table("data_kuafuzhanconfig_kuafuzhanconfig").find(int(phase));
}

int secondsOf(const std::string& time) {
    int hours = 0, minutes = 0, seconds = 0;
    std::sscanf(time.c_str(), "%d:%d:%d", &hours, &minutes, &seconds);
    return hours * 3600 + minutes * 60 + seconds;
}

DuelReplay duelOf(const Json& reply, const Contestant& opponent) {
    const long long points = reply["winPoint"].toLong();
    DuelReplay duel;
    duel.isWon = reply["win"].toInt() == 1;
    duel.battleRecord = reply["battleInfo"];
    duel.player = {player().name(), reply["battlePower"].toLong()};
    duel.opponent = {opponent.name, opponent.power};
    duel.cardRewards = itemStacksFrom(reply["item"]);
    duel.resultLines = {{tr("@jifen"), fmt::format("{}{}", points > 0 ? "+" : "", points)}};
    duel.battleKind = BattleKind::CrossContestBattle;
    duel.onLeave = [] { navigator().openNewScreen(ScreenId::CrossContestScreen); };
    return duel;
}

struct Challenge {
    // The screen on which the player chose the opponent.
    WeakRef<Scene> from;
    Contestant opponent;
    CrossFight kind;
    Scope::Handler refused;
};

// The battle replaces the screen `from`.
void fight(Scene& from, const Squad& squad, const Challenge& to) {
    if (crossContest().isTallyingPoints()) return showToast(tr("@kuafuChallengeTip1"));
    const auto keep = [](const Json& reply) {
        List<ItemStack> things = wonCards(reply["item"]);
        for (const ItemStack& gain : itemStacksFrom(reply["coin"])) things.push_back(gain);
        addContestGains(things);
    };
    const auto then = [&from, opponent = to.opponent](const Json& reply) {
        scenes().replace(from, makeDuelScene(duelOf(reply, opponent)));
        audio().play(sfx::confirm);
    };
    const Json sign = to.opponent.record["sign"];
    // Without a reply, the fight may have taken place, so the contest is loaded again.
    const auto doubtful = [] { navigator().openNewScreen(ScreenId::CrossContestScreen); };
    send(from, request::fightInCrossContest,
         {{"fmt", squadToText(squad)},
          {"type", int(to.kind)},
          {"z", sign.isNull() ? "" : sign},
          {"targetAcc", to.opponent.account},
          {"targetIdx", to.opponent.serverId}},
         {.updateModels = keep,
          .then = then,
          .onFailure = [refused = to.refused](const RequestError&) { refused(); },
          .onLostReply = doubtful});
}

void chooseAndFight(const Challenge& to) {
    scenes().push(*to.from,
                  std::make_unique<HeroPickerScene>(HeroPickerScene::Options{
                      .mode = SquadMode::CrossContestSquad,
                      .candidates = crossContest().candidates(),
                      .settingsKey = playerSettingsKey(attackSquadKey),
                      .needsPlayerFigure = true,
                      .hintText = tr("@kfs_shangzhenxianzhi", leastLevel),
                      .startTitle = tr("@Kaishitiaozhan"),
                      .onStart = [=](HeroPickerScene& picker, const Squad& squad) { fight(picker, squad, to); }}));
}

void fightAtOnce(const Challenge& to) {
    const Squad squad = crossContest().lastAttackSquad();
    if (int(squad.size()) >= maxSquadSize) return fight(*to.from, squad, to);
    // The question stays open until the fight begins, so that the player cannot start a second one.
    to.from->addChild(std::make_unique<QuestionPopup>(QuestionPopup::Options{
        .text = tr("@IsChallenge"),
        .answers = {{tr("@NO")}, {tr("@Confirm"), [=] { fight(*to.from, squad, to); }, false}}}));
}

void showOpponent(const Challenge& to) {
    to.from->addChild(std::make_unique<OpponentPopup>(OpponentPopup::Options{
        .title = tr("@Challenge"),
        .name = to.opponent.name,
        .power = to.opponent.power,
        .heroes = to.opponent.record["resTeam"],
        .onChooseHeroes = [=] { chooseAndFight(to); },
        .onFightUnseen = [=] { fightAtOnce(to); },
    }));
}

Scene& sceneOf(Node& part) {
    Node* root = &part;
    while (root->parent()) root = root->parent();
    return dynamic_cast<Scene&>(*root);
}

}  // namespace

void CrossContest::load(const Json& reply) {
    phase_ = CrossContestPhase(
        std::clamp(reply["stateId"].toInt(), int(CrossContestPhase::Closed), int(CrossContestPhase::Results)));
    edition_ = reply["phase"].toInt();
    serverNames_.clear();
    for (const Json& name : reply["serverNames"]) serverNames_.push_back(name.toString());
}

std::string CrossContest::titleOf(int edition) {
    std::string text;
    for (const char digit : edition > 0 ? std::to_string(edition) : "") text += tr(digits[digit - '0']);
    return tr("@KuafuTitle", text);
}

List<Candidate> CrossContest::candidates() const {
    List<Candidate> all;
    for (const OwnedItem& hero : player().heroes().all())
        if (hero.level >= leastLevel)
            all.emplace_back(
                hero.record.with({{"id", hero.instanceId}, {"level", hero.level}, {"pos", hero.lineUpSlot}}));
    return all;
}

// Before the first attack, the result is the player's usual line-up.
Squad CrossContest::lastAttackSquad() const {
    const List<Candidate> known = candidates();
    const std::string memory = playerSettingsKey(attackSquadKey);
    if (settings()[memory].toString().empty()) {
        Squad usual;
        for (const Candidate& hero : known)
            if (hero.cell > 0) usual.push_back({hero.instanceId, hero.cell});
        settings().set(memory, squadToText(usual));
    }
    Squad squad = squadFromText(settings()[memory].toString());
    removeUnavailable(squad, known);
    addPlayerFigure(squad, known);
    return squad;
}

bool CrossContest::isTallyingPoints() const {
    // Of the times in this text, only the first and the last one count.
    const std::string times = rowOf(CrossContestPhase::Selection)["checktime"].toString();
    const std::tm now = gameTime().localTime();
    const int second = now.tm_hour * 3600 + now.tm_min * 60 + now.tm_sec;
    return second > secondsOf(times) && second < secondsOf(times.substr(times.rfind('_') + 1));
}

std::string nameOf(CrossContestPhase phase) {
    if (const std::string name = rowOf(phase)["lang"].toString(); !name.empty()) return name;
    using enum CrossContestPhase;
    const auto round = [&](int from, const char* last) {
        const bool bets = int(phase) % 2 == 0;
        return (last ? tr(last) : tr("@raceType1", from, from / 2)) + (bets ? tr("@Bet") : "");
    };
    switch (phase) {
        case Closed:
            return "";
        case Selection:
            return tr("@kfs_xuanbasai");
        case SignUp:
            return tr("@baoming");
        case Draw:
            return tr("@KuafuDraw");
        case BeforeRoundOf16:
        case RoundOf16:
            return round(16, nullptr);
        case BeforeQuarterFinals:
        case QuarterFinals:
            return round(8, nullptr);
        case BeforeSemiFinals:
        case SemiFinals:
            return round(4, "@raceType2");
        case BeforeFinal:
        case Final:
            return round(2, "@raceType3");
        case Results:
            return tr("@KuafuResults");
    }
    return "";
}

// If a phase has no day in the table, it begins on the same day as the one before.
std::string startTimeText(CrossContestPhase phase) {
    std::string day, time;
    for (int i = 1; i <= int(phase); ++i) {
        time = rowOf(CrossContestPhase(i))["starttime"].toString();
        if (const std::size_t gap = time.find('_'); gap != time.npos) {
            day = time.substr(0, gap);
            time = time.substr(gap + 1);
        }
    }
    return fmt::format("{} {}", tr(fmt::format("@Weekday{}", day)), time.substr(0, 5));
}

Json crossContestSetting(int id) {
    return table("data_kuafu_configelse_kuafu_configelse").find(id);
}

ContestantRowOptions rowOptionsFor(const Contestant& contestant) {
    // The server's name is never wrapped. Long names are smaller or get a line of their own.
    constexpr float beside = 110, whole = 190, least = 12, usual = 18;
    const float letters = float(utf8::characterCount(contestant.serverName));
    const bool below = letters * least > beside;
    const float size = std::clamp((below ? whole : beside) / std::max(1.f, letters), least, usual);
    return {.details = {{" " + tr("@jifen")},
                        {std::to_string(contestant.score), paletteColor("gold")},
                        {(below ? "\n" : "  ") + contestant.serverName, {}, size}}};
}

ContestantRowOptions rankingRowOptionsFor(const Contestant& contestant) {
    ContestantRowOptions look = rowOptionsFor(contestant);
    look.showsMedal = true;
    return look;
}

void fetchPhase(Scope& owner, std::function<void()> then) {
    const auto keep = [](const Json& reply) { crossContest().load(reply); };
    send(owner, request::crossContestState, {},
         {.updateModels = keep, .then = [then = std::move(then)](const Json&) { then(); }, .isBackground = true});
}

void pollPhase(Scope& owner, std::function<void()> onReply) {
    owner.runEvery(period, [&owner, onReply = std::move(onReply)] { fetchPhase(owner, onReply); },
                   {.usesRealTime = true});
}

void openChallenge(Widget& owner, const Contestant& opponent, CrossFight fightKind, int remainingTries,
                   std::function<void()> onRefused) {
    if (remainingTries <= 0) {
        // The list may be from yesterday, and the player gets new tries each day.
        callSoon(owner, std::move(onRefused));
        return showToast(tr("@NotDareNumber"));
    }
    const Challenge to{sceneOf(owner), opponent, fightKind, owner.onlyWhileAlive(std::move(onRefused))};
    List<Request> questions = outdatedListRequests({ItemKind::Hero});
    if (supportLineUp().isOutdated()) questions.push_back(supportLineUp().stateRequest());
    refetch(owner, std::move(questions), [=] { showOpponent(to); });
}

void openDefenceEditor(Widget& owner, std::function<void()> onChanged) {
    const auto save = [onChanged = Scope::Handler(owner.onlyWhileAlive(std::move(onChanged)))](HeroPickerScene& picker,
                                                                                               const Squad& squad) {
        const auto then = [&picker, onChanged](const Json&) {
            scenes().pop(picker);
            showToast(tr("@PlayRotation") + tr("@SuccessLabel"));
            onChanged();
        };
        send(picker, request::saveCrossContestDefence, {{"fmt", squadToText(squad)}}, {.then = then});
    };
    const auto choose = [=, &owner](const Json& reply) {
        Squad squad;
        for (const Json& one : reply["info"]) squad.push_back({one["onlyId"].toString(), one["pos"].toInt()});
        scenes().push(
            owner, std::make_unique<HeroPickerScene>(HeroPickerScene::Options{
                       .mode = SquadMode::CrossContestSquad,
                       .candidates = crossContest().candidates(),
                       .initialSquad = squad.empty() ? std::nullopt : std::optional(squadFromText(squadToText(squad))),
                       .needsPlayerFigure = true,
                       .hintText = tr("@kfs_xuanzexiake", leastLevel),
                       .startTitle = tr("@Save"),
                       .onStart = save}));
    };
    refetch(owner, {ItemKind::Hero}, [=, &owner] { send(owner, request::crossContestDefence, {}, {.then = choose}); });
}

// If the contest is closed, players who were on its screen are sent to the list of contests.
void registerCrossContest(Navigator& navigator) {
    const auto keep = [](const Json& reply) { crossContest().load(reply); };
    const auto build = [](const Json& page, const List<Json>&) -> std::unique_ptr<Scene> {
        if (crossContest().phase() != CrossContestPhase::Closed)
            return std::make_unique<CrossContestScene>(page.toInt(1));
        showToast(tr("@KuafuNotOpenTip"));
        const ScreenId here = ::navigator().currentScreenId();
        if (here == ScreenId::CrossContestScreen || here == ScreenId::LogoScreen)
            ::navigator().goToScreen(ScreenId::ContestsScreen);
        return nullptr;
    };
    navigator.add(ScreenId::CrossContestScreen,
                  {.unlockingFeatures = {Feature::CrossContest},
                   .requests =
                       [=](const Json&) {
                           return List<Request>{{request::crossContestState, {}, {.updateModels = keep}}};
                       },
                   .build = build});
}
