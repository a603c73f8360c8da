#include "game/Shop/VipPacks.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Player/Gains.h"
#include "net/requests/Shop.h"
#include "ui/ItemInfo.h"
#include "ui/Paying.h"
#include "ui/Popup.h"
#include "ui/RewardView.h"
#include "ui/Sections.h"
#include "ui/Toast.h"

namespace {

constexpr float aroundThings = 92, eachThing = 122;
constexpr int vipTooLow = 1900003, done = 2700001;

// Those that he may buy, and a few more to look forward to.
List<Value> packs() {
    const int furthest = player().vip() + table("data_config_config").one()["vip_disnum"].toInt();
    List<Value> all;
    for (const Value& row : table("data_viplevel_viplevel").rows())
        if (row["open"].toInt() == 1 && row["vip"].toInt() <= furthest) all.push_back(row);
    return all;
}

std::string titleOf(const Value& pack) {
    return fmt::format("VIP{} {}", pack["vip"].toInt(), pack["type"].toString());
}

// What is in it, what it costs, and the last word.
struct PackBox : Popup {
    struct Options {
        Value pack;
        std::function<void(PackBox& box)> buy;
    };
    explicit PackBox(const Options& options) : Popup({.layout = "shop/pack_box", .closesOnShade = false}) {
        const Value& pack = options.pack;
        ui.text("titleLabel", titleOf(pack));
        ui.text("describeLabel", pack["describe"].toString());
        ui.text("priceLabel", pack["new_price"].toString());
        auto& rewards = ui.get<RewardView>("rewards");
        rewards.set(thingsOf(pack));
        rewards.setSize({rewards.size().width, rewards.content().size().height});
        onTap("cancelBtn", [this] { close(); }, {.sound = sfx::close});
        onTap("confirmBtn", [this, buy = options.buy] { tell(buy, *this); });
    }
};

// Each thing in it, and what it is good for.
struct PackLook : Popup {
    struct Options {
        Value pack;
    };
    explicit PackLook(const Options& options)
        : Popup({.layout = "shop/pack_look",
                 .size = {0, popupSize(aroundThings + eachThing * float(thingsOf(options.pack).size())).height}}) {
        ui.text("titleLabel", titleOf(options.pack));
        const auto bind = [](Ui& row, const Reward& thing) {
            row.icon("iconSprite", thing, {});
            row.text("nameLabel", thing.name(), thing.color());
            row.text("countLabel", tr("@Quantity") + countText(thing.count));
            row.text("describeLabel", thing.describe());
        };
        RowList<Reward> rows;
        rows.open(ui["listView"], {.rows = [pack = options.pack] { return thingsOf(pack); },
                                   .layout = "shop/pack_look_row",
                                   .bind = bind,
                                   .touch = {{"iconSprite", [](const Reward& thing) { showInfo(thing); }}}});
    }
};

}  // namespace

List<Reward> thingsOf(const Value& pack) {
    return rewardsOf(pack, {"arr_type1", "arr_item1", "arr_num1"});
}

VipPacks::VipPacks(Size size, const Value& reply) : Page(size, "shop/packs") {
    const auto look = [this](const Value& pack) { openOnce<PackLook>({.pack = pack}); };
    rows_.open(ui["listView"], {.rows = packs,
                                .layout = "shop/pack_row",
                                .bind = [this](Ui& row, const Value& pack) { bind(row, pack); },
                                .touch = {{"itemIcon", look}, {"buyBtn", [this](const Value& pack) { offer(pack); }}}});
    load(reply);
}

void VipPacks::renew() {
    fetch(*this, request::vipPacks, {}, [this](const Value& reply) { load(reply); });
}

void VipPacks::load(const Value& reply) {
    bought_ = reply["getLevelGiftAry"];
    level_ = reply["curVipLevel"].toInt();
    rows_.refresh();
}

void VipPacks::bind(Ui& row, const Value& pack) const {
    const int level = pack["vip"].toInt();
    const bool has = bought_.holds(level);
    row.picture("vipSprite", fmt::format("vip?level={}", level));
    row.text("titleLabel", pack["type"].toString());
    row.text("describeLabel", pack["describe"].toString());
    row.text("oldPriceLabel", fmt::format("{}", fmt::group_digits(pack["old_price"].toLong())));
    row.text("priceLabel", fmt::format("{}", fmt::group_digits(pack["new_price"].toLong())));
    row.show("buyBtn", !has);
    row["buyBtn"].setGrey(!mayHave(level));
    row.show("boughtSprite", has);
}

void VipPacks::offer(const Value& pack) {
    const auto buy = [this, level = pack["vip"].toInt(), price = pack["new_price"].toLong()](PackBox& box) {
        if (this->buy(level, price)) box.close();
    };
    open<PackBox>({.pack = pack, .buy = buy});
}

bool VipPacks::mayHave(int level) const {
    return level <= std::max(level_, player().vip());
}

bool VipPacks::buy(int level, long long price) {
    if (!mayHave(level)) return toast(errorText(vipTooLow)), false;
    if (!mayPay({.first = price})) return false;
    const auto keep = [level](const Value& reply) {
        if (reply["result"].toInt() != 1) return;
        for (const Value& row : table("data_viplevel_viplevel").rows())
            if (row["vip"].toInt() == level) won(thingsOf(row));
    };
    const auto then = [this](const Value& reply) {
        if (reply["result"].toInt() == 1) toast(errorText(done));
        renew();
    };
    send(request::takeVipPack, {{"vipLv", level}},
         {.keep = keep, .then = then, .failed = [this](const Refusal&) { renew(); }});
    return true;
}
