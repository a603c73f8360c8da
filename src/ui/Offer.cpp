/*
 * Sells one thing for gold: the needs are checked, a popup names the price, and after a yes the
 * gold and once more the needs are checked before `buy` runs.
 */
#include "ui/Offer.h"

#include "data/Texts.h"
#include "ui/Ask.h"
#include "ui/Overlay.h"
#include "ui/Paying.h"

namespace {

// It stands first, in a line of its own.
Words withPrice(int cost, const Words& text) {
    Words all{tr("@Cost") + " ", Piece::image("coin/gold"), {fmt::format(" {}", cost), palette("gold")}, "\n"};
    all.pieces.insert(all.pieces.end(), text.pieces.begin(), text.pieces.end());
    return all;
}

}  // namespace

void offer(const Scope& asking, Offer one) {
    const Needs needs = one.needs;
    const auto pay = asking.guard([=] {
        // Gold comes first, so that needs which ask the servers are not checked in vain.
        if (mayPay({.first = one.cost, .unjudged = one.unjudged}, errorText(one.tooPoor))) needs.check(one.buy);
    });
    needs.check(asking.guard([=] {
        openPopup<Ask>({.text = withPrice(one.cost, one.text), .until = one.until, .yes = pay, .title = one.title});
    }));
}
