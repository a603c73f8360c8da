/*
 * Makes room in the bags, sends the request for a gift and splits the answer in two: `keep`
 * changes what the player has, `then` shows it. Both first check whether the gift was really
 * given.
 */
#include "game/Gift/Claim.h"

#include "data/Texts.h"
#include "engine/Scope.h"
#include "game/Player/FullBags.h"
#include "game/Player/Gains.h"
#include "ui/Ask.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

// `result` counts before `getResult`, and an answer with neither counts as given.
bool isGiven(const Value& reply) {
    return reply["result"].toInt(reply["getResult"].toInt(1)) == 1;
}

void take(Scope& asking, const Request& request, const List<Value::Entry>& values, const Claim& how) {
    const auto things = [how](const Value& reply) { return how.told ? how.told(reply) : how.things; };
    const auto keep = [=](const Value& reply) {
        if (!isGiven(reply)) return;
        won(things(reply));
        if (how.taken) how.taken(reply);
    };
    const auto then = [=](const Value& reply) {
        if (!isGiven(reply)) return how.doubtful ? how.doubtful() : void();
        if (how.show) how.show(reply);
        how.present ? how.present(things(reply), how.title) : showRewards(things(reply), how.title);
    };
    // Full bags come first and end the handling here. An insisting claim shows the refusal and
    // returns, so `doubtful` is called here only for the others.
    const auto failed = [how](const Refusal& refusal) {
        if (refusal.fullBags.size() > 0) return how.insists ? toast(refusal.text) : void();  // there is more to say
        if (how.insists) return insist(refusal);
        if (how.doubtful) how.doubtful();  // it may have been taken on another phone
    };
    how.full.send(asking, request, values,
                  {.keep = keep, .then = then, .failed = failed, .doubtful = how.doubtful, .ownWords = how.insists});
}

}  // namespace

// `request` is held by reference and has to live until there is room.
void claim(Scope& asking, const Request& request, List<Value::Entry> values, Claim how) {
    how.full.whenRoom(asking, how.things, [=, &asking, &request] { take(asking, request, values, how); });
}
