#include "game/Gift/StepGifts.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "net/requests/Welfare.h"
#include "ui/RewardView.h"

struct StepGiftKind {
    RewardLayerMgrType popup;
    const char* title;
    const Request &list, &take;
    const char* key;  // of the step in the request
    Badge badge;
    const char *full, *bags;  // where the reply tells of the bags; the servers of the first days never look
    const char *closeGuide, *takeGuide;
    std::vector<StepGift> (*read)(const Value& reply);
};

namespace {

constexpr std::size_t mostThings = 4;

bool isAmong(const Value& list, int step) {
    return std::ranges::any_of(list, [step](const Value& one) { return one.toInt() == step; });
}

std::vector<StepGift> signIns(const Value& reply) {
    const int today = reply["1"].toInt(), days = int(reply["4"].size());
    std::vector<StepGift> gifts;
    for (const Value& row : reply["4"]) {
        const int day = int(gifts.size()) + 1;
        const bool taken = day < today || reply["3"].toBool();
        StepGift gift{.state = day > today ? StepGift::Ahead
                               : taken     ? StepGift::Taken
                                           : StepGift::Waiting,
                      .step = day,
                      .title = day < days ? fmt::format("{}{}{}", tr("@CheckInNo"), day, tr("@Day"))
                                          : fmt::format("{}{}{}", tr("@CheckIn"), day - 1, tr("@CheckInDays")),
                      .things = rewardsFrom(row["item"])};
        // Of five or more the third is no longer part of the gift.
        if (gift.things.size() > mostThings) gift.things.erase(gift.things.begin() + 2);
        gifts.push_back(std::move(gift));
    }
    return gifts;
}

StepGift reached(const Value& row, int step, int now, const Value& taken) {
    return {.state = step > now             ? StepGift::Ahead
                     : isAmong(taken, step) ? StepGift::Taken
                                            : StepGift::Waiting,
            .step = step,
            .things = rewardsFrom(row["item"])};
}

std::vector<StepGift> firstDays(const Value& reply) {
    std::vector<StepGift> gifts;
    for (const Value& row : reply["3"]) {
        gifts.push_back(reached(row, row["day"].toInt(), reply["1"].toInt(), reply["2"]));
        gifts.back().title = fmt::format("{}{}{}", tr("@DI"), gifts.back().step, tr("@Day"));
        gifts.back().shines = true;
    }
    return gifts;
}

std::vector<StepGift> levels(const Value& reply) {
    std::vector<StepGift> gifts;
    for (const Value& row : reply["3"]) {
        gifts.push_back(reached(row, row["level"].toInt(), player().level(), reply["1"]));
        gifts.back().title = tr("@BetRewardReceive", gifts.back().step);
    }
    return gifts;
}

using enum RewardLayerMgrType;

const StepGiftKind kinds[] = {
    {dailyLogin, "@CheckInReward", request::dailySignIn, request::takeDailyGift, "day", Badge::SignIn, "2", "5",
     "qiandao_page_close_btn", "qiandao_page_lingqu_btn", signIns},
    {kaifuReward, "@NewServerReward", request::openingGifts, request::takeOpeningGift, "day", Badge::OpeningGift, "",
     "", "kaifulibao_page_close_btn", "kaifulibao_page_lingqu_btn", firstDays},
    {levelReward, "@LevelReward", request::levelGifts, request::takeLevelGift, "lv", Badge::LevelGift, "2", "4",
     "dengjilibao_page_close_btn", "kaifulibao_page_lingqu_btn", levels},
};

// What the player wants to see first: what he can take, else what comes next. Of the days of signing in it is today.
int foremost(const std::vector<StepGift>& gifts, bool today) {
    const auto place = [&](const auto& gift) { return gift == gifts.end() ? 0 : int(gift - gifts.begin()); };
    const auto isIn = [](StepGift::State state) {
        return [state](const StepGift& gift) { return gift.state == state; };
    };
    const auto ahead = std::ranges::find_if(gifts, isIn(StepGift::Ahead));
    if (today) return std::max(0, int(ahead - gifts.begin()) - 1);
    auto first = gifts.end();
    for (auto gift = gifts.begin(); gift != gifts.end(); ++gift)
        if (gift->state == StepGift::Waiting && (first == gifts.end() || gift->step < first->step)) first = gift;
    return place(first == gifts.end() ? ahead : first);
}

void bind(Ui& row, const StepGift& gift) {
    row.text("index", gift.title);
    row.get<RewardView>("rewards").set(gift.things, [shines = gift.shines](const Reward& one) {
        return shines && one.quality() == 5 && (one.kind == ITEM_TYPE::xiake || one.kind == ITEM_TYPE::zhuangbei);
    });
    row.show("rewardBtn", gift.state != StepGift::Taken);
    row.enable("rewardBtn", gift.state == StepGift::Waiting);
    row.show("tag_has_get", gift.state == StepGift::Taken);
}

}  // namespace

StepGifts::StepGifts(Options options) : Popup({.layout = "gift/steps", .closers = {"tag_close"}}), kind_(options.kind) {
    ui.text("titleLabel", tr(kind_.title));
    load(options.reply);
    list_.open(ui["listView"], {.rows = [this] { return gifts_; },
                                .layout = "gift/step_row",
                                .bind = bind,
                                .touch = {{"rewardBtn", [this](const StepGift& gift) { take(gift); }}}});
    const int first = foremost(gifts_, kind_.popup == dailyLogin);
    if (!gifts_.empty()) list_.show(int(gifts_.size()) - 1, false);
    list_.show(first, false);  // so it is the topmost one
    if (Ui* row = list_.rowUi(first)) guide(kind_.takeGuide, (*row)["rewardBtn"]);
    guide(kind_.closeGuide, "tag_close");
}

void StepGifts::load(const Value& reply) {
    gifts_ = kind_.read(reply);
    room_.load(reply[kind_.full], reply[kind_.bags]);
}

void StepGifts::take(const StepGift& gift) {
    if (!room_.enough()) return;
    const bool last = std::ranges::none_of(
        gifts_, [&](const StepGift& other) { return other.step != gift.step && other.state != StepGift::Taken; });
    const auto waiting = std::ranges::count(gifts_, StepGift::Waiting, &StepGift::state);
    const auto taken = [badge = kind_.badge, last, waiting](const Value&) {
        player().setBadge(badge, waiting - 1);
        if (badge == Badge::LevelGift && last) player().endOffer(badge);
    };
    const auto show = [this, step = gift.step] {
        for (StepGift& one : gifts_)
            if (one.step == step) one.state = StepGift::Taken;
        list_.refresh();
    };
    const auto look = [this] {
        send(kind_.list, {}, {.then = [this](const Value& reply) {
                 load(reply);
                 list_.refresh();
             }});
    };
    claim(*this, kind_.take, {{kind_.key, gift.step}},
          {.things = gift.things, .taken = taken, .show = show, .doubtful = look});
}

void addStepGifts(Navigator& navigator) {
    for (const StepGiftKind& kind : kinds)
        navigator.add(kind.popup, {.build = [&kind](const Value&, const std::vector<Value>& replies) {
                          return std::make_unique<StepGifts>(StepGifts::Options{kind, replies[0]});
                      }});
}
