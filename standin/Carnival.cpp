#include <algorithm>

#include "standin/Design.h"
#include "standin/Endings.h"
#include "standin/Welfare.h"

// The carnivals: seven days, each with tasks and one thing for half its price. That of the servers' opening begins with
// the player; the two others come round every fortnight, one after the other.
namespace {

enum TaskKind { Login = 1, LoginChoice, Goal, HalfPrice, Recharge, RechargeChoice };
enum State { Open = 1, Done, Taken };
constexpr int notThere = 0;
constexpr long long length = 7, takingDays = 2, fortnight = 14, firstMonday = 4;
constexpr const char* dayTables[] = {"data_kaifukuanghuan_kaifukuanghuan", "data_hefukuanghuan_hefukuanghuan",
                                     "data_cjkuanghuan_cjkuanghuan"};

// One of the three, as it is for a player.
class Carnival {
public:
    Carnival(Account& account, const Value& kind) : account_(account), kind_(std::clamp(kind.toInt(), 0, 2)) {
        if (!kept().isObject()) kept() = Value::object({{"taken", Value::array({})}, {"bought", Value::object({})}});
    }

    long long begins() const {
        if (kind_ > 0) {
            const long long since = today() - firstMonday - (kind_ == 1 ? length : 0);
            return today() - (since % fortnight + fortnight) % fortnight;
        }
        return firstDay();
    }
    // No newcomer was here before; whoever has come far was, until his days began to be counted.
    bool wasHere(long long day) const {
        const long long date = begins() + day - 1;
        if (date == today() || account_.done("login", date, date) > 0) return true;
        return !account_["new"].toBool() && date < today() && account_.done("login", 0, date) == 0;
    }
    int daysHere() const {
        int days = 0;
        for (long long day = 1; day <= lastDay(); ++day) days += wasHere(day);
        return days;
    }
    long long day() const { return today() - begins() + 1; }
    // Servers merge only after their own opening. Nobody joins a festival in its middle, where all that its first days
    // gave would be missing.
    bool isHeld() const {
        if (kind_ == 1) return begins() >= firstDay() + length;
        return kind_ == 0 || !account_["new"].toBool() || begins() >= firstDay();
    }
    long long runsFor() const { return isHeld() ? std::max(0ll, beginOf(begins() + length) - moment()) : 0; }
    long long takesFor() const {
        return isHeld() ? std::max(0ll, beginOf(begins() + length + takingDays) - moment()) : 0;
    }
    long long lastDay() const { return std::min(day(), length); }

    Value row(long long day) const { return design(dayTables[kind_]).find(day); }
    std::vector<Value> tasks(long long day) const {
        std::vector<Value> all;
        for (const auto& [column, ids] : row(day).entries())  // not every table has four pages
            if (column.toString().starts_with("act_id"))
                for (const Value& id : ids) all.push_back(design("data_kaifurenwu_kaifurenwu").find(id));
        return all;
    }

    static Value missionOf(const Value& task) {
        return design("data_missiondefine_missiondefine").find(task["achieve_id"]);
    }
    static long long goalOf(const Value& task) {
        const std::string text = missionOf(task)["prams"].toString();
        return Value(text.substr(1, text.find(']') - 1)).toLong();
    }
    long long progress(const Value& task, long long day) const {
        const long long first = begins() + (kind(task) == Recharge ? day - 1 : 0);
        if (kind(task) >= Recharge)
            return account_.done("pay", first, kind(task) == Recharge ? first : first + length - 1);
        if (kind(task) != Goal) return kind(task) == Login ? lastDay() : daysHere();
        return taskProgress(account_, missionOf(task), begins());
    }
    State state(const Value& task, long long day) const {
        if (kind(task) == HalfPrice) return kept()["bought"].has(std::to_string(day)) ? Taken : Done;
        if (isAmong(kept()["taken"], task["achieve_id"])) return Taken;
        if (kind(task) == Login) return wasHere(day) ? Done : Open;
        return progress(task, day) >= goalOf(task) ? Done : Open;
    }

    // What belonged to a day that is gone: nobody shall pay for it now.
    bool isMissed(const Value& task, long long which) const {
        const bool isGone = kind(task) == LoginChoice ? daysHere() < lastDay()
                                                      : kind(task) <= Recharge && kind(task) != Goal && which < day();
        return isGone && state(task, which) == Open;
    }

    std::vector<Value> missions(long long day) const {
        std::vector<Value> all;
        for (const Value& task : tasks(day))
            if (kind(task) != HalfPrice && !isMissed(task, day))
                all.push_back(Value::object({{"missionDefineId", task["achieve_id"]},
                                             {"status", state(task, day)},
                                             {"missionDetail", progress(task, day)}}));
        return all;
    }
    std::vector<Value> daysTaken(TaskKind which) const {
        std::vector<Value> days;
        for (long long day = 1; day <= length; ++day)
            for (const Value& task : tasks(day))
                if (kind(task) == which && state(task, day) == Taken) days.push_back(day);
        return days;
    }
    Value bought() const { return kept()["bought"]; }

    // Others buy, too, the whole day long.
    long long left(long long day) const {
        for (const Value& task : tasks(day))
            if (kind(task) == HalfPrice) {
                const long long stock = task["limit_cnt"].toLong(),
                                hours = (moment() - beginOf(begins() + day - 1)) / 3'600'000;
                return std::max(
                    stock - stock * std::clamp(hours, 0ll, 60ll) / 80 - (long long)bought().has(std::to_string(day)),
                    0ll);
            }
        return 0;
    }

    int waiting() const {  // nobody is called to pay
        int count = 0;
        for (long long day = 1; day <= lastDay(); ++day)
            for (const Value& task : tasks(day)) count += state(task, day) == Done && kind(task) != HalfPrice;
        return count;
    }

    Value take(const Value& asked) {
        const long long day = asked["dayIndex"].toLong();
        if (takesFor() == 0 || day < 1 || day > lastDay()) throw Refused{notThere, "不在领取时间内"};
        for (const Value& task : tasks(day)) {
            if (task["achieve_id"].toInt() != asked["id"].toInt() || kind(task) == HalfPrice) continue;
            if (state(task, day) == Taken) throw Refused{notThere, "已经领取过了"};
            if (state(task, day) != Done) throw Refused{notThere, "任务尚未完成"};
            const std::vector<Value> things = rewards(task, asked["option"].toInt());
            account_.give(things);
            std::vector<Value> taken{task["achieve_id"]};
            for (const Value& one : kept()["taken"]) taken.push_back(one);
            kept() = kept().with({{"taken", taken}});
            return withMoney({{"probs", things}});
        }
        throw Refused{notThere, "没有这项任务"};
    }

    Value buy(const Value& asked) {
        const long long day = asked["dayIndex"].toLong();
        if (day < 1 || day > lastDay()) throw Refused{notThere, "活动尚未开启"};
        for (const Value& task : tasks(day)) {
            if (kind(task) != HalfPrice) continue;
            if (state(task, day) == Taken) throw Refused{notThere, "每人限购一次"};
            if (runsFor() == 0 || left(day) == 0) return Value::object({{"result", 1}});
            const Value thing = prize(task["shop_type"], task["shop_id"], task["shop_num"].toLong());
            account_.spend("gold", task["shop_sale"].toLong());
            account_.give(thing);
            kept() = kept().with({{"bought", bought().with({{std::to_string(day), 1}})}});
            return withMoney({{"result", 0}, {"getItem", thing}, {"halfShopItemNum", left(day)}});
        }
        throw Refused{notThere, "没有这件货物"};
    }

    // What he has reached and not taken, on the last day on which he could.
    void end() const {
        constexpr int reason = 33;
        if (!isHeld() || day() != length + takingDays || daysHere() == 0) return;
        std::vector<Value> things;
        for (long long which = 1; which <= length; ++which)
            for (const Value& task : tasks(which))
                if (kind(task) != HalfPrice && state(task, which) == Done)
                    for (const Value& one : asThings(rewards(task, firstNew(task)))) things.push_back(one);
        if (!things.empty()) setAside(account_, reason, things);
    }

private:
    Account::Kept kept() const { return account_.during(begins(), "carnival", std::to_string(kind_)); }
    long long firstDay() const {
        Account::Kept first = account_["carnivalBegan"];
        if (first.isNull()) first = today() - (account_["new"].toBool() ? 0 : length - 1);
        return first.toLong();
    }
    static int kind(const Value& task) { return task["type"].toInt(); }
    static std::vector<Value> rewards(const Value& task, int option) {
        const std::vector<Value> all = prizesIn(missionOf(task), rewardColumns);
        const bool chosen = kind(task) == LoginChoice || kind(task) == RechargeChoice;
        if (chosen && (option < 1 || option > int(all.size()))) throw Refused{notThere, "请选择一份奖励"};
        return chosen ? std::vector{all[std::size_t(option) - 1]} : all;
    }
    int firstNew(const Value& task) const {  // he has not chosen: one that he does not have
        const std::vector<Value> all = prizesIn(missionOf(task), rewardColumns);
        const auto found = std::ranges::find_if(
            all, [&](const Value& one) { return account_.count(ITEM_TYPE(one["t"].toInt()), one["id"].toInt()) == 0; });
        return found == all.end() ? 1 : int(found - all.begin()) + 1;
    }
    Value withMoney(std::vector<Value::Entry> what) const {
        what.push_back({"gold", account_["gold"]});
        what.push_back({"silver", account_["silver"]});
        return Value::object(what);
    }

    Account& account_;
    const int kind_;
};

void endDay(Account& account) {
    for (Account* one : players(account))
        for (int kind = 0; !(*one)["carnivalBegan"].isNull() && kind < int(std::size(dayTables)); ++kind)
            Carnival(*one, kind).end();
}

Value reply(const std::vector<Value::Entry>& what) {
    return Value::object({{"0", ""}, {"rtnObj", Value::object(what)}});
}

std::vector<Value::Entry> standing(const Carnival& carnival) {
    return {{"halfBuyStatus", carnival.bought()},
            {"loginAcceptStatus", carnival.daysTaken(Login)},
            {"loginChoicAcceptStatus", carnival.daysTaken(LoginChoice)}};
}

Value of(const Carnival& carnival, long long day, long long index) {
    std::vector<Value::Entry> what = standing(carnival);
    what.push_back({"dayIndex", index});
    what.push_back({"actTimeCountDown", carnival.runsFor()});
    what.push_back({"acceptTimeCountDown", carnival.takesFor()});
    what.push_back({"missionList", carnival.missions(day)});
    what.push_back({"halfShopSurList", Value::array({carnival.left(day)})});
    return reply(what);
}

Value enter(Account& account, const Value& asked) {
    const Carnival carnival(account, asked["type"]);
    return of(carnival, carnival.lastDay(), carnival.day());
}

Value day(Account& account, const Value& asked) {
    const Carnival carnival(account, asked["type"]);
    const long long which = std::clamp(asked["dayIndex"].toLong(), 1ll, carnival.lastDay());
    return of(carnival, which, which);
}

Value everyDay(Account& account, const Value& asked) {
    const Carnival carnival(account, asked["type"]);
    std::vector<Value> missions;
    for (long long which = 1; which <= carnival.lastDay(); ++which) missions.push_back(carnival.missions(which));
    std::vector<Value::Entry> what = standing(carnival);
    what.push_back({"dayIndex", carnival.day()});
    what.push_back({"missionList", missions});
    return reply(what);
}

Value take(Account& account, const Value& asked) {
    return Value::object({{"0", ""}, {"rtnObj", Carnival(account, asked["type"]).take(asked)}});
}

Value buy(Account& account, const Value& asked) {
    return Value::object({{"0", ""}, {"rtnObj", Carnival(account, asked["type"]).buy(asked)}});
}

Value fullForGifts(const Value& bags) {
    return Value::object({{"0", ""}, {"rtnObj", Value::object({{"checkBag", bags}})}});
}

}  // namespace

std::vector<Value::Entry> carnivalBadges(Account& account) {
    std::vector<Value::Entry> badges;
    for (const auto& [kind, place] : {std::pair(0, "8"), {1, "13"}, {2, "16"}}) {
        const Carnival carnival(account, kind);
        const int shown = carnival.takesFor() > 0 && carnival.daysHere() > 0;
        badges.push_back({place, Value::array({shown, shown * carnival.waiting()})});
    }
    return badges;
}

const Keeps carnivalKeeps = {"carnival", "carnivalBegan"};
const Endings carnivalEndings = {{[](Account&) { return endOf(EveryDay); }, endDay}};
const Answers carnivalAnswers = {{"revelry.enterRevelry", enter},
                                 {"revelry.getInfo", day},
                                 {"revelry.missionList", everyDay},
                                 {"revelry.getaward", {take, fullForGifts}},
                                 {"revelry.halfBuy", {buy, fullForGifts}}};
