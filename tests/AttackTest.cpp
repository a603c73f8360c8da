#include <cstdlib>
#include <sstream>

#include "data/Player.h"
#include "engine/Files.h"
#include "engine/Random.h"
#include "game/Core/Navigator.h"
#include "standin/Account.h"
#include "tests/TestGame.h"
#include "ui/Popup.h"

// `make attack`: each screen of tests/attack.txt is opened and touched anywhere, while answers get lost or tell
// nonsense. Then the servers are well again, and a player has to get home and into his bag. The sanitizers watch.
namespace {

struct Target {
    std::string name;
    std::vector<std::string> way;
    int day = 0;  // after the usual one
};

std::vector<Target> targets() {
    std::vector<Target> all;
    std::istringstream lines(Files::readPath("tests/attack.txt").value_or(""));
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with('#')) continue;
        std::istringstream rest(line);
        Target& target = all.emplace_back();
        rest >> target.name;
        std::getline(rest, line, '|');
        std::istringstream(line) >> target.day;
        while (std::getline(rest, line, ';')) target.way.push_back(line);
    }
    return all;
}

void PrintTo(const Target& target, std::ostream* out) {
    *out << target.name;
}

bool isHome() {
    const Scene& scene = *stage().scene();
    const auto isPopup = [](const auto& child) { return dynamic_cast<const Popup*>(child.get()) != nullptr; };
    return navigator().currentState() == GAME_STATE::STATE_MAIN_MENU && stage().depth() == 1 && !stage().covered() &&
           std::ranges::none_of(scene.children(), isPopup);
}

// Some are logged out on the way, and that is as well.
bool isOut() {
    const GAME_STATE now = navigator().currentState();
    return now == GAME_STATE::STATE_VERSIONCHECK || now == GAME_STATE::STATE_LOGIN;
}

// By what a player would press.
bool getHome(Pilot& pilot) {
    constexpr const char* ways[] = {"closeBtn",     "close_btn", "tag_close", "backBtn",  "returnBtn", "skipBtn",
                                    "confirmBtn",   "okBtn",     "goBtn",     "speedBtn", "card2",     "introLabel",
                                    "mainSceneBtn", "取消",      "确定",      "不保存",   "离开",      "重试"};
    for (int i = 0; i < 400 && !isHome() && !isOut(); ++i) {
        std::vector<const char*> seen;
        std::ranges::copy_if(ways, std::back_inserter(seen), [&](const char* way) { return pilot.sees(way); });
        try {
            if (seen.empty() || i % 4 == 3)
                pilot.back();
            else
                pilot.tap(seen[std::size_t(theRandom().between(0, int(seen.size()) - 1))]);
        } catch (const Pilot::Failure&) {
        }
        pilot.wait(0.7);
    }
    return isHome() || isOut();
}

class DISABLED_Attack : public testing::TestWithParam<Target> {};

}  // namespace

TEST_P(DISABLED_Attack, EndsAtHome) {
    const char* const seed = std::getenv("SEED");
    TestGame game({.seed = unsigned(seed ? std::atoi(seed) : 1), .now = TestGame::date + GetParam().day * 86400.});
    game.misses("");  // nonsense names what is not there
    game.pilot.teach("go", [](Pilot&, std::string_view where) {
        std::istringstream words{std::string(where)};
        int state = 0, page = 0;
        words >> state >> page;
        navigator().changeState(GAME_STATE(state), page ? Value(page) : Value());
    });
    game.pilot.teach("popup",
                     [](Pilot&, std::string_view kind) { navigator().open(RewardLayerMgrType(Value(kind).toInt())); });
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
