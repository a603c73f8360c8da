#include "ui/CostView.h"

#include "data/Notices.h"
#include "data/Player.h"
#include "data/Reward.h"
#include "engine/Text.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Screen.h"

namespace {

constexpr float gap = 32, leastGap = 6, countHeight = 24;
constexpr long long wan = 10'000, plenty = 10 * wan, most = wan * wan * wan;

// Who has plenty needs no decimals, and sees what it takes.
std::string heldText(const Cost& cost) {
    const long long held = cost.held();
    return countText(held >= plenty && held / 2 > cost.needed ? held / wan * wan : held);
}

}  // namespace

long long Cost::held() const {
    return !isMoney() ? told : id == gold ? player().gold() : player().silver();
}

CostView::CostView(float icon) : Widget({0, icon + countHeight}), icon_(icon) {
    setAnchor({0.5f, 0.5f});
    on(NoticeKey::CommonUpdate_Label_Gold, [this] { show(); });
    on(NoticeKey::CommonUpdate_Label_Silver, [this] { show(); });
}

void CostView::set(List<Cost> costs) {
    costs_ = std::move(costs);
    show();
}

void CostView::show() {
    removeChildren();
    const float all = float(costs_.size());
    const float each = size().width > 0 ? std::min(icon_ + gap, size().width / all) : icon_ + gap;
    const float side = std::min(icon_, each - leastGap);  // many of them get smaller
    float x = (size().width - each * (all - 1)) / 2;
    for (const Cost& cost : costs_) {
        auto& icon = make<ItemIcon>(side);
        icon.setPosition({x, size().height - icon_ / 2});
        icon.show(cost);
        onTap(icon, [cost] { showInfo(cost, {.held = cost.held()}); }, {.sound = sfx::confirm});
        auto& count = make<Text>(
            cost.isMoney() ? countText(cost.needed) : fmt::format("{}/{}", heldText(cost), countText(cost.needed)),
            TextStyle{.size = 19,
                      .color = palette(cost.missing() ? "bad" : "good"),
                      .width = each - 2,
                      .wrap = false,
                      .align = Align::Center,
                      .fit = Fit::Shrink});
        if (count.cut()) count.setText(countText(cost.needed));  // its colour tells whether there is enough
        if (count.cut() && cost.needed > wan)
            count.setText(shortCountText((std::min(cost.needed, most) + wan - 1) / wan * wan));
        count.place({.at = Point{x, size().height - icon_ - countHeight / 2}, .anchor = Point{0.5f, 0.5f}});
        x += each;
    }
}
