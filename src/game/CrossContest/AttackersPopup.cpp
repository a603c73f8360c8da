/*
 * Fills a popup with the players who attacked and with the counts of defences won and lost.
 * Entering the active scene fetches the list again, and the reply replaces the records that the
 * row list reads through its callback. A tap on a row's button leads to a revenge fight, whose
 * popup is also given a way to fetch this list anew.
 */
#include "game/CrossContest/AttackersPopup.h"

#include "data/Texts.h"
#include "game/CrossContest/CrossContest.h"
#include "net/requests/Contest.h"

namespace {

// The result of the player's revenge, in the key `revengen`.
enum { Won = 1, Lost };

void fillRow(Ui& row, const Contestant& attacker) {
    ContestantRowOptions options = crossContestRowOptions(attacker);
    const int revenge = attacker.record["revengen"].toInt();
    // A revenge that has been fought shows its result as a note. Any other value, zero included,
    // leaves the button for a fight.
    if (revenge == Won || revenge == Lost)
        options.noteBelowButton = tr("@kuafuChallengeLabel") + tr(revenge == Won ? "@SuccessLabel" : "@FailedLabel");
    else
        options.actionTitle = tr("@kuafuChallengeLabel");
    ::fillContestantRow(row, attacker, options);
}

}  // namespace

AttackersPopup::AttackersPopup(const Options& options)
    : Popup({.layout = "kuafu/attacks", .closeButtonNames = {"tag_close"}}) {
    list_.attachTo(ui["listView"],
                   {.records = [this] { return attackers_; },
                    .layout = contestantRowLayout,
                    .fillRow = fillRow,
                    .onPartTap = {{"actionBtn", [this, tries = options.remainingFightsToday](const Contestant& one) {
                                       // The remaining fights are asked for at the tap, not when
                                       // the popup is built, because they can change in between.
                                       openOpponentPopup(*this, one, CrossFightKind::Revenge, tries(),
                                                         [this] { refetch(); });
                                   }}}});
    onTap("defend_form_btn", [this] { openDefenceEditor(*this); });
}

void AttackersPopup::onEnterActiveScene() {
    Popup::onEnterActiveScene();
    refetch();
}

void AttackersPopup::refetch() {
    const auto count = [](const char* titleKey, const Json& number) {
        return fmt::format("{}：{}{}", tr(titleKey), number.toInt(), tr("@chang"));
    };
    const auto then = [=, this](const Json& reply) {
        attackers_ = contestantsFrom(reply["info"]);
        list_.refresh();
        ui.setText("defend_success_times", count("@defendSuccess", reply["winNum"]));
        ui.setText("defend_failed_times", count("@defendFailed", reply["loseNum"]));
        ui.setVisible("nobodyLabel", attackers_.empty());
    };
    fetchUntilSuccessful(*this, request::receivedCrossContestAttacks, {}, then);
}
