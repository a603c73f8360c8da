#pragma once
#include <string>
#include <vector>

#include "data/Activities.h"
#include "data/Json.h"
#include "standin/Account.h"

// One run of an activity. Some activities run always; each of the others runs for some days of every fortnight, so that
// every day has some of them and the clock (--now) leads to all.
struct Season {
    // The first day also identifies the season in stored values.
    long long firstDay = 0;
    long long beginsAtMs = 0, endsAtMs = 0;
};
// The present season, or else the next one.
Season activitySeason(HubPageId activity);
// A second before the season ends, so that its date is the last day.
long long lastShownMs(HubPageId activity);
bool isActivityRunning(HubPageId activity);
// Refuses the request if the activity does not run.
void requireActivity(HubPageId activity);
// 0 if the activity does not run.
long long remainingMsOf(HubPageId activity);
std::string dateText(long long timeMs);
// The running activities that are open for the player, for the news board after a login.
std::vector<Json> runningActivityNews(const Account& account);

// Registers when something free waits for the player in an activity, so that the home screen and the hub show a badge.
// Each feature does so in its own file:
//     const WaitingRule innWaiting{HubPageId::Inn, canRest};
class WaitingRule {
public:
    WaitingRule(HubPageId activity, std::function<bool(Account& account)> isWaiting);
};
bool hasWaitingRule(HubPageId activity);
bool isSomethingWaiting(Account& account, HubPageId activity);
std::vector<Json> activitiesWithSomethingWaiting(Account& account);

// The payback activity for the whole server.
inline constexpr auto serverPaybackActivity = HubPageId(31);
