#include "game/Recharge/PurchaseResultPopup.h"

#include "data/Player.h"
#include "data/Texts.h"

namespace {

std::string grouped(long long gold) {
    return fmt::format("{}", fmt::group_digits(gold));
}

}  // namespace

PurchaseResultPopup::PurchaseResultPopup(const Options& options)
    : Popup({.layout = "recharge/bought", .hasGlow = true}) {
    const bool card = options.isMonthCard && !player().isInStoreReview();
    ui.setText("whatLabel", tr(card ? "@MonthCardBought" : "@GoldBought"));
    ui.setText("goldLabel", tr("@Gold", grouped(options.gold)));
    ui.setText("moreLabel", options.bonusGold > 0 ? tr(options.isFirstPurchase ? "@FirstGoldGiven" : "@MoreGoldGiven",
                                                       grouped(options.bonusGold))
                                                  : "");
    onTap("confirmBtn", [this] { close(); });
}
