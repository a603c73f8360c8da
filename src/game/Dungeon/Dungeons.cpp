#include "game/Dungeon/Dungeons.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Platform.h"
#include "net/requests/Campaign.h"

namespace {

using enum CHALLENGE_TYPE;

constexpr int most = 9999;  // of whatever servers count here

int countOf(const Value& told, int otherwise = 0) {
    return std::clamp(told.toInt(otherwise), 0, most);
}

Dungeons::Tries triesFrom(const Value& told) {
    return {.left = countOf(told["surplusCnt"]),
            .bought = countOf(told["buyCnt"]),
            .limit = told["limit"].toInt(-1),
            .cost = told["spend"].toInt()};
}

}  // namespace

Question Dungeons::ask(CHALLENGE_TYPE page) {
    const Request& request = page == JINGYING_VIEW  ? request::eliteDungeons
                             : page == HUODONG_VIEW ? request::activityDungeons
                                                    : request::trueBodyDungeons;
    return {request, {}, {.keep = [page](const Value& reply) { dungeons().load(page, reply); }}};
}

void Dungeons::load(CHALLENGE_TYPE page, const Value& reply) {
    if (page == JINGYING_VIEW) {
        cleared_ = countOf(reply["1"]);
        elite_ = triesFrom(reply["2"]);
    } else if (page == HUODONG_VIEW) {
        activities_.clear();
        for (const auto& [id, told] : reply["1"].entries()) {
            if (table("data_huodongfuben_huodongfuben").find(id.toInt()).isNull())
                tellTesters(tr("@ServerDungeonTable") + id.toString());
            activities_.push_back({.id = id.toInt(),
                                   .isOpen = told["openCnt"].toInt() > 0,
                                   .tries = triesFrom(told),
                                   .pass = told["itemId"].toInt(),
                                   .passes = told["num"].toLong()});
        }
        const auto place = [](const Activity& activity) {
            const int order = table("data_huodongfuben_huodongfuben").find(activity.id)["order"].toInt();
            return std::pair(!activity.isOpen, order);
        };
        std::erase_if(activities_, [&](const Activity& activity) { return place(activity).second <= 0; });
        std::ranges::sort(activities_, {}, place);
    } else {
        trueBodies_.clear();
        for (const Value& told : reply["realBodyFBVOList"])
            trueBodies_.push_back({.id = told["fbId"].toInt(), .isOpen = told["battleState"].toInt() == 1});
        bodies_ = {.left = countOf(reply["lastFreeTimes"]),
                   .bought = countOf(reply["todayBuyTimes"]),
                   .cost = reply["buyMoney"].toInt()};
    }
    count(page);
}

Dungeons::Activity Dungeons::activity(int id) const {
    const auto known = std::ranges::find(activities_, id, &Activity::id);
    return known == activities_.end() ? Activity{.id = id} : *known;
}

Dungeons::Tries& Dungeons::tries(CHALLENGE_TYPE page, int activity) {
    if (page == JINGYING_VIEW) return elite_;
    if (page == ZHENSHEN_VIEW) return bodies_;
    const auto known = std::ranges::find(activities_, activity, &Activity::id);
    return known == activities_.end() ? unknown_ : known->tries;
}

void Dungeons::bought(CHALLENGE_TYPE page, int activity, const Value& reply) {
    Tries& known = tries(page, activity);
    known.left = countOf(reply["surplusCnt"], known.left + 1);
    known.bought = countOf(reply["buyCnt"], known.bought + 1);
    known.cost = reply["spend"].toInt(known.cost);
    count(page);
}

void Dungeons::won(CHALLENGE_TYPE page, int activity) {
    Tries& known = tries(page, activity);
    known.left = std::max(known.left - 1, 0);
    count(page);
    if (page == JINGYING_VIEW) player().places().erase(elitePlace);  // the newest one is worth a look
}

void Dungeons::count(CHALLENGE_TYPE page) {
    if (page == JINGYING_VIEW) player().setBadge(Badge::EliteDungeon, elite_.left);
    if (page == ZHENSHEN_VIEW) player().setBadge(Badge::TrueBodyDungeon, bodies_.left);
    if (page != HUODONG_VIEW) return;
    int left = 0;  // of those that he may enter, which need a level each
    for (const Activity& activity : activities_) {
        const Value levels = table("data_huodongfuben_huodongfuben").find(activity.id)["arr_prebattle"];
        if (activity.isOpen && player().level() >= levels[0].toInt()) left += activity.tries.left;
    }
    player().setBadge(Badge::ActivityDungeon, player().inReview() ? 0 : left);
}

bool mayFight(const Dungeons::Activity& activity) {
    if (activity.id != robTheRich) return activity.isOpen;
    return player().level() >= table("data_huodongfuben_huodongfuben").find(activity.id)["prebattle"].toInt();
}
