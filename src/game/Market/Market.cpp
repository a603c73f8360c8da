/*
 * Registers three activity pages by show type; the two TimedShop entries differ only in the
 * currency that is passed to the page.
 */
#include "game/Market/Market.h"

#include "data/Price.h"
#include "game/Activity/ActivityPages.h"
#include "game/Market/GroupBuying.h"
#include "game/Market/TimedShop.h"

void addMarket() {
    using enum nbActivityShowType;
    activityPages().add(creditShop, {.build = makePage<TimedShop>(Currency::Points)});
    activityPages().add(xianshiShop, {.build = makePage<TimedShop>(Currency::Gold)});
    activityPages().add(tuanGousai, {.build = makePage<GroupBuying>()});
}
