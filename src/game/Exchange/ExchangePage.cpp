/*
 * Loads exchange offers from the server, shows a row for each and carries out the exchange the
 * player confirms. refetch() rebuilds offers_, which rows_ gets through a callback, and fillRow()
 * lays the costs out in a small grid by way of costIndexAt(). A tap on a cost icon asks the same
 * function, so drawing and tapping agree on which item a cell holds. After an exchange the reply
 * updates its one offer in place, and then the whole list is fetched again.
 */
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
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

// Id of the message that heads the popup of possible rewards.
constexpr int rulesMessage = 22;
constexpr int columnCount = 3, lineCount = 2;

// Returns the index of the item in this cell of the grid, or -1 for an empty cell. The items are spread symmetrically:
// the outer columns hold the same number of them.
int costIndexAt(int count, int column, int line) {
    const int sideCount = (count - 1) / 2, middleCount = count - 2 * sideCount;
    const int firstIndex[columnCount] = {0, sideCount, sideCount + middleCount},
              countInColumn[columnCount] = {sideCount, middleCount, sideCount};
    return line < countInColumn[column] ? firstIndex[column] + line : -1;
}

std::string cellName(int column, int line) {
    return fmt::format("take{}{}", column, line);
}

List<ItemCost> costsFrom(const Json& records) {
    List<ItemCost> costs;
    for (const Json& record : records)
        costs.push_back({{.kind = ItemKind(record["type"].toInt()), .id = record["id"].toInt()},
                         record["num"].toLong(),
                         record["had"].toLong()});
    return costs;
}

// Currencies and spirits show only the needed count, other items also the owned one.
std::string countTextOf(const ItemCost& cost) {
    // A prop is taken for a currency by its id alone, so this relies on the currencies having the
    // lowest prop ids, up to Contribution.
    const bool isCurrency = cost.kind == ItemKind::Prop && cost.id <= int(Currency::Contribution);
    return isCurrency || cost.kind == ItemKind::Spirit
               ? abbreviateAboveFiveDigits(cost.neededCount)
               : fmt::format("{}/{}", abbreviateAboveFiveDigits(cost.ownedCount()),
                             abbreviateAboveFiveDigits(cost.neededCount));
}

// Reads pairs of kind and id, such as "7;4007;12;4088".
List<ItemStack> itemsFromText(const Json& text) {
    List<ItemStack> items;
    std::istringstream stream(text.toString());
    // Each pass needs both a kind and an id, so the example gives two stacks, and a last kind
    // without an id is dropped. Empty text gives an empty list.
    for (std::string kind, id; std::getline(stream, kind, ';') && std::getline(stream, id, ';');)
        items.push_back({{.kind = ItemKind(Json(kind).toInt()), .id = Json(id).toInt()}});
    return items;
}
// Being a namespace-scope object, it is constructed without a call from elsewhere. addExchange()
// enters the same page class among the activities.
const HubPageRegistrar timedExchange{HubPageId::TimedExchange, {.build = pageBuilder<ExchangePage>()}};

}  // namespace

void ExchangePage::Offer::updateFrom(const Json& record) {
    remainingExchanges = record["exchNum"].toInt(remainingExchanges);
    // This reads both an entry of the offer list and the reply to an exchange. Without exchExp
    // only the remaining count can change.
    if (!record["exchExp"].isObject()) return;
    costs = costsFrom(record["exchExp"]["exchItem"]);
    rewards = itemStacksFrom(record["exchExp"]["exchRst"]);
}

ExchangePage::ExchangePage(Size size) : Page(size, "exchange/exchange") {
    // Nothing is shown until the first successful reply, when refetch() makes it visible.
    ui.setVisible("all", false);
    onTap("previewBtn", [this] { fetchAndShowPossibleRewards(); });
    RowList<Offer>::Options rows{
        .records = [this] { return offers_; },
        .layout = "exchange/offer",
        .fillRow = [this](Ui& row, const Offer& offer) { fillRow(row, offer); },
        .onPartTap = {{"giveIcon", [](const Offer& offer) { showItemInfo(offer.rewards.at(0)); }},
                      {"exchangeBtn", [this](const Offer& offer) { confirmExchange(offer); }}},
        .emptyText = tr("@NothingHere")};
    // The layout has a fixed set of cells, but the item in a cell depends on how many costs the
    // offer has, so the index is worked out at the tap. An empty cell would give -1, which at()
    // rejects with an exception; fillRow() hides those cells.
    for (int column = 0; column < columnCount; ++column)
        for (int line = 0; line < lineCount; ++line)
            rows.onPartTap.emplace_back(cellName(column, line) + "Icon", [=](const Offer& offer) {
                showItemInfo(offer.costs.at(std::size_t(costIndexAt(int(offer.costs.size()), column, line))));
            });
    rows_.attachTo(ui["listView"], std::move(rows));
    refetch();
}

void ExchangePage::refetch() {
    fetchUntilSuccessful(*this, request::exchangeOffers, {}, [this](const Json& reply) {
        // The dates and the countdown are set only while no offers are held, so the refetch after
        // an exchange does not start the countdown again.
        if (offers_.empty()) {
            ui.setText("datesLabel", tr("@ActivityTime1", dateRangeText(reply["start"], reply["end"])));
            // Both times come from the server: an end of 5000 and a now of 4400 leave 600 seconds,
            // whatever the device's clock says.
            endCountdown_.showCountdownAndReportEnd(
                ui["restLabel"], TimePoint::in(unixSecondsFrom(reply["end"]) - unixSecondsFrom(reply["now"])),
                {.timeFormat = DurationFormat::LongUnits});
        }
        // The old offers are destroyed here, so code that waits for a reply must keep an offer's
        // id or copies, not a reference.
        offers_.clear();
        for (const Json& record : reply["list"]) {
            Offer& offer = offers_.emplace_back(Offer{.id = record["id"].toInt(),
                                                      .title = record["tagName"].toString(),
                                                      .maxExchanges = record["totalNum"].toInt()});
            offer.updateFrom(record);
        }
        rows_.refresh();
        ui.setVisible("all", true);
    });
}

void ExchangePage::fillRow(Ui& row, const Offer& offer) const {
    const int count = int(offer.costs.size());
    row.setText("titleLabel", offer.title);
    // The server sends what remains, while the label starts with what is used up: 2 remaining of 5
    // gives 3 and 5.
    row.setText("timesLabel",
                tr("@ExchangnableTime", offer.maxExchanges - offer.remainingExchanges, offer.maxExchanges));
    for (int column = 0; column < columnCount; ++column)
        for (int line = 0; line < lineCount; ++line) {
            const std::string name = cellName(column, line);
            const int costIndex = costIndexAt(count, column, line);
            row.setVisible(name + "Node", costIndex >= 0);
            if (costIndex < 0) continue;
            const ItemCost& cost = offer.costs[std::size_t(costIndex)];
            row.setIcon(name + "Icon", cost);
            row.setText(name + "Name", cost.name(), cost.color());
            row.setText(name + "Count", countTextOf(cost), paletteColor(cost.exceedsOwnedCount() ? "bad" : "good"));
        }
    // From three costs on, all three columns are filled and need a plus between them. One or two
    // costs stand in the middle column alone.
    for (const char* plus : {"plus1", "plus2"}) row.setVisible(plus, count >= columnCount);
    row.setVisible("giveNode", !offer.rewards.empty());
    if (!offer.rewards.empty()) {
        const ItemStack& first = offer.rewards.front();
        row.setIcon("giveIcon", first, {.count = first.count});
        row.setText("giveName", first.name(), first.color());
        // Only the first reward has an icon, so three rewards add a text for 2 more.
        row.setText("giveCount", offer.rewards.size() > 1 ? tr("@AndMoreThings", int(offer.rewards.size()) - 1) : "");
    }
    row.setEnabled("exchangeBtn", offer.remainingExchanges > 0);
}

void ExchangePage::confirmExchange(const Offer& offer) {
    if (std::ranges::any_of(offer.costs, &ItemCost::exceedsOwnedCount)) return showToast(tr("@LackRes"));
    // The costs are copied because offers_ may be rebuilt before the reply comes.
    const auto updateModels = [costsBefore = offer.costs](const Json& reply) {
        player().markStatsOutdated();  // The items may include currencies.
        // The costs in the reply can differ from those just paid, so the item kinds of both lists
        // are marked outdated.
        for (const auto& costs : {costsBefore, costsFrom(reply["exchExp"]["exchItem"])})
            for (const ItemCost& cost : costs) player().markItemsOutdated(cost.kind);
        applyGains(itemStacksFrom(reply["exchExp"]["exchRst"]));
    };
    const auto then = [this, id = offer.id](const Json& reply) {
        // The offer is looked up by id, since it may have moved or gone by now; if it has gone,
        // the rewards are still shown.
        if (const auto current = std::ranges::find(offers_, id, &Offer::id); current != offers_.end())
            current->updateFrom(reply);
        rows_.refresh();
        showRewards(itemStacksFrom(reply["exchExp"]["exchRst"]), tr("@RewardList"));
        refetch();  // Other offers may need the same items.
    };
    confirmUsingUp(*this, offer.costs, {}, [=, this, id = offer.id] {
        // A failure also fetches the list again, so that the page does not stay on offers the
        // server no longer accepts.
        send(request::exchangeItems, {{"exchId", id}},
             {.updateModels = updateModels, .then = then, .onFailure = [this](const RequestError&) { refetch(); }});
    });
}

void ExchangePage::fetchAndShowPossibleRewards() {
    // Each row of the reply becomes a titled group, and its rewards arrive as one text that
    // itemsFromText() splits.
    send(request::possibleExchangeRewards, {}, {.then = [this](const Json& reply) {
             PrizesPopup::Options options{.heading = messageText(rulesMessage), .title = tr("@ExchangePrview")};
             for (const Json& row : reply["list"])
                 options.groups.push_back({row["tagName"].toString(), itemsFromText(row["view"])});
             findOrOpen<PrizesPopup>(std::move(options));
         }});
}
