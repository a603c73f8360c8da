/*
 * Shows what the guild offers as a list of rows and sends the touches on them to the servers.
 * Replies with the whole list go through load, which updates the guild's funds and the player's
 * contribution and builds all_ anew; bind then draws the rows from these. take and give split
 * their answer in two: keep books the new amounts, then changes the one entry and redraws. Since
 * load throws the old entries away, late replies find theirs by id through of.
 */
#include "game/Guild/WelfareBox.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Reward.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Player/Gains.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Countdown.h"
#include "ui/Paying.h"
#include "ui/RewardView.h"
#include "ui/RichText.h"
#include "ui/Toast.h"

namespace {

using enum GUILD_FULI_OPEN_TYPE;

constexpr int weekly = int(GUILD_FULIITEM_TYPE::weekly);
constexpr int noContribution = 2900014, noFunds = 2900015;
constexpr double betweenLooks = 5;

// Fills the marks from left to right, one value each: "+%s and +%s" with 3 and 5 becomes "+3 and
// +5". Values that find no mark are dropped, and marks without a value stay in the text.
std::string filled(std::string text, const List<Value>& values) {
    for (const Value& value : values)
        if (const std::size_t at = text.find("%s"); at != text.npos) text.replace(at, 2, value.toString());
    return text;
}

int levelFor(int id) {
    return table("data_union_fuli_union_fuli").find(id)["level"].toInt();
}

}  // namespace

WelfareBox::WelfareBox(const Options& options) : Popup({.layout = "guild/welfare"}) {
    rows_.open(ui["listView"], {.rows = [this] { return all_; },
                                .layout = "guild/welfare_row",
                                .bind = [this](Ui& row, const Welfare& one) { bind(row, one); },
                                .touch = {{"takeBtn", [this](const Welfare& one) { take(one); }},
                                          {"openBtn", [this](const Welfare& one) { give(one); }}}});
    load(options.reply);
    Question question = askGuild(request::guildWelfare);
    question.answer.then = [this](const Value& reply) {  // a feast may begin while they wait for it here
        // Once nothing is left to be opened, these replies are ignored and the rows stay as they
        // are.
        if (std::ranges::count(all_, notOpen, &Welfare::state) > 0) load(reply);
    };
    poll(*this, betweenLooks, question);
}

void WelfareBox::load(const Value& reply) {
    // Funds and contribution go in before the refresh, because bind greys the buttons by them.
    ownGuild().set({.funds = reply["unionCurrentMoney"]});
    purse().set(Currency::Contribution, reply["lastContribute"]);
    all_.clear();
    // isGet is 0 for what has been taken already, and leftTime counts from now.
    for (const Value& one : reply["welfList"])
        all_.push_back(
            {one, one["isGet"].toInt() == 0, GUILD_FULI_OPEN_TYPE(one["isOpen"].toInt()), Moment::in(one["leftTime"])});
    rows_.refresh();
}

// An answer got lost, and what was asked for may have been done.
void WelfareBox::renew() {
    fetch(*this, request::guildWelfare, {}, [this](const Value& reply) { load(reply); });
}

Price WelfareBox::costOf(const Welfare& one) {
    return {Currency::Contribution, one.told["costNum"].toLong()};
}

bool WelfareBox::lacksFunds(const Welfare& one) {
    // costNum has two payers: costOf reads it as the player's contribution, while here it is
    // measured against the guild's funds.
    return one.told["costNum"].toLong() > ownGuild().funds();
}

bool WelfareBox::lacksLevel(const Welfare& one) {
    const int id = one.told["id"].toInt();
    const int level = id == weekly ? player().level() : ownGuild().level();  // 0: it was not told
    // A level that was not told counts as enough, so it greys no button.
    return level > 0 && level < levelFor(id);
}

// The id must belong to an entry of all_, as the find is dereferenced at once. The reference holds
// until the next load.
WelfareBox::Welfare& WelfareBox::of(int id) {
    return *std::ranges::find_if(all_, [=](const Welfare& one) { return one.told["id"].toInt() == id; });
}

void WelfareBox::bind(Ui& row, const Welfare& one) {
    const int id = one.told["id"].toInt();
    const Value texts = table("data_union_fuli_union_fuli").find(id);
    row.text("titleLabel", texts["title"].toString());
    row.get<RichText>("contentLabel")
        .setWords(markup(filled(texts["content"].toString(), {one.told["addPhy"], one.told["addRes"]})));
    row.get<RichText>("needLabel").setWords(markup(texts["need"].toString()));
    row.get<RichText>("costLabel").setWords(markup(texts["cost"].toString()));
    // For the three states known here, a row gets exactly one of takeBtn, openBtn or a text in
    // stateLabel.
    row.show("takeBtn", one.state == hasOpen && !one.taken);
    row.show("openBtn", one.state == notOpen && ownGuild().leads());
    const bool low = lacksLevel(one);
    row["takeBtn"].setGrey(low || (id == weekly && !costOf(one).payable()));  // a touch still asks, or says why
    row["openBtn"].setGrey(low || lacksFunds(one));
    row.text("stateLabel", one.state == hasEnd                           ? tr("@FeastIsOver")
                           : one.state == notOpen && !ownGuild().leads() ? tr("@ChaToBeUnlock")
                           : one.state == hasOpen && one.taken           ? tr("@WasTaken")
                                                                         : "");
    // The weekly gift can be open too, but it gets no countdown.
    const bool runs = one.state == hasOpen && id != weekly;
    row.show("restLabel", runs);
    // The same row may be bound again after a refresh, so its former countdown has to end before
    // another may start.
    stopCountdown(row["restLabel"]);
    const auto then = [=, this](const Value& reply) {
        // isOver is 0 when the feast has ended. Otherwise the clock gets at least 3 seconds: a
        // leftTime of 1 becomes 3, which keeps the servers from being asked again at once.
        const bool over = reply["isOver"].toInt() == 0;
        of(id).state = over ? hasEnd : hasOpen;
        of(id).until = Moment::in(over ? 0 : std::max(3, reply["leftTime"].toInt()));
        rows_.refresh();
    };
    if (runs)
        countDown(row["restLabel"], one.until, Question{request::guildActivityTime, {{"id", id}}, {.then = then}},
                  {.style = TimeStyle::Minutes, .text = tr("@bbqtimeremain")});
    // The opening time comes in minutes of the day: 1230 gives 20:30. A missing value reads as -1,
    // and below 0 means that no automatic opening is set.
    const int opens = one.told["autoTime"].toInt(-1);
    row.show("autoRow", one.told["canSetup"].toInt() == 1);
    row.text("autoLabel", opens < 0 ? tr("@contentcancelAuto") : fmt::format("{:02}:{:02}", opens / 60, opens % 60),
             palette(opens < 0 ? "bad" : "good"));
}

void WelfareBox::take(const Welfare& one) {
    const int id = one.told["id"].toInt();
    // A feast costs the player nothing, hence the empty price.
    const Price price = id == weekly ? costOf(one) : Price();
    if (!mayPay(price, errorText(noContribution))) return;
    const auto keep = [price](const Value& reply) {
        // A gift in the reply is the contribution now left and replaces the old amount; without it
        // the price is subtracted here. Doing both would charge twice.
        reply.has("gift") ? purse().set(Currency::Contribution, reply["gift"]) : price.take();
        won(rewardsFrom(reply["rewardList"]));
    };
    const auto then = [=, this](const Value& reply) {
        // The entry is looked up now, not when the button was touched, because a poll may have
        // rebuilt all_ meanwhile.
        of(id).taken = true;
        rows_.refresh();
        showRewards(rewardsFrom(reply["rewardList"]));
    };
    send(request::takeGuildReward, {{"id", id}}, {.keep = keep, .then = then, .doubtful = [this] { renew(); }});
}

void WelfareBox::give(const Welfare& one) {
    const int id = one.told["id"].toInt();
    // Both checks read what was last loaded, so a refusal for lack of funds sends nothing.
    if (lacksFunds(one)) {
        if (lacksLevel(one)) toast(tr("@FeastNeedsHall", levelFor(id)));  // else he would save up for nothing
        return toast(errorText(noFunds));
    }
    const auto keep = [](const Value& reply) { ownGuild().set({.funds = reply["unionCurrentMoney"]}); };
    const auto then = [=, this](const Value& reply) {
        Welfare& feast = of(id);
        feast.state = hasOpen;
        // bind offers takeBtn for an open feast that is not taken, so a mark left from before
        // would hide it.
        feast.taken = false;
        feast.until = Moment::in(reply["surplusTime"]);
        rows_.refresh();
    };
    send(request::openGuildActivity, {{"id", id}}, {.keep = keep, .then = then, .doubtful = [this] { renew(); }});
}

void visitWelfare(Scope& asking) {
    const Question question = askGuild(request::guildWelfare);
    // The question's own handlers are kept and just then is replaced, so the box opens with a
    // reply in hand and never shows an empty list first.
    Answer answer = question.answer;
    answer.then = [](const Value& reply) { openPopup<WelfareBox>({reply}); };
    send(asking, question.request, question.values, answer);
}
