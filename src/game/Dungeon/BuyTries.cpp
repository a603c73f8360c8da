/*
 * Asks whether the player wants one more dungeon try for gold, and buys it on yes. The question is
 * built once from the counts known when the popup is made, while `buy` reads them again before it
 * sends anything. A successful reply goes to `dungeons().bought`, and the popup then calls the
 * `over` handler from its options and closes. `mayBuyTries` stands apart from the popup and tells
 * whether the tries are used up.
 */
#include "game/Dungeon/BuyTries.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Heart.h"
#include "net/requests/Campaign.h"
#include "ui/Toast.h"

namespace {

enum { NoMoreToday = 5, SomeAreLeft, NotEnoughGold };  // messages
constexpr int trueBodies = 7, purchase = 2;            // how the server numbers them

Dungeons::Tries triesOf(const BuyTries::Options& options) {
    switch (options.page) {
        case CHALLENGE_TYPE::JINGYING_VIEW:
            return dungeons().elite();
        case CHALLENGE_TYPE::HUODONG_VIEW:
            return dungeons().activity(options.activity).tries;
        default:
            return dungeons().bodies();
    }
}

Words question(const BuyTries::Options& options) {
    const Dungeons::Tries tries = triesOf(options);
    const Color good = palette("good"), gold = palette("gold");
    Words words{tr("@IsCost") + " ",
                Piece::image("coin/gold"),
                {fmt::format(" {} ", tries.cost), gold},
                tr("@BuyOne") + "\n",
                {options.name, gold},
                " " + tr("@AttackNumber") + "\n",
                tr("@AlreadyBuy") + " ",
                {std::to_string(tries.bought), good},
                " " + tr("@Next")};
    // A negative limit means that there is none to show, so the question ends with the count
    // bought. With a limit of 3 and 1 bought, the pieces below add that 2 more can be bought at
    // the player's VIP level.
    if (tries.limit < 0) return words;
    const Piece more[] = {"\n" + tr("@YouAre") + " ",
                          Piece::image(fmt::format("vip?w=76&h=32&level={}", player().vip())),
                          " " + tr("@UserBuy") + " ",
                          {std::to_string(std::max(tries.limit - tries.bought, 0)), good},
                          " " + tr("@Next")};
    words.pieces.insert(words.pieces.end(), std::begin(more), std::end(more));
    return words;
}

}  // namespace

BuyTries::BuyTries(const Options& options)
    : Ask({.text = question(options), .answers = {{tr("@quxiao")}, {tr("@queding"), [this] { buy(); }, false}}}),
      options_(options) {}

void BuyTries::buy() {
    const Dungeons::Tries tries = triesOf(options_);
    // A limit of 0 counts as sold out here, while a negative one skips the check.
    if (tries.limit >= 0 && tries.bought >= tries.limit) return toast(messageText(NoMoreToday));
    if (player().gold() < tries.cost) return toast(messageText(NotEnoughGold));
    const auto keep = [options = options_](const Value& reply) {
        dungeons().bought(options.page, options.activity, reply);
    };
    const auto over = [this] {
        tell(options_.over);
        close();
    };
    // Without an answer it may be there all the same.
    const auto failed = [=](const Refusal& refusal) {
        // The player's data may be out of date after a failure. A refusal leaves the popup open;
        // other failures end the way a success does.
        heart().askForPlayer();
        if (refusal.why != Refusal::Refused) over();
    };
    const ::Answer answer{.keep = keep, .then = [over](const Value&) { over(); }, .failed = failed};
    if (options_.page == CHALLENGE_TYPE::JINGYING_VIEW) return send(request::buyEliteTries, {}, answer);
    const int kind = options_.page == CHALLENGE_TYPE::HUODONG_VIEW ? options_.activity : trueBodies;
    send(request::buyActivityTries, {{"aid", kind}, {"act", purchase}}, answer);
}

bool mayBuyTries(const Dungeons::Tries& tries) {
    if (tries.left > 0) toast(messageText(SomeAreLeft));
    return tries.left <= 0;
}
