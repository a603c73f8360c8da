/*
 * Shows who attacked the player, with the totals of defences won and lost, and offers revenge from
 * each row that has none yet. Data is fetched on entry and on `renew`; the reply fills
 * `attackers_`, from which the row list takes its rows. The same box also leads to the editor of
 * the defence.
 */
#include "game/CrossContest/AttacksBox.h"

#include "data/Texts.h"
#include "game/CrossContest/CrossContest.h"
#include "net/requests/Contest.h"

namespace {

enum { Won = 1, Lost };  // how a revenge went

void bind(Ui& row, const PlayerRow& one) {
    PlayerLook look = lookOf(one);
    const int revenge = one.told["revengen"].toInt();
    if (revenge == Won || revenge == Lost)
        look.note = tr("@kuafuChallengeLabel") + tr(revenge == Won ? "@SuccessLabel" : "@FailedLabel");
    else
        look.action = tr("@kuafuChallengeLabel");
    ::show(row, one, look);
}

}  // namespace

AttacksBox::AttacksBox(const Options& options) : Popup({.layout = "kuafu/attacks", .closers = {"tag_close"}}) {
    list_.open(ui["listView"], {.rows = [this] { return attackers_; },
                                .layout = playerRow,
                                .bind = bind,
                                .touch = {{"actionBtn", [this, tries = options.tries](const PlayerRow& one) {
                                               challenge(*this, one, CrossFight::Revenge, tries(), [this] { renew(); });
                                           }}}});
    onTap("defend_form_btn", [this] { arrangeDefence(*this); });
}

void AttacksBox::onEnter() {
    Popup::onEnter();
    renew();
}

void AttacksBox::renew() {
    const auto count = [](const char* what, const Value& number) {
        return fmt::format("{}：{}{}", tr(what), number.toInt(), tr("@chang"));
    };
    // The reply comes after `renew` has returned, so `count` is captured by copy and not by
    // reference.
    const auto then = [=, this](const Value& reply) {
        attackers_ = playersFrom(reply["info"]);
        // The list reads `attackers_` through its callback, so it must be refreshed after the
        // assignment.
        list_.refresh();
        ui.text("defend_success_times", count("@defendSuccess", reply["winNum"]));
        ui.text("defend_failed_times", count("@defendFailed", reply["loseNum"]));
        ui.show("nobodyLabel", attackers_.empty());
    };
    fetch(*this, request::crossAttacks, {}, then);
}
