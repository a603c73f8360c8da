/*
 * Lets the player draw random changes for the properties of one piece of equipment, for a price
 * chosen by tab, and keep the result. ask loads the current state first and closes the popup if
 * that fails. reforge and keep each send a request whose reply updates the player's data and then
 * goes through take, which replaces properties_ and redraws. pending_ decides between showing
 * drawn changes and showing the limits. If the outcome of a request is in doubt, ask runs again.
 */
#include "game/Equip/ReforgeBox.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Owned/Growth.h"
#include "net/requests/Equipment.h"
#include "ui/Celebration.h"
#include "ui/Motions.h"
#include "ui/Paying.h"
#include "ui/ThingCard.h"
#include "ui/Toast.h"

namespace {

constexpr int stone = 4011;
constexpr std::size_t rows = 5;

// The reply holds four parallel lists under "1" to "4"; position i in each of them describes the
// same property. The length of "1" sets the number of entries.
List<Reforged> reforgedFrom(const Value& reply) {
    List<Reforged> all;
    for (int i = 0; i < int(reply["1"].size()); ++i)
        all.push_back(
            {reply["1"][i].toInt(), reply["2"][i].toDouble(), reply["3"][i].toDouble(), reply["4"][i].toDouble()});
    return all;
}

bool isPending(const List<Reforged>& all) {
    return std::ranges::any_of(all, [](const Reforged& one) { return one.pending != 0; });
}

}  // namespace

ReforgeBox::ReforgeBox(Options options) : Popup({.layout = "equip/reforge"}), piece_(std::move(options.piece)) {
    ui.get<ThingCard>("card").show(piece_);
    ui.text("levelLabel", levelText(piece_.level));
    tabs({"tab1", "tab2", "tab3"}, [this](int tab) {
        way_ = tab + 1;
        refresh();
    });
    onTap("xi_lian_btn", [this] { reforge(1); });
    onTap("xi_lian_10_btn", [this] { reforge(10); });
    onTap("ti_huan_btn", [this] { keep(); });
    refresh();
    ask();
}

void ReforgeBox::ask() {
    know(false);
    fetch(
        *this, request::reforgingState, {{"id", piece_.object}},
        [this](const Value& reply) {
            stones_ = reply["5"].toLong();
            // Here the values decide whether something is pending: changes of 0, 3, 0 are, 0, 0, 0
            // are not. The replies to reforge and keep need no such test, as the request itself
            // tells.
            take(reply, isPending(reforgedFrom(reply)));
            know(true);
        },
        [this] { close(); });
}

// Nothing can be done before it is known how things are, and what he has for it.
void ReforgeBox::know(bool known) {
    ui.show("costs", known);
    for (const char* button : {"xi_lian_btn", "xi_lian_10_btn", "ti_huan_btn"}) ui.enable(button, known);
}

void ReforgeBox::take(const Value& reply, bool pending) {
    properties_ = reforgedFrom(reply);
    pending_ = pending && !properties_.empty();
    // The copy in piece_ is renewed from the player's equipment, because the limits in refresh are
    // worked out from it. If the piece is not found there, the old copy stays.
    if (const Maybe<const Owned> now = player().equipment().find(piece_.object)) piece_ = *now;
    refresh();
}

// Price for this many tries at the chosen tier. Entries of 0 are left out: amounts of 0, 5, 2 for
// ten tries give 50 gold and 20 stones, and no silver.
List<Cost> ReforgeBox::costs(int times) const {
    const Value costs = table("data_baptize_baptize").find(way_)["arr_silver"];
    List<Cost> all;
    for (const auto& [item, needed] : {std::pair{Cost::silver, costs[0]}, {Cost::gold, costs[1]}, {stone, costs[2]}})
        if (needed.toLong() > 0) all.push_back({Thing::item(item), needed.toLong() * times, stones_});
    return all;
}

void ReforgeBox::refresh() {
    ui.get<CostView>("costs").set(costs(1));
    List<std::string> ten;
    for (const Cost& cost : costs(10)) ten.push_back(cost.name() + countText(cost.needed));
    ui.text("tenLabel", tr("@TenRefinementsCost", fmt::format("{}", fmt::join(ten, "、"))));
    ui.show("ti_huan_btn", pending_);

    ui.each("row", 1, int(rows), [this](Node& row, int number) {
        row.setVisible(number <= int(properties_.size()));
        if (!row.visible()) return;
        const Reforged& one = properties_[std::size_t(number) - 1];
        const std::string which = std::to_string(number);
        ui.text("nameLabel" + which, propertyName(one.property));
        // "0" appears if there is neither a value nor a bonus. With a bonus alone the value stays
        // empty, so the row reads "(+12)" rather than "0(+12)".
        const bool none = one.own == 0 && one.bonus == 0;
        ui.text("valueLabel" + which,
                one.own != 0 ? propertyValue(one.property, one.own, {.decimals = 0, .round = PropertyStyle::Down})
                : none       ? "0"
                             : "");
        ui.text("bonusLabel" + which, one.bonus != 0 ? fmt::format("(+{:.0f})", one.bonus) : "");
        const bool worse = pending_ && one.pending < 0;
        // A minus sign comes with the number, a plus must be added: 12 becomes "+12", -3 stays
        // "-3" and 0 stays "0".
        ui.text("changeLabel" + which,
                pending_ ? fmt::format("{}{:.0f}", one.pending > 0 ? "+" : "", one.pending)
                         : tr("@Max", mostReforged(piece_, one.property)),
                palette(worse      ? "bad"
                        : pending_ ? "good"
                                   : "note"));
        ui.show("arrowSprite" + which, pending_ && one.pending != 0);
        ui.picture("arrowSprite" + which, worse ? "arrow/down" : "arrow/up");
    });
}

// What the next try would throw away: something that is better in all.
std::string ReforgeBox::waitingGain() const {
    List<std::string> gains;
    for (const Reforged& one : properties_) {
        // One loss is enough for an empty text: +5 and 0 are listed as a gain of 5, but +5 and -1
        // give nothing to warn about.
        if (!pending_ || one.pending < 0) return "";
        if (one.pending > 0) gains.push_back(propertyText(one.property, one.pending));
    }
    return gains.empty() ? "" : tr("@GivesUpReforging", fmt::format("{}", fmt::join(gains, "、")));
}

void ReforgeBox::reforge(int times) {
    Price gold{.unjudged = true};
    for (const Cost& cost : costs(times))
        if (cost.id == Cost::gold) gold.first = cost.needed;
    // It holds its own copy of the piece and does not use the popup. The materials are marked as
    // outdated because the tries use up stones.
    const auto keep = [piece = piece_](const Value& reply) {
        keepReforged(piece, reforgedFrom(reply));
        player().outdate(ITEM_TYPE::cailiao);
    };
    const auto then = [this](const Value& reply) {
        stones_ = reply["7"].toLong();
        celebrate(*this, ui["card"], "zhuangbeiqianghua", "u_jinglianfeixing");
        take(reply, true);
    };
    const auto go = [=, this] {
        send(request::reforge, {{"id", piece_.object}, {"t", way_}, {"n", times}},
             {.keep = keep, .then = then, .doubtful = [this] { ask(); }});
    };
    // Who has too little for a single try is asked nothing: the servers tell him.
    if (std::ranges::any_of(costs(1), &Cost::missing)) return go();
    // The question about lost gains comes before the one about the gold. For ten tries the price
    // is marked as a maximum.
    givesUp(*this, waitingGain(), [=, this] { spend(*this, gold, go, {.atMost = times > 1}); });
}

void ReforgeBox::keep() {
    const auto keep = [piece = piece_](const Value& reply) { keepReforged(piece, reforgedFrom(reply)); };
    const auto then = [this](const Value& reply) {
        celebrate(*this, ui["card"], "zhuangbeiqianghua", "u_qianghuachenggong");
        take(reply, false);
    };
    grow(*this, {}, request::keepReforged, {{"id", piece_.object}},
         {.keep = keep, .then = then, .doubtful = [this] { ask(); }});
}
