/*
 * Prices a batch of further tries, each dearer than the last, and lets the player pick the batch
 * size in a popup. The popup's cost text and its refusal both use the same sum, so what is shown
 * is what the gold is checked against.
 */
#include "game/Contest/MoreTries.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "ui/CountBox.h"
#include "ui/Toast.h"

namespace {

constexpr int mostAtOnce = 999;

long long upTo(long long number) {  // 0 + 1 + 2 … before that one
    return number * (number - 1) / 2;
}

}  // namespace

long long MoreTries::cost(int count) const {
    // With price 10, rise 5 and 2 already bought, 3 more cost 3 * 10 + (10 - 1) * 5 = 75, which is
    // 20 + 25 + 30.
    return (long long)count * price + (upTo(bought + count) - upTo(bought)) * rise;
}

void offerTries(const MoreTries& tries, std::function<void(int count)> done) {
    if (tries.left == 0) return toast(tr("@NotEnough"));
    const auto costText = [tries](int count) {
        // Holds its own copy of the tries, because the popup can outlast the caller's reference.
        return Words{Piece::image("coin/gold"), {fmt::format(" {}", tries.cost(count)), palette("gold")}};
    };
    const auto refuse = [tries](int count) {
        return player().gold() < tries.cost(count) ? errorText(tries.tooPoor) : "";
    };
    const bool endless = tries.left == MoreTries::endless;
    openPopup(std::make_unique<CountBox>(
        CountBox::Options{.title = tries.name,
                          .text = {tr("@SelectBuyNumber", tries.name),
                                   {endless ? "" : "\n" + tr("@TriesForSale", tries.left), palette("note")}},
                          .most = endless ? mostAtOnce : tries.left,
                          .full = tr("@MaxBuyNumber"),
                          .cost = costText,
                          .refuse = refuse,
                          .done = std::move(done)}));
}
