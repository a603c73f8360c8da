/*
 * Shows the ranking of the selection with the player's own points and position, and opens the
 * line-up of a contestant on request. It sends the same request as the list of opponents, but with
 * type 1 instead of 0. Each reply replaces the whole ranking.
 */
#include "game/CrossContest/SelectionRankingPage.h"

#include "data/Texts.h"
#include "game/CrossContest/CrossContest.h"
#include "game/CrossContest/CrossPrizes.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "net/requests/Contest.h"

SelectionRankingPage::SelectionRankingPage(Size size) : Page(size, "kuafu/ranks") {
    list_.attachTo(ui["rank_listView"],
                   {.records = [this] { return ranking_; },
                    .layout = contestantRowLayout,
                    .fillRow =
                        [](Ui& row, const Contestant& one) {
                            ContestantRowOptions options = crossContestRowOptionsWithMedal(one);
                            // The player's own row does not get this title, which belongs to the
                            // button that asks for a line-up.
                            if (!one.isSelf) options.actionTitle = tr("@chakanzhenrong");
                            ::fillContestantRow(row, one, options);
                            row.setPicture("actionBtn", "button/jade");
                        },
                    .onPartTap = {{"actionBtn", [this](const Contestant& one) { openLineUpPopup(one); }}}});
    onTap("reward_show_btn", [this] { open<PrizesPopup>(selectionPrizeOptions()); });
    ui.setVisible("board", false);
    refetch();
}

void SelectionRankingPage::refetch() {
    const auto then = [this](const Json& reply) {
        // This must precede the refresh below, because the list reads ranking_ through its records
        // function.
        ranking_ = contestantsFrom(reply["result"]);
        ui.setVisible("board");
        list_.refresh();
        ui.setText("dangqianjf_num", reply["point"].toString("0"));
        ui.setText("CurrentRanking_num", reply["rank"].toString("0"));
    };
    fetchUntilSuccessful(*this, request::crossContestRanking, {{"type", 1}}, then);
}

void SelectionRankingPage::openLineUpPopup(const Contestant& contestant) {
    // The popup is built from the line-up in the reply, so nothing opens until that arrives.
    const auto then = [this](const Json& reply) { findOrOpen<OtherLineUpPopup>(LineUp(reply)); };
    send(request::crossContestLineUp, {{"targetAcc", contestant.account}, {"targetIdx", contestant.serverIdIfSent}},
         {.then = then});
}
