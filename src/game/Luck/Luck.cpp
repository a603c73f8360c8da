#include "game/Luck/Luck.h"

#include "game/Activity/ActivityPages.h"
#include "game/Luck/LimitedHero.h"
#include "game/Luck/Maze.h"
#include "game/Luck/PetDraw.h"
#include "game/Luck/Wheel.h"

void addLuck() {
    using enum nbActivityShowType;
    activityPages().add(huanggongTanBao, {.build = makePage<Wheel>(), .rule = OPENCHECK_TYPE::TanBao});
    activityPages().add(migongWaBao, {.build = makePage<Maze>(), .rule = OPENCHECK_TYPE::WaBao});
    activityPages().add(chongwuchouka, {.build = makePage<PetDraw>()});
    activityPages().add(LimitHero, {.build = makePage<LimitedHero>(), .rule = OPENCHECK_TYPE::LimitHero});
}
