/*
 * Sells the packs of the VIP levels and keeps the rows in step with the server. A reply, whether
 * handed to the constructor or fetched later, goes through loadAndShow, which stores the two
 * fields that fillRow reads and then refreshes the rows. Buying runs from a row through
 * PackPurchasePopup to sendPurchase, which checks level and price before it sends. Success and
 * failure both end in refetch, so what counts as bought comes from the next reply and is not set
 * locally.
 */
#include "game/Shop/VipPacksPage.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Player/Gains.h"
#include "game/Recharge/VipPrivilegesPopup.h"
#include "net/requests/Shop.h"
#include "ui/ItemInfo.h"
#include "ui/Popup.h"
#include "ui/PopupSize.h"
#include "ui/RewardsView.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

// A content popup with three items asks for a height of 92 + 3 * 122 = 458.
constexpr float spaceAroundItems = 92, heightPerItem = 122;
constexpr int vipTooLowError = 1900003, boughtMessage = 2700001;

// Lists the packs that the player may buy, and those of the next few VIP levels.
List<Json> shownPacks() {
    // At VIP 3 with a vip_disnum of 2 this is 5, so packs up to VIP 5 are listed.
    const int maxShownVip = player().vipLevel() + table("data_config_config").onlyRow()["vip_disnum"].toInt();
    List<Json> packs;
    for (const Json& row : table("data_viplevel_viplevel").rows())
        if (row["open"].toInt() == 1 && row["vip"].toInt() <= maxShownVip) packs.push_back(row);
    return packs;
}

std::string packTitle(const Json& pack) {
    return fmt::format("VIP{} {}", pack["vip"].toInt(), pack["type"].toString());
}

// Shows the content and price of a pack and asks whether to buy it.
struct PackPurchasePopup : Popup {
    struct Options {
        Json pack;
        std::function<void(PackPurchasePopup& box)> onBuy;
    };
    explicit PackPurchasePopup(const Options& options)
        : Popup({.layout = "shop/pack_box", .closesOnTapOutside = false}) {
        const Json& pack = options.pack;
        ui.setText("titleLabel", packTitle(pack));
        ui.setText("describeLabel", pack["describe"].toString());
        ui.setText("priceLabel", pack["new_price"].toString());
        auto& rewards = ui.get<RewardsView>("rewards");
        rewards.setRewards(vipPackContents(pack));
        // The height is taken from the content, so the rewards have to be set first.
        rewards.setSize({rewards.size().width, rewards.content().size().height});
        onTap("cancelBtn", [this] { close(); }, {.soundName = sfx::close});
        // The handler runs after the constructor has returned, so it holds its own copy of onBuy.
        onTap("confirmBtn", [this, onBuy = options.onBuy] { notifyOpener(onBuy, *this); });
    }
};

// Describes each item in a pack.
struct PackContentPopup : Popup {
    explicit PackContentPopup(const Json& pack)
        : Popup({.layout = "shop/pack_look",
                 .panelSize = {
                     0, popupSizeForHeight(spaceAroundItems + heightPerItem * float(vipPackContents(pack).size()))
                            .height}}) {
        ui.setText("titleLabel", packTitle(pack));
        const auto fillRow = [](Ui& row, const ItemStack& item) {
            row.setIcon("iconSprite", item, {});
            row.setText("nameLabel", item.name(), item.color());
            row.setText("countLabel", tr("@Quantity") + abbreviateAboveFiveDigits(item.count));
            row.setText("describeLabel", item.description());
        };
        RowList<ItemStack> rows;
        rows.attachTo(ui["listView"],
                      {.records = [pack] { return vipPackContents(pack); },
                       .layout = "shop/pack_look_row",
                       .fillRow = fillRow,
                       .onPartTap = {{"iconSprite", [](const ItemStack& item) { showItemInfo(item); }}}});
    }
};

}  // namespace

// The purchase box, the content popup with its height, and the gains after buying all read a pack
// through this function, so they agree on what is in it.
List<ItemStack> vipPackContents(const Json& packRow) {
    return itemStacksInRow(packRow, {"arr_type1", "arr_item1", "arr_num1"});
}

// The list has to be attached before loadAndShow refreshes it. The first reply comes from the
// caller, so nothing is fetched here.
VipPacksPage::VipPacksPage(Size size, const Json& reply) : Page(size, "shop/packs") {
    const auto showContent = [this](const Json& pack) { findOrOpen<PackContentPopup>(pack); };
    rows_.attachTo(ui["listView"], {.records = shownPacks,
                                    .layout = "shop/pack_row",
                                    .fillRow = [this](Ui& row, const Json& pack) { fillRow(row, pack); },
                                    .onPartTap = {{"itemIcon", showContent},
                                                  {"buyBtn", [this](const Json& pack) { openPurchasePopup(pack); }}}});
    loadAndShow(reply);
}

void VipPacksPage::refetch() {
    fetchUntilSuccessful(*this, request::vipPacks, {}, [this](const Json& reply) { loadAndShow(reply); });
}

void VipPacksPage::loadAndShow(const Json& reply) {
    purchasedPackLevels_ = reply["getLevelGiftAry"];
    serverVipLevel_ = reply["curVipLevel"].toInt();
    rows_.refresh();
}

void VipPacksPage::fillRow(Ui& row, const Json& pack) const {
    const int level = pack["vip"].toInt();
    // A pack is identified by its VIP level alone, here and in the purchase request.
    const bool isBought = purchasedPackLevels_.containsNumber(level);
    row.setPicture("vipSprite", vipPictureName(level));
    row.setText("titleLabel", pack["type"].toString());
    row.setText("describeLabel", pack["describe"].toString());
    row.setText("oldPriceLabel", groupedDigits(pack["old_price"].toLong()));
    row.setText("priceLabel", groupedDigits(pack["new_price"].toLong()));
    row.setVisible("buyBtn", !isBought);
    row["buyBtn"].setGreyscale(!isVipLevelReached(level));
    row.setVisible("boughtSprite", isBought);
}

void VipPacksPage::openPurchasePopup(const Json& pack) {
    // The handler copies the pack, because the reference may not last until the player confirms. A
    // refused purchase leaves the popup open.
    const auto onBuy = [=, this](PackPurchasePopup& popup) {
        if (sendPurchase(pack)) popup.close();
    };
    open<PackPurchasePopup>({.pack = pack, .onBuy = onBuy});
}

bool VipPacksPage::isVipLevelReached(int level) const {
    // Either level may lag behind the other, so the higher one counts: with 4 from the server and
    // 5 in the player's data, a VIP 5 pack can be bought.
    return level <= std::max(serverVipLevel_, player().vipLevel());
}

// True means that the request is on its way, not that the pack is bought. The level is checked
// before the price, so a player who fails both sees the message about the level.
bool VipPacksPage::sendPurchase(const Json& pack) {
    const int level = pack["vip"].toInt();
    if (!isVipLevelReached(level)) return showToast(errorText(vipTooLowError)), false;
    if (!checkAffordable({.basePrice = pack["new_price"].toLong()})) return false;
    const auto updateModels = [pack](const Json& reply) {
        if (reply["result"].toInt() == 1) applyGains(vipPackContents(pack));
    };
    // The refetch runs for results other than 1 too, as the page may then be out of date.
    const auto then = [this](const Json& reply) {
        if (reply["result"].toInt() == 1) showToast(errorText(boughtMessage));
        refetch();
    };
    send(request::claimVipPack, {{"vipLv", level}},
         {.updateModels = updateModels, .then = then, .onFailure = [this](const RequestError&) { refetch(); }});
    return true;
}
