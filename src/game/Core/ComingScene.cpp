#include "game/Core/ComingScene.h"

#include "data/Texts.h"
#include "game/Core/ActStatus.h"
#include "game/Core/Navigator.h"
#include "net/requests/Activity.h"

namespace {

using enum GAME_STATE;
using enum OPENCHECK_TYPE;

// Only the page of the limited hero is locked.
const ScreenEntry activities{
    .rules = {LimitHero},
    .ruled = [](const Value& page) { return page.toInt() == int(nbActivityShowType::LimitHero); },
    .fetch =
        [](const Value&) {
            const auto keep = [](const Value& reply) { actStatus().load(reply); };
            return std::vector<Question>{{request::activities, {}, {.keep = keep}}};
        },
};

}  // namespace

ComingScene::ComingScene(GAME_STATE state) : BaseScene({.content = "public/coming"}) {
    const int number = int(state);
    ui.picture("glyphSprite", fmt::format("glyph?w=300&h=300&glyph={}", tr(fmt::format("@glyph{}", number))));
    ui.text("titleLabel", tr(fmt::format("@screen{}", number)));
}

void addComingScreens(Navigator& navigator) {
    navigator.add(STATE_SHOP, {.rules = {ZhaoMu_XiaKe}});
    navigator.add(STATE_DUOBAO, {.rules = {DuoBao}});
    navigator.add(STATE_HUASHAN, {.rules = {HuashanLunjian}});
    navigator.add(STATE_JINGCAI_HUODONG, activities);
    navigator.add(STATE_YABIAO_SCENE, {.rules = {YABIAO}});
    navigator.add(STATE_CHUANGDANG, {.rules = {ChuangDang}});
}
