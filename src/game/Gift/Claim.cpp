#include "game/Gift/Claim.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Heart.h"
#include "game/Player/FullBags.h"
#include "ui/Ask.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr int gold = 1, silver = 2, lastCurrency = 50;  // among the items

bool isItem(const Reward& thing, int first, int last) {
    return thing.kind == ITEM_TYPE::daoju && thing.id >= first && thing.id <= last;
}

}  // namespace

void earn(const std::vector<Reward>& things) {
    for (const Reward& thing : things) {
        if (isItem(thing, gold, gold)) player().setMoney({.gold = player().gold() + thing.count});
        if (isItem(thing, silver, silver)) player().setMoney({.silver = player().silver() + thing.count});
    }
}

void receive(const std::vector<Reward>& things) {
    for (const Reward& thing : things) player().outdate(thing.kind);
    // Experience, stamina and the like are told by nobody else.
    const auto grows = [](const Reward& thing) { return isItem(thing, silver + 1, lastCurrency); };
    if (std::ranges::any_of(things, grows)) heart().askForPlayer();
}

void claim(Scope& asking, const Request& request, std::vector<Value::Entry> values, Claim how) {
    const auto keep = [how](const Value& reply) {
        const Value money = reply["1"];
        money.has("gold") ? player().setMoney({.gold = money["gold"], .silver = money["silver"]}) : earn(how.things);
        receive(how.things);
        if (how.taken) how.taken(reply);
    };
    const auto then = [how](const Value&) {
        if (how.show) how.show();
        showRewards(how.things, how.title);
    };
    const auto failed = [how](const Refusal& refusal) {
        if (how.insists) insist(refusal);
        if (refusal.why != Refusal::Refused && how.doubtful) how.doubtful();
    };
    send(asking, request, std::move(values), {.keep = keep, .then = then, .failed = failed, .ownWords = how.insists});
}

void GiftRoom::load(const Value& full, const Value& bags) {
    *full_ = full.toBool();
    bags_ = bags;
}

bool GiftRoom::enough() const {
    if (!*full_) return true;
    if (bags_.size() > 0) {
        resolveFullBags(bags_, [full = full_] { *full = false; });
    } else {
        toast(tr("@beibaobz"));
        *full_ = false;  // he may make room meanwhile: the next try asks the server
    }
    return false;
}
