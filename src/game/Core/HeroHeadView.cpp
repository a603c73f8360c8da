/*
 * Shows a hero's head in a selection list and can be updated in place for another hero or an empty
 * slot. The constructor loads the layout, which connects ui_, and then uses the same update as
 * later callers. The hero's own details are set in showHero; the life bar and the mask follow from
 * life and state.
 */
#include "game/Core/HeroHeadView.h"

#include "data/Item.h"
#include "data/Texts.h"
#include "engine/Layout.h"
#include "ui/ItemIcon.h"

namespace {

struct StateText {
    HeroSelectionState state;
    const char *textKey, *colorName;
};
constexpr StateText stateTexts[] = {
    {HeroSelectionState::Selected, "@InBattle", "good"},
    {HeroSelectionState::Dead, "@Dead", "bad"},
    {HeroSelectionState::AlreadyFought, "@Joined", "bad"},
    {HeroSelectionState::Supporting, "@zhuzhen_Joined", "bad"},
};

}  // namespace

HeroHeadView::HeroHeadView(const Options& options) {
    Node& root = addChild(loadLayout("public/hero_head", ui_));
    setSize(root.size());
    setAnchor({0.5f, 0.5f});
    update(options);
}

void HeroHeadView::update(const Options& options) {
    // Set on every update, so a view hidden for an empty slot appears again once it gets a hero.
    setVisible(options.heroId != 0);
    if (options.heroId) showHero(options);
    ui_.setVisible("lifeBar", options.life.has_value());
    // The minimum of 1 prevents a division by zero; 45 out of 60 gives 0.75.
    if (options.life) ui_.setShare("lifeBar", float(options.life->current) / float(std::max(options.life->softMax, 1)));
    // Life of 0 or less wins over the given state; without a life value, the given state counts.
    const HeroSelectionState state =
        options.life && options.life->current <= 0 ? HeroSelectionState::Dead : options.state;
    const auto stateText = std::ranges::find(stateTexts, state, &StateText::state);
    // Unselected has no row in the table, so the search reaches the end and the mask is hidden.
    ui_.setVisible("maskSprite", stateText != std::end(stateTexts));
    if (stateText != std::end(stateTexts))
        ui_.setText("tipLabel", tr(stateText->textKey), paletteColor(stateText->colorName));
}

void HeroHeadView::showHero(const Options& options) {
    const Item hero{
        .kind = ItemKind::Hero, .id = options.heroId, .rank = options.rank, .nameOverride = options.nameOverride};
    ui_.setPicture("iconSprite", fmt::format("{}?tint={}", hero.iconName(), hero.quality()));
    ui_.setPicture("jobSprite", hero.jobIconName());
    ui_.setText("heroNameLabel", hero.name(), hero.color());
    ui_.setText("clsLabel", gradeSuffix(options.rank));
    ui_.setText("lvLabel", levelText(options.level));
}
