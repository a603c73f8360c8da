/*
 * Fills the popup that reports bought gold; the VIP celebration in Pay.cpp waits while one is
 * among the top scene's children.
 */
#include "game/Recharge/PurchaseResultPopup.h"

#include "data/Player.h"
#include "data/Texts.h"

PurchaseResultPopup::PurchaseResultPopup(const Options& options)
    : Popup({.layout = "recharge/bought", .hasGlow = true}) {
    const bool isMonthCard = options.isMonthCard && !player().isInStoreReview();
    ui.setText("whatLabel", tr(isMonthCard ? "@MonthCardBought" : "@GoldBought"));
    ui.setText("goldLabel", tr("@Gold", groupedDigits(options.gold)));
    // Without bonus gold the label is emptied and isFirstPurchaseOfPack has no effect; otherwise
    // that flag picks the text.
    ui.setText("moreLabel", options.bonusGold > 0
                                ? tr(options.isFirstPurchaseOfPack ? "@FirstGoldGiven" : "@MoreGoldGiven",
                                     groupedDigits(options.bonusGold))
                                : "");
    onTap("confirmBtn", [this] { close(); });
}
