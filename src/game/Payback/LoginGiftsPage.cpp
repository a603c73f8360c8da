#include "game/Payback/LoginGiftsPage.h"

#include "data/Texts.h"
#include "net/requests/Activity.h"

namespace {

bool isAmong(const Value& days, int day) {
    return std::ranges::any_of(days, [day](const Value& one) { return one.toInt() == day; });
}

}  // namespace

LoginGiftsPage::LoginGiftsPage(Size size, const Value& gifts)
    : Page(size, "payback/login_gifts"), days_(gifts["listObj"]) {
    const auto take = [this](const Gift& gift, Claim how) {
        claim(*this, request::takeLoginGift, {{"day", gift.id}}, std::move(how));
    };
    gifts_.open(ui["listView"], {.take = take, .renew = [this] { renew(); }});
    renew();
}

void LoginGiftsPage::renew() {
    fetch(*this, request::loginGiftStatus, {}, [this](const Value& reply) { show(reply); });
}

void LoginGiftsPage::show(const Value& reply) {
    const int come = reply["days"].toInt();
    ui.text("daysLabel", tr("@DaysCome", come));
    const Value period = reply["activeTime"];
    ui.text("periodLabel", tr("@ActivityTime", period[0].toString(), period[1].toString()));
    std::vector<Gift> gifts;
    for (const auto& [key, things] : days_.entries()) {
        const int day = int(Value(key.toString()).toLong());
        gifts.push_back({.state = isAmong(reply["hasGet"], day) ? Gift::Taken
                                  : day <= come                 ? Gift::Waiting
                                                                : Gift::Ahead,
                         .id = day,
                         .title = fmt::format("{}{}{}", tr("@LoginDayNo"), day, tr("@LoginReward")),
                         .things = rewardsFrom(things)});
    }
    std::ranges::sort(gifts, {}, &Gift::id);
    gifts_.set(std::move(gifts));
    if (!std::exchange(shown_, true)) gifts_.begin(gifts_.firstWaiting());
}
