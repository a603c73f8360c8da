#include <cstdlib>
#include <deque>
#include <set>

#include "data/Player.h"
#include "engine/Random.h"
#include "game/Activity/HubPages.h"
#include "game/Core/Navigator.h"
#include "net/ConnectionDetails.h"
#include "standin/Calendar.h"
#include "start/PilotCommands.h"
#include "start/SandboxShop.h"
#include "start/Start.h"
#include "tests/Sight.h"
#include "tests/TestGame.h"
#include "tests/Ways.h"

// `make attack` touches each screen while replies are lost or damaged. Then the servers answer correctly again, and the
// player must be able to reach the home screen and the bag. Sanitizers watch for memory errors.
namespace {

unsigned seed() {
    const char* const told = std::getenv("SEED");
    return unsigned(told ? std::atoi(told) : 1);
}

class Attack : public testing::TestWithParam<Target> {
protected:
    Attack() {
        game.misses("");  // Damaged replies name things that do not exist.
        addPilotCommands(game.pilot);
        setPlatform(std::make_unique<SandboxShop>());
        startGame();
        game.rich().open(ScreenId::HomeScreen);
        connectionDetails().gameServerId = 1;  // Payments name the server and the account.
        player().loginDetails.account = "yunzhong";
    }

    void go() {
        for (const std::string& step : GetParam().way) game.pilot.runCommand(step);
    }

    void getWell() {
        game.spoil(0);
        game.seconds(1);
        EXPECT_TRUE(getHome(game.pilot)) << game.pilot.screenDescription();
        if (isHome()) game.tap("bagBtn").pilot.waitUntilVisible("listView", 20);
    }

    TestGame game{{.randomSeed = seed(), .startUnixSecondsOverride = TestGame::date + GetParam().day * 86400.}};
};

// Accepts that the player closes the game.
void untilItIsClosed(const std::function<void()>& play) {
    try {
        play();
    } catch (const Pilot::Failure& failure) {
        if (std::string_view(failure.what()) != "the program was closed") throw;
    }
}

// Tests the targets of tests/attack.txt, each with the way to it.
using DISABLED_Attack = Attack;

// Tests all that is registered, whether tests/attack.txt has a way to it or not.
using DISABLED_AttackOnLists = Attack;

std::vector<Target> registered() {
    std::vector<Target> all;
    const Context run({.isOffscreen = true});
    for (const Destination& to : navigator().knownDestinations()) {
        const bool isScreen = std::holds_alternative<ScreenId>(to);
        const int number = std::visit([](auto place) { return int(place); }, to);
        all.push_back({fmt::format("{}{}",
                                   isScreen     ? "screen"
                                   : number < 0 ? "popup_"
                                                : "popup",
                                   std::abs(number)),
                       {fmt::format("{} {}", isScreen ? "go" : "popup", number)}});
    }
    for (const auto& [page, entry] : HubPageRegistrar::registeredPages()) {
        const HubPageId activity = page == paybackPageId ? serverPaybackActivity : page;
        all.push_back({fmt::format("activity{}", int(activity)),
                       {fmt::format("go {} {}", int(ScreenId::ActivityHubScreen), int(activity))},
                       daysUntil(activity)});
    }
    return all;
}

// Returns the controls that a finger can reach, by name. Controls in rows share their names.
std::map<std::string, ScenePoint> controls() {
    std::map<std::string, ScenePoint> all;
    for (const WeakRef<Node>& taker : Sight().takers) all.emplace(nameOf(*taker), taker->sceneCenter());
    return all;
}

}  // namespace

TEST_P(DISABLED_Attack, HomeScreenCanBeReachedAfterDamagedReplies) {
    // On every third visit replies are damaged on the way, too.
    const bool early = theRandom().between(1, 3) == 1;
    if (early) game.spoil(0.3);
    try {
        go();
    } catch (const Pilot::Failure& failure) {
        if (!early) ADD_FAILURE() << failure.what();
    }
    game.spoil(0.3);
    untilItIsClosed([this] {
        game.pilot.touchRandomly(60);
        getWell();
    });
}

// Presses each control, and each that appears then, while all replies are damaged in the way that the seed chooses.
TEST_P(DISABLED_AttackOnLists, HomeScreenCanBeReachedAfterDamagedLists) {
    constexpr int most = 150;
    constexpr double aMoment = 0.7;
    constexpr ReplyDamage kinds[] = {ReplyDamage::ShortLists, ReplyDamage::EmptyLists, ReplyDamage::Numbers,
                                     ReplyDamage::Shapes};
    game.spoil(1, kinds[seed() % std::size(kinds)]);
    std::set<std::string> pressed;
    std::deque<std::vector<std::string>> ways{{}};
    untilItIsClosed([&] {
        for (int i = 0; i < most && !ways.empty() && !isLoggedOut(); ++i, ways.pop_front()) {
            navigator().openNewScreen(ScreenId::HomeScreen);
            game.seconds(aMoment);
            go();
            game.seconds(aMoment);
            for (const std::string& name : ways.front()) {
                const auto all = controls();
                const auto control = all.find(name);
                if (control == all.end()) break;
                scenes().dispatchTouch(Touch::Phase::Began, control->second);
                game.frames(2);
                scenes().dispatchTouch(Touch::Phase::Ended, control->second);
                game.seconds(aMoment);
            }
            if (ways.front().size() == 2) continue;
            for (const auto& [name, at] : controls()) {
                if (!pressed.insert(name).second) continue;
                ways.push_back(ways.front());
                ways.back().push_back(name);
            }
        }
        getWell();
    });
}

// Each new screen, popup or hub page needs a line in tests/attack.txt. Battles begin on other screens.
TEST(AttackTargets, AttackFileListsEveryRegisteredDestination) {
    using enum ScreenId;
    std::set<std::string> fights;
    for (const ScreenId one :
         {ArenaBattleScreen, EliteDungeonBattleScreen, ActivityDungeonBattleScreen, CampaignBattleScreen,
          TournamentBattleScreen, EscortBattleScreen, FriendBattleScreen, OpeningBattleScreen})
        fights.insert(fmt::format("go {} ", int(one)));
    std::set<std::string> written;
    for (const Target& target : targets())
        for (const std::string& step : target.way) written.insert(step.substr(step.find_first_not_of(' ')) + ' ');
    for (const Target& one : registered()) {
        const std::string way = one.way[0] + ' ';
        const auto found = written.lower_bound(way);
        const bool leads = found != written.end() && found->starts_with(way);
        EXPECT_TRUE(leads || fights.contains(way)) << "add a line to tests/attack.txt with " << way;
    }
}

const auto nameOfTarget = [](const testing::TestParamInfo<Target>& one) { return one.param.name; };
INSTANTIATE_TEST_SUITE_P(Everywhere, DISABLED_Attack, testing::ValuesIn(targets()), nameOfTarget);
INSTANTIATE_TEST_SUITE_P(Everywhere, DISABLED_AttackOnLists, testing::ValuesIn(registered()), nameOfTarget);
