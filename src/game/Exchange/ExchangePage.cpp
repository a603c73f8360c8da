#include "game/Exchange/ExchangePage.h"

#include <sstream>

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Owned/Growth.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/ItemInfo.h"
#include "ui/PrizesBox.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr int rules = 22;  // among the texts with a number
constexpr int columns = 3, lines = 2;

// Which of so many things stands there: they fill the columns from the left, one or two in each, alike on both sides.
// Less than 0: none.
int placeOf(int count, int column, int line) {
    const int side = (count - 1) / 2, middle = count - 2 * side;
    const int before[columns] = {0, side, side + middle}, many[columns] = {side, middle, side};
    return line < many[column] ? before[column] + line : -1;
}

std::string nameOf(int column, int line) {
    return fmt::format("take{}{}", column, line);
}

List<Cost> costsFrom(const Value& told) {
    List<Cost> costs;
    for (const Value& one : told)
        costs.push_back({{.kind = ITEM_TYPE(one["type"].toInt()), .id = one["id"].toInt()},
                         one["num"].toLong(),
                         one["had"].toLong()});
    return costs;
}

// Of what only has an amount, and of spirits, it is enough to know how many are needed.
std::string countOf(const Cost& part) {
    const bool amount = part.kind == ITEM_TYPE::daoju && part.id <= int(Currency::Contribution);
    return amount || part.kind == ITEM_TYPE::zhenqi
               ? countText(part.needed)
               : fmt::format("{}/{}", countText(part.held()), countText(part.needed));
}

// "7;4007;12;4088": of each thing its kind and its number.
List<Reward> thingsIn(const Value& text) {
    List<Reward> things;
    std::istringstream words(text.toString());
    for (std::string kind, id; std::getline(words, kind, ';') && std::getline(words, id, ';');)
        things.push_back({{.kind = ITEM_TYPE(Value(kind).toInt()), .id = Value(id).toInt()}});
    return things;
}
const ActivityPage exchanges{nbActivityShowType::xianshiDuiHuan, {.build = makePage<ExchangePage>()}};

}  // namespace

void ExchangePage::Offer::load(const Value& told) {
    left = told["exchNum"].toInt(left);
    if (!told["exchExp"].isObject()) return;
    takes = costsFrom(told["exchExp"]["exchItem"]);
    gives = rewardsFrom(told["exchExp"]["exchRst"]);
}

ExchangePage::ExchangePage(Size size) : Page(size, "exchange/exchange") {
    ui.show("all", false);
    onTap("previewBtn", [this] { preview(); });
    RowList<Offer>::Rows rows{.rows = [this] { return offers_; },
                              .layout = "exchange/offer",
                              .bind = [this](Ui& row, const Offer& offer) { bind(row, offer); },
                              .touch = {{"giveIcon", [](const Offer& offer) { showInfo(offer.gives.at(0)); }},
                                        {"exchangeBtn", [this](const Offer& offer) { exchange(offer); }}},
                              .empty = tr("@NothingHere")};
    for (int column = 0; column < columns; ++column)
        for (int line = 0; line < lines; ++line)
            rows.touch.emplace_back(nameOf(column, line) + "Icon", [=](const Offer& offer) {
                showInfo(offer.takes.at(std::size_t(placeOf(int(offer.takes.size()), column, line))));
            });
    rows_.open(ui["listView"], std::move(rows));
    renew();
}

void ExchangePage::renew() {
    fetch(*this, request::exchanges, {}, [this](const Value& reply) {
        if (offers_.empty()) {  // its end is told once
            ui.text("datesLabel", tr("@ActivityTime1", datesText(reply["start"], reply["end"])));
            period_.show(ui["restLabel"], Moment::in(dateOf(reply["end"]) - dateOf(reply["now"])),
                         {.style = TimeStyle::Words});
        }
        offers_.clear();
        for (const Value& told : reply["list"]) {
            Offer& offer = offers_.emplace_back(Offer{
                .id = told["id"].toInt(), .title = told["tagName"].toString(), .inAll = told["totalNum"].toInt()});
            offer.load(told);
        }
        rows_.refresh();
        ui.show("all", true);
    });
}

void ExchangePage::bind(Ui& row, const Offer& offer) const {
    const int count = int(offer.takes.size());
    row.text("titleLabel", offer.title);
    row.text("timesLabel", tr("@ExchangnableTime", offer.inAll - offer.left, offer.inAll));
    for (int column = 0; column < columns; ++column)
        for (int line = 0; line < lines; ++line) {
            const std::string name = nameOf(column, line);
            const int place = placeOf(count, column, line);
            row.show(name + "Node", place >= 0);
            if (place < 0) continue;
            const Cost& part = offer.takes[std::size_t(place)];
            row.icon(name + "Icon", part);
            row.text(name + "Name", part.name(), part.color());
            row.text(name + "Count", countOf(part), palette(part.missing() ? "bad" : "good"));
        }
    for (const char* plus : {"plus1", "plus2"}) row.show(plus, count >= columns);
    row.show("giveNode", !offer.gives.empty());
    if (!offer.gives.empty()) {
        const Reward& first = offer.gives.front();
        row.icon("giveIcon", first, {.count = first.count});
        row.text("giveName", first.name(), first.color());
        row.text("giveCount", offer.gives.size() > 1 ? tr("@AndMoreThings", int(offer.gives.size()) - 1) : "");
    }
    row.enable("exchangeBtn", offer.left > 0);
}

void ExchangePage::exchange(const Offer& offer) {
    if (std::ranges::any_of(offer.takes, &Cost::missing)) return toast(tr("@LackRes"));
    const auto keep = [takes = offer.takes](const Value& reply) {
        player().outdate();  // money may have been among them
        for (const auto& parts : {takes, costsFrom(reply["exchExp"]["exchItem"])})
            for (const Cost& part : parts) player().outdate(part.kind);
        won(rewardsFrom(reply["exchExp"]["exchRst"]));
    };
    const auto then = [this, id = offer.id](const Value& reply) {
        if (const auto now = std::ranges::find(offers_, id, &Offer::id); now != offers_.end()) now->load(reply);
        rows_.refresh();
        showRewards(rewardsFrom(reply["exchExp"]["exchRst"]), tr("@RewardList"));
        renew();  // others take the same things
    };
    useUp(*this, offer.takes, {}, [=, this, id = offer.id] {
        send(request::exchange, {{"exchId", id}},
             {.keep = keep, .then = then, .failed = [this](const Refusal&) { renew(); }});
    });
}

void ExchangePage::preview() {
    send(request::exchangePreview, {}, {.then = [this](const Value& reply) {
             PrizesBox::Options options{.heading = messageText(rules), .title = tr("@ExchangePrview")};
             for (const Value& row : reply["list"])
                 options.places.push_back({row["tagName"].toString(), thingsIn(row["view"])});
             openOnce<PrizesBox>(std::move(options));
         }});
}
