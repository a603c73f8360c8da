/*
 * Hands out rewards regardless of the room in the bags, either those that the request describes or
 * the heroes that the account lacks.
 */
#include "standin/Account.h"
#include "standin/DesignTables.h"

// Requests of the cheat menu, for testers.
namespace {

Json emptyReply() {
    return Json::object({{"0", ""}, {"err", ""}});
}

Json giveItems(Account& account, const Json& parameters) {
    account.addRewardsIgnoringCapacity(parameters);
    return emptyReply();
}

// An owned hero's `resId` is compared with the card's `id`; cards whose `hero` is not 1 are passed
// over.
Json giveAllHeroes(Account& account) {
    std::vector<int> owned;
    for (const Json& hero : account.itemsIn(BagKind::Hero)) owned.push_back(hero["resId"].toInt());
    for (const Json& card : designTable("data_card_card").rows())
        if (card["hero"].toInt() == 1 && std::ranges::find(owned, card["id"].toInt()) == owned.end())
            account.addRewardsIgnoringCapacity(Json::object({{"t", int(ItemKind::Hero)}, {"id", card["id"]}}));
    return emptyReply();
}

}  // namespace

const HandlerRegistration cheatHandlers = {{"packet.gmAdd", giveItems}, {"gmCard.allCard", giveAllHeroes}};
