/*
 * Adds the seven luck pages to the collection of activity pages, each under its activity type
 * together with the means to build it.
 */
#include "game/Luck/Luck.h"

#include "game/Activity/ActivityPages.h"
#include "game/Luck/Fishing.h"
#include "game/Luck/GuessingGame.h"
#include "game/Luck/LimitedHero.h"
#include "game/Luck/LuckyPool.h"
#include "game/Luck/Maze.h"
#include "game/Luck/PetDraw.h"
#include "game/Luck/Wheel.h"

void addLuck() {
    using enum nbActivityShowType;
    activityPages().add(huanggongTanBao, {.build = makePage<Wheel>(), .rule = OPENCHECK_TYPE::TanBao});
    activityPages().add(migongWaBao, {.build = makePage<Maze>(), .rule = OPENCHECK_TYPE::WaBao});
    // This page and the next two name no rule, so that member keeps its default value.
    activityPages().add(CaiQuan, {.build = makePage<GuessingGame>()});
    activityPages().add(luckyPool, {.build = makePage<LuckyPool>()});
    activityPages().add(diaoyu, {.build = makePage<Fishing>()});
    activityPages().add(chongwuchouka, {.build = makePage<PetDraw>(), .rule = OPENCHECK_TYPE::TianJiangMengChong});
    activityPages().add(LimitHero, {.build = makePage<LimitedHero>(), .rule = OPENCHECK_TYPE::LimitHero});
}
