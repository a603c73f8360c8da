#pragma once
#include <string>
#include <vector>

#include "data/Activities.h"
#include "data/Json.h"
#include "standin/Account.h"

// When the servers run which activity: some always, each of the others for some days of every fortnight. So there is
// something on any day, and the clock (--now) leads to everything.
struct Season {
    long long firstDay = 0;                  // the number of its first day: what lasts for a season is remembered by it
    long long beginsAtMs = 0, endsAtMs = 0;  // milliseconds since 1970
};
Season activitySeason(HubPageId activity);      // the one that runs, or else the next one
long long lastShownMoment(HubPageId activity);  // of that season: as a date, its last day
bool isActivityRunning(HubPageId activity);
void requireActivity(HubPageId activity);     // refuses while it does not run
long long remainingMsOf(HubPageId activity);  // milliseconds until its end; 0: it does not run
std::string dateText(long long timeMs);       // as players read it, in milliseconds since 1970
std::vector<Json> runningActivityNews(
    Account& account);  // of what runs now and is open for him, for the board after a login

// Something free may wait for a player there. Whoever has it says when, beside his answers, and the home screen and the
// tab of the hub call him:
//     const Waiting bagCapacities{HubPageId::Inn, canRestAtInn};
class WaitingRule {
public:
    WaitingRule(HubPageId activity, bool (*now)(Account& account));
};
bool hasWaitingRule(HubPageId activity);  // whether somebody has said when
bool isSomethingWaiting(Account& account, HubPageId activity);
std::vector<Json> activitiesWithSomethingWaiting(Account& account);  // the numbers of all where something does

inline constexpr auto serverPaybackActivity = HubPageId(31);  // the number of the one for the whole server
