#include "game/Shop/VipPacksPage.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Player/Gains.h"
#include "net/requests/Shop.h"
#include "ui/ItemInfo.h"
#include "ui/Popup.h"
#include "ui/RewardView.h"
#include "ui/Sections.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr float aroundThings = 92, eachThing = 122;
constexpr int vipTooLow = 1900003, done = 2700001;

// Lists the packs that the player may buy, and those of the next few VIP levels.
List<Json> packs() {
    const int furthest = player().vipLevel() + table("data_config_config").onlyRow()["vip_disnum"].toInt();
    List<Json> all;
    for (const Json& row : table("data_viplevel_viplevel").rows())
        if (row["open"].toInt() == 1 && row["vip"].toInt() <= furthest) all.push_back(row);
    return all;
}

std::string titleOf(const Json& pack) {
    return fmt::format("VIP{} {}", pack["vip"].toInt(), pack["type"].toString());
}

// Shows the content and price of a pack and asks whether to buy it.
struct PackBox : Popup {
    struct Options {
        Json pack;
        std::function<void(PackBox& box)> buy;
    };
    explicit PackBox(const Options& options) : Popup({.layout = "shop/pack_box", .closesOnTapBeside = false}) {
        const Json& pack = options.pack;
        ui.setText("titleLabel", titleOf(pack));
        ui.setText("describeLabel", pack["describe"].toString());
        ui.setText("priceLabel", pack["new_price"].toString());
        auto& rewards = ui.get<RewardView>("rewards");
        rewards.setRewards(packContents(pack));
        rewards.setSize({rewards.size().width, rewards.content().size().height});
        onTap("cancelBtn", [this] { close(); }, {.soundName = sfx::close});
        onTap("confirmBtn", [this, buy = options.buy] { notifyOpener(buy, *this); });
    }
};

// Describes each item in a pack.
struct PackLook : Popup {
    struct Options {
        Json pack;
    };
    explicit PackLook(const Options& options)
        : Popup({.layout = "shop/pack_look",
                 .panelSize = {
                     0,
                     popupSizeForHeight(aroundThings + eachThing * float(packContents(options.pack).size())).height}}) {
        ui.setText("titleLabel", titleOf(options.pack));
        const auto bind = [](Ui& row, const ItemStack& thing) {
            row.setIcon("iconSprite", thing, {});
            row.setText("nameLabel", thing.name(), thing.color());
            row.setText("countLabel", tr("@Quantity") + countText(thing.count));
            row.setText("describeLabel", thing.description());
        };
        RowList<ItemStack> rows;
        rows.attachTo(ui["listView"],
                      {.records = [pack = options.pack] { return packContents(pack); },
                       .layout = "shop/pack_look_row",
                       .fillRow = bind,
                       .onPartTap = {{"iconSprite", [](const ItemStack& thing) { showItemInfo(thing); }}}});
    }
};

}  // namespace

List<ItemStack> packContents(const Json& pack) {
    return itemStacksInRow(pack, {"arr_type1", "arr_item1", "arr_num1"});
}

VipPacksPage::VipPacksPage(Size size, const Json& reply) : Page(size, "shop/packs") {
    const auto look = [this](const Json& pack) { openOnce<PackLook>({.pack = pack}); };
    rows_.attachTo(ui["listView"], {.records = packs,
                                    .layout = "shop/pack_row",
                                    .fillRow = [this](Ui& row, const Json& pack) { fillRow(row, pack); },
                                    .onPartTap = {{"itemIcon", look},
                                                  {"buyBtn", [this](const Json& pack) { confirmPurchase(pack); }}}});
    load(reply);
}

void VipPacksPage::refetch() {
    fetchWithRetries(*this, request::vipPacks, {}, [this](const Json& reply) { load(reply); });
}

void VipPacksPage::load(const Json& reply) {
    purchasedPacks_ = reply["getLevelGiftAry"];
    vipLevel_ = reply["curVipLevel"].toInt();
    rows_.refresh();
}

void VipPacksPage::fillRow(Ui& row, const Json& pack) const {
    const int level = pack["vip"].toInt();
    const bool has = purchasedPacks_.containsNumber(level);
    row.setPicture("vipSprite", fmt::format("vip?level={}", level));
    row.setText("titleLabel", pack["type"].toString());
    row.setText("describeLabel", pack["describe"].toString());
    row.setText("oldPriceLabel", fmt::format("{}", fmt::group_digits(pack["old_price"].toLong())));
    row.setText("priceLabel", fmt::format("{}", fmt::group_digits(pack["new_price"].toLong())));
    row.setVisible("buyBtn", !has);
    row["buyBtn"].setGreyscale(!checkVipLevel(level));
    row.setVisible("boughtSprite", has);
}

void VipPacksPage::confirmPurchase(const Json& pack) {
    const auto buy = [this, level = pack["vip"].toInt(), price = pack["new_price"].toLong()](PackBox& box) {
        if (this->buy(level, price)) box.close();
    };
    open<PackBox>({.pack = pack, .buy = buy});
}

bool VipPacksPage::checkVipLevel(int level) const {
    return level <= std::max(vipLevel_, player().vipLevel());
}

bool VipPacksPage::buy(int level, long long price) {
    if (!checkVipLevel(level)) return showToast(errorText(vipTooLow)), false;
    if (!checkAffordable({.basePrice = price})) return false;
    const auto keep = [level](const Json& reply) {
        if (reply["result"].toInt() != 1) return;
        for (const Json& row : table("data_viplevel_viplevel").rows())
            if (row["vip"].toInt() == level) addGains(packContents(row));
    };
    const auto then = [this](const Json& reply) {
        if (reply["result"].toInt() == 1) showToast(errorText(done));
        refetch();
    };
    send(request::takeVipPack, {{"vipLv", level}},
         {.updateModels = keep, .then = then, .onFailure = [this](const RequestError&) { refetch(); }});
    return true;
}
