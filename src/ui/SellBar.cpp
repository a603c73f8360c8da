/*
 * Builds the bar once from its layout, whose size it takes over, and fills in the titles, the coin
 * and the sell button. Afterwards `show` replaces the two figures, which start at 0.
 */
#include "ui/SellBar.h"

#include "data/Reward.h"
#include "data/Texts.h"
#include "engine/Layout.h"
#include "ui/Screen.h"

SellBar::SellBar(Options options) {
    setSize(add(loadLayout("public/sell_bar", ui_)).size());
    setAnchor({0.5f, 0});
    ui_.text("chosenTitle", tr(options.chosen));
    ui_.text("priceTitle", tr(options.price));
    ui_.show("coinSprite", !options.coin.empty());
    if (!options.coin.empty()) ui_.picture("coinSprite", options.coin);
    onTap(ui_["sellBtn"], std::move(options.sell), {.sound = sfx::confirm});
    show(0, 0);
}

void SellBar::show(long long chosen, long long price) {
    ui_.text("chosenLabel", std::to_string(chosen));
    ui_.text("priceLabel", countText(price));
}
