#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Gift/GiftPage.h"
#include "net/requests/Activity.h"
#include "ui/ActivityCountdown.h"

namespace {

// Lists gifts for the days on which the player has logged in during the activity.
class LoginGiftsPage : public GiftPage {
public:
    LoginGiftsPage(Size size, const Json& gifts)
        : GiftPage(size, {request::loginGiftStatus, request::claimLoginGift, "day"}), itemsByDay_(gifts["listObj"]) {
        // An empty header keeps its space until the reply arrives.
        showHeader(" ", " ");
        refetch();
    }

private:
    List<Gift> loadGifts(const Json& status) override {
        const int loginDays = status["days"].toInt();
        const Json period = status["activeTime"];
        showHeader(tr("@DaysCome", loginDays), tr("@ActivityTime", dateText(period[0]), dateText(period[1])));
        List<Gift> gifts;
        for (const auto& [key, items] : itemsByDay_.entries()) {
            const int day = int(Json(key.toString()).toLong());
            gifts.push_back({.state = status["hasGet"].containsNumber(day) ? Gift::Claimed
                                      : day <= loginDays                   ? Gift::Claimable
                                                                           : Gift::NotReached,
                             .giftId = day,
                             .title = fmt::format("{}{}{}", tr("@LoginDayNo"), day, tr("@LoginReward")),
                             .items = itemStacksFrom(items)});
        }
        std::ranges::sort(gifts, {}, &Gift::giftId);
        return gifts;
    }

    // There is one list of items for each day.
    const Json itemsByDay_;
};

const HubPageRegistrar loginGifts{
    HubPageId::LoginGifts,
    {.requests = {{request::loginGifts}}, .build = pageBuilder<LoginGiftsPage>(), .keepsReplies = true}};

}  // namespace
