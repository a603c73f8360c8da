/*
 * Offers something for gold in a popup and runs `onAccepted` only after the checks have passed
 * again. Time goes by while the popup is open, so gold and requirement are looked at once more on
 * confirmation. If the owner is gone by then, `onlyWhileAlive` drops the step.
 */
#include "ui/GoldOffer.h"

#include "data/Texts.h"
#include "engine/Palette.h"
#include "ui/Overlay.h"
#include "ui/QuestionPopup.h"
#include "ui/Spending.h"

namespace {

// Puts the price into a line above the text.
RichString textWithPrice(int goldPrice, const RichString& text) {
    // A price of 20 gives the cost label, a coin, " 20" in gold and a line break.
    RichString result{
        tr("@Cost") + " ", TextRun::image("coin/gold"), {fmt::format(" {}", goldPrice), paletteColor("gold")}, "\n"};
    result.runs.insert(result.runs.end(), text.runs.begin(), text.runs.end());
    return result;
}

}  // namespace

void offerPurchase(const Scope& owner, GoldOffer offer) {
    const Requirement requirement = offer.requirement;
    const auto buyIfAffordable = owner.onlyWhileAlive([=] {
        // The gold is checked before the requirement, which may have to ask the server.
        if (checkAffordable({.basePrice = offer.goldPrice, .onlyServerChecksFunds = offer.onlyServerChecksFunds},
                            offer.shortageMessageOverride))
            requirement.checkThenCall(offer.onAccepted);
    });
    requirement.checkThenCall(owner.onlyWhileAlive([=] {
        openPopup<QuestionPopup>({.text = textWithPrice(offer.goldPrice, offer.questionWithoutPrice),
                                  .closesAt = offer.closesAt,
                                  .onConfirmed = buyIfAffordable,
                                  .title = offer.title});
    }));
}
