#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Gift/GiftPage.h"
#include "net/requests/Activity.h"
#include "ui/ActivityPeriod.h"

namespace {

// For the days on which the player has come while the activity runs.
class LoginGifts : public GiftPage {
public:
    LoginGifts(Size size, const Json& gifts)
        : GiftPage(size, {request::loginGiftStatus, request::takeLoginGift, "day"}), days_(gifts["listObj"]) {
        showHeader(" ", " ");  // it keeps its room until the servers have answered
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

    const Json days_;  // what each brings
};

const HubPageRegistration loginGifts{
    HubPageId::LoginGifts,
    {.requests = {{request::loginGifts}}, .build = pageBuilder<LoginGifts>(), .keepsReplies = true}};

}  // namespace
