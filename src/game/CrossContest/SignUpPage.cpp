#include "game/CrossContest/SignUpPage.h"

#include "data/Texts.h"
#include "game/CrossContest/Bracket.h"
#include "game/CrossContest/CrossContest.h"
#include "net/requests/Contest.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

SignUpPage::SignUpPage(Size size) : Page(size, "kuafu/sign_up") {
    ui.text("kuafu_title", crossContest().title());
    ui.show("Apply", false);
    list_.open(ui["rank_listView"],
               {.rows = [this] { return best_; },
                .layout = playerRow,
                .bind = [](Ui& row, const PlayerRow& one) { ::show(row, one, lookInRanks(one)); }});
    onTap("Apply", [this] { signed_ ? arrange() : offer(); });
    renew();
}

void SignUpPage::renew() {
    fetch(*this, request::crossSignedUp, {}, [this](const Value& reply) { show(reply); });
    const auto then = [this](const Value& reply) {
        best_ = playersFrom(reply["result"]);
        if (best_.size() > Bracket::places) best_.resize(Bracket::places);
        place_ = reply["rank"].toInt();
        list_.refresh();
        showState();
    };
    fetch(*this, {request::crossRanks, {{"type", 1}}, {.then = then, .quiet = true}}, [] {});
}

void SignUpPage::show(const Value& reply) {
    signed_ = reply["sign"].toInt() == 1;
    ui.show("Apply");
    ui.text("Apply", tr(signed_ ? "@PlayRotation" : "@baoming"));
    showState();
}

std::string SignUpPage::rule() const {
    return place_ > 0 ? tr("@KuafuMaySign", Bracket::places, place_) : tr("@KuafuNotSigned");
}

void SignUpPage::showState() {
    ui.text("stateLabel", signed_ ? tr("@KuafuSigned") : rule());
}

// He stands in the list, with those whom he sends.
void SignUpPage::arrange() {
    arrangeDefence(*this, [this] { renew(); });
}

void SignUpPage::offer() {
    open<Ask>({.text = tr("@KuafuSignUp"),
               .answers = {{tr("@PlayRotation"), [this] { arrange(); }}, {tr("@baoming"), [this] { signUp(); }}},
               .close = Ask::CloseButton::Plain,
               .title = tr("@baoming")});
}

void SignUpPage::signUp() {
    const auto then = [this](const Value& reply) {
        show(reply);
        toast(tr("@baoming") + tr(signed_ ? "@SuccessLabel" : "@FailedLabel"));
    };
    // He may have lost his place, or it may have counted all the same.
    const auto look = [this] { renew(); };
    send(request::crossSignUp, {}, {.then = then, .failed = [=](const Refusal&) { look(); }, .doubtful = look});
}
