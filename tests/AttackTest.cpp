#include <cstdlib>

#include "engine/Random.h"
#include "tests/TestGame.h"
#include "tests/Ways.h"

// `make attack`: each screen of tests/attack.txt is opened and touched anywhere, while answers get lost or tell
// nonsense. Then the servers are well again, and a player has to get home and into his bag. The sanitizers watch.
namespace {

class DISABLED_Attack : public testing::TestWithParam<Target> {};

}  // namespace

TEST_P(DISABLED_Attack, EndsAtHome) {
    const char* const seed = std::getenv("SEED");
    TestGame game({.seed = unsigned(seed ? std::atoi(seed) : 1), .now = TestGame::date + GetParam().day * 86400.});
    game.misses("");  // nonsense names what is not there
    learnWays(game.pilot);
    game.pilot.teach("account", [&game](Pilot&, std::string_view change) {
        const std::size_t gap = change.find(' ');
        game.account(std::string(change.substr(0, gap)), Value::parse(change.substr(gap)));
    });
    game.rich().open(GAME_STATE::STATE_MAIN_MENU);

    // On every third visit the way there is spoilt, too.
    const bool early = theRandom().between(1, 3) == 1;
    if (early) game.spoil(0.3);
    try {
        for (const std::string& step : GetParam().way) game.pilot.command(step);
    } catch (const Pilot::Failure& failure) {
        if (!early) ADD_FAILURE() << failure.what();
    }
    game.spoil(0.3);
    try {
        game.pilot.monkey(60);
        game.spoil(0);
        game.seconds(1);
        EXPECT_TRUE(getHome(game.pilot)) << game.pilot.screen();
        if (isHome()) game.tap("bagBtn").pilot.until("listView", 20);
    } catch (const Pilot::Failure& failure) {  // whoever leaves the game, and says so, has ended well, too
        if (std::string_view(failure.what()) != "the program was closed") throw;
    }
}

INSTANTIATE_TEST_SUITE_P(Everywhere, DISABLED_Attack, testing::ValuesIn(targets()),
                         [](const auto& one) { return one.param.name; });
