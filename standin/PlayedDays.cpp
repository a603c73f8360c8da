/*
 * Counts the days on which a player was online by comparing the stored day with today, so further
 * calls on one day add nothing.
 */
#include "standin/PlayedDays.h"

int countTodayAsPlayed(Account& account) {
    if (account["playedDay"].toLong() != currentDay()) {
        account["daysPlayed"] += 1;
        account.recordDeed("login", 1);
    }
    account["playedDay"] = currentDay();
    return account["daysPlayed"].toInt();
}

bool isFirstDay(Account& account) {
    // Without the "new" flag, today is not counted here.
    return account["new"].toBool() && countTodayAsPlayed(account) == 1;
}

long long firstPlayedDay(const Account& account) {
    const auto logins = account["deeds"]["login"].entries();
    return logins.empty() ? currentDay() : logins.front().key.toLong();
}

const StoredNamesRegistration playedDaysStoredNames = {"daysPlayed", "playedDay"};
