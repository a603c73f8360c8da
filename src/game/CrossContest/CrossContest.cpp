#include "game/CrossContest/CrossContest.h"

#include <cstdio>

#include "data/GameTime.h"
#include "data/Player.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Settings.h"
#include "engine/Soon.h"
#include "engine/Sound.h"
#include "engine/Utf8.h"
#include "game/Contest/Duel.h"
#include "game/Core/Navigator.h"
#include "game/CrossContest/CrossContestScene.h"
#include "game/LineUp/HeroPicker.h"
#include "game/LineUp/OpponentBox.h"
#include "game/Player/Gains.h"
#include "game/Player/OwnKey.h"
#include "game/Player/Supporters.h"
#include "net/Renew.h"
#include "net/requests/Contest.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

namespace {

const SomeRows somePhases{"data_kuafuzhanconfig_kuafuzhanconfig", {"checktime"}};
const SomeRows someConstants{"data_kuafu_configelse_kuafu_configelse", {"value", "item", "num", "type", "prob"}};

constexpr int leastLevel = 40;
constexpr double period = 10;
constexpr const char* digits[] = {"@ZeroTxt", "@OneTxt", "@TwoTxt",   "@ThreeTxt", "@FourTxt",
                                  "@FiveTxt", "@SixTxt", "@SevenTxt", "@EightTxt", "@NineTxt"};

Value rowOf(KuafuState phase) {
    return table("data_kuafuzhanconfig_kuafuzhanconfig").find(int(phase));
}

int secondsOf(const std::string& time) {
    int hours = 0, minutes = 0, seconds = 0;
    std::sscanf(time.c_str(), "%d:%d:%d", &hours, &minutes, &seconds);
    return hours * 3600 + minutes * 60 + seconds;
}

Duel duelOf(const Value& reply, const PlayerRow& opponent) {
    const long long points = reply["winPoint"].toLong();
    Duel duel;
    duel.won = reply["win"].toInt() == 1;
    duel.record = reply["battleInfo"];
    duel.self = {player().name(), reply["battlePower"].toLong()};
    duel.other = {opponent.name, opponent.power};
    duel.cards = rewardsFrom(reply["item"]);
    duel.lines = {{tr("@jifen"), fmt::format("{}{}", points > 0 ? "+" : "", points)}};
    duel.kind = BattleKind::KUAFU_ZHAN;
    duel.leave = [] { navigator().setState(GAME_STATE::STATE_KUAFU_MAIN); };
    return duel;
}

struct Challenge {
    Ref<Scene> from;  // the screen that asked for it
    PlayerRow opponent;
    CrossFight kind;
    Scope::Handler refused;
};

// The fight takes the place of the screen that it was asked for on.
void fight(Scene& from, const Squad& squad, const Challenge& to) {
    if (crossContest().countsPoints()) return toast(tr("@kuafuChallengeTip1"));
    const auto keep = [](const Value& reply) {
        List<Reward> things = turned(reply["item"]);
        for (const Reward& gain : rewardsFrom(reply["coin"])) things.push_back(gain);
        wonInContest(things);
    };
    const auto then = [&from, opponent = to.opponent](const Value& reply) {
        stage().replace(from, duelScene(duelOf(reply, opponent)));
        sound().play(sfx::confirm);
    };
    const Value sign = to.opponent.told["sign"];
    // It may have been fought all the same, and counts then.
    const auto doubtful = [] { navigator().setState(GAME_STATE::STATE_KUAFU_MAIN); };
    send(from, request::fightAcrossServers,
         {{"fmt", squadText(squad)},
          {"type", int(to.kind)},
          {"z", sign.isNull() ? "" : sign},
          {"targetAcc", to.opponent.account},
          {"targetIdx", to.opponent.serverId}},
         {.keep = keep,
          .then = then,
          .failed = [refused = to.refused](const Refusal&) { refused(); },
          .doubtful = doubtful});
}

void chooseAndFight(const Challenge& to) {
    stage().push(*to.from, std::make_unique<HeroPicker>(HeroPicker::Options{
                               .mode = FormSettingType::KuaFuZhanType,
                               .heroes = crossContest().heroes(),
                               .memory = ownKey(attackSquad),
                               .needsLead = true,
                               .hint = tr("@kfs_shangzhenxianzhi", leastLevel),
                               .start = tr("@Kaishitiaozhan"),
                               .done = [=](HeroPicker& picker, const Squad& squad) { fight(picker, squad, to); }}));
}

void fightAtOnce(const Challenge& to) {
    const Squad squad = crossContest().attackers();
    if (int(squad.size()) >= squadSize) return fight(*to.from, squad, to);
    // It stays until the fight begins, so that nobody asks for two.
    to.from->add(std::make_unique<Ask>(
        Ask::Options{.text = tr("@IsChallenge"),
                     .answers = {{tr("@NO")}, {tr("@Confirm"), [=] { fight(*to.from, squad, to); }, false}}}));
}

void showOpponent(const Challenge& to) {
    to.from->add(std::make_unique<OpponentBox>(OpponentBox::Options{
        .title = tr("@Challenge"),
        .name = to.opponent.name,
        .power = to.opponent.power,
        .heroes = to.opponent.told["resTeam"],
        .choose = [=] { chooseAndFight(to); },
        .fightAtOnce = [=] { fightAtOnce(to); },
    }));
}

Scene& sceneOf(Node& part) {
    Node* root = &part;
    while (root->parent()) root = root->parent();
    return dynamic_cast<Scene&>(*root);
}

}  // namespace

void CrossContest::load(const Value& reply) {
    phase_ = KuafuState(std::clamp(reply["stateId"].toInt(), int(KuafuState::close), int(KuafuState::zhanshi)));
    edition_ = reply["phase"].toInt();
    servers_.clear();
    for (const Value& name : reply["serverNames"]) servers_.push_back(name.toString());
}

std::string CrossContest::titleOf(int edition) {
    std::string text;
    for (const char digit : edition > 0 ? std::to_string(edition) : "") text += tr(digits[digit - '0']);
    return tr("@KuafuTitle", text);
}

List<Candidate> CrossContest::heroes() const {
    List<Candidate> all;
    for (const Owned& hero : player().heroes().all())
        if (hero.level >= leastLevel)
            all.emplace_back(hero.record.with({{"id", hero.object}, {"level", hero.level}, {"pos", hero.place}}));
    return all;
}

// At first those of the usual line-up.
Squad CrossContest::attackers() const {
    const List<Candidate> known = heroes();
    const std::string memory = ownKey(attackSquad);
    if (settings()[memory].toString().empty()) {
        Squad usual;
        for (const Candidate& hero : known)
            if (hero.cell > 0) usual.push_back({hero.object, hero.cell});
        settings().set(memory, squadText(usual));
    }
    Squad squad = squadFrom(settings()[memory].toString());
    leaveOutAbsent(squad, known);
    addLead(squad, known);
    return squad;
}

bool CrossContest::countsPoints() const {
    const std::string times =
        rowOf(KuafuState::xuanba)["checktime"].toString();  // the one in the middle does not count
    const std::tm now = gameTime().local();
    const int second = now.tm_hour * 3600 + now.tm_min * 60 + now.tm_sec;
    return second > secondsOf(times) && second < secondsOf(times.substr(times.rfind('_') + 1));
}

std::string nameOf(KuafuState phase) {
    if (const std::string name = rowOf(phase)["lang"].toString(); !name.empty()) return name;
    using enum KuafuState;
    const auto round = [&](int from, const char* last) {
        const bool bets = int(phase) % 2 == 0;
        return (last ? tr(last) : tr("@raceType1", from, from / 2)) + (bets ? tr("@Bet") : "");
    };
    switch (phase) {
        case close:
            return "";
        case xuanba:
            return tr("@kfs_xuanbasai");
        case apply:
            return tr("@baoming");
        case knockout:
            return tr("@KuafuDraw");
        case Bet16To8:
        case race16To8:
            return round(16, nullptr);
        case Bet8To4:
        case race8To4:
            return round(8, nullptr);
        case Bet4To2:
        case race4To2:
            return round(4, "@raceType2");
        case Bet2To1:
        case race1To1:
            return round(2, "@raceType3");
        case zhanshi:
            return tr("@KuafuResults");
    }
    return "";
}

// Where no day is told it is that of the phase before.
std::string startOf(KuafuState phase) {
    std::string day, time;
    for (int i = 1; i <= int(phase); ++i) {
        time = rowOf(KuafuState(i))["starttime"].toString();
        if (const std::size_t gap = time.find('_'); gap != time.npos) {
            day = time.substr(0, gap);
            time = time.substr(gap + 1);
        }
    }
    return fmt::format("{} {}", tr(fmt::format("@Weekday{}", day)), time.substr(0, 5));
}

Value crossConstant(int id) {
    return table("data_kuafu_configelse_kuafu_configelse").find(id);
}

PlayerLook lookOf(const PlayerRow& one) {
    // His server's name is never broken: it gets smaller, or a line of its own.
    constexpr float beside = 110, whole = 190, least = 12, usual = 18;
    const float letters = float(utf8::count(one.server));
    const bool below = letters * least > beside;
    const float size = std::clamp((below ? whole : beside) / std::max(1.f, letters), least, usual);
    return {.facts = {{" " + tr("@jifen")},
                      {std::to_string(one.score), palette("gold")},
                      {(below ? "\n" : "  ") + one.server, {}, size}}};
}

PlayerLook lookInRanks(const PlayerRow& one) {
    PlayerLook look = lookOf(one);
    look.medal = true;
    return look;
}

void askForPhase(Scope& screen, std::function<void()> told) {
    const auto keep = [](const Value& reply) { crossContest().load(reply); };
    send(screen, request::crossServerContest, {},
         {.keep = keep, .then = [told = std::move(told)](const Value&) { told(); }, .quiet = true});
}

void followContest(Scope& screen, std::function<void()> told) {
    screen.every(period, [&screen, told = std::move(told)] { askForPhase(screen, told); }, {.real = true});
}

void challenge(Widget& asking, const PlayerRow& opponent, CrossFight kind, int tries, std::function<void()> refused) {
    if (tries <= 0) {
        soon(asking, std::move(refused));  // there are new ones each day
        return toast(tr("@NotDareNumber"));
    }
    const Challenge to{sceneOf(asking), opponent, kind, asking.guard(std::move(refused))};
    List<Question> questions = outdated({ITEM_TYPE::xiake});
    if (supporters().outdated()) questions.push_back(supporters().question());
    renew(asking, std::move(questions), [=] { showOpponent(to); });
}

void arrangeDefence(Widget& asking, std::function<void()> changed) {
    const auto save = [changed = Scope::Handler(asking.guard(std::move(changed)))](HeroPicker& picker,
                                                                                   const Squad& squad) {
        const auto then = [&picker, changed](const Value&) {
            stage().pop(picker);
            toast(tr("@PlayRotation") + tr("@SuccessLabel"));
            changed();
        };
        send(picker, request::saveCrossDefence, {{"fmt", squadText(squad)}}, {.then = then});
    };
    const auto choose = [=, &asking](const Value& reply) {
        Squad squad;
        for (const Value& one : reply["info"]) squad.push_back({one["onlyId"].toString(), one["pos"].toInt()});
        stage().push(asking, std::make_unique<HeroPicker>(HeroPicker::Options{
                                 .mode = FormSettingType::KuaFuZhanType,
                                 .heroes = crossContest().heroes(),
                                 .squad = squad.empty() ? std::nullopt : std::optional(squadFrom(squadText(squad))),
                                 .needsLead = true,
                                 .hint = tr("@kfs_xuanzexiake", leastLevel),
                                 .start = tr("@Save"),
                                 .done = save}));
    };
    renew(asking, {ITEM_TYPE::xiake}, [=, &asking] { send(asking, request::crossDefence, {}, {.then = choose}); });
}

// Once it is over, whoever was there finds himself among the other contests.
void addCrossContest(Navigator& navigator) {
    const auto keep = [](const Value& reply) { crossContest().load(reply); };
    const auto build = [](const Value& page, const List<Value>&) -> std::unique_ptr<Scene> {
        if (crossContest().phase() != KuafuState::close) return std::make_unique<CrossContestScene>(page.toInt(1));
        toast(tr("@KuafuNotOpenTip"));
        const GAME_STATE here = ::navigator().currentState();
        if (here == GAME_STATE::STATE_KUAFU_MAIN || here == GAME_STATE::STATE_LOGO)
            ::navigator().changeState(GAME_STATE::STATE_HUODONG);
        return nullptr;
    };
    navigator.add(GAME_STATE::STATE_KUAFU_MAIN,
                  {.rules = {OPENCHECK_TYPE::KuaFuZhan},
                   .fetch =
                       [=](const Value&) {
                           return List<Question>{{request::crossServerContest, {}, {.keep = keep}}};
                       },
                   .build = build});
}
