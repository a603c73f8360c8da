#include "game/Shop/ShopScene.h"

#include "game/Core/Navigator.h"
#include "game/Recharge/RechargeBox.h"
#include "game/Shop/HeroPreview.h"
#include "game/Shop/ItemShop.h"
#include "game/Shop/RecruitPage.h"
#include "game/Shop/VipPacks.h"
#include "net/requests/Shop.h"
#include "ui/Badges.h"

namespace {

List<PageEntry> shopPages() {
    return {{"@recruiting", {}, makePage<RecruitPage>()},
            shopTab("@goods", itemShop()),
            {"@vipPacks", {{request::vipPacks}}, makePage<VipPacks>()}};
}

}  // namespace

ShopScene::ShopScene(int page, const List<Value>& replies) : BaseScene({.content = "shop/shop"}) {
    pages(shopPages(), page, replies);
    showBadges(*this, ui, {{"tab1", {Badge::Recruiting}, BadgeLook::Number}});
    onTap("tag_preview", [this] { openOnce<HeroPreview>(); });
    onTap("payBtn", [this] { open<RechargeBox>(); });
}

void addShop(Navigator& navigator) {
    const auto fetch = [](const Value& page) { return firstOf(shopPages(), page).fetch; };
    const auto build = [](const Value& page, const List<Value>& replies) {
        return std::make_unique<ShopScene>(page.toInt(), replies);
    };
    navigator.add(GAME_STATE::STATE_SHOP, {.rules = {OPENCHECK_TYPE::ZhaoMu_XiaKe}, .fetch = fetch, .build = build});
}
