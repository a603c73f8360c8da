/*
 * Lists the screens that automated runs visit and brings the pilot back home from them. targets()
 * reads tests/attack.txt first and then adds the hub pages that no listed way reaches, with the
 * day on which each one opens. getHome() presses one way out after another until isHome() or
 * isLoggedOut() holds.
 */
#include "tests/Ways.h"

#include <algorithm>
#include <ostream>
#include <sstream>

#include "data/Player.h"
#include "engine/Files.h"
#include "engine/Pilot.h"
#include "engine/Random.h"
#include "game/Activity/HubPages.h"
#include "game/Core/Navigator.h"
#include "standin/Calendar.h"
#include "standin/DesignTables.h"
#include "standin/ServerTime.h"
#include "tests/TestGame.h"
#include "ui/Popup.h"

namespace {

// Pages of the hub need no line in tests/attack.txt, unless there is more on them to reach.
void addHubPages(std::vector<Target>& targets) {
    for (const auto& [page, entry] : HubPageRegistrar::registeredPages()) {
        const HubPageId activity = page == paybackPageId ? serverPaybackActivity : page;
        const std::string way = fmt::format("go {} {}", int(ScreenId::ActivityHubScreen), int(activity));
        const auto leadsThere = [&](const Target& target) {
            return std::ranges::any_of(target.way, [&](const std::string& step) {
                // Steps after a semicolon keep their leading space, which is skipped here. For a
                // blank step the search returns npos, and std::min turns that into the size,
                // because substr throws beyond it.
                return step.substr(std::min(step.find_first_not_of(' '), step.size())) == way;
            });
        };
        // The search includes the pages added in earlier rounds, so two pages that map to the same
        // activity give one target.
        if (std::ranges::none_of(targets, leadsThere))
            targets.push_back({fmt::format("activity_{}", int(activity)), {way}, daysUntil(activity)});
    }
}

}  // namespace

std::vector<Target> targets() {
    std::vector<Target> all;
    std::istringstream lines(Files::readFileAt("tests/attack.txt").value_or(""));
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with('#')) continue;
        std::istringstream rest(line);
        Target& target = all.emplace_back();
        rest >> target.name;
        // A line such as "shop 3 | go 12; tap buy" gives the name shop, day 3 and two steps.
        // Without a number the day stays 0. The variable line can be reused as a buffer because
        // rest holds its own copy.
        std::getline(rest, line, '|');
        std::istringstream(line) >> target.day;
        while (std::getline(rest, line, ';')) target.way.push_back(line);
    }
    addHubPages(all);
    return all;
}

void PrintTo(const Target& target, std::ostream* out) {
    *out << target.name;
}

int daysUntil(HubPageId activity) {
    setDesignFolder("assets");
    // Needs a name so that it lives until the result is computed. The cast comes before the
    // multiplication so that the milliseconds do not overflow an int.
    const ClockSetBack usual((long long)(TestGame::date)*1000);
    // An activity that has already begun gives 0 and not a negative number.
    return int(std::max(0ll, activitySeason(activity).firstDay - currentDay()));
}

bool isHome() {
    const Scene& scene = *scenes().topScene();
    // Looks at the direct children of the scene only.
    const auto isPopup = [](const auto& child) { return dynamic_cast<const Popup*>(child.get()) != nullptr; };
    return navigator().currentScreenId() == ScreenId::HomeScreen && scenes().sceneCount() == 1 &&
           !scenes().isScreenInputBlocked() && std::ranges::none_of(scene.children(), isPopup);
}

bool isLoggedOut() {
    return player().id().empty();
}

bool getHome(Pilot& pilot, int maxPresses) {
    constexpr const char* ways[] = {"closeBtn",     "close_btn", "tag_close", "backBtn",  "returnBtn", "skipBtn",
                                    "confirmBtn",   "okBtn",     "goBtn",     "speedBtn", "card2",     "introLabel",
                                    "mainSceneBtn", "取消",      "确定",      "不保存",   "离开",      "重试"};
    for (int i = 0; i < maxPresses && !isHome() && !isLoggedOut(); ++i) {
        std::vector<const char*> seen;
        std::ranges::copy_if(ways, std::back_inserter(seen), [&](const char* way) { return pilot.isVisible(way); });
        // A failed press just uses up one round, and the next round looks at the screen afresh.
        try {
            // Every fourth round presses back even if buttons are visible. Together with the
            // random choice this breaks circles in which a button keeps leading to the same place.
            if (seen.empty() || i % 4 == 3)
                pilot.pressBack();
            else
                pilot.tap(seen[std::size_t(theRandom().between(0, int(seen.size()) - 1))]);
        } catch (const Pilot::Failure&) {
        }
        pilot.wait(0.7);
    }
    // Asks again, because the last allowed press may have been the one that succeeded.
    return isHome() || isLoggedOut();
}
