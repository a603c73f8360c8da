#include "game/Recharge/BoughtGold.h"

#include "data/Player.h"
#include "data/Texts.h"

BoughtGold::BoughtGold(const Options& options) : Popup({.layout = "recharge/bought"}) {
    const bool card = options.monthCard && !player().inReview();
    ui.text("whatLabel", tr(card ? "@MonthCardBought" : "@GoldBought"));
    ui.text("goldLabel", tr("@Gold", options.gold));
    ui.text("moreLabel",
            options.more > 0 ? tr(options.first ? "@FirstGoldGiven" : "@MoreGoldGiven", options.more) : "");
    onTap("confirmBtn", [this] { close(); });
}
