#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Gift/GiftPage.h"
#include "net/requests/Activity.h"
#include "ui/ActivityPeriod.h"

namespace {

// Lists gifts for the days on which the player has logged in during the activity.
class LoginGifts : public GiftPage {
public:
    LoginGifts(Size size, const Json& gifts)
        : GiftPage(size, {request::loginGiftStatus, request::takeLoginGift, "day"}), days_(gifts["listObj"]) {
        // An empty header keeps its space until the reply arrives.
        showHeader(" ", " ");
        refetch();
    }

private:
    List<Gift> readGifts(const Json& status) override {
        const int come = status["days"].toInt();
        const Json period = status["activeTime"];
        showHeader(tr("@DaysCome", come), tr("@ActivityTime", dateText(period[0]), dateText(period[1])));
        List<Gift> gifts;
        for (const auto& [key, things] : days_.entries()) {
            const int day = int(Json(key.toString()).toLong());
            gifts.push_back({.state = status["hasGet"].containsNumber(day) ? Gift::Taken
                                      : day <= come                        ? Gift::Claimable
                                                                           : Gift::NotReached,
                             .giftId = day,
                             .title = fmt::format("{}{}{}", tr("@LoginDayNo"), day, tr("@LoginReward")),
                             .items = itemStacksFrom(things)});
        }
        std::ranges::sort(gifts, {}, &Gift::giftId);
        return gifts;
    }

    // There is one list of items for each day.
    const Json days_;
};

const HubPageRegistration loginGifts{
    HubPageId::LoginGifts,
    {.requests = {{request::loginGifts}}, .build = pageBuilder<LoginGifts>(), .keepsReplies = true}};

}  // namespace
