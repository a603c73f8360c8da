#include "game/Dungeon/DungeonTries.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/LayoutElement.h"
#include "game/Owned/Growth.h"
#include "net/requests/Campaign.h"
#include "ui/ExtraTries.h"
#include "ui/Toast.h"

namespace {

using enum DungeonKind;

// Rows of the table of messages.
enum { NoMoreToday = 5, SomeAreLeft };
// The server's id for all true body dungeons together.
constexpr int trueBodies = 7;

Dungeons::Tries triesOf(const DungeonTryOffer& one) {
    return one.page == EliteDungeon      ? dungeons().eliteTries()
           : one.page == ActivityDungeon ? dungeons().activity(one.activityId).tries
                                         : dungeons().trueBodyTries();
}

RichString question(const Dungeons::Tries& tries, const std::string& name) {
    const AdaptiveColor good = paletteColor("good"), gold = paletteColor("gold");
    RichString words{tr("@IsCost") + " ",
                     TextRun::image("coin/gold"),
                     {fmt::format(" {} ", tries.nextCostGold), gold},
                     tr("@BuyOne") + "\n",
                     {name, gold},
                     " " + tr("@AttackNumber") + "\n",
                     tr("@AlreadyBuy") + " ",
                     {std::to_string(tries.bought), good},
                     " " + tr("@Next")};
    if (tries.maxPurchases < 0) return words;
    const TextRun more[] = {"\n" + tr("@YouAre") + " ",
                            TextRun::image(fmt::format("vip?w=76&h=32&level={}", player().vipLevel())),
                            " " + tr("@UserBuy") + " ",
                            {std::to_string(std::max(tries.maxPurchases - tries.bought, 0)), good},
                            " " + tr("@Next")};
    words.runs.insert(words.runs.end(), std::begin(more), std::end(more));
    return words;
}

}  // namespace

void offerDungeonTry(Scope& owner, const DungeonTryOffer& offer) {
    const Dungeons::Tries tries = triesOf(offer);
    if (offer.page != TrueBodyDungeon && tries.remaining > 0) return showToast(messageText(SomeAreLeft));
    const auto keep = [page = offer.page, activity = offer.activityId](const Json& reply) {
        dungeons().loadPurchase(page, activity, reply);
    };
    const ReplyHandlers answer{
        .updateModels = keep, .then = [over = offer.onDone](const Json&) { over(); }, .onLostReply = offer.onDone};
    const auto buy = [answer, page = offer.page, activity = offer.activityId](int) {
        if (page == EliteDungeon) return Request{request::buyEliteDungeonTries, {}, answer};
        const int kind = page == ActivityDungeon ? activity : trueBodies;
        return Request{request::buyActivityDungeonTries, {{"aid", kind}}, answer};
    };
    confirmBuyingTries(
        owner, {.name = offer.dungeonName,
                .questionForOne = question(tries, offer.dungeonName),
                .price = {.basePrice = tries.nextCostGold},
                .remainingCount =
                    tries.maxPurchases < 0 ? ExtraTries::unlimited : std::max(tries.maxPurchases - tries.bought, 0),
                .soldOutMessage = messageText(NoMoreToday),
                .requirement = Requirement::none(),
                .buyRequest = buy});
}
