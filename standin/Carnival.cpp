#include <algorithm>

#include "standin/DeadlineRegistration.h"
#include "standin/Design.h"
#include "standin/Welfare.h"

// The carnivals: seven days, each with tasks and an item at half price. The opening carnival begins with the account;
// the two others alternate every week.
namespace {

enum TaskKind { Login = 1, LoginChoice, Goal, HalfPrice, Recharge, RechargeChoice };
enum State { Open = 1, Done, Taken };
constexpr int notThere = 0;
constexpr long long length = 7, takingDays = 2, fortnight = 14, firstMonday = 4;
constexpr const char* dayTables[] = {"data_kaifukuanghuan_kaifukuanghuan", "data_hefukuanghuan_hefukuanghuan",
                                     "data_cjkuanghuan_cjkuanghuan"};

// One of the three carnivals, for one player.
class Carnival {
public:
    Carnival(Account& account, const Json& kind) : account_(account), kind_(std::clamp(kind.toInt(), 0, 2)) {
        if (!kept().isObject()) kept() = Json::object({{"taken", Json::array({})}, {"bought", Json::object({})}});
    }

    long long begins() const {
        if (kind_ > 0) {
            const long long since = currentDay() - firstMonday - (kind_ == 1 ? length : 0);
            return currentDay() - (since % fortnight + fortnight) % fortnight;
        }
        return firstDay();
    }
    // New accounts have all their logins counted. Older ones count as present before the first counted login.
    bool wasHere(long long day) const {
        const long long date = begins() + day - 1;
        if (date == currentDay() || account_.deedCount("login", date, date) > 0) return true;
        return !account_["new"].toBool() && date < currentDay() && account_.deedCount("login", 0, date) == 0;
    }
    int daysHere() const {
        int days = 0;
        for (long long day = 1; day <= lastDay(); ++day) days += wasHere(day);
        return days;
    }
    long long day() const { return currentDay() - begins() + 1; }
    // The second carnival comes only after the opening one. New accounts do not join a carnival that has already begun,
    // because they would lack the rewards of its first days.
    bool isHeld() const {
        if (kind_ == 1) return begins() >= firstDay() + length;
        return kind_ == 0 || !account_["new"].toBool() || begins() >= firstDay();
    }
    long long runsFor() const { return isHeld() ? std::max(0ll, startOfDayMs(begins() + length) - nowMs()) : 0; }
    long long takesFor() const {
        return isHeld() ? std::max(0ll, startOfDayMs(begins() + length + takingDays) - nowMs()) : 0;
    }
    long long lastDay() const { return std::min(day(), length); }

    Json row(long long day) const { return designTable(dayTables[kind_]).find(day); }
    std::vector<Json> tasks(long long day) const {
        std::vector<Json> all;                                // Tables have different numbers of pages.
        for (const auto& [column, ids] : row(day).entries())  // not every table has four pages
            if (column.toString().starts_with("act_id"))
                for (const Json& id : ids) all.push_back(designTable("data_kaifurenwu_kaifurenwu").find(id));
        return all;
    }

    static Json missionOf(const Json& task) {
        return designTable("data_missiondefine_missiondefine").find(task["achieve_id"]);
    }
    static long long goalOf(const Json& task) {
        const std::string text = missionOf(task)["prams"].toString();
        return Json(text.substr(1, text.find(']') - 1)).toLong();
    }
    long long progress(const Json& task, long long day) const {
        const long long first = begins() + (kind(task) == Recharge ? day - 1 : 0);
        if (kind(task) >= Recharge)
            return account_.deedCount("pay", first, kind(task) == Recharge ? first : first + length - 1);
        if (kind(task) != Goal) return kind(task) == Login ? lastDay() : daysHere();
        return taskProgress(account_, missionOf(task), begins());
    }
    State state(const Json& task, long long day) const {
        if (kind(task) == HalfPrice) return kept()["bought"].has(std::to_string(day)) ? Taken : Done;
        if (isAmong(kept()["taken"], task["achieve_id"])) return Taken;
        if (kind(task) == Login) return wasHere(day) ? Done : Open;
        return progress(task, day) >= goalOf(task) ? Done : Open;
    }

    // Whether the task can no longer be fulfilled because its day is over. Such tasks are not shown.
    bool isMissed(const Json& task, long long which) const {
        const bool isGone = kind(task) == LoginChoice ? daysHere() < lastDay()
                                                      : kind(task) <= Recharge && kind(task) != Goal && which < day();
        return isGone && state(task, which) == Open;
    }

    std::vector<Json> missions(long long day) const {
        std::vector<Json> all;
        for (const Json& task : tasks(day))
            if (kind(task) != HalfPrice && !isMissed(task, day))
                all.push_back(Json::object({{"missionDefineId", task["achieve_id"]},
                                            {"status", state(task, day)},
                                            {"missionDetail", progress(task, day)}}));
        return all;
    }
    std::vector<Json> daysTaken(TaskKind which) const {
        std::vector<Json> days;
        for (long long day = 1; day <= length; ++day)
            for (const Json& task : tasks(day))
                if (kind(task) == which && state(task, day) == Taken) days.push_back(day);
        return days;
    }
    Json bought() const { return kept()["bought"]; }

    // Other players seem to buy as well, so the stock shrinks over the day.
    long long left(long long day) const {
        for (const Json& task : tasks(day))
            if (kind(task) == HalfPrice) {
                const long long stock = task["limit_cnt"].toLong(),
                                hours = (nowMs() - startOfDayMs(begins() + day - 1)) / 3'600'000;
                return std::max(
                    stock - stock * std::clamp(hours, 0ll, 60ll) / 80 - (long long)bought().has(std::to_string(day)),
                    0ll);
            }
        return 0;
    }

    int waiting() const {  // Offers are not counted, so that no badge asks the player to pay.
        int count = 0;
        for (long long day = 1; day <= lastDay(); ++day)
            for (const Json& task : tasks(day)) count += state(task, day) == Done && kind(task) != HalfPrice;
        return count;
    }

    Json take(const Json& asked) {
        const long long day = asked["dayIndex"].toLong();
        if (takesFor() == 0 || day < 1 || day > lastDay()) throw RequestRefused{notThere, "不在领取时间内"};
        for (const Json& task : tasks(day)) {
            if (task["achieve_id"].toInt() != asked["id"].toInt() || kind(task) == HalfPrice) continue;
            if (state(task, day) == Taken) throw RequestRefused{notThere, "已经领取过了"};
            if (state(task, day) != Done) throw RequestRefused{notThere, "任务尚未完成"};
            const std::vector<Json> things = rewards(task, asked["option"].toInt());
            account_.addRewards(things);
            std::vector<Json> taken{task["achieve_id"]};
            for (const Json& one : kept()["taken"]) taken.push_back(one);
            kept() = kept().with({{"taken", taken}});
            return withMoney({{"probs", things}});
        }
        throw RequestRefused{notThere, "没有这项任务"};
    }

    Json buy(const Json& asked) {
        const long long day = asked["dayIndex"].toLong();
        if (day < 1 || day > lastDay()) throw RequestRefused{notThere, "活动尚未开启"};
        for (const Json& task : tasks(day)) {
            if (kind(task) != HalfPrice) continue;
            if (state(task, day) == Taken) throw RequestRefused{notThere, "每人限购一次"};
            if (runsFor() == 0 || left(day) == 0) return Json::object({{"result", 1}});
            const Json thing = itemRecord(task["shop_type"], task["shop_id"], task["shop_num"].toLong());
            account_.pay("gold", task["shop_sale"].toLong());
            account_.addRewards(thing);
            kept() = kept().with({{"bought", bought().with({{std::to_string(day), 1}})}});
            return withMoney({{"result", 0}, {"getItem", thing}, {"halfShopItemNum", left(day)}});
        }
        throw RequestRefused{notThere, "没有这件货物"};
    }

    // Moves rewards that were earned but not taken to the reward centre, on the last day on which they could be taken.
    void end() const {
        constexpr int reason = 33;
        if (!isHeld() || day() != length + takingDays || daysHere() == 0) return;
        std::vector<Json> things;
        for (long long which = 1; which <= length; ++which)
            for (const Json& task : tasks(which))
                if (kind(task) != HalfPrice && state(task, which) == Done)
                    for (const Json& one : rewardCentreItems(rewards(task, firstNew(task)))) things.push_back(one);
        if (!things.empty()) addToRewardCentre(account_, reason, things);
    }

private:
    Account::StoredValue kept() const { return account_.valueForPeriod(begins(), "carnival", std::to_string(kind_)); }
    long long firstDay() const {
        Account::StoredValue first = account_["carnivalBegan"];
        if (first.isNull()) first = currentDay() - (account_["new"].toBool() ? 0 : length - 1);
        return first.toLong();
    }
    static int kind(const Json& task) { return task["type"].toInt(); }
    static std::vector<Json> rewards(const Json& task, int option) {
        const std::vector<Json> all = rewardsFromRow(missionOf(task), rewardColumns);
        const bool chosen = kind(task) == LoginChoice || kind(task) == RechargeChoice;
        if (chosen && (option < 1 || option > int(all.size()))) throw RequestRefused{notThere, "请选择一份奖励"};
        return chosen ? std::vector{all[std::size_t(option) - 1]} : all;
    }
    int firstNew(
        const Json& task) const {  // Used when the player has not chosen: the first item that the player lacks.
        const std::vector<Json> all = rewardsFromRow(missionOf(task), rewardColumns);
        const auto found = std::ranges::find_if(all, [&](const Json& one) {
            return account_.itemCount(ItemKind(one["t"].toInt()), one["id"].toInt()) == 0;
        });
        return found == all.end() ? 1 : int(found - all.begin()) + 1;
    }
    Json withMoney(std::vector<Json::Entry> what) const {
        what.push_back({"gold", account_["gold"]});
        what.push_back({"silver", account_["silver"]});
        return Json::object(what);
    }

    Account& account_;
    const int kind_;
};

void endDay(Account& account) {
    for (Account* one : realPlayers(account))
        for (int kind = 0; !(*one)["carnivalBegan"].isNull() && kind < int(std::size(dayTables)); ++kind)
            Carnival(*one, kind).end();
}

Json reply(const std::vector<Json::Entry>& what) {
    return Json::object({{"0", ""}, {"rtnObj", Json::object(what)}});
}

std::vector<Json::Entry> standing(const Carnival& carnival) {
    return {{"halfBuyStatus", carnival.bought()},
            {"loginAcceptStatus", carnival.daysTaken(Login)},
            {"loginChoicAcceptStatus", carnival.daysTaken(LoginChoice)}};
}

Json of(const Carnival& carnival, long long day, long long index) {
    std::vector<Json::Entry> what = standing(carnival);
    what.push_back({"dayIndex", index});
    what.push_back({"actTimeCountDown", carnival.runsFor()});
    what.push_back({"acceptTimeCountDown", carnival.takesFor()});
    what.push_back({"missionList", carnival.missions(day)});
    what.push_back({"halfShopSurList", Json::array({carnival.left(day)})});
    return reply(what);
}

Json enter(Account& account, const Json& asked) {
    const Carnival carnival(account, asked["type"]);
    return of(carnival, carnival.lastDay(), carnival.day());
}

Json day(Account& account, const Json& asked) {
    const Carnival carnival(account, asked["type"]);
    const long long which = std::clamp(asked["dayIndex"].toLong(), 1ll, carnival.lastDay());
    return of(carnival, which, which);
}

Json everyDay(Account& account, const Json& asked) {
    const Carnival carnival(account, asked["type"]);
    std::vector<Json> missions;
    for (long long which = 1; which <= carnival.lastDay(); ++which) missions.push_back(carnival.missions(which));
    std::vector<Json::Entry> what = standing(carnival);
    what.push_back({"dayIndex", carnival.day()});
    what.push_back({"missionList", missions});
    return reply(what);
}

Json take(Account& account, const Json& asked) {
    return Json::object({{"0", ""}, {"rtnObj", Carnival(account, asked["type"]).take(asked)}});
}

Json buy(Account& account, const Json& asked) {
    return Json::object({{"0", ""}, {"rtnObj", Carnival(account, asked["type"]).buy(asked)}});
}

Json fullForGifts(const Json& bags) {
    return Json::object({{"0", ""}, {"rtnObj", Json::object({{"checkBag", bags}})}});
}

}  // namespace

std::vector<Json::Entry> carnivalBadges(Account& account) {
    std::vector<Json::Entry> badges;
    for (const auto& [kind, place] : {std::pair(0, "8"), {1, "13"}, {2, "16"}}) {
        const Carnival carnival(account, kind);
        const int shown = carnival.takesFor() > 0 && carnival.daysHere() > 0;
        badges.push_back({place, Json::array({shown, shown * carnival.waiting()})});
    }
    return badges;
}

const StoredNamesRegistration carnivalKeeps = {"carnival", "carnivalBegan"};
const DeadlineRegistration carnivalEndings = {{[](Account&) { return endOfPeriod(EveryDay); }, endDay}};
const HandlerRegistration carnivalAnswers = {{"revelry.enterRevelry", enter},
                                             {"revelry.getInfo", day},
                                             {"revelry.missionList", everyDay},
                                             {"revelry.getaward", {take, fullForGifts}},
                                             {"revelry.halfBuy", {buy, fullForGifts}}};
