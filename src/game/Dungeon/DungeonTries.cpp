/*
 * Offers one more dungeon try for gold through the general dialog for buying tries.
 * `confirmBuyingDungeonTry` reads the current counts, builds the question from them and passes on
 * a function that makes the request. The reply is loaded into `dungeons()`, and the caller's
 * handler is then there to update its view.
 */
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

// Returns a copy, so the question and the limits in the dialog rest on the same counts even if the
// data changes while it is open.
Dungeons::Tries triesOf(const DungeonTryPurchaseOptions& options) {
    return options.dungeonKind == EliteDungeon      ? dungeons().eliteTries()
           : options.dungeonKind == ActivityDungeon ? dungeons().activityDungeon(options.activityDungeonId).tries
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
    // Without a known limit the text stops here. With a limit of 4 and 1 bought, the runs below
    // say that 3 more can be bought at this VIP level.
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

void confirmBuyingDungeonTry(Scope& owner, const DungeonTryPurchaseOptions& options) {
    const Dungeons::Tries tries = triesOf(options);
    // True bodies are exempt: their tries can be bought while some are left.
    if (options.dungeonKind != TrueBodyDungeon && tries.remaining > 0) return showToast(messageText(TriesLeftMessage));
    const auto updateModels = [page = options.dungeonKind, activity = options.activityDungeonId](const Json& reply) {
        dungeons().loadPurchase(page, activity, reply);
    };
    // A lost reply may hide a purchase that went through, so the caller is told in that case too.
    // The handlers capture copies, because `options` belongs to the caller and the reply comes
    // later.
    const ReplyHandlers handlers{.updateModels = updateModels,
                                 .then = [onDone = options.onTriesMayHaveChanged](const Json&) { onDone(); },
                                 .onLostReply = options.onTriesMayHaveChanged};
    const auto buy = [handlers, page = options.dungeonKind, activity = options.activityDungeonId](int) {
        // Elite dungeons have a request type of their own. The other two kinds share one and
        // differ in `aid`, which is the activity's id or the fixed id for true bodies.
        if (page == EliteDungeon) return Request{request::buyEliteDungeonTries, {}, handlers};
        const int kind = page == ActivityDungeon ? activity : trueBodiesId;
        return Request{request::buyActivityDungeonTries, {{"aid", kind}}, handlers};
    };
    // The count is cut off at 0 in case more were bought than the limit allows: a limit of 3 with
    // 4 bought gives 0, not -1.
    confirmBuyingTries(owner,
                       {.questionInsteadOfCount = purchaseQuestion(tries, options.dungeonName),
                        .price = {.basePrice = tries.nextPurchaseGold},
                        .purchasableCount = tries.maxDailyPurchasesIfKnown
                                                ? std::max(*tries.maxDailyPurchasesIfKnown - tries.purchasedToday, 0)
                                                : ExtraTries::unlimited,
                        .soldOutMessage = messageText(NoMoreTriesMessage),
                        .requirement = Requirement::none(),
                        .buyRequest = buy});
}
