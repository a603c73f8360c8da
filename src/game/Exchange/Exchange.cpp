/*
 * Enters two pages among the activities, each with a builder, and gives the mystery shop its own
 * opening rule.
 */
#include "game/Exchange/Exchange.h"

#include "game/Activity/ActivityPages.h"
#include "game/Exchange/ExchangePage.h"
#include "game/Exchange/MysteryShop.h"

void addExchange() {
    using enum nbActivityShowType;
    activityPages().add(xianshiDuiHuan, {.build = makePage<ExchangePage>()});
    activityPages().add(ShenMi, {.build = makePage<MysteryShop>(), .rule = OPENCHECK_TYPE::ShenMi_Shop});
}
