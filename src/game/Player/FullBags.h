#pragma once
#include <functional>

#include "data/Kinds.h"
#include "data/Value.h"

// Offers the next places of a bag for gold. `over` comes when they are bought, and when that has failed.
void extendBag(BAG_TYPE bag, std::function<void(bool bought)> over);

// Something was refused because bags are full, and the server has listed them. The player may tidy up, or buy room in
// one after the other; `done` comes when all have room again. Who needs a screen for it guards it.
void resolveFullBags(const Value& bags, std::function<void()> done = {});
