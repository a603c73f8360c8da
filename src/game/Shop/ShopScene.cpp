#include "game/Shop/ShopScene.h"

#include "game/Core/Navigator.h"
#include "game/Recharge/RechargeBox.h"
#include "game/Shop/HeroPreview.h"
#include "game/Shop/ItemShop.h"
#include "game/Shop/RecruitPage.h"
#include "game/Shop/VipPacks.h"

ShopScene::ShopScene(int page) : BaseScene({.content = "shop/shop", .background = "shop/street"}) {
    PageRoom& room = pages({{"@recruiting", {}, makePage<RecruitPage>()},
                            {"@goods", {}, makePage<ShopPage>(itemShop())},
                            {"@vipPacks", {}, makePage<VipPacks>()}},
                           page);
    onTap("tag_preview", [this] { openOnce<HeroPreview>(); });
    onTap("payBtn", [this, &room] {
        const auto changed = [&room] {
            if (room.page()) room.page()->renew();
        };
        open<RechargeBox>({.changed = changed});
    });
}

void addShop(Navigator& navigator) {
    navigator.add(GAME_STATE::STATE_SHOP,
                  {.rules = {OPENCHECK_TYPE::ZhaoMu_XiaKe}, .build = [](const Value& page, const auto&) {
                       return std::make_unique<ShopScene>(std::max(1, page.toInt()));
                   }});
}
