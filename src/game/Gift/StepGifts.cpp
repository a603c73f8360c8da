/*
 * Builds one popup that serves three lists of gifts, with a table row supplying the requests,
 * texts, guide names and reader that differ. A reply goes through `load`, where the row's reader
 * turns it into gifts with a state, and from there into the list. Opening picks the row to start
 * at from those states. Claiming sends the gift's id under the row's key, and once that succeeds
 * the badge is updated. A renewal fetches the list again and passes through the same `load`.
 */
#include "game/Gift/StepGifts.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "net/requests/Welfare.h"
#include "ui/RewardView.h"
#include "ui/Sections.h"

// Stands outside the unnamed namespace because the header declares the same type for its `kind_`
// reference.
struct StepGiftKind {
    RewardLayerMgrType popup;
    const char* title;
    const Request &list, &take;
    const char* key;  // of the step in the request
    Badge badge;
    const char* fullBags;  // where the reply tells them; the servers of the first days never look
    const char *closeGuide, *takeGuide;
    List<Gift> (*read)(const Value& reply);
};

namespace {

constexpr std::size_t mostThings = 4;

// Rows have no day of their own, so their order gives it. The test for later days comes first, so
// `reply["3"]` decides only about today: with today 3 and that flag false, days 1 and 2 are taken,
// 3 waits and 4 is ahead.
List<Gift> signIns(const Value& reply) {
    const int today = reply["1"].toInt(), days = int(reply["4"].size());
    List<Gift> gifts;
    for (const Value& row : reply["4"]) {
        const int day = int(gifts.size()) + 1;
        const bool taken = day < today || reply["3"].toBool();
        Gift gift{.state = day > today ? Gift::Ahead
                           : taken     ? Gift::Taken
                                       : Gift::Waiting,
                  .id = day,
                  .title = day < days ? fmt::format("{}{}{}", tr("@CheckInNo"), day, tr("@Day"))
                                      : fmt::format("{}{}{}", tr("@CheckIn"), day - 1, tr("@CheckInDays")),
                  .things = rewardsFrom(row["item"])};
        // Of five or more the third is no longer part of the gift.
        if (gift.things.size() > mostThings) gift.things.erase(gift.things.begin() + 2);
        gifts.push_back(std::move(gift));
    }
    return gifts;
}

// A step not yet reached is ahead even if `taken` holds it. At level 10 with 5 taken, 5 is Taken,
// 10 is Waiting and 15 is Ahead. The title stays empty for the caller to set.
Gift reached(const Value& row, int step, int now, const Value& taken) {
    return {.state = step > now          ? Gift::Ahead
                     : taken.holds(step) ? Gift::Taken
                                         : Gift::Waiting,
            .id = step,
            .things = rewardsFrom(row["item"])};
}

bool isBest(const Reward& one) {
    return one.quality() == 5 && (one.kind == ITEM_TYPE::xiake || one.kind == ITEM_TYPE::zhuangbei);
}

List<Gift> firstDays(const Value& reply) {
    List<Gift> gifts;
    for (const Value& row : reply["3"]) {
        gifts.push_back(reached(row, row["day"].toInt(), reply["1"].toInt(), reply["2"]));
        gifts.back().title = fmt::format("{}{}{}", tr("@DI"), gifts.back().id, tr("@Day"));
        gifts.back().shines = isBest;
    }
    return gifts;
}

// Progress comes from the player's own level here, not from the reply, whose "1" holds the steps
// already taken.
List<Gift> levels(const Value& reply) {
    List<Gift> gifts;
    for (const Value& row : reply["3"]) {
        gifts.push_back(reached(row, row["level"].toInt(), player().level(), reply["1"]));
        gifts.back().title = tr("@BetRewardReceive", gifts.back().id);
    }
    return gifts;
}

using enum RewardLayerMgrType;

const StepGiftKind kinds[] = {
    {dailyLogin, "@CheckInReward", request::dailySignIn, request::takeDailyGift, "day", Badge::SignIn, "5",
     "qiandao_page_close_btn", "qiandao_page_lingqu_btn", signIns},
    {kaifuReward, "@NewServerReward", request::openingGifts, request::takeOpeningGift, "day", Badge::OpeningGift, "",
     "kaifulibao_page_close_btn", "kaifulibao_page_lingqu_btn", firstDays},
    {levelReward, "@LevelReward", request::levelGifts, request::takeLevelGift, "lv", Badge::LevelGift, "4",
     "dengjilibao_page_close_btn", "kaifulibao_page_lingqu_btn", levels},
};

// What the player wants to see first: what he can take, else what comes next. Of the days of signing in it is today.
int foremost(const List<Gift>& gifts, bool today) {
    // Without a gift ahead this is the end, so today becomes the last row. With today 3 of 7, the
    // first one ahead has index 3, which gives index 2. The `max` keeps an empty list at 0.
    const auto ahead = std::ranges::find(gifts, Gift::Ahead, &Gift::state);
    if (today) return std::max(0, int(ahead - gifts.begin()) - 1);
    auto first = gifts.end();
    for (auto gift = gifts.begin(); gift != gifts.end(); ++gift)
        if (gift->state == Gift::Waiting && (first == gifts.end() || gift->id < first->id)) first = gift;
    if (first == gifts.end()) first = ahead;
    return first == gifts.end() ? 0 : int(first - gifts.begin());
}

}  // namespace

StepGifts::StepGifts(Options options)
    : Popup({.layout = "gift/steps", .size = tallPopup(), .closers = {"tag_close"}}), kind_(options.kind) {
    ui.text("titleLabel", tr(kind_.title));
    gifts_.open(ui["listView"], {.take = [this](const Gift& gift, Claim how) { take(gift, std::move(how)); },
                                 .renew = [this] { renew(); }});
    // Must precede `foremost`, which reads the states that `load` sets.
    load(options.reply);
    const int first = foremost(gifts_.all(), kind_.popup == dailyLogin);
    gifts_.begin(first);
    if (Ui* row = gifts_.rowUi(first)) guide(kind_.takeGuide, (*row)["rewardBtn"]);
    guide(kind_.closeGuide, "tag_close");
}

void StepGifts::renew() {
    fetch(*this, kind_.list, {}, [this](const Value& reply) { load(reply); });
}

void StepGifts::load(const Value& reply) {
    // A kind with an empty `fullBags` skips this and keeps the report as it was.
    if (*kind_.fullBags) fullBags_.load(reply[kind_.fullBags], reply["2"]);
    gifts_.set(kind_.read(reply));
}

void StepGifts::take(const Gift& gift, Claim how) {
    const auto isLeft = [id = gift.id](const Gift& other) { return other.id != id && other.state != Gift::Taken; };
    // Gifts still ahead count as left, so the offer for levels ends only when all others are
    // taken.
    const bool last = std::ranges::none_of(gifts_.all(), isLeft);
    how.full = fullBags_;
    // Badge, `last` and the count are copied before the request goes out. The count still includes
    // this gift, hence the minus one: 3 waiting become 2.
    how.taken = [badge = kind_.badge, last, waiting = gifts_.waiting()](const Value&) {
        player().setBadge(badge, waiting - 1);
        if (badge == Badge::LevelGift && last) player().endOffer(badge);
    };
    claim(*this, kind_.take, {{kind_.key, gift.id}}, std::move(how));
}

void addStepGifts(Navigator& navigator) {
    // The builders and the popups keep references to these rows, which is sound because `kinds`
    // lives as long as the program.
    for (const StepGiftKind& kind : kinds)
        navigator.add(kind.popup, {.build = [&kind](const Value&, const List<Value>& replies) {
                          return std::make_unique<StepGifts>(StepGifts::Options{kind, replies[0]});
                      }});
}
