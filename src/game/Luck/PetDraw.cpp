/*
 * Sells draws from a pool of pets and other things, singly or in tens. `renew` fetches the free
 * draws and both prices, and the buttons stay hidden until it has succeeded. A draw goes from
 * `summon` to the server; its reply books the gains, updates the free draws and passes the things
 * to `unveil`. That shows the pets in a popup and the rest once the popup is closed.
 */
#include "game/Luck/PetDraw.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Core/Broadcast.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/CostView.h"
#include "ui/HelpBox.h"
#include "ui/PreviewBox.h"
#include "ui/RewardView.h"
#include "ui/Scenery.h"
#include "ui/ThingCard.h"
#include "ui/Toast.h"

namespace {

constexpr int pool = 100, several = 10;
constexpr int announced = 5;  // the quality of those whom all players hear of

// The kind alone is not enough: a row of this kind with `isItem` 1 counts as an ordinary thing.
bool isPet(const Reward& thing) {
    return thing.kind == ITEM_TYPE::chongwu && thing.row()["isItem"].toInt() != 1;
}
const ActivityPage petDraw{nbActivityShowType::chongwuchouka, {.build = makePage<PetDraw>()}};

}  // namespace

PetDraw::PetDraw(Size size) : Page(size, "luck/pets"), draws_(*this) {
    onTap("reward_show", [this] { openOnce<PreviewBox>({.things = poolOf(pool)}); });
    onTap("helpBtn", [this] { openOnce<HelpBox>({.about = Help::PetDraw}); });
    ui.text("oneBtn", tr("@drawOnce"));
    ui.text("tenBtn", tr("@drawTen"));
    onTap("oneBtn", [this] { summon(1); });
    onTap("tenBtn", [this] { summon(several); });
    showScenery(ui, "sceneSprite", "luck/pets");
    showBest();
    ui.show("footRow", false);  // until the prices are known
    ui.show("timeRow", false);
    renew();
}

// Three of those whom one may hope for.
void PetDraw::showBest() {
    List<Reward> pets = poolOf(pool);
    std::erase_if(pets, [](const Reward& thing) { return !isPet(thing); });
    // Stable, so that pets of equal quality keep the order of the pool. Qualities 4, 5, 3, 4 show
    // the second, the first and the fourth pet.
    std::ranges::stable_sort(pets, std::greater(), &Reward::quality);
    for (std::size_t i = 0; i < std::min<std::size_t>(3, pets.size()); ++i)
        ui.get<ThingCard>(fmt::format("card{}", i + 1)).show(pets[i]);
}

void PetDraw::renew() {
    fetch(*this, request::petDraws, {}, [this](const Value& reply) {
        freeDraws_ = reply["lastTimes"].toInt();
        costOfOne_ = reply["goldCost1"].toInt();
        costOfTen_ = reply["goldCost10"].toInt();
        const Moment end = dateOf(reply["endTime"]);
        ui.show("timeRow", !end.over());
        // Only the dates and the countdown depend on the end; the prices below are shown in either
        // case.
        if (!end.over()) {
            ui.text("datesLabel", tr("@ActivityTime1", datesText(reply["startTime"], reply["endTime"])));
            period_.show(ui["restLabel"], end);
        }
        ui.show("footRow", true);
        show();
    });
}

void PetDraw::show() {
    showPrice(ui, "one", price(1));
    showPrice(ui, "ten", price(several));
}

// Ten draws have a price of their own from the server, not ten times that of one. Free draws apply
// to a single draw only.
DrawPrice PetDraw::price(int draws) const {
    return {.cost = {Thing::item(Cost::gold), draws == 1 ? costOfOne_ : costOfTen_},
            .free = draws == 1 && freeDraws_ > 0 ? tr("@freeTries", freeDraws_) : ""};
}

void PetDraw::summon(int draws) {
    const auto keep = [](const Value& reply) { won(rewardsFrom(reply["list"])); };
    const auto then = [=, this](const Value& reply) {
        // Must precede `unveil`, whose offer to draw again takes its price from this count.
        freeDraws_ = reply["lastFreeTimes"].toInt();
        show();
        unveil(rewardsFrom(reply["list"]), draws, reply["addLuckValue"].toInt());
    };
    draws_.draw(request::drawPet, {{"n", draws}}, {.keep = keep, .then = then, .doubtful = [this] { renew(); }},
                Needs::nothing(), price(draws));
}

// First the pets, then whatever came with them.
void PetDraw::unveil(const List<Reward>& things, int draws, int luck) {
    // Drawing again starts from the popup of the last draw, so that one is closed before the next
    // opens.
    if (shown_) shown_->close();
    List<Brought> pets;
    List<Reward> others;
    for (const Reward& thing : things) {
        if (!isPet(thing)) {
            others.push_back(thing);
            continue;
        }
        pets.push_back({thing});
        if (thing.quality() >= announced) broadcast().announce(Broadcast::Luck::Pet, thing);
    }
    const std::string news = luck > 0 ? tr("@LuckyPlus") + std::to_string(luck) : "";
    // Without pets there is no popup to carry the news of luck, so it appears as a toast.
    if (pets.empty()) {
        if (!news.empty()) toast(news);
        return showRewards(others);
    }
    Unveiling::Options options{.things = pets, .news = news};
    if (draws == 1) options.again = {{tr("@drawAgain"), price(1), [this] { summon(1); }}};
    Unveiling& popup = open<Unveiling>(std::move(options));
    // Captured by value, since the local list is gone by the time the popup closes.
    popup.onClosed([others] { showRewards(others); });
    shown_ = popup;
}
