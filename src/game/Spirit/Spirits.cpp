/*
 * Keeps the progress in gathering in step with the server's replies. questions collects requests
 * for what is outdated, renew sends them, and the handlers store the replies. Where a reply brings
 * spirits, they go to the player before the accept check, so they are kept even if that check ends
 * the method.
 */
#include "game/Spirit/Spirits.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "net/Renew.h"
#include "net/requests/Bag.h"
#include "net/requests/Pet.h"

namespace {

int wayIn(const Value& told) {
    // Keeps the way within the five that exist: 0 becomes 1, and 7 becomes 5.
    return std::clamp(told.toInt(), 1, waysToGather);
}

}  // namespace

List<Question> Spirits::questions() {
    List<Question> questions;
    // The list is also requested when only this state is outdated, because its reply carries
    // spare_.
    if (outdated() || player().spirits().outdated()) {
        const auto keep = [](const Value& reply) {
            player().load(ITEM_TYPE::zhenqi, reply);
            spirits().spare_ = reply["7"].toLong();
        };
        questions.push_back({request::spiritList, {}, {.keep = keep}});
    }
    if (outdated())
        questions.push_back({request::gathering, {}, {.keep = [](const Value& reply) { spirits().gathered(reply); }}});
    return questions;
}

void Spirits::renew(Scope& asking, std::function<void()> then) {
    ::renew(asking, questions(), std::move(then));
}

void Spirits::gathered(const Value& reply) {
    if (reply["1"].size() > 0) player().spirits().update(reply["1"]);
    if (!acceptWhole()) return;
    way_ = wayIn(reply["2"]);
    pills_ = reply["4"].toLong();
}

void Spirits::raised(const Value& reply) {
    // Tests the old count, before the reply overwrites it: without pills, none can have been used.
    if (pills_ > 0) player().outdate(ITEM_TYPE::daoju);  // one was used
    if (!acceptWhole()) return;
    way_ = wayIn(reply["1"]);
    pills_ = reply["3"].toLong();
}

void Spirits::converted(const Value& reply) {
    player().spirits().update(reply["1"]["need"]);
    // This reply has no pill count, so it renews only part of the state.
    if (!acceptPart()) return;
    spare_ = reply["0"].toLong();
    way_ = wayIn(reply["2"]);
}

void Spirits::exchanged(const Value& reply) {
    player().spirits().update(reply["1"]);
    if (acceptPart()) spare_ = reply["0"].toLong();
}

std::set<ObjectId> spiritsHeld() {
    std::set<ObjectId> held;
    for (const Owned& spirit : player().spirits().all()) held.insert(spirit.object);
    return held;
}

List<Owned> spiritsSince(const std::set<ObjectId>& held) {
    List<Owned> all = player().spirits().all();
    std::erase_if(all, [&](const Owned& spirit) { return held.contains(spirit.object); });
    return all;
}

long long gatheringPrice(int way) {
    return table("data_collect_collect").find(way)["price"].toLong();
}

int spiritPlacesLeft() {
    // Falls below zero if more spirits are held than there are places.
    return player().room(BAG_TYPE::zhenqi).places - int(player().spirits().all().size());
}

long long priceOfTen() {
    return table("data_config_config").one()["collTenSilver"].toLong();
}
