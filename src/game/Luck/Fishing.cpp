/*
 * Runs the fishing draw: it shows the best prizes with what is left of them and lets the player
 * cast once or ten times for gold. renew() fetches the price, the end of the period and the
 * prizes, and the controls stay hidden until that answer is there. cast() sends a draw, and pull()
 * takes the prizes from its reply and unveils the catch, from where the same cast can be repeated.
 */
#include "game/Luck/Fishing.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Core/Broadcast.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/CostView.h"
#include "ui/HelpBox.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Scenery.h"

namespace {

constexpr int several = 10, topPool = 3;
constexpr int places = 5;
constexpr int noneLeft = 2111;
const ActivityPage fishing{nbActivityShowType::diaoyu, {.build = makePage<Fishing>()}};

}  // namespace

Fishing::Fishing(Size size) : Page(size, "luck/fishing"), draws_(*this) {
    showScenery(ui, "sceneSprite", "luck/lake");
    ui.show("all", false);
    ui.text("oneBtn", tr("@castOnce"));
    ui.text("tenBtn", tr("@castTen"));
    onTap("helpBtn", [this] { openOnce<HelpBox>({.about = Help::Fishing}); });
    onTap("oneBtn", [this] { cast(1); });
    onTap("tenBtn", [this] { cast(several); });
    for (int i = 0; i < places; ++i)
        onTap(fmt::format("reward_item_{}", i + 1), [this, i] {
            // The handlers stay while best_ is replaced, so the index is checked at the tap and
            // not when the handler is set.
            if (i < int(best_.size())) showInfo(best_[std::size_t(i)]);
        });
    renew();
}

void Fishing::renew() {
    fetch(*this, request::fishing, {}, [this](const Value& reply) {
        cost_ = reply["drawConsumeGoldNum"]["1"].toInt();
        period_.show(ui["timeCountDown"], Moment(dateOf(reply["activityEndTime"])));
        loadBest(reply["bestItem"]);
        showPrice(ui, "one", price(1));
        showPrice(ui, "ten", price(several));
        ui.show("all", true);
    });
}

void Fishing::loadBest(const Value& told) {
    // The list is replaced as a whole, both by renew() and after a draw, so a reply has to bring
    // all prizes and not just the changed ones.
    best_.clear();
    for (const Value& one : told) {
        const Thing thing{.kind = ITEM_TYPE(one["type"].toInt()), .id = one["id"].toInt()};
        best_.push_back({{thing, one["num"].toLong()}, one["residueNum"].toInt(), one["poolId"].toInt() == topPool});
    }
    showBest();
}

void Fishing::showBest() {
    for (int i = 0; i < places; ++i) {
        const std::string name = fmt::format("reward_item_{}", i + 1);
        // Places without a prize are hidden, and prizes beyond the fifth are not shown. With 2 of
        // 5 left the note reads "2/5"; at 0 the icon turns grey.
        ui.show(name, i < int(best_.size()));
        if (i >= int(best_.size())) continue;
        const Best& best = best_[std::size_t(i)];
        ui.icon(name, best,
                {.note = fmt::format("{}/{}", best.left, best.count),
                 .grey = best.left == 0,
                 .glow = best.top,
                 .name = true});
    }
}

DrawPrice Fishing::price(int casts) const {
    // Ten casts cost ten times the single price: 30 gold each makes 300. The cast widens the
    // number before it is multiplied.
    return {.cost = {Thing::item(Cost::gold), (long long)cost_ * casts}};
}

void Fishing::cast(int casts) {
    const auto keep = [](const Value& reply) { won(rewardsFrom(reply["rewardItem"])); };
    const auto failed = [this](const Refusal& refusal) {
        // For this code the prizes are set to none left without asking again; other refusals fetch
        // everything anew.
        if (refusal.code != noneLeft) return renew();
        for (Best& best : best_) best.left = 0;
        showBest();
    };
    draws_.draw(
        request::fish, {{"t", casts}},
        {.keep = keep,
         .then = [=, this](const Value& reply) { pull(reply, casts); },
         .failed = failed,
         .doubtful = [this] { renew(); }},
        [this] { return period_.isOn(); }, price(casts));
}

void Fishing::pull(const Value& reply, int casts) {
    loadBest(reply["items"]);
    // The draw may have been started from the last unveiling, which has to go before the next one
    // opens.
    if (shown_) shown_->close();
    List<Brought> caught;
    for (const Reward& thing : rewardsFrom(reply["rewardItem"])) {
        // poolId runs parallel to the rewards, and the size of caught is the index of the present
        // one: the third reward reads entry 2. The push therefore has to stay after this line.
        const bool top = reply["poolId"][int(caught.size())].toInt() == topPool;
        if (top && thing.kind == ITEM_TYPE::wuxue) broadcast().announce(Broadcast::Luck::Book, thing);
        caught.push_back({thing});
    }
    Unveiling::Options options{.things = caught, .background = "luck/lake"};
    options.again = {{tr(casts == 1 ? "@castOnce" : "@castTen"), price(casts), [=, this] { cast(casts); }}};
    shown_ = open<Unveiling>(std::move(options));
}
