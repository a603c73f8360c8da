#include "game/Screens.h"

#include "game/Bag/BagScene.h"
#include "game/Battle/StageBattle.h"
#include "game/Core/Navigator.h"
#include "game/Home/HomeScene.h"
#include "game/Story/Story.h"

void registerScreens(Navigator& navigator) {
    using enum GAME_STATE;
    using enum OPENCHECK_TYPE;

    // Those that are still to come are locked as they will be.
    navigator.add(STATE_ZHENRONG, {.rules = {ZhenRong_XiTong}});
    navigator.add(STATE_SHOP, {.rules = {ZhaoMu_XiaKe}});
    navigator.add(STATE_LIANHUALU, {.rules = {LianJuaLu}});
    navigator.add(STATE_JINGYUAN, {.rules = {ZhenQi_XiTong}});
    navigator.add(STATE_JIANGHULU, {.rules = {QunxiaLu}});
    navigator.add(STATE_TIAOZHAN, {.rules = {JiYing_FuBen, HuoDong_FuBen}});
    navigator.add(STATE_ARENA, {.rules = {JingJiChang}});
    navigator.add(STATE_DUOBAO, {.rules = {DuoBao}});
    navigator.add(STATE_MAIL, {.rules = {Mail}});
    navigator.add(STATE_JINGMAI, {.rules = {JingMai}});
    navigator.add(STATE_HUASHAN, {.rules = {HuashanLunjian}});
    navigator.add(STATE_GUILD, {.rules = {Guild}});
    navigator.add(STATE_BIWU, {.rules = {BiWu}});
    navigator.add(STATE_YABIAO_SCENE, {.rules = {YABIAO}});
    navigator.add(STATE_RANK_SCENE, {.rules = {RANK_LIST}});
    navigator.add(STATE_MIJI, {.rules = {Cheats}});
    navigator.add(STATE_PET, {.rules = {ChongWu}});
    navigator.add(STATE_KUAFU_MAIN, {.rules = {KuaFuZhan}});
    navigator.add(STATE_CHUANGDANG, {.rules = {ChuangDang}});

    addBagScreens(navigator);
    addBattleScreens(navigator);
    addHomeScreen(navigator);
    tellBattleStories();
}
