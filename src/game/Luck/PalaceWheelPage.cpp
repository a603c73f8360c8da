#include "game/Luck/PalaceWheelPage.h"

#include <cmath>
#include <numbers>

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Picture.h"
#include "engine/Random.h"
#include "engine/Settings.h"
#include "game/Activity/HubPages.h"
#include "game/Market/BlackMarketPopup.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/CostView.h"
#include "ui/HelpPopup.h"
#include "ui/ItemIcon.h"
#include "ui/PossibleRewardsPopup.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr int slots = 10, several = 10;
// Wheels of this type cost gold instead of tries.
constexpr int forGold = 3;
// The arrow turns this often before it continues to the drawn slot.
constexpr double usualTurns = 2;
constexpr double step = 1.0 / slots;
constexpr float usualWidth = 450, iconSize = 60, nameBelow = 10;
const HubPageRegistration wheel{HubPageId::PalaceHunt,
                                {.build = pageBuilder<PalaceWheelPage>(), .requiredFeature = Feature::PalaceHunt}};

}  // namespace

PalaceWheelPage::PalaceWheelPage(Size size) : Page(size, "luck/wheel"), draws_(*this) {
    for (const char* part : {"timeRow", "wheel", "footRow"}) ui.setVisible(part, false);
    onTap("helpBtn", [this] { openOnce<HelpPopup>({.topic = HelpTopic::Roulette}); });
    onTap("marketBtn", [this] { open<BlackMarketPopup>(); });
    onNotice(Purse::changedNotice, [this] { showPointBalance(); });
    ui.setText("oneBtn", tr("@turnOnce"));
    ui.setText("tenBtn", tr("@turnTen"));
    onTap("oneBtn", [this] { confirmTurn(1); });
    onTap("tenBtn", [this] { confirmTurn(several); });
    refetch();
}

void PalaceWheelPage::refetch() {
    fetchWithRetries(*this, request::palaceHuntState, {}, [this](const Json& reply) { load(reply); });
}

void PalaceWheelPage::load(const Json& reply) {
    const Json state = reply["roleDataState"], activity = reply["activeData"];
    nextTurnCostsGold_ = activity["type"].toInt() == forGold;
    turnCostGold_ = activity["price"].toInt();
    ui.setText("datesLabel", tr("@ActivityTime1", dateRangeText(state["startT"], state["endT"])));
    period_.showCountdown(ui["restLabel"], TimePoint::in(state["countDown"].toDouble() / 1000));
    showSlots(reply);
    showTries(state);
    for (const char* part : {"timeRow", "wheel", "footRow"}) ui.setVisible(part);
}

void PalaceWheelPage::showSlots(const Json& reply) {
    List<Json> all(reply["rouletteState"].begin(), reply["rouletteState"].end());
    std::ranges::sort(all, {}, [](const Json& slot) { return slot["id"].toInt(); });
    const Json special = reply["activeData"]["sepcialPos"], goods = reply["activeData"]["sepcialPosGoods"];
    Node& ring = ui["ringNode"];
    ring.destroyChildren();
    const float width = std::min(ring.size().width, ring.size().height), scale = width / usualWidth;
    ring.makeChild<Picture>("wheel/ground", Size{width, width}).place({.parentShare = Point{0.5f, 0.5f}});
    for (int slot = 1; slot <= std::min(slots, int(all.size())); ++slot) {
        const bool marked = special.containsNumber(slot);
        const Item thing = Item::byId((marked ? goods[slot - 1] : all[std::size_t(slot) - 1]["itemDisplay"]).toInt());
        auto& icon = ring.makeChild<ItemIcon>(iconSize);
        icon.place({.offset = pointOnWheel(step * (slot - 1), 0.72f) + Point{0, nameBelow * scale},
                    .anchor = Point{0.5f, 0.5f}});
        icon.setScale(scale);
        icon.showItem(thing, {.hasGlow = marked, .showsName = true});
        icon.setName(fmt::format("slot{}", slot));
        onTap(icon, [this, slot] {
            send(request::palaceHuntPreview, {{"id", slot}}, {.then = [this](const Json& preview) {
                     openOnce<PossibleRewardsPopup>(
                         {.items = itemStacksInRow(preview, {"itemType", "itemId", "itemCnt"})});
                 }});
        });
    }
    arrow_ = ring.makeChild<Picture>("wheel/arrow");
    pointArrow(step * (arrowSlot_ - 1) + arrowOffset_);
}

void PalaceWheelPage::showTries(const Json& state) {
    remainingTurns_ = state["surTimes"].toInt();
    remainingFreeTurns_ = state["freeTimes"].toInt();
    purse().setAmount(Currency::Points, state["credit"]);
    showPointBalance();
    ui.setText("triesLabel", std::to_string(remainingTurns_));
    showDrawPrice(ui, "one", price(1));
    showDrawPrice(ui, "ten", price(several));
    isLoaded_ = true;
}

void PalaceWheelPage::showPointBalance() {
    ui.setText("scoreLabel", fmt::format("{}", fmt::group_digits(purse()[Currency::Points])));
}

DrawPrice PalaceWheelPage::price(int turnCount) const {
    const long long gold = nextTurnCostsGold_ ? (long long)turnCostGold_ * turnCount : 0;
    return {.cost = {Item::byId(ItemCost::goldId), gold},
            .freeText = turnCount == 1 && remainingFreeTurns_ > 0 ? tr("@freeTries", remainingFreeTurns_) : "",
            .serverDecides = true};
}

void PalaceWheelPage::confirmTurn(int turnCount) {
    const auto needs = [=, this] {
        if (!isLoaded_ || !period_.checkRunning()) return false;
        const bool left = nextTurnCostsGold_ || remainingTurns_ + remainingFreeTurns_ >= turnCount;
        if (!left) showToast(tr("@tanbaocsbz"));
        return left;
    };
    const Json chosen = settings()["TANBAO_IDX"];
    const auto keep = [cost = price(turnCount).currencyPrice()](const Json& reply) {
        cost.deductFromPurse();
        addGains(itemStacksFrom(reply["itemAry"]));
    };
    const auto then = [=, this](const Json& reply) {
        showTries(reply);
        runArrowTo(reply["position"].toInt(), itemStacksFrom(reply["itemAry"]));
    };
    const auto doubtful = [this] { refetch(); };
    draws_.startDraw(request::drawInPalaceHunt, {{"num", turnCount}, {"indexId", chosen.isNull() ? Json(1) : chosen}},
                     {.updateModels = keep, .then = then, .onLostReply = doubtful}, needs, price(turnCount));
}

// The arrow turns twice and continues to the slot. It stops at a random place within the slot.
void PalaceWheelPage::runArrowTo(int slot, List<ItemStack> prizes) {
    const double from = step * (arrowSlot_ - 1) + arrowOffset_;
    arrowSlot_ = std::clamp(slot, 1, slots);
    arrowOffset_ = theRandom().between(-4, 4) * 0.01;
    const double way = usualTurns + step * (arrowSlot_ - 1) + arrowOffset_ - from;
    spinToResult(
        *this, way, [=, this](double gone) { pointArrow(from + gone); }, [=] { showRewards(prizes, tr("@huodejl")); });
}

void PalaceWheelPage::pointArrow(double turns) {
    arrow_->setPosition(pointOnWheel(turns, 0.36f));
    arrow_->setRotation(float(turns * 360));
}

Point PalaceWheelPage::pointOnWheel(double turns, float radiusShare) {
    const Size room = ui["ringNode"].size();
    const double angle = turns * 2 * std::numbers::pi,
                 radius = double(std::min(room.width, room.height) / 2 * radiusShare);
    return {room.width / 2 + float(radius * std::sin(angle)), room.height / 2 + float(radius * std::cos(angle))};
}
