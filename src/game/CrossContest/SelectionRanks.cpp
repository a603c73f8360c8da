/*
 * Shows the players with the most points, the player's own points and rank, and, on a tap, another
 * player's line-up. The constructor connects the list to best_ and then calls renew, whose reply
 * fills best_ and redraws the rows. The board stays hidden until that reply has come.
 */
#include "game/CrossContest/SelectionRanks.h"

#include "data/Texts.h"
#include "game/CrossContest/CrossContest.h"
#include "game/CrossContest/CrossPrizes.h"
#include "game/LineUp/OtherLineUp.h"
#include "net/requests/Contest.h"

SelectionRanks::SelectionRanks(Size size) : Page(size, "kuafu/ranks") {
    list_.open(ui["rank_listView"], {.rows = [this] { return best_; },
                                     .layout = playerRow,
                                     .bind =
                                         [](Ui& row, const PlayerRow& one) {
                                             PlayerLook look = lookInRanks(one);
                                             // The button text is set here only for other players,
                                             // so the player's own row keeps what lookInRanks
                                             // returned.
                                             if (!one.self) look.action = tr("@chakanzhenrong");
                                             ::show(row, one, look);
                                             row.picture("actionBtn", "button/jade");
                                         },
                                     .touch = {{"actionBtn", [this](const PlayerRow& one) { look(one); }}}});
    onTap("reward_show_btn", [this] { open<PrizesBox>(selectionPrizes()); });
    ui.show("board", false);
    renew();
}

void SelectionRanks::renew() {
    const auto then = [this](const Value& reply) {
        // The list reads best_ through its rows function, so best_ must be replaced before
        // refresh.
        best_ = playersFrom(reply["result"]);
        ui.show("board");
        list_.refresh();
        ui.text("dangqianjf_num", reply["point"].toString("0"));
        ui.text("CurrentRanking_num", reply["rank"].toString("0"));
    };
    fetch(*this, request::crossRanks, {{"type", 1}}, then);
}

void SelectionRanks::look(const PlayerRow& one) {
    // The box is built from the reply, so nothing opens before the server has answered.
    const auto then = [this](const Value& reply) { openOnce<OtherLineUp>({LineUp(reply)}); };
    send(request::crossLineUp, {{"targetAcc", one.account}, {"targetIdx", one.serverId}}, {.then = then});
}
