/*
 * Picks the bags that are outdated for some item kinds, asks for each of them once, and calls
 * `then` when the answers are in. `outdated` builds the questions, whose `keep` handlers load the
 * replies into the player's data, and both forms of `renew` send them as one batch. `keepAsking`
 * runs such rounds quietly, with a pause before each, until `missing` returns an empty list.
 */
#include "net/Renew.h"

#include <set>

#include "data/Player.h"
#include "engine/Scope.h"
#include "net/requests/Bag.h"

namespace {

const Request* requestFor(BAG_TYPE bag) {
    switch (bag) {
        case BAG_TYPE::zhuangbei:
            return &request::equipmentList;
        case BAG_TYPE::zhuangbei_suipian:
            return &request::equipmentFragmentList;
        case BAG_TYPE::wuxue:
            return &request::bookList;
        case BAG_TYPE::canhun:
            return &request::soulList;
        case BAG_TYPE::zhenqi:
            return &request::spiritList;
        case BAG_TYPE::daoju:
            return &request::itemList;
        case BAG_TYPE::xiake:
            return &request::heroList;
        case BAG_TYPE::chongwu:
            return &request::petList;
        case BAG_TYPE::chongwu_suipian:
            return &request::petFragmentList;
        case BAG_TYPE::lipin:
            return &request::giftList;
        case BAG_TYPE::cheats:
            return &request::manualList;
        case BAG_TYPE::cheats_suipian:
            return &request::manualFragmentList;
        default:
            return nullptr;  // volumes are told where they are put together
    }
}

}  // namespace

List<Question> outdated(const List<ITEM_TYPE>& kinds) {
    List<Question> questions;
    std::set<BAG_TYPE> asked;
    for (const ITEM_TYPE kind : kinds) {
        const Request* request = requestFor(bagOf(kind));
        // The order of the conditions matters: `insert` comes last, so a bag is entered only when
        // its question is added. Otherwise a kind that is up to date could use up the bag for an
        // outdated one.
        if (request &&
            std::ranges::any_of(player().lists(kind), [](const Freshness* list) { return list->outdated(); }) &&
            asked.insert(bagOf(kind)).second)
            questions.push_back({*request, {}, {.keep = [kind](const Value& reply) { player().load(kind, reply); }}});
    }
    return questions;
}

void renew(Scope& asking, std::initializer_list<ITEM_TYPE> kinds, std::function<void()> then) {
    renew(asking, outdated(kinds), std::move(then));
}

void renew(Scope& asking, List<Question> questions, std::function<void()> then) {
    sendAll(asking, std::move(questions), [then = std::move(then)](const auto&) { then(); });
}

void keepAsking(Scope& asking, std::function<List<Question>()> missing, std::function<void()> then) {
    constexpr double pauseSeconds = 5;
    if (missing().empty()) return;
    const auto ask = [=, &asking] {
        // The list is made after the pause, so that it leaves out what has been loaded in the
        // meantime.
        List<Question> questions = missing();
        for (Question& question : questions) question.answer.quiet = true;
        renew(asking, std::move(questions), [=, &asking] {
            then();
            // `then` runs first, so what it loads or changes already counts when `missing` is
            // asked again.
            keepAsking(asking, missing, then);
        });
    };
    asking.after(pauseSeconds, ask, {.real = true});
}
