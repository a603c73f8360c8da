/*
 * Runs an exchange shop in which contest currencies buy items. An ExchangeDesk supplies the
 * requests and reads the replies, so the page itself does not depend on their format. The page
 * loads the offers into items_, and the rows are drawn from there. A purchase goes from choose to
 * the count box of askHowMany, then to take, which sends it, and to took, which updates offers and
 * balance. A refused purchase loads the list again.
 */
#include "game/Contest/ExchangePage.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Player/FullBags.h"
#include "game/Player/Gains.h"
#include "net/requests/Contest.h"
#include "ui/CountBox.h"
#include "ui/ItemInfo.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

using enum ExchangeShop;

// What a shop takes, and what is said to those who have too little of it.
struct Currency {
    ExchangeShop shop;
    int number;  // by which the servers know the shop; 0: they are not told
    int item;    // in the table of items
    // If this is null, the text for the error number below is shown instead.
    const char* tooPoor = nullptr;
    int error = 100015;
};
constexpr Currency currencies[] = {
    {ARENA_SHOP_TYPE, 0, 5, "@PrestigeNotEnough"},
    {HUASHAN_SHOP_TYPE, 2, 11},
    {ENUM_GUILD_SHOP_TYPE, 0, 8, nullptr, 2900030},
    {CREDIT_SHOP_TYPE, 0, 5},
    {ENUM_KUAFU_SHOP_TYPE, 3, 0, "@NotEnoughWeiwang"},
    {ENUM_GUILDBATTLE_SHOP_TYPE, 4, 18, "@GuildBattleNotEnoughGongxun"},
    {BIWU_SHOP_TYPE, 0, 13, "@HonorNotEnough"},
    {XIANSHI_SHOP_TYPE, 0, 1, nullptr, 400004},
};

// The result of the search is used unchecked, so every shop that is passed in needs a row in the
// table above.
const Currency& currencyOf(ExchangeShop shop) {
    return *std::ranges::find(currencies, shop, &Currency::shop);
}

// There is no item for what the cross-server contest brings.
std::string nameOf(const Currency& currency) {
    return currency.item ? Thing::item(currency.item).name() : tr("@WeiWang");
}

// The highest count in the box for offers without a limit, which have a negative number left.
constexpr int endless = 9999;

std::vector<ExchangeItem> itemsFrom(const Value& reply) {
    std::vector<ExchangeItem> items;
    for (const Value& offer : reply["1"]) {
        const Value row = table("data_shop_jingjichang_shop_jingjichang").find(offer["id"]);
        // An offer whose id is not in the table is left out, since its item and price come from
        // there.
        if (row.isNull()) continue;
        ExchangeItem item = exchangeItem(row);
        item.held = offer["had"].toLong();
        item.left = offer["num1"].toInt();
        item.period = ExchangeItem::Period(row["type1"].toInt(1));
        items.push_back(item);
    }
    return items;
}

}  // namespace

// Fills only what the table knows. How many are held or left and the period are up to the caller.
// A missing amount counts as 1.
ExchangeItem exchangeItem(const Value& row) {
    return {.id = row["id"].toInt(),
            .thing = {{.kind = ITEM_TYPE(row["type"].toInt()), .id = row["item"].toInt()}, row["num"].toLong(1)},
            .price = row["price"].toLong(),
            .level = row["level"].toInt()};
}

void askHowMany(Scope& asking, ExchangeShop shop, const ExchangeItem& item, long long balance,
                std::function<void(int)> done) {
    const Currency& currency = currencyOf(shop);
    const auto cost = [name = nameOf(currency), price = item.price](int count) {
        return Words{name + " ", {fmt::format("{}", fmt::group_digits(price * count)), palette("gold")}};
    };
    // An empty text accepts the count. With price 30 and balance 100, a count of 3 costs 90 and
    // passes, while 4 costs 120 and is refused. The balance is the one from when the box was
    // opened.
    const auto refuse = [=, price = item.price](int count) -> std::string {
        if (price * count <= balance) return "";
        return currency.tooPoor ? tr(currency.tooPoor) : errorText(currency.error);
    };
    openPopup(std::make_unique<CountBox>(
        CountBox::Options{.title = tr("@kfs_duihuan"),
                          .text = {{item.thing.name(), item.thing.color()}, "\n", {tr("@HaveTxt", item.held), {}, 20}},
                          .most = item.left < 0 ? endless : item.left,
                          .full = tr("@MaxExchange"),
                          .cost = cost,
                          .refuse = refuse,
                          .done = asking.guard(std::move(done))}));
}

ExchangeDesk exchangeDesk(ExchangeShop shop) {
    std::vector<Value::Entry> where;
    // Shops with number 0 send no shopType, neither for the list nor for a purchase.
    if (const int number = currencyOf(shop).number) where = {{"shopType", number}};
    return {
        .list = {request::exchangeShop, where},
        .items = itemsFrom,
        .take =
            [=](const ExchangeItem& item, int count) {
                // The shop's own values come first, so for number 2 the request holds shopType 2,
                // then id and num. The lambda has its own copy of them, as the desk outlives this
                // call.
                std::vector<Value::Entry> values = where;
                values.insert(values.end(), {{"id", item.id}, {"num", count}});
                return Question{request::exchangeGoods, values};
            },
        .taken =
            [](const Value& reply, const ExchangeItem&, int) {
                // Here "1" holds the new state of the single offer, unlike in the reply for the
                // list, where it holds all offers.
                return ExchangeDesk::Taken{.fullBags = reply["2"],
                                           .left = reply["1"]["num1"].toInt(),
                                           .held = reply["1"]["had"].toLong(),
                                           .balance = reply["3"].toLong()};
            },
    };
}

ExchangePage::ExchangePage(Size size, Options options)
    : Widget(size), Screen(static_cast<Widget&>(*this)), options_(std::move(options)) {
    Screen::load("contest/exchange", *this, size);
    ui.text("currencyLabel", nameOf(currencyOf(options_.shop)));
    setBalance(options_.balance);
    rows_.open(ui["listView"], {.rows = [this] { return items_; },
                                .layout = "contest/exchange_row",
                                .bind = [this](Ui& row, const ExchangeItem& item) { bind(row, item); },
                                .touch = {{"iconSprite", [](const ExchangeItem& item) { showInfo(item.thing); }},
                                          {"exchangeBtn", [this](const ExchangeItem& item) { choose(item); }}}});
    // The rows have to be attached first, because the reply refreshes them.
    load();
}

void ExchangePage::load() {
    const auto then = [this](const Value& reply) {
        items_ = options_.desk.items(reply);
        // Without the desk's key in the reply, the balance from the options stays and `paid` is
        // not called.
        if (reply.has(options_.desk.balance)) {
            setBalance(reply[options_.desk.balance].toLong());
            if (options_.paid) options_.paid(balance_);
        }
        rows_.refresh();
    };
    fetch(*this, options_.desk.list.request, options_.desk.list.values, then);
}

void ExchangePage::bind(Ui& row, const ExchangeItem& item) const {
    constexpr const char* periods[] = {"@Total", "@ToDay", "@Week"};
    row.icon("iconSprite", item.thing, {.count = item.thing.count});
    row.text("nameLabel", item.thing.name(), item.thing.color());
    row.text("describeLabel", item.thing.describe());
    // A negative number left means no limit, so no text appears and the button stays enabled; only
    // 0 disables it. The period is clamped before it picks a text: 2 gives "@ToDay", and a value
    // above 3 counts as 3.
    row.text("leftLabel",
             item.left < 0 ? "" : tr("@CanExchange", tr(periods[std::clamp(int(item.period), 1, 3) - 1]), item.left));
    row.text("levelLabel", player().level() < item.level ? tr("@NeedLevel", item.level) : "");
    row.text("priceLabel", fmt::format("{} {}", nameOf(currencyOf(options_.shop)), item.price));
    row.enable("exchangeBtn", item.left != 0);
}

void ExchangePage::choose(const ExchangeItem& item) {
    if (player().level() < item.level) return toast(tr("@NeedLevel", item.level));
    // The offer is captured by value, since a reload can replace items_ while the box is open.
    askHowMany(*this, options_.shop, item, balance_, [=, this](int count) { take(item, count); });
}

void ExchangePage::take(const ExchangeItem& item, int count) {
    const auto taken = [=, desk = options_.desk](const Value& reply) { return desk.taken(reply, item, count); };
    // This handler holds copies of what it needs and no pointer to the page, unlike `then`, which
    // updates the page. It books the reward and reports the balance.
    const auto keep = [=, paid = options_.paid](const Value& reply) {
        const ExchangeDesk::Taken now = taken(reply);
        // Full bags mean that the exchange did not take place, so nothing may be booked. took
        // makes the same check before it changes the page.
        if (now.fullBags.size() > 0) return;
        Reward all = item.thing;
        // The count multiplies the amount of one offer: three exchanges of 5 pieces give 15.
        all.count *= count;
        won({all});
        if (paid) paid(now.balance);
    };
    const auto then = [=, this](const Value& reply) { took(item, count, taken(reply)); };
    Question question = options_.desk.take(item, count);
    send(question.request, std::move(question.values),
         {.keep = keep, .then = then, .failed = [this](const Refusal&) { load(); }});
}

// The item must not be a reference into items_, because erasing moves the elements while it is
// still compared. take therefore passes its own copy.
void ExchangePage::took(const ExchangeItem& item, int count, const ExchangeDesk::Taken& now) {
    if (now.fullBags.size() > 0) return resolveFullBags(now.fullBags);
    setBalance(now.balance);
    for (ExchangeItem& one : items_) {
        // The number left belongs to this one offer, but the number held changes for each offer of
        // the same thing.
        if (one.id == item.id) one.left = now.left;
        if (one.thing.kind == item.thing.kind && one.thing.id == item.thing.id) one.held = now.held;
    }
    // A used-up offer disappears only if its limit is InAll. Others stay in the list with a
    // disabled button.
    std::erase_if(items_, [&](const ExchangeItem& one) {
        return one.id == item.id && one.left == 0 && one.period == ExchangeItem::InAll;
    });
    rows_.refresh();
    showBought(item.thing, count);
}

// Field and label change together here, so the balance that limits the next purchase is the one on
// display.
void ExchangePage::setBalance(long long balance) {
    balance_ = balance;
    ui.text("balanceLabel", fmt::format("{}", fmt::group_digits(balance)));
}
