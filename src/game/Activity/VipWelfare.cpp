#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Activity/OfferPage.h"
#include "game/Gift/Claim.h"
#include "game/Recharge/VipPrivileges.h"
#include "net/requests/Shop.h"

namespace {

const SomeRows someVipLevels{"data_viplevel_viplevel", {"arr_type2", "arr_item2", "arr_num2"}};

constexpr int claimable = 2;

// Each VIP level has a gift for every day.
class VipWelfarePage : public OfferPage {
public:
    VipWelfarePage(Size size, const Value& reply)
        : OfferPage(size, {"@VipWelfare", "scene/lake", "activity/vip_gift"}) {
        ui.text("wayBtn", tr("@SeePrivileges"));
        onTap("wayBtn", [this] {
            openOnce<VipPrivileges>({.level = state_["curVipLevel"].toInt(),
                                     .exp = state_["curExp"].toLong(),
                                     .full = state_["curExpLimit"].toLong()});
        });
        onTap("takeBtn", [this] { take(); });
        load(reply);
    }

    void renew() override {
        fetch(*this, request::vipDailyGift, {}, [this](const Value& reply) { load(reply); });
    }

private:
    void load(const Value& reply) {
        state_ = reply;
        const int level = reply["curVipLevel"].toInt();
        ui.text("infoLabel", tr("@VipDailyGift", level));
        things_.clear();
        for (const Value& row : table("data_viplevel_viplevel").rows())
            if (row["vip"].toInt() == level) things_ = rewardsOf(row, {"arr_type2", "arr_item2", "arr_num2"});
        show(things_, things_.empty() ? Gift::Away : reply["isGet"].toInt() == claimable ? Gift::Waiting : Gift::Taken);
    }

    void take() {
        claim(*this, request::takeVipDailyGift, {},
              {.told = [things = things_](const Value& reply) { return timesRate(things, reply); },
               .show = [this](const Value&) { show(things_, Gift::Taken); },
               .doubtful = [this] { renew(); },
               .title = tr("@huodejl")});
    }

    Value state_;
    List<Reward> things_;
};

const ActivityPage vipWelfare{nbActivityShowType::VipFuli,
                              {.fetch = {{request::vipDailyGift}}, .build = makePage<VipWelfarePage>()}};

}  // namespace
