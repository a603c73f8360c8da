#include "game/Shop/ShopScene.h"

#include "game/Core/Navigator.h"
#include "game/Recharge/RechargePopup.h"
#include "game/Shop/InnShop.h"
#include "game/Shop/RecruitPage.h"
#include "game/Shop/RecruitableHeroesPopup.h"
#include "game/Shop/VipPacksPage.h"
#include "net/requests/Shop.h"
#include "ui/Badges.h"

namespace {

List<PageEntry> shopPages() {
    return {{"@recruiting", {}, pageBuilder<RecruitPage>()},
            shopTabEntry("@goods", innShopConfig()),
            {"@vipPacks", {{request::vipPacks}}, pageBuilder<VipPacksPage>()}};
}

}  // namespace

ShopScene::ShopScene(int pageNumber, const List<Json>& replies) : BaseScene({.contentLayout = "shop/shop"}) {
    addPages(shopPages(), pageNumber, replies);
    bindBadges(*this, ui, {{"tab1", {Badge::Recruiting}, BadgeStyle::Number}});
    onTap("tag_preview", [this] { findOrOpen<RecruitableHeroesPopup>(); });
    onTap("payBtn", [this] { open<RechargePopup>(); });
}

void registerShopScreen(Navigator& navigator) {
    const auto fetch = [](const Json& page) { return nearestPageEntry(shopPages(), page).requests; };
    const auto build = [](const Json& page, const List<Json>& replies) {
        return std::make_unique<ShopScene>(page.toInt(), replies);
    };
    navigator.add(ScreenId::ShopScreen,
                  {.sufficientFeatures = {Feature::Recruiting}, .requests = fetch, .build = build});
}
