/*
 * Takes all things of one kind from their bag and returns those that the overload for owned things
 * selects, in its order.
 */
#include "standin/Spares.h"

#include "data/Item.h"
#include "data/Training.h"

std::vector<Value> sparesOf(const Account& account, ITEM_TYPE kind, int id, const Value& grows) {
    std::vector<Owned> all;
    for (const Value& thing : account.list(bagOf(kind))) all.emplace_back(kind, thing);
    std::vector<Value> ids;
    for (const Owned& one : sparesOf({.kind = kind, .id = id}, all, grows)) ids.push_back(one.object);
    return ids;
}
