#include "start/Reminders.h"

#include "data/Player.h"
#include "data/ServerClock.h"
#include "data/Tables.h"
#include "engine/Scope.h"

namespace {

constexpr int secondsPerDay = 24 * 60 * 60;
constexpr int rowForReview = 3, hourInReview = 11;  // While an app store reviews the game, this reminder comes at 11.

struct Reminding {
    Scope scope;
};

}  // namespace

List<Platform::Reminder> remindersForNext24Hours() {
    List<Platform::Reminder> all;
    const std::tm now = serverClock().timeInPhoneZone();
    const int seconds = now.tm_hour * 3600 + now.tm_min * 60 + now.tm_sec;
    for (const Json row : table("data_msg_push_msg_push").rows()) {
        const bool inReview = player().isInStoreReview() && row["id"].toInt() == rowForReview;
        const int hour = inReview ? hourInReview : row["time"].toInt();
        // Keeping the present seconds spreads the logins, so that not all phones contact the servers at once.
        const int due = hour * 3600 - row["shift"].toInt() * 60 + now.tm_sec;
        all.push_back({double(due > seconds ? due - seconds : due - seconds + secondsPerDay), row["title"].toString(),
                       row["text"].toString()});
    }
    return all;
}

void scheduleRemindersWhileInBackground() {
    Scope& scope = context().service<Reminding>().scope;
    scope.cancelAll();
    scope.onNotice("app.background", [] { platform().replaceReminders(remindersForNext24Hours()); });
    scope.onNotice("app.foreground", [] { platform().replaceReminders({}); });
}
