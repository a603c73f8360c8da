#include "game/Exchange/ExchangePage.h"

#include <sstream>

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Owned/Growth.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/ItemInfo.h"
#include "ui/PrizesPopup.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr int rules = 22;
constexpr int columns = 3, lines = 2;

// Returns the index of the item in this cell of the grid, or -1 for an empty cell. The items are spread symmetrically:
// the outer columns hold the same number of them.
int placeOf(int count, int column, int line) {
    const int side = (count - 1) / 2, middle = count - 2 * side;
    const int before[columns] = {0, side, side + middle}, many[columns] = {side, middle, side};
    return line < many[column] ? before[column] + line : -1;
}

std::string nameOf(int column, int line) {
    return fmt::format("take{}{}", column, line);
}

List<ItemCost> costsFrom(const Json& told) {
    List<ItemCost> costs;
    for (const Json& one : told)
        costs.push_back({{.kind = ItemKind(one["type"].toInt()), .id = one["id"].toInt()},
                         one["num"].toLong(),
                         one["had"].toLong()});
    return costs;
}

// Currencies and spirits show only the needed count, other items also the owned one.
std::string countOf(const ItemCost& part) {
    const bool amount = part.kind == ItemKind::Prop && part.id <= int(Currency::Contribution);
    return amount || part.kind == ItemKind::Spirit
               ? countText(part.neededCount)
               : fmt::format("{}/{}", countText(part.ownedCount()), countText(part.neededCount));
}

// Reads pairs of kind and id, such as "7;4007;12;4088".
List<ItemStack> thingsIn(const Json& text) {
    List<ItemStack> things;
    std::istringstream words(text.toString());
    for (std::string kind, id; std::getline(words, kind, ';') && std::getline(words, id, ';');)
        things.push_back({{.kind = ItemKind(Json(kind).toInt()), .id = Json(id).toInt()}});
    return things;
}
const HubPageRegistration exchanges{HubPageId::TimedExchange, {.build = pageBuilder<ExchangePage>()}};

}  // namespace

void ExchangePage::Offer::load(const Json& record) {
    remainingCount = record["exchNum"].toInt(remainingCount);
    if (!record["exchExp"].isObject()) return;
    costs = costsFrom(record["exchExp"]["exchItem"]);
    rewards = itemStacksFrom(record["exchExp"]["exchRst"]);
}

ExchangePage::ExchangePage(Size size) : Page(size, "exchange/exchange") {
    ui.setVisible("all", false);
    onTap("previewBtn", [this] { showPreview(); });
    RowList<Offer>::Options rows{
        .records = [this] { return offers_; },
        .layout = "exchange/offer",
        .fillRow = [this](Ui& row, const Offer& offer) { fillRow(row, offer); },
        .onPartTap = {{"giveIcon", [](const Offer& offer) { showItemInfo(offer.rewards.at(0)); }},
                      {"exchangeBtn", [this](const Offer& offer) { exchange(offer); }}},
        .emptyText = tr("@NothingHere")};
    for (int column = 0; column < columns; ++column)
        for (int line = 0; line < lines; ++line)
            rows.onPartTap.emplace_back(nameOf(column, line) + "Icon", [=](const Offer& offer) {
                showItemInfo(offer.costs.at(std::size_t(placeOf(int(offer.costs.size()), column, line))));
            });
    rows_.attachTo(ui["listView"], std::move(rows));
    refetch();
}

void ExchangePage::refetch() {
    fetchWithRetries(*this, request::exchangeOffers, {}, [this](const Json& reply) {
        if (offers_.empty()) {
            ui.setText("datesLabel", tr("@ActivityTime1", dateRangeText(reply["start"], reply["end"])));
            period_.showCountdown(ui["restLabel"],
                                  TimePoint::in(unixSecondsFrom(reply["end"]) - unixSecondsFrom(reply["now"])),
                                  {.timeFormat = DurationFormat::LongUnits});
        }
        offers_.clear();
        for (const Json& told : reply["list"]) {
            Offer& offer = offers_.emplace_back(Offer{
                .id = told["id"].toInt(), .title = told["tagName"].toString(), .maxCount = told["totalNum"].toInt()});
            offer.load(told);
        }
        rows_.refresh();
        ui.setVisible("all", true);
    });
}

void ExchangePage::fillRow(Ui& row, const Offer& offer) const {
    const int count = int(offer.costs.size());
    row.setText("titleLabel", offer.title);
    row.setText("timesLabel", tr("@ExchangnableTime", offer.maxCount - offer.remainingCount, offer.maxCount));
    for (int column = 0; column < columns; ++column)
        for (int line = 0; line < lines; ++line) {
            const std::string name = nameOf(column, line);
            const int place = placeOf(count, column, line);
            row.setVisible(name + "Node", place >= 0);
            if (place < 0) continue;
            const ItemCost& part = offer.costs[std::size_t(place)];
            row.setIcon(name + "Icon", part);
            row.setText(name + "Name", part.name(), part.color());
            row.setText(name + "Count", countOf(part), paletteColor(part.isInsufficient() ? "bad" : "good"));
        }
    for (const char* plus : {"plus1", "plus2"}) row.setVisible(plus, count >= columns);
    row.setVisible("giveNode", !offer.rewards.empty());
    if (!offer.rewards.empty()) {
        const ItemStack& first = offer.rewards.front();
        row.setIcon("giveIcon", first, {.count = first.count});
        row.setText("giveName", first.name(), first.color());
        row.setText("giveCount", offer.rewards.size() > 1 ? tr("@AndMoreThings", int(offer.rewards.size()) - 1) : "");
    }
    row.setEnabled("exchangeBtn", offer.remainingCount > 0);
}

void ExchangePage::exchange(const Offer& offer) {
    if (std::ranges::any_of(offer.costs, &ItemCost::isInsufficient)) return showToast(tr("@LackRes"));
    const auto keep = [takes = offer.costs](const Json& reply) {
        player().markOutdated();  // The items may include currencies.
        for (const auto& parts : {takes, costsFrom(reply["exchExp"]["exchItem"])})
            for (const ItemCost& part : parts) player().markOutdated(part.kind);
        addGains(itemStacksFrom(reply["exchExp"]["exchRst"]));
    };
    const auto then = [this, id = offer.id](const Json& reply) {
        if (const auto now = std::ranges::find(offers_, id, &Offer::id); now != offers_.end()) now->load(reply);
        rows_.refresh();
        showRewards(itemStacksFrom(reply["exchExp"]["exchRst"]), tr("@RewardList"));
        refetch();  // Other offers may need the same items.
    };
    confirmUsingUp(*this, offer.costs, {}, [=, this, id = offer.id] {
        send(request::exchangeItems, {{"exchId", id}},
             {.updateModels = keep, .then = then, .onFailure = [this](const RequestError&) { refetch(); }});
    });
}

void ExchangePage::showPreview() {
    send(request::exchangePreview, {}, {.then = [this](const Json& reply) {
             PrizesPopup::Options options{.heading = messageText(rules), .title = tr("@ExchangePrview")};
             for (const Json& row : reply["list"])
                 options.groups.push_back({row["tagName"].toString(), thingsIn(row["view"])});
             openOnce<PrizesPopup>(std::move(options));
         }});
}
