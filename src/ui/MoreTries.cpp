/*
 * Sells further tries: sellTries checks the needs, open asks for a yes or for a count, and buy
 * sends the request. When the player confirms, the price for that count is checked, and the needs
 * once more. The handlers hold a copy of `tries` but only a reference to `asking`, which must
 * still exist when they run.
 */
#include "ui/MoreTries.h"

#include "data/Texts.h"
#include "engine/Element.h"
#include "ui/Ask.h"
#include "ui/CountBox.h"
#include "ui/Paying.h"
#include "ui/Toast.h"

namespace {

constexpr int mostAtOnce = 999;

void buy(Scope& asking, const MoreTries& tries, int count, const Ref<Popup>& box) {
    Question question = tries.buy(count);
    Answer& answer = question.answer;
    answer.then = [box, then = std::move(answer.then)](const Value& reply) {
        if (box) box->close();
        if (then) then(reply);
    };
    // `failed` is copied, not moved, since the answer still needs it for a plain refusal, which
    // leaves the popup open. It also stands in where nobody handles the doubtful case.
    answer.doubtful = [box, doubtful = std::move(answer.doubtful), failed = answer.failed] {
        if (box) box->close();  // they may have been bought all the same
        if (doubtful)
            doubtful();
        else if (failed)
            failed({.why = Refusal::Cut});
    };
    send(asking, question.request, std::move(question.values), std::move(answer));
}

void open(Scope& asking, const MoreTries& tries) {
    // The handler is made before the popup that it closes, so both share a slot that is filled
    // when the popup opens.
    const auto box = std::make_shared<Ref<Popup>>();
    const std::function<void(int)> confirmed = asking.guard([=, &asking](int count) {
        if (tries.left == 0) return toast(tries.noneLeft);
        if (!mayPay(tries.price.together(count))) return;
        tries.needs.check(asking.guard([=, &asking] { buy(asking, tries, count, *box); }));
    });
    if (!tries.text.pieces.empty()) {
        *box = openPopup<Ask>(
            {.text = tries.text, .answers = {{tr("@quxiao")}, {tr("@queding"), [confirmed] { confirmed(1); }, false}}});
        return;
    }
    if (tries.left == 0) return toast(tr("@NotEnough"));
    // The -1 of endless tries cannot serve as a limit, so 999 takes its place.
    const bool endless = tries.left == MoreTries::endless;
    *box = openPopup<CountBox>({.title = tries.name,
                                .text = {tr("@SelectBuyNumber", tries.name),
                                         {endless ? "" : "\n" + tr("@TriesForSale", tries.left), palette("note")}},
                                .most = endless ? mostAtOnce : tries.left,
                                .full = tr("@MaxBuyNumber"),
                                .price = tries.price,
                                .done = confirmed,
                                .closes = false});
}

}  // namespace

void sellTries(Scope& asking, const MoreTries& tries) {
    tries.needs.check(asking.guard([=, &asking] { open(asking, tries); }));
}
