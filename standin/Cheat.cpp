#include "standin/Account.h"
#include "standin/Design.h"

// What testers ask for, they get.
namespace {

Value done() {
    return Value::object({{"0", ""}, {"err", ""}});
}

Value add(Account& account, const Value& asked) {
    account.put(asked);
    return done();
}

Value allHeroes(Account& account) {
    std::vector<int> owned;
    for (const Value& hero : account.list(BAG_TYPE::xiake)) owned.push_back(hero["resId"].toInt());
    for (const Value& card : design("data_card_card").rows())
        if (card["hero"].toInt() == 1 && std::ranges::find(owned, card["id"].toInt()) == owned.end())
            account.put(Value::object({{"t", int(ITEM_TYPE::xiake)}, {"id", card["id"]}}));
    return done();
}

}  // namespace

const Answers cheatAnswers = {{"packet.gmAdd", add}, {"gmCard.allCard", allHeroes}};
