/*
 * Runs the three carnivals from one class that computes dates, task states and rewards on demand.
 * A request creates a Carnival for its account and kind, whose constructor prepares the stored
 * state, and the reply is built from its methods. Just the taken tasks and bought offers are
 * stored for a run; whether a task is fulfilled is worked out each time from logins, payments and
 * task progress. A daily deadline moves unclaimed rewards to the reward centre when the time to
 * take them ends.
 */
#include "standin/Carnival.h"

#include <algorithm>

#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"
#include "standin/Tasks.h"

// The carnivals: seven days, each with tasks and an item at half price. The opening carnival begins with the account;
// the two others alternate every week.
namespace {

// The values are those of the table's type column, and their order matters: progress() and
// isMissed() compare with Recharge to tell groups of tasks apart.
enum TaskKind { Login = 1, LoginChoice, Goal, HalfPrice, Recharge, RechargeChoice };
using enum TaskState;
constexpr long long dayCount = 7, extraDaysToTake = 2, periodDays = 14, firstMonday = 4;
// Indexed by the kind of carnival, with the opening carnival first.
constexpr const char* dayTables[] = {"data_kaifukuanghuan_kaifukuanghuan", "data_hefukuanghuan_hefukuanghuan",
                                     "data_cjkuanghuan_cjkuanghuan"};

// One of the three carnivals, for one player.
class Carnival {
public:
    // The kind comes from a request, so it is limited to the indexes of dayTables.
    Carnival(Account& account, const Json& kind) : account_(account), kind_(std::clamp(kind.toInt(), 0, 2)) {
        // The first use in a run creates empty lists, on which the other methods rely. Finding the
        // state calls firstDay(), so creating the object can also fix the start of the opening
        // carnival.
        if (!storedState().isObject())
            storedState() = Json::object({{"taken", Json::array({})}, {"bought", Json::object({})}});
    }

    long long firstDay() const {
        if (kind_ > 0) {
            const long long since = currentDay() - firstMonday - (kind_ == 1 ? dayCount : 0);
            // The second kind runs a week later than the third. On day 20 the third kind has since
            // = 16 and began on day 18, while the second has since = 9 and began on day 11. It
            // keeps that first day for the whole 14 days, which covers the extra days for taking
            // rewards.
            return currentDay() - (since % periodDays + periodDays) % periodDays;
        }
        return openingCarnivalDay();
    }
    // New accounts have all their logins counted. Older ones count as present before the first counted login.
    bool wasOnline(long long day) const {
        const long long date = firstDay() + day - 1;
        // Today counts as present without a look at the counted logins.
        if (date == currentDay() || account_.deedCount("login", date, date) > 0) return true;
        return !account_["new"].toBool() && date < currentDay() && account_.deedCount("login", 0, date) == 0;
    }
    int onlineDayCount() const {
        int days = 0;
        for (long long day = 1; day <= lastVisibleDay(); ++day) days += wasOnline(day);
        return days;
    }
    // Counts from 1 and goes on after the carnival: 8 and 9 are the extra days for taking rewards.
    // For tasks, lastVisibleDay() limits it to 7.
    long long dayNumber() const { return currentDay() - firstDay() + 1; }
    // The second carnival comes only after the opening one. New accounts do not join a carnival that has already begun,
    // because they would lack the rewards of its first days.
    bool takesPlace() const {
        if (kind_ == 1) return firstDay() >= openingCarnivalDay() + dayCount;
        return kind_ == 0 || !account_["new"].toBool() || firstDay() >= openingCarnivalDay();
    }
    long long remainingMs() const {
        return takesPlace() ? std::max(0ll, startOfDayMs(firstDay() + dayCount) - nowMs()) : 0;
    }
    long long remainingMsToTake() const {
        return takesPlace() ? std::max(0ll, startOfDayMs(firstDay() + dayCount + extraDaysToTake) - nowMs()) : 0;
    }
    long long lastVisibleDay() const { return std::min(dayNumber(), dayCount); }

    Json dayRow(long long day) const { return designTable(dayTables[kind_]).find(day); }
    std::vector<Json> tasksOf(long long day) const {
        std::vector<Json> all;
        for (const auto& [column, ids] : dayRow(day).entries())  // Tables have different numbers of pages.
            if (column.toString().starts_with("act_id"))
                for (const Json& id : ids) all.push_back(designTable("data_kaifurenwu_kaifurenwu").find(id));
        return all;
    }

    static Json missionRow(const Json& task) {
        return designTable("data_missiondefine_missiondefine").find(task["achieve_id"]);
    }
    static long long goalOf(const Json& task) {
        const std::string text = missionRow(task)["prams"].toString();
        // Takes the first number in brackets: from "[7]" the text between the first character and
        // the first closing bracket is "7".
        return Json(text.substr(1, text.find(']') - 1)).toLong();
    }
    long long progress(const Json& task, long long day) const {
        // Recharge counts the payments of its own day, so day 3 looks at firstDay() + 2 alone.
        // RechargeChoice counts those of all seven days.
        const long long first = firstDay() + (taskKind(task) == Recharge ? day - 1 : 0);
        if (taskKind(task) >= Recharge)
            return account_.deedCount("pay", first, taskKind(task) == Recharge ? first : first + dayCount - 1);
        // These are the numbers shown to the player. For Login it is the day reached, and
        // stateOf() checks the login of the task's own day instead.
        if (taskKind(task) != Goal) return taskKind(task) == Login ? lastVisibleDay() : onlineDayCount();
        return taskProgress(account_, missionRow(task), firstDay());
    }
    TaskState stateOf(const Json& task, long long day) const {
        // An offer is Done until it is bought, as it has no goal. Code that looks for earned
        // rewards must therefore leave offers out.
        if (taskKind(task) == HalfPrice) return storedState()["bought"].has(std::to_string(day)) ? Taken : Done;
        // Checked before the progress, so that a reward once taken stays taken whatever the counts
        // say later.
        if (isAmong(storedState()["taken"], task["achieve_id"])) return Taken;
        if (taskKind(task) == Login) return wasOnline(day) ? Done : Open;
        return progress(task, day) >= goalOf(task) ? Done : Open;
    }

    // Whether the task can no longer be fulfilled because its day is over. Such tasks are not shown.
    bool isMissed(const Json& task, long long day) const {
        // LoginChoice is lost once a single day was missed. Login and Recharge are lost when their
        // day is over, while Goal and RechargeChoice can be fulfilled later. The check for Open
        // keeps rewards that were earned in time.
        const bool isGone = taskKind(task) == LoginChoice
                                ? onlineDayCount() < lastVisibleDay()
                                : taskKind(task) <= Recharge && taskKind(task) != Goal && day < dayNumber();
        return isGone && stateOf(task, day) == Open;
    }

    std::vector<Json> missionRecords(long long day) const {
        std::vector<Json> all;
        for (const Json& task : tasksOf(day))
            if (taskKind(task) != HalfPrice && !isMissed(task, day))
                all.push_back(Json::object({{"missionDefineId", task["achieve_id"]},
                                            {"status", stateOf(task, day)},
                                            {"missionDetail", progress(task, day)}}));
        return all;
    }
    std::vector<Json> daysWithTakenTask(TaskKind which) const {
        std::vector<Json> days;
        // Future days are included without harm, since takeReward() and buyOffer() refuse them and
        // nothing there can be taken.
        for (long long day = 1; day <= dayCount; ++day)
            for (const Json& task : tasksOf(day))
                if (taskKind(task) == which && stateOf(task, day) == Taken) days.push_back(day);
        return days;
    }
    Json boughtOffers() const { return storedState()["bought"]; }

    // Other players seem to buy as well, so the stock shrinks over the day.
    long long remainingStock(long long day) const {
        for (const Json& task : tasksOf(day))
            if (taskKind(task) == HalfPrice) {
                const long long stock = task["limit_cnt"].toLong(),
                                hours = (nowMs() - startOfDayMs(firstDay() + day - 1)) / 3'600'000;
                // The stock falls by an eightieth of its size every hour for 60 hours, so a
                // quarter is left in the end. From 80 pieces, 70 remain after 10 hours and 20
                // after 60. The player's own purchase takes off one more.
                return std::max(stock - stock * std::clamp(hours, 0ll, 60ll) / 80 -
                                    (long long)boughtOffers().has(std::to_string(day)),
                                0ll);
            }
        return 0;
    }

    int waitingRewardCount() const {  // Offers are not counted, so that no badge asks the player to pay.
        int count = 0;
        for (long long day = 1; day <= lastVisibleDay(); ++day)
            for (const Json& task : tasksOf(day)) count += stateOf(task, day) == Done && taskKind(task) != HalfPrice;
        return count;
    }

    Json takeReward(const Json& parameters) {
        const long long day = parameters["dayIndex"].toLong();
        // Rewards can be taken for two days after the carnival, but not for days that have not
        // begun.
        if (remainingMsToTake() == 0 || day < 1 || day > lastVisibleDay()) throw RequestRefused{"不在领取时间内"};
        for (const Json& task : tasksOf(day)) {
            if (task["achieve_id"].toInt() != parameters["id"].toInt() || taskKind(task) == HalfPrice) continue;
            if (stateOf(task, day) == Taken) throw RequestRefused{"已经领取过了"};
            if (stateOf(task, day) != Done) throw RequestRefused{"任务尚未完成"};
            // Throws if a choice is needed and the option is invalid, which has to happen before
            // anything is given or marked.
            const std::vector<Json> items = rewardsOf(task, parameters["option"].toInt());
            account_.addRewards(items);
            std::vector<Json> taken{task["achieve_id"]};
            for (const Json& one : storedState()["taken"]) taken.push_back(one);
            // Replaces the list of taken tasks and keeps the purchases. The list holds the new id
            // and all earlier ones.
            storedState() = storedState().with({{"taken", taken}});
            return replyWithMoney({{"probs", items}});
        }
        throw RequestRefused{"没有这项任务"};
    }

    // Sells the offer of a day that has begun, including earlier days while the carnival lasts.
    // Each day's offer can be bought once.
    Json buyOffer(const Json& parameters) {
        const long long day = parameters["dayIndex"].toLong();
        if (day < 1 || day > lastVisibleDay()) throw RequestRefused{"活动尚未开启"};
        for (const Json& task : tasksOf(day)) {
            if (taskKind(task) != HalfPrice) continue;
            if (stateOf(task, day) == Taken) throw RequestRefused{"每人限购一次"};
            // Sold out or over is an answer with result 1, not an error, and nothing is paid.
            if (remainingMs() == 0 || remainingStock(day) == 0) return Json::object({{"result", 1}});
            const Json item = itemRecord(task["shop_type"], task["shop_id"], task["shop_num"].toLong());
            // Payment comes first, so a payment that is refused by throwing leaves the player
            // without the item and the offer unmarked.
            account_.pay("gold", task["shop_sale"].toLong());
            account_.addRewards(item);
            storedState() = storedState().with({{"bought", boughtOffers().with({{std::to_string(day), 1}})}});
            // The stock is read after the purchase was stored, so the number sent already lacks
            // the piece just bought.
            return replyWithMoney({{"result", 0}, {"getItem", item}, {"halfShopItemNum", remainingStock(day)}});
        }
        throw RequestRefused{"没有这件货物"};
    }

    // Moves rewards that were earned but not claimed to the reward centre, on the last day on which they could be
    // claimed.
    void setRewardsAside() const {
        constexpr int reason = 33;
        // Just day 7 + 2 = 9 passes, so a daily call moves the rewards once in a run. Nothing is
        // marked as taken here, so it must not be called twice on that day. Players who were not
        // online at all get nothing.
        if (!takesPlace() || dayNumber() != dayCount + extraDaysToTake || onlineDayCount() == 0) return;
        std::vector<Json> items;
        for (long long which = 1; which <= dayCount; ++which)
            for (const Json& task : tasksOf(which))
                if (taskKind(task) != HalfPrice && stateOf(task, which) == Done)
                    for (const Json& one : rewardCentreItems(rewardsOf(task, firstOptionNotOwned(task))))
                        items.push_back(one);
        if (!items.empty()) addToRewardCentre(account_, reason, items);
    }

private:
    Account::StoredValue storedState() const {
        // The first day of the run is part of the key, so the next run does not find the tasks
        // taken in this one. firstDay() must therefore not depend on this state.
        return account_.valueForPeriod(firstDay(), "carnival", std::to_string(kind_));
    }
    long long openingCarnivalDay() const {
        Account::StoredValue first = account_["carnivalBegan"];
        // Fixes the start at the first call, and later calls read the stored day. A new account
        // begins today. An older one begins six days ago, so if today is day 200, it began on day
        // 194 and is on its seventh day.
        if (first.isNull()) first = currentDay() - (account_["new"].toBool() ? 0 : dayCount - 1);
        return first.toLong();
    }
    static int taskKind(const Json& task) { return task["type"].toInt(); }
    static std::vector<Json> rewardsOf(const Json& task, int option) {
        const std::vector<Json> all = rewardsFromRow(missionRow(task), rewardColumns);
        // In these two kinds the rewards are alternatives and the player gets one of them. Options
        // count from 1.
        const bool chosen = taskKind(task) == LoginChoice || taskKind(task) == RechargeChoice;
        if (chosen && (option < 1 || option > int(all.size()))) throw RequestRefused{"请选择一份奖励"};
        return chosen ? std::vector{all[std::size_t(option) - 1]} : all;
    }
    // Used when the player has not chosen: the first item that the player lacks.
    int firstOptionNotOwned(const Json& task) const {
        const std::vector<Json> all = rewardsFromRow(missionRow(task), rewardColumns);
        const auto found = std::ranges::find_if(all, [&](const Json& one) {
            return account_.itemCount(ItemKind(one["t"].toInt()), one["id"].toInt()) == 0;
        });
        // If the player has all of them, the first option is used.
        return found == all.end() ? 1 : int(found - all.begin()) + 1;
    }
    Json replyWithMoney(std::vector<Json::Entry> what) const {
        // The balances are read here, so this has to be called after payments and rewards.
        what.push_back({"gold", account_["gold"]});
        what.push_back({"silver", account_["silver"]});
        return Json::object(what);
    }

    Account& account_;
    const int kind_;
};

void endCarnivals(Account& account) {
    for (Account* one : realPlayers(account))
        for (int kind = 0; !(*one)["carnivalBegan"].isNull() && kind < int(std::size(dayTables)); ++kind)
            Carnival(*one, kind).setRewardsAside();
}

Json reply(const std::vector<Json::Entry>& what) {
    return Json::object({{"0", ""}, {"rtnObj", Json::object(what)}});
}

std::vector<Json::Entry> progressFields(const Carnival& carnival) {
    return {{"halfBuyStatus", carnival.boughtOffers()},
            {"loginAcceptStatus", carnival.daysWithTakenTask(Login)},
            {"loginChoicAcceptStatus", carnival.daysWithTakenTask(LoginChoice)}};
}

// `day` selects the tasks, and `index` is what the client is told. They differ after the carnival:
// on day 9, entering shows the tasks of day 7 with index 9.
Json carnivalReply(const Carnival& carnival, long long day, long long index) {
    std::vector<Json::Entry> what = progressFields(carnival);
    what.push_back({"dayIndex", index});
    what.push_back({"actTimeCountDown", carnival.remainingMs()});
    what.push_back({"acceptTimeCountDown", carnival.remainingMsToTake()});
    what.push_back({"missionList", carnival.missionRecords(day)});
    what.push_back({"halfShopSurList", Json::array({carnival.remainingStock(day)})});
    return reply(what);
}

Json enterCarnival(Account& account, const Json& parameters) {
    const Carnival carnival(account, parameters["type"]);
    return carnivalReply(carnival, carnival.lastVisibleDay(), carnival.dayNumber());
}

Json showDay(Account& account, const Json& parameters) {
    const Carnival carnival(account, parameters["type"]);
    // The upper limit is at least 1, because a carnival's first day is not later than today.
    // Otherwise clamp() would get limits in the wrong order.
    const long long which = std::clamp(parameters["dayIndex"].toLong(), 1ll, carnival.lastVisibleDay());
    return carnivalReply(carnival, which, which);
}

Json listAllDays(Account& account, const Json& parameters) {
    const Carnival carnival(account, parameters["type"]);
    std::vector<Json> missions;
    for (long long which = 1; which <= carnival.lastVisibleDay(); ++which)
        missions.push_back(carnival.missionRecords(which));
    std::vector<Json::Entry> what = progressFields(carnival);
    what.push_back({"dayIndex", carnival.dayNumber()});
    what.push_back({"missionList", missions});
    return reply(what);
}

Json takeReward(Account& account, const Json& parameters) {
    return Json::object({{"0", ""}, {"rtnObj", Carnival(account, parameters["type"]).takeReward(parameters)}});
}

Json buyOffer(Account& account, const Json& parameters) {
    return Json::object({{"0", ""}, {"rtnObj", Carnival(account, parameters["type"]).buyOffer(parameters)}});
}

// Puts the full bags where the client looks for the result of taking a reward or buying.
Json fullBagsForRewards(const Json& bags) {
    return Json::object({{"0", ""}, {"rtnObj", Json::object({{"checkBag", bags}})}});
}

}  // namespace

std::vector<Json::Entry> carnivalBadges(Account& account) {
    std::vector<Json::Entry> badges;
    // Pairs each kind of carnival with the key of its badge.
    for (const auto& [kind, place] : {std::pair(0, "8"), {1, "13"}, {2, "16"}}) {
        const Carnival carnival(account, kind);
        // As 0 or 1 this also serves as a factor: a carnival that is hidden reports no waiting
        // rewards.
        const int shown = carnival.remainingMsToTake() > 0 && carnival.onlineDayCount() > 0;
        badges.push_back({place, Json::array({shown, shown * carnival.waitingRewardCount()})});
    }
    return badges;
}

const StoredNamesRegistration carnivalStoredNames = {"carnival", "carnivalBegan"};
// The deadline falls at the end of every day, and setRewardsAside() itself picks the right one for
// each carnival.
const DeadlineRegistration carnivalDeadlines = {{[](Account&) { return endOfPeriodMs(EveryDay); }, endCarnivals}};
const HandlerRegistration carnivalHandlers = {{"revelry.enterRevelry", enterCarnival},
                                              {"revelry.getInfo", showDay},
                                              {"revelry.missionList", listAllDays},
                                              {"revelry.getaward", {takeReward, fullBagsForRewards}},
                                              {"revelry.halfBuy", {buyOffer, fullBagsForRewards}}};
