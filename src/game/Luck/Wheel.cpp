/*
 * Shows prizes around a circle and runs an arrow to the one that the server has drawn. `renew`
 * asks for the state and `load` spreads it over the page, which keeps its main parts hidden until
 * then. `turn` checks the period and the tries, and hands the request to `draws_`. The reply first
 * renews tries, points and prices through `showTries`, then `turnTo` moves the arrow and shows the
 * prizes at the end. Positions are counted in turns, so one slot is a tenth.
 */
#include "game/Luck/Wheel.h"

#include <cmath>
#include <numbers>

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Picture.h"
#include "engine/Random.h"
#include "engine/Settings.h"
#include "game/Activity/ActivityPages.h"
#include "game/Market/BlackMarket.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/CostView.h"
#include "ui/HelpBox.h"
#include "ui/ItemIcon.h"
#include "ui/PreviewBox.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr int slots = 10, several = 10;
constexpr int forGold = 3;        // the kind of wheel that asks for gold, not for tries
constexpr double usualTurns = 2;  // before the arrow goes on to its slot
constexpr double step = 1.0 / slots;
constexpr float usualWidth = 450, iconSize = 60, nameBelow = 10;
const ActivityPage wheel{nbActivityShowType::huanggongTanBao,
                         {.build = makePage<Wheel>(), .rule = OPENCHECK_TYPE::TanBao}};

}  // namespace

Wheel::Wheel(Size size) : Page(size, "luck/wheel"), draws_(*this) {
    for (const char* part : {"timeRow", "wheel", "footRow"}) ui.show(part, false);
    onTap("helpBtn", [this] { openOnce<HelpBox>({.about = Help::Roulette}); });
    onTap("marketBtn", [this] { open<BlackMarket>(); });
    on(Purse::changed, [this] { showPoints(); });
    ui.text("oneBtn", tr("@turnOnce"));
    ui.text("tenBtn", tr("@turnTen"));
    onTap("oneBtn", [this] { turn(1); });
    onTap("tenBtn", [this] { turn(several); });
    renew();
}

void Wheel::renew() {
    fetch(*this, request::roulette, {}, [this](const Value& reply) { load(reply); });
}

// `forGold_` and `cost_` come first because `showTries` works out prices from them. It also sets
// `known_`, which opens the way for `turn`, so the arrow from `showSlots` has to exist before it
// runs.
void Wheel::load(const Value& reply) {
    const Value state = reply["roleDataState"], activity = reply["activeData"];
    forGold_ = activity["type"].toInt() == forGold;
    cost_ = activity["price"].toInt();
    ui.text("datesLabel", tr("@ActivityTime1", datesText(state["startT"], state["endT"])));
    period_.show(ui["restLabel"], Moment::in(state["countDown"].toDouble() / 1000));
    showSlots(reply);
    showTries(state);
    for (const char* part : {"timeRow", "wheel", "footRow"}) ui.show(part);
}

void Wheel::showSlots(const Value& reply) {
    List<Value> all(reply["rouletteState"].begin(), reply["rouletteState"].end());
    // Position in the sorted list decides the slot number, which is also sent as the id when an
    // icon is tapped. The ids are thus expected to run from 1 without gaps.
    std::ranges::sort(all, {}, [](const Value& slot) { return slot["id"].toInt(); });
    const Value special = reply["activeData"]["sepcialPos"], goods = reply["activeData"]["sepcialPosGoods"];
    Node& ring = ui["ringNode"];
    // Every renewal builds the ring again; without this, icons and arrows would pile up.
    ring.removeChildren();
    // The shorter side counts, so the wheel stays round in an oblong ring: 450 by 600 gives a
    // width of 450 and a scale of 1.
    const float width = std::min(ring.size().width, ring.size().height), scale = width / usualWidth;
    ring.make<Picture>("wheel/ground", Size{width, width}).place({.from = Point{0.5f, 0.5f}});
    for (int slot = 1; slot <= std::min(slots, int(all.size())); ++slot) {
        const bool marked = special.holds(slot);
        // `goods` has its entries by slot number, so a marked slot 7 reads entry 6 in either list.
        const Thing thing = Thing::item((marked ? goods[slot - 1] : all[std::size_t(slot) - 1]["itemDisplay"]).toInt());
        auto& icon = ring.make<ItemIcon>(iconSize);
        icon.place({.at = around(step * (slot - 1), 0.72f) + Point{0, nameBelow * scale}, .anchor = Point{0.5f, 0.5f}});
        icon.setScale(scale);  // with its name
        icon.show(thing, {.glow = marked, .name = true});
        icon.setName(fmt::format("slot{}", slot));
        onTap(icon, [this, slot] {
            send(request::roulettePreview, {{"id", slot}}, {.then = [this](const Value& preview) {
                     openOnce<PreviewBox>({.things = rewardsOf(preview, {"itemType", "itemId", "itemCnt"})});
                 }});
        });
    }
    arrow_ = ring.make<Picture>("wheel/arrow");
    // Puts the new arrow where the last turn left it, or at the middle of slot 1 if there was
    // none.
    point(step * (slot_ - 1) + beside_);
}

// Serves the state and the reply to a turn alike, as both hold these three values.
void Wheel::showTries(const Value& state) {
    tries_ = state["surTimes"].toInt();
    freeTries_ = state["freeTimes"].toInt();
    purse().set(Currency::Points, state["credit"]);
    showPoints();
    ui.text("triesLabel", std::to_string(tries_));
    showPrice(ui, "one", price(1));
    showPrice(ui, "ten", price(several));
    known_ = true;
}

void Wheel::showPoints() {
    ui.text("scoreLabel", fmt::format("{}", fmt::group_digits(purse()[Currency::Points])));
}

DrawPrice Wheel::price(int turns) const {
    // The cast comes before the product, which might not fit into an int. A wheel for tries costs
    // 0 gold.
    const long long gold = forGold_ ? (long long)cost_ * turns : 0;
    return {.cost = {Thing::item(Cost::gold), gold},
            .free = turns == 1 && freeTries_ > 0 ? tr("@freeTries", freeTries_) : "",
            .unjudged = true};
}

// Until the state is known, a tap does nothing and shows no toast. On a wheel for tries, 3 tries
// and 1 free one allow a single turn but not ten.
void Wheel::turn(int turns) {
    const auto needs = [=, this] {
        if (!known_ || !period_.isOn()) return false;
        const bool left = forGold_ || tries_ + freeTries_ >= turns;
        if (!left) toast(tr("@tanbaocsbz"));
        return left;
    };
    const Value chosen = settings()["TANBAO_IDX"];
    // `cost` is worked out at the tap and not at the reply, when `freeTries_` may already differ.
    const auto keep = [cost = price(turns).money()](const Value& reply) {
        cost.take();
        won(rewardsFrom(reply["itemAry"]));
    };
    const auto then = [=, this](const Value& reply) {
        showTries(reply);
        turnTo(reply["position"].toInt(), rewardsFrom(reply["itemAry"]));
    };
    const auto doubtful = [this] { renew(); };
    // Without a stored choice, 1 is sent.
    draws_.draw(request::turnRoulette, {{"num", turns}, {"indexId", chosen.isNull() ? Value(1) : chosen}},
                {.keep = keep, .then = then, .doubtful = doubtful}, needs, price(turns));
}

// Twice around, and on to the slot; never twice at quite the same place before it.
void Wheel::turnTo(int slot, List<Reward> prizes) {
    // The start is kept apart because `slot_` and `beside_` take on the goal before the arrow
    // moves. From the middle of slot 10 to the middle of slot 2, the way is 2 + 0.1 - 0.9 = 1.2
    // turns, so the arrow goes forward even to a lower slot.
    const double from = step * (slot_ - 1) + beside_;
    // A position outside the ring is drawn to its nearest end: 0 becomes 1, and 11 becomes 10.
    slot_ = std::clamp(slot, 1, slots);
    beside_ = theRandom().between(-4, 4) * 0.01;
    const double way = usualTurns + step * (slot_ - 1) + beside_ - from;
    runAndRest(
        *this, way, [=, this](double gone) { point(from + gone); }, [=] { showRewards(prizes, tr("@huodejl")); });
}

// The reach of 0.36 is half that of the icons, so the arrow is placed midway between the centre
// and them. Values above 1 need no reduction, since position and rotation repeat with each full
// turn.
void Wheel::point(double turns) {
    arrow_->setPosition(around(turns, 0.36f));
    arrow_->setRotation(float(turns * 360));
}

// Slot 1 at 0 turns has sine 0 and cosine 1 and so lies on the y axis from the centre. Slot 6, at
// 0.5 turns, lies opposite.
Point Wheel::around(double turns, float reach) {
    const Size room = ui["ringNode"].size();
    const double angle = turns * 2 * std::numbers::pi, radius = double(std::min(room.width, room.height) / 2 * reach);
    return {room.width / 2 + float(radius * std::sin(angle)), room.height / 2 + float(radius * std::cos(angle))};
}
