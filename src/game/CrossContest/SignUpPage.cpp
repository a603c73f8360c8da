/*
 * Shows the leading players of the selection and lets the player sign up, or edit the defence once
 * signed up. A refetch sends two independent requests, one for the sign-up state and one for the
 * ranking, and their replies may come in either order. Each stores its part in the members and
 * then rewrites the shared label from both parts. Signing up goes through a question first, and
 * its reply takes the same path as the fetched state.
 */
#include "game/CrossContest/SignUpPage.h"

#include "data/Texts.h"
#include "game/CrossContest/Bracket.h"
#include "game/CrossContest/CrossContest.h"
#include "net/requests/Contest.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

SignUpPage::SignUpPage(Size size) : Page(size, "kuafu/sign_up") {
    ui.setText("kuafu_title", crossContest().title());
    // The button's text and action depend on isSignedUp_, so it stays hidden until
    // loadAndShowIsSignedUp has run for the first time.
    ui.setVisible("Apply", false);
    topPlayerRows_.attachTo(ui["rank_listView"], {.records = [this] { return selectionTopPlayers_; },
                                                  .layout = contestantRowLayout,
                                                  .fillRow =
                                                      [](Ui& row, const Contestant& one) {
                                                          ::fillContestantRow(row, one,
                                                                              crossContestRowOptionsWithMedal(one));
                                                      }});
    onTap("Apply", [this] {
        // The flag is read at the tap, so one handler serves both states and need not be replaced
        // after a sign-up.
        if (isSignedUp_)
            editDefence();
        else
            confirmSignUp();
    });
    refetch();
}

void SignUpPage::refetch() {
    fetchUntilSuccessful(*this, request::crossContestSignUpState, {},
                         [this](const Json& reply) { loadAndShowIsSignedUp(reply); });
    const auto then = [this](const Json& reply) {
        selectionTopPlayers_ = contestantsFrom(reply["result"]);
        // The size is checked first because resize would also lengthen a short list, adding blank
        // contestants as rows.
        if (selectionTopPlayers_.size() > Bracket::slotCount) selectionTopPlayers_.resize(Bracket::slotCount);
        // The player's own position comes from its own field, so it is known even if the player is
        // not among the rows kept above.
        ownSelectionPosition_ = reply["rank"].toInt();
        topPlayerRows_.refresh();
        refreshSignUpLabel();
    };
    fetchUntilSuccessful(*this, {request::crossContestRanking, {{"type", 1}}, {.then = then, .isBackground = true}},
                         [] {});
}

// Both the state request and the sign-up request end here, so both replies must carry "sign". Any
// value but 1 counts as not signed up.
void SignUpPage::loadAndShowIsSignedUp(const Json& reply) {
    isSignedUp_ = reply["sign"].toInt() == 1;
    ui.setVisible("Apply");
    ui.setText("Apply", tr(isSignedUp_ ? "@PlayRotation" : "@baoming"));
    refreshSignUpLabel();
}

std::string SignUpPage::signUpRequirementText() const {
    // Position 5 puts the slot count and 5 into the text. The two are not compared here, and
    // position 0 leads to the other text.
    return ownSelectionPosition_ > 0 ? tr("@KuafuMaySign", Bracket::slotCount, ownSelectionPosition_)
                                     : tr("@KuafuNotSigned");
}

void SignUpPage::refreshSignUpLabel() {
    ui.setText("stateLabel", isSignedUp_ ? tr("@KuafuSigned") : signUpRequirementText());
}

// The list also shows the player with the chosen heroes, so it is fetched again.
void SignUpPage::editDefence() {
    openDefenceEditor(*this, [this] { refetch(); });
}

void SignUpPage::confirmSignUp() {
    open<QuestionPopup>(
        {.text = tr("@KuafuSignUp"),
         .answers = {{tr("@PlayRotation"), [this] { editDefence(); }}, {tr("@baoming"), [this] { sendSignUp(); }}},
         .closeButton = QuestionPopup::CloseButton::OnlyCloses,
         .title = tr("@baoming")});
}

void SignUpPage::sendSignUp() {
    const auto then = [this](const Json& reply) {
        // This must come before the toast, which reads the isSignedUp_ that it sets. A reply can
        // arrive normally and still report failure, when "sign" is not 1.
        loadAndShowIsSignedUp(reply);
        showToast(tr("@baoming") + tr(isSignedUp_ ? "@SuccessLabel" : "@FailedLabel"));
    };
    // After a refusal the player may have lost the position, and without a reply the sign-up may have succeeded.
    const auto refetchState = [this] { refetch(); };
    send(request::signUpForCrossContest, {},
         {.then = then, .onFailure = [=](const RequestError&) { refetchState(); }, .onLostReply = refetchState});
}
