/*
 * Lets the player buy gold packs and the month card with real money. The constructor hides the
 * board, attaches the row list and requests the offers; loadAndShowOffers() then turns each reply
 * into player stats, VIP widgets and a new packs_ list. Tapping a row calls buy(), which pays
 * first, then fetches the offers again and finally opens the result popup. The month card goes
 * through a question popup and shows its result straight after the payment. vipRecord_ and packs_
 * always come from the same latest reply.
 */
#include "game/Recharge/RechargePopup.h"

#include "data/Activities.h"
#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Log.h"
#include "engine/SceneManager.h"
#include "engine/Settings.h"
#include "game/Core/Navigator.h"
#include "game/Recharge/Pay.h"
#include "game/Recharge/PurchaseResultPopup.h"
#include "game/Recharge/VipPrivilegesPopup.h"
#include "net/requests/Shop.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

// The popup has space for nine packs at its full height.
constexpr float maxHeight = 980, verticalMargin = 45;

// The game's own product data, against which the server's offers are checked and from which their
// gold amounts are taken.
const Table& productTable() {
    return table("data_chongzhi_chongzhi");
}

// Leaves out offers with a wrong price, because a manipulated or faulty server must not sell gold for a different
// price.
bool hasCorrectPrice(const Json& offerRecord, const Json& productRow) {
    // The price has to be positive as well as equal. An offer of 0 is refused even if the table
    // also says 0.
    const int price = offerRecord["coinnum"].toInt();
    const bool isCorrect = price > 0 && price == productRow["coinnum"].toInt();
    if (!isCorrect)
        logError("recharge pack {} is not offered: the server's price is {} instead of {}",
                 offerRecord["index"].toInt(), price, productRow["coinnum"].toInt());
    return isCorrect;
}

// Before the first payment, its gift is shown in place of the gift for the next VIP level.
bool showsFirstPaymentGift(int level) {
    return level == 0 && !player().hasEverRecharged();
}

// For a player at level 3 who sees the next gift, this reads the row of level 4. The first payment
// gift has its own table with its own column names. The only caller returns early at the maximum
// level, so the row after the last open level is not used for gifts.
List<ItemStack> shownGifts(int level) {
    if (showsFirstPaymentGift(level))
        return itemStacksInRow(table("data_yueka_yueka").onlyRow(), {"arr_type", "arr_item", "arr_num"});
    return itemStacksInRow(vipLevelRow(level + 1), {"arr_type1", "arr_item1", "arr_num1"});
}

}  // namespace

// The height follows the scene up to the limit: a scene 900 high gives 900 - 45 = 855, while one
// 1100 high gives 980 because 1055 is too much.
RechargePopup::RechargePopup()
    : Popup({.layout = "recharge/recharge",
             .panelSize = {624, std::min(maxHeight, scenes().topSceneSize().height - verticalMargin)}}) {
    // Hidden until loadAndShowOffers() has values for it, so that the raw layout is not seen.
    ui.setVisible("board", false);
    onTap("vipBtn", [this] {
        // Reads the record at the time of the tap, not when the handler is registered, because
        // vipRecord_ is replaced by each reply.
        open<VipPrivilegesPopup>(vipRecord_["level"].toInt(), vipRecord_["curExp"].toLong(),
                                 vipRecord_["curExpLimit"].toLong());
    });
    // The records come from a callback, so a changed packs_ shows up after refresh() without
    // attaching the list again.
    rows_.attachTo(ui["listView"], {.records = [this] { return packs_; },
                                    .layout = "recharge/pack",
                                    .fillRow = [this](Ui& row, const Pack& pack) { fillRow(row, pack); },
                                    .onRowTap = [this](const Pack& pack) { buy(pack); },
                                    .columnCount = 3});
    // The last callback closes the popup, since without a first reply the board is hidden and
    // there is nothing to buy.
    fetchUntilSuccessful(
        *this, request::rechargeOffers, {}, [this](const Json& reply) { loadAndShowOffers(reply); },
        [this] { close(); });
}

// Runs in the background and passes no closing callback, so the popup stays usable with the offers
// it already has. Both purchases use it for replies that do not yet report a payment.
void RechargePopup::refetch() {
    fetchUntilSuccessful(*this,
                         {request::rechargeOffers,
                          {},
                          {.then = [this](const Json& reply) { loadAndShowOffers(reply); }, .isBackground = true}});
}

void RechargePopup::loadAndShowOffers(const Json& reply) {
    vipRecord_ = reply["vipData"];
    const int level = vipRecord_["level"].toInt();
    // Has to come before the widgets are filled. The VIP button depends on a server switch, and
    // the choice of the gift in showNextVipLevel() depends on hasEverRecharged.
    player().updateServerSwitches(reply["extend"]);
    // A "frist" of 1 stands for a player who has not paid yet; with other values he counts as
    // having recharged.
    player().updateStats({.vipLevel = level, .hasEverRecharged = reply["frist"].toInt() != 1});

    ui.setVisible("board");
    ui.setVisible("vipBtn", player().serverSwitchOrDefault("c_vipbtn"));
    showVipProgress(ui, level, vipRecord_["curExp"].toLong(), vipRecord_["curExpLimit"].toLong());
    showNextVipLevel(level, vipRecord_);
    // The handler keeps its own copy, because it runs after this method has returned and the reply
    // may no longer exist.
    const Json card = reply["yueData"];
    onTap("buyCardBtn", [=, this] { confirmMonthCardPurchase(card); });
    onTap("cardBtn", [this] {
        navigator().goToScreen(ScreenId::ActivityHubScreen, int(HubPageId::MonthCard));
        close();
    });

    settings().set("payback", "false");
    // The method is called repeatedly while the popup is open, so the old packs must go before the
    // new ones are added.
    packs_.clear();
    // Each offer is matched with the table row of the same index. The server decides the ID prefix
    // and the purchase count, the table decides gold, bonuses, icon and position. The first bonus
    // counts as available only if the row is marked and the offer has no purchases yet. Offers
    // without a matching row are skipped silently, those with a wrong price are logged.
    for (const Json& offer : reply["list"])
        for (const Json& row : productTable().rows())
            if (row["index"].toInt() == offer["index"].toInt() && hasCorrectPrice(offer, row))
                packs_.push_back({.packNumber = row["index"].toInt(),
                                  .productIdPrefix = offer["type"].toInt(),
                                  .purchaseCount = offer["cnt"].toInt(),
                                  .sortOrder = row["order"].toInt(),
                                  .priceYuan = offer["coinnum"].toInt(),
                                  .gold = row["basegold"].toLong(),
                                  .firstBonusGold = row["firstgold"].toLong(),
                                  .laterBonusGold = row["chixugold"].toLong(),
                                  .iconName = row["icon"].toString() + ".png",
                                  .isFirstBonusAvailable = row["mark1"].toInt() == 1 && offer["cnt"].toInt() <= 0});
    // The sort is stable, so packs with the same sort order stay in the order of the reply.
    std::ranges::stable_sort(packs_, {}, &Pack::sortOrder);
    rows_.refresh();
}

void RechargePopup::showNextVipLevel(int currentLevel, const Json& vipRecord) {
    // The level after the current one must be open to count as reachable. Otherwise the gift node
    // gives way to the month card node.
    const bool isMaxLevel = vipLevelRow(currentLevel + 1)["open"].toInt() != 1;
    ui.setVisible("giftNode", !isMaxLevel);
    ui.setVisible("cardNode", isMaxLevel);
    // Below the maximum, the label names the missing amount: with 120 of 500 at level 2, it is 380
    // for level 3. At the maximum, it shows the total experience as yuan.
    ui.setText("needLabel",
               isMaxLevel ? tr("@yichongzhi", tr("@Yuan", vipRecord["curExp"].toLong()))
                          : tr("@RechargeForVip", vipRecord["curExpLimit"].toLong() - vipRecord["curExp"].toLong(),
                               currentLevel + 1));
    if (isMaxLevel) return;
    ui.setText("giftLabel",
               showsFirstPaymentGift(currentLevel) ? tr("@FirstPaymentGift") : tr("@VipPackOf", currentLevel + 1));
    ui.get<RewardsView>("rewards").setRewards(shownGifts(currentLevel));
}

// Prefix 2 and pack 5 become "2_5". The same string is used to order and to find pending
// purchases, so a change here affects both.
std::string RechargePopup::Pack::productId() const {
    return fmt::format("{}_{}", productIdPrefix, packNumber);
}

void RechargePopup::fillRow(Ui& row, const Pack& pack) const {
    row.setPicture("iconSprite", pack.iconName);
    row.setText("goldLabel", groupedDigits(pack.gold));
    row.setText("priceLabel", tr("@MoneySign", pack.priceYuan));
    // While a purchase of this pack is pending, it may take the first bonus, so the badge is not
    // shown for the next one.
    row.setVisible("firstSprite",
                   pack.isFirstBonusAvailable && !realMoneyPurchases().isPurchasePending(pack.productId()));
    // The later bonus is mentioned only after a first purchase; before that, the label is emptied.
    const bool hasBonus = pack.purchaseCount > 0 && pack.laterBonusGold > 0;
    row.setText("moreLabel", hasBonus ? tr("@GivenBesides", groupedDigits(pack.laterBonusGold)) : "");
}

// The pack is captured by value in the lambdas below. A reference into packs_ would not survive
// loadAndShowOffers(), which clears the list before the result is shown, and the purchase count
// must remain that of the tap.
void RechargePopup::buy(const Pack& pack) {
    const Product product{.productId = pack.productId(),
                          .name = tr("@Gold", pack.gold),
                          .priceYuan = pack.priceYuan,
                          .goldAmount = int(pack.gold)};
    // Another purchase of the same pack may have arrived since this one was ordered. The one that is reported first has
    // the larger bonus.
    const auto showPurchase = [=, this](const Json& reply) {
        loadAndShowOffers(reply);
        // The set decides between orders that both started with a purchase count of 0: insert()
        // succeeds for the one reported first, which shows firstBonusGold, and fails for the
        // second, which shows laterBonusGold. For a pack that was bought before the tap, insert()
        // is not reached.
        const bool isFirstPurchaseOfPack =
            pack.purchaseCount <= 0 && packsFirstBoughtInPopup_.insert(pack.packNumber).second;
        open<PurchaseResultPopup>({.gold = pack.gold,
                                   .bonusGold = isFirstPurchaseOfPack ? pack.firstBonusGold : pack.laterBonusGold,
                                   .isFirstPurchaseOfPack = isFirstPurchaseOfPack});
    };
    const auto onPaid = [=, this] {
        // celebrationDelay is never read. Holding it in the callback keeps the object alive until
        // the reply has been handled and the callback is destroyed.
        fetchUntilSuccessful(*this, request::rechargeOffers, {},
                             [=, celebrationDelay = delayVipCelebration()](const Json& reply) { showPurchase(reply); });
    };
    buyWithRealMoney(*this, product, {.onEachUnpaidReply = [this] { refetch(); }, .onPaidInsteadOfToast = onPaid});
}

void RechargePopup::confirmMonthCardPurchase(const Json& card) {
    if (card["isCanBuy"].toInt() != 1) return showToast(errorText(monthCardStillValidError));
    const Product product{.productId = Product::monthCardId,
                          .name = tr("@Monthcard"),
                          .priceYuan = card["cost"].toInt(),
                          .goldAmount = card["goldget"].toInt()};
    // Shows the amount copied from the card, so unlike after a pack, the offers are not needed
    // again for the result.
    const auto onPaid = [=, this] { open<PurchaseResultPopup>({.gold = product.goldAmount, .isMonthCard = true}); };
    const auto buyCard = [=, this] {
        buyWithRealMoney(*this, product, {.onEachUnpaidReply = [this] { refetch(); }, .onPaidInsteadOfToast = onPaid});
    };
    // The text is put together from three parts. The notice is parsed separately and its runs are
    // moved to the end of the question, then the remaining days follow as an unparsed run.
    RichString text = parseMarkup(tr("@BuyMonthcardConfirm", product.priceYuan));
    for (TextRun& run : parseMarkup("</br>" + tr("@BuyVipNotice", product.goldAmount)).runs)
        text.runs.push_back(std::move(run));
    text.runs.emplace_back("\n" + tr("@DayLeft") + card["days"].toString("0"));
    open<QuestionPopup>({.text = std::move(text), .onConfirmed = buyCard, .title = tr("@Monthcard")});
}

void registerRecharge(Navigator& navigator) {
    navigator.add(PopupId::Recharge,
                  {.build = [](const Json&, const List<Json>&) { return std::make_unique<RechargePopup>(); }});
}
