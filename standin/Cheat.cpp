#include "standin/Account.h"
#include "standin/Design.h"

// Requests of the cheat menu, for testers.
namespace {

Json done() {
    return Json::object({{"0", ""}, {"err", ""}});
}

Json add(Account& account, const Json& asked) {
    account.addRewardsIgnoringCapacity(asked);
    return done();
}

Json allHeroes(Account& account) {
    std::vector<int> owned;
    for (const Json& hero : account.itemsIn(BagKind::Hero)) owned.push_back(hero["resId"].toInt());
    for (const Json& card : designTable("data_card_card").rows())
        if (card["hero"].toInt() == 1 && std::ranges::find(owned, card["id"].toInt()) == owned.end())
            account.addRewardsIgnoringCapacity(Json::object({{"t", int(ItemKind::Hero)}, {"id", card["id"]}}));
    return done();
}

}  // namespace

const HandlerRegistration cheatAnswers = {{"packet.gmAdd", add}, {"gmCard.allCard", allHeroes}};
