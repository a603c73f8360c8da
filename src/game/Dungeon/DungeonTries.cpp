#include "game/Dungeon/DungeonTries.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Palette.h"
#include "game/Owned/Growth.h"
#include "net/requests/Campaign.h"
#include "ui/ExtraTries.h"
#include "ui/Toast.h"

namespace {

using enum DungeonKind;

// Rows of the table of messages.
enum { NoMoreTriesMessage = 5, TriesLeftMessage };

Dungeons::Tries triesOf(const DungeonTryPurchase& offer) {
    return offer.dungeonKind == EliteDungeon      ? dungeons().eliteTries()
           : offer.dungeonKind == ActivityDungeon ? dungeons().activityDungeon(offer.activityDungeonId).tries
                                                  : dungeons().trueBodyTries();
}

RichString purchaseQuestion(const Dungeons::Tries& tries, const std::string& name) {
    const AdaptiveColor good = paletteColor("good"), gold = paletteColor("gold");
    RichString text{tr("@IsCost") + " ",
                    TextRun::image("coin/gold"),
                    {fmt::format(" {} ", tries.nextPurchaseGold), gold},
                    tr("@BuyOne") + "\n",
                    {name, gold},
                    " " + tr("@AttackNumber") + "\n",
                    tr("@AlreadyBuy") + " ",
                    {std::to_string(tries.purchasedToday), good},
                    " " + tr("@Next")};
    if (!tries.maxDailyPurchasesIfKnown) return text;
    const TextRun limitRuns[] = {
        "\n" + tr("@YouAre") + " ",
        TextRun::image(fmt::format("vip?w=76&h=32&level={}", player().vipLevel())),
        " " + tr("@UserBuy") + " ",
        {std::to_string(std::max(*tries.maxDailyPurchasesIfKnown - tries.purchasedToday, 0)), good},
        " " + tr("@Next")};
    text.runs.insert(text.runs.end(), std::begin(limitRuns), std::end(limitRuns));
    return text;
}

}  // namespace

void confirmBuyingDungeonTry(Scope& owner, const DungeonTryPurchase& offer) {
    const Dungeons::Tries tries = triesOf(offer);
    if (offer.dungeonKind != TrueBodyDungeon && tries.remaining > 0) return showToast(messageText(TriesLeftMessage));
    const auto updateModels = [page = offer.dungeonKind, activity = offer.activityDungeonId](const Json& reply) {
        dungeons().loadPurchase(page, activity, reply);
    };
    const ReplyHandlers handlers{.updateModels = updateModels,
                                 .then = [onDone = offer.onTriesMayHaveChanged](const Json&) { onDone(); },
                                 .onLostReply = offer.onTriesMayHaveChanged};
    const auto buy = [handlers, page = offer.dungeonKind, activity = offer.activityDungeonId](int) {
        if (page == EliteDungeon) return Request{request::buyEliteDungeonTries, {}, handlers};
        const int kind = page == ActivityDungeon ? activity : trueBodiesId;
        return Request{request::buyActivityDungeonTries, {{"aid", kind}}, handlers};
    };
    confirmBuyingTries(owner,
                       {.questionInsteadOfCount = purchaseQuestion(tries, offer.dungeonName),
                        .price = {.basePrice = tries.nextPurchaseGold},
                        .purchasableCount = tries.maxDailyPurchasesIfKnown
                                                ? std::max(*tries.maxDailyPurchasesIfKnown - tries.purchasedToday, 0)
                                                : ExtraTries::unlimited,
                        .soldOutMessage = messageText(NoMoreTriesMessage),
                        .requirement = Requirement::none(),
                        .buyRequest = buy});
}
