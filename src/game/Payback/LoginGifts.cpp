#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Gift/GiftPage.h"
#include "net/requests/Activity.h"
#include "ui/Period.h"

namespace {

// For the days on which the player has come while the activity runs.
class LoginGifts : public GiftPage {
public:
    LoginGifts(Size size, const Value& gifts)
        : GiftPage(size, {request::loginGiftStatus, request::takeLoginGift, "day"}), days_(gifts["listObj"]) {
        showHead(" ", " ");  // it keeps its room until the servers have answered
        renew();
    }

private:
    List<Gift> read(const Value& status) override {
        const int come = status["days"].toInt();
        const Value period = status["activeTime"];
        showHead(tr("@DaysCome", come), tr("@ActivityTime", dateText(period[0]), dateText(period[1])));
        List<Gift> gifts;
        for (const auto& [key, things] : days_.entries()) {
            const int day = int(Value(key.toString()).toLong());
            gifts.push_back({.state = status["hasGet"].holds(day) ? Gift::Taken
                                      : day <= come               ? Gift::Waiting
                                                                  : Gift::Ahead,
                             .id = day,
                             .title = fmt::format("{}{}{}", tr("@LoginDayNo"), day, tr("@LoginReward")),
                             .things = rewardsFrom(things)});
        }
        std::ranges::sort(gifts, {}, &Gift::id);
        return gifts;
    }

    const Value days_;  // what each brings
};

const ActivityPage loginGifts{nbActivityShowType::LeijiLogin,
                              {.fetch = {{request::loginGifts}}, .build = makePage<LoginGifts>(), .once = true}};

}  // namespace
