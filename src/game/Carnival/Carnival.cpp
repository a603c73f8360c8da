#include "game/Carnival/Carnival.h"

#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

const SomeRows someGoals{
    "data_kaifurenwu_kaifurenwu",
    {"mark", "shop_id", "shop_type", "shop_num", "shop_price", "shop_sale", "limit_cnt", "arr_description"}};
const SomeRows someDays{"data_hefukuanghuan_hefukuanghuan", {"label2", "act_id2"}};

constexpr const char *tasks = "data_kaifurenwu_kaifurenwu", *missions = "data_missiondefine_missiondefine";

struct Programme {
    const char* days;
    Badge badge;
};
constexpr Programme programmes[] = {{"data_kaifukuanghuan_kaifukuanghuan", Badge::OpeningCarnival},
                                    {"data_hefukuanghuan_hefukuanghuan", Badge::MergeCarnival},
                                    {"data_cjkuanghuan_cjkuanghuan", Badge::FestivalCarnival}};

std::set<int> numbers(const Value& list) {
    std::set<int> all;
    for (const Value& one : list) all.insert(one.toInt());
    return all;
}

// The last number of "[3,20]".
long long goalOf(const Value& mission) {
    const std::string text = mission["prams"].toString();
    const std::size_t from = text.find_last_of("[,") + 1;
    return Value(text.substr(from, text.find(']', from) - from)).toLong();
}

}  // namespace

bool Carnival::Page::sells() const {
    return label == "kf_banjiaqianggou";
}

Badge Carnival::badge() const {
    return programmes[int(kind)].badge;
}

std::string Carnival::title() const {
    return tr(fmt::format("@Festival{}", kind == KUANGHUAN_TYPE::CHUNJIE ? player().feature("seven_day") : int(kind)));
}

// Whoever has it open at midnight has the next day before him.
int Carnival::today() const {
    return std::min(days, today_ + int(!isToday(entered_)));
}

void Carnival::enter(const Value& reply) {
    entered_ = Moment::in(0);
    today_ = std::clamp(reply["dayIndex"].toInt(), 1, days);
    load(reply);
}

// The stock is that of the day it tells of, or one for each day.
void Carnival::load(const Value& reply) {
    shown_ = std::clamp(reply["dayIndex"].toInt(), 1, days);
    days_[shown_] = Standing(reply);
    const Value stock = reply["halfShopSurList"];
    left_.reset();
    if (stock.size() > 0) left_ = stock[int(stock.size()) >= days ? shown_ - 1 : 0].toLong();
}

void Carnival::loadMarks(const Value& reply) {
    marks_ = Standing(reply);
}

Carnival::Standing::Standing(const Value& reply)
    : loggedIn(numbers(reply["loginAcceptStatus"])), chosen(numbers(reply["loginChoicAcceptStatus"])) {
    add(reply["missionList"]);
    for (const auto& [day, yes] : reply["halfBuyStatus"].entries()) bought.insert(day.toInt());
}

// They come in one list, or in one for each day or each page, by their place or by a name.
void Carnival::Standing::add(const Value& told) {
    if (told.has("missionDefineId"))
        missions[told["missionDefineId"].toInt()] = {told["status"].toInt(), told["missionDetail"].toLong()};
    else
        for (const auto& [key, one] : told.entries()) add(one);
}

const Carnival::Standing& Carnival::standing() const {
    static const Standing unknown;
    const auto found = days_.find(shown_);
    return found == days_.end() ? unknown : found->second;
}

void Carnival::show(int day) {
    shown_ = day;
    left_.reset();
}

void Carnival::take(int task) {
    taken_.insert(task);
}

List<Carnival::Page> Carnival::pages(int day) const {
    const Value row = table(programmes[int(kind)].days).find(day);
    List<Page> all;
    constexpr std::string_view named = "label";
    for (const auto& [column, label] : row.entries()) {  // not every table has all of them
        if (!column.toString().starts_with(named)) continue;
        Page page{.label = label.toString()};
        for (const Value& task : row["act_id" + column.toString().substr(named.size())])
            page.tasks.push_back(task.toInt());
        if (!page.label.empty()) all.push_back(std::move(page));
    }
    return all;
}

Carnival::Mission Carnival::missionOf(const Value& task, int day, const Standing& standing) const {
    const auto found = standing.missions.find(task["achieve_id"].toInt());
    const auto once = [&](const std::set<int>& had) { return had.contains(day) ? Taken : Done; };
    Mission mission = found == standing.missions.end() ? Mission() : found->second;
    const int kindOfTask = task["type"].toInt();
    if (kindOfTask == HalfPrice) mission.state = once(standing.bought);
    if (mission.state == 0) return mission;
    if (kindOfTask == Login) mission.state = once(standing.loggedIn);
    if (kindOfTask == LoginChoice) mission.state = once(standing.chosen);
    if (taken_.contains(task["id"].toInt())) mission.state = Taken;
    return mission;
}

List<Gift> Carnival::gifts(const Page& page, bool hasEnded, const std::function<void(int task)>& go) const {
    List<Gift> all;
    for (const int id : page.tasks) {
        const Value task = table(tasks).find(id), row = table(missions).find(task["achieve_id"]);
        const Mission mission = missionOf(task, shown_, standing());
        if (mission.state == 0) continue;
        const int kindOfTask = task["type"].toInt();
        const bool leads = kindOfTask == Goal && row["navigation"].toInt() > 0, pays = kindOfTask >= Recharge;
        const long long goal = task["show"].toInt() == 1 ? goalOf(row) : 0;
        Gift::Way way;
        if (!hasEnded && (leads || pays)) way = {leads ? "@GoThere" : "@GoRecharge", [=] { go(id); }};
        all.push_back({.state = Gift::State(std::clamp(mission.state, int(Open), int(Taken)) - Open),
                       .id = id,
                       .title = row["description"].toString(),
                       .done = std::min(mission.progress, goal),
                       .goal = goal,
                       .things = rewardsOf(row, {"rewardTypes", "rewardIds", "rewardNums"}),
                       .way = way,
                       .missed = hasEnded || (kindOfTask == Goal && !leads),
                       .isChoice = kindOfTask == LoginChoice || kindOfTask == RechargeChoice,
                       .shines = isTopGrade});
    }
    return all;
}

Carnival::Offer Carnival::offer(const Page& page) const {
    const int id = page.tasks.empty() ? 0 : page.tasks.front();
    const Value task = table(tasks).find(id);
    return {.thing = {{.kind = ITEM_TYPE(task["shop_type"].toInt()), .id = task["shop_id"].toInt()},
                      task["shop_num"].toLong()},
            .task = id,
            .before = task["shop_price"].toLong(),
            .price = task["shop_sale"].toLong(),
            .stock = task["limit_cnt"].toLong(),
            .left = left_,
            .bought = missionOf(task, shown_, isTold() ? standing() : marks_).state == Taken};
}

bool Carnival::calls(const Page& page, int day, bool hasEnded, const Standing& standing) const {
    if (hasEnded && page.sells()) return false;
    return std::ranges::any_of(page.tasks,
                               [&](int id) { return missionOf(table(tasks).find(id), day, standing).state == Done; });
}

bool Carnival::calls(const Page& page, bool hasEnded) const {
    return calls(page, shown_, hasEnded, standing());
}

bool Carnival::calls(int day, bool hasEnded) const {
    return day <= today() &&
           std::ranges::any_of(pages(day), [&](const Page& page) { return calls(page, day, hasEnded, marks_); });
}
