/*
 * Fills a placeholder screen with a glyph and a title, whose text keys end in the state's number:
 * state 5 uses "@glyph5" and "@screen5".
 */
#include "game/Core/ComingScene.h"

#include "data/Texts.h"
#include "game/Core/Navigator.h"

namespace {

using enum GAME_STATE;

}  // namespace

ComingScene::ComingScene(GAME_STATE state) : BaseScene({.content = "public/coming"}) {
    const int number = int(state);
    ui.picture("glyphSprite", fmt::format("glyph?w=300&h=300&glyph={}", tr(fmt::format("@glyph{}", number))));
    ui.text("titleLabel", tr(fmt::format("@screen{}", number)));
}

void addComingScreens(Navigator&) {}
