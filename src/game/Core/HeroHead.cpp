/*
 * Shows a hero's head from a layout, which show can update at any time after the constructor's
 * first call. showHero fills in what belongs to the hero, while show itself handles life and the
 * note about the state.
 */
#include "game/Core/HeroHead.h"

#include "data/Texts.h"
#include "data/Thing.h"
#include "engine/Layout.h"
#include "ui/ItemIcon.h"

namespace {

struct Note {
    HERO_STATE state;
    const char *text, *color;
};
// A state without a row here, such as unselected, gets neither mask nor note.
constexpr Note notes[] = {
    {HERO_STATE::selected, "@InBattle", "good"},
    {HERO_STATE::dead, "@Dead", "bad"},
    {HERO_STATE::hasJoined, "@Joined", "bad"},
    {HERO_STATE::zhuzhen, "@zhuzhen_Joined", "bad"},
};

}  // namespace

HeroHead::HeroHead(const Look& look) {
    Node& root = add(loadLayout("public/hero_head", ui_));
    setSize(root.size());
    setAnchor({0.5f, 0.5f});
    show(look);
}

void HeroHead::show(const Look& look) {
    if (look.card) showHero(look);
    ui_.show("lifeBar", look.life.has_value());
    // A full value of 0 would divide by zero, hence the minimum of 1. A life of 30 out of 120
    // gives 0.25.
    if (look.life) ui_.share("lifeBar", float(look.life->now) / float(std::max(look.life->full, 1)));
    // Used-up life overrides the given state, so a selected hero without life is marked as dead.
    const HERO_STATE state = look.life && look.life->now <= 0 ? HERO_STATE::dead : look.state;
    const auto note = std::ranges::find(notes, state, &Note::state);
    ui_.show("maskSprite", note != std::end(notes));
    if (note != std::end(notes)) ui_.text("tipLabel", tr(note->text), palette(note->color));
}

void HeroHead::showHero(const Look& look) {
    const Thing hero{.kind = ITEM_TYPE::xiake, .id = look.card, .cls = look.cls, .called = look.name};
    ui_.picture("iconSprite", fmt::format("{}?tint={}", hero.icon(), hero.quality()));
    ui_.picture("jobSprite", hero.job());
    ui_.text("heroNameLabel", hero.name(), hero.color());
    ui_.text("clsLabel", gradeNote(look.cls));
    ui_.text("lvLabel", levelText(look.level));
}
