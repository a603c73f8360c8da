#include "game/CrossContest/SelectionPage.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Heart.h"
#include "game/CrossContest/AttacksBox.h"
#include "game/CrossContest/CrossContest.h"
#include "net/requests/Contest.h"
#include "ui/Countdown.h"
#include "ui/MoreTries.h"
#include "ui/Period.h"
#include "ui/Toast.h"

namespace {

enum { FreeTries = 1, PriceOfOne, Rise, MostBought };  // lines of the table
constexpr int mostTries = 9999;                        // that anybody would believe
enum { NoGold = 1, NoMore, Bought };                   // answers to a purchase

}  // namespace

SelectionPage::SelectionPage(Size size) : Page(size, "kuafu/selection") {
    list_.open(ui["xuanba_listView"], {.rows = [this] { return opponents_; },
                                       .layout = playerRow,
                                       .bind =
                                           [](Ui& row, const PlayerRow& one) {
                                               PlayerLook look = lookOf(one);
                                               if (!one.self) look.action = tr("@Challenge");
                                               ::show(row, one, look);
                                           },
                                       .touch = {{"actionBtn",
                                                  [this](const PlayerRow& one) {
                                                      challenge(*this, one, CrossFight::FromList, tries(),
                                                                [this] { renew(); });
                                                  }}},
                                       .place = "xuanba_list"});
    onTap("defend_info_Btn", [this] { open<AttacksBox>({.tries = [this] { return tries(); }}); });
    onTap("buy_times_btn", [this] { offerMore(); });
    onTap("refresh_countdown", [this] {
        const auto doubtful = [this] { renew(); };  // there may be others now
        send(request::redrawCrossOpponents, {},
             {.then = [this](const Value& reply) { show(reply); }, .doubtful = doubtful});
    });
    ui.show("board", false);
    renew();
}

void SelectionPage::renew() {
    fetch(*this, request::crossRanks, {{"type", 0}}, [this](const Value& reply) { show(reply); });
}

void SelectionPage::show(const Value& reply) {
    ui.show("board");
    opponents_ = playersFrom(reply["result"]);
    fought_ = std::clamp(reply["battleNumber"].toInt(), 0, mostTries);
    bought_ = std::clamp(reply["buyNumber"].toInt(), 0, mostTries);
    list_.refresh();
    ui.text("jifen_num", reply["point"].toString("0"));
    ui.text("rank_num", reply["rank"].toString("0"));
    ui.text("time_num", std::to_string(tries()));

    // The servers decide whether it is time.
    const Moment next(dateOf(reply["battleRefresh"]));
    const auto ready = [this] { ui.text("refreshLabel", tr("@ShuaXinDuiShou")); };
    next.over() ? ready()
                : countDown(ui["refreshLabel"], next, ready,
                            {.style = TimeStyle::Minutes, .text = tr("@ShuaXinDuiShou") + " #v1#"});
}

int SelectionPage::tries() const {
    return crossConstant(FreeTries)["value"].toInt() + bought_ - fought_;
}

void SelectionPage::offerMore() {
    const Price price{.first = crossConstant(PriceOfOne)["value"].toInt(),
                      .rise = crossConstant(Rise)["value"].toInt(),
                      .bought = bought_};
    const auto buy = [=, this](int count) {
        const auto keep = [cost = price.together(count)](const Value& reply) {
            if (reply["result"].toInt() == Bought) cost.take();
        };
        const auto then = [=, this](const Value& reply) {
            const int result = reply["result"].toInt();
            if (result == Bought) bought_ += count;
            ui.text("time_num", std::to_string(tries()));
            if (result == NoGold) {
                heart().askForPlayer();
                toast(errorText(1602));
            } else if (result == NoMore) {
                renew();
                toast(errorText(1500706));
            }
        };
        const auto failed = [this](const Refusal&) { renew(); };
        return Question{request::buyCrossTries, {{"number", count}}, {.keep = keep, .then = then, .failed = failed}};
    };
    sellTries(*this, {.name = tr("@kuafuChallegeTimes"),
                      .price = price,
                      .left = std::max(0, crossConstant(MostBought)["value"].toInt() - bought_),
                      .needs = Needs::nothing(),
                      .buy = buy});
}
