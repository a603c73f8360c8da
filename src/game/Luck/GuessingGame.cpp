/*
 * Runs a page with two linked draws: a bout of hands may earn a flip, and a flip turns a card for
 * a prize. The server's replies decide both results, and the page keeps the counts, the turned
 * cards and their prizes to draw from. When all cards are turned and a flip remains, layOut loads
 * the state anew. Wine bought for gold gives one more guess once none are left. If a reply is
 * lost, the state is fetched again, as the local counts may no longer hold.
 */
#include "game/Luck/GuessingGame.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Sound.h"
#include "game/Activity/ActivityPages.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/Countdown.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Motions.h"
#include "ui/Offer.h"
#include "ui/Paying.h"
#include "ui/Popup.h"
#include "ui/Scenery.h"
#include "ui/Toast.h"

namespace {

constexpr int mostPrizes = 3;
constexpr double aLook = 1.5;         // a card, before others are laid out
constexpr double boutSeconds = 1.85;  // until the word for how it went has faded
constexpr const char* hands[] = {"caiquan_shitou", "caiquan_jiandao", "caiquan_bu"};  // each beats the next

// Indexes start at 0 in the code but at 1 in the layout, so card 0 is the element "card_1".
std::string nameOf(const char* what, int number) {
    return fmt::format("{}{}", what, number + 1);
}

// Both show their hands. A touch ends it.
class Bout : public Popup {
public:
    struct Options {
        int hand;
        bool won;
    };
    explicit Bout(const Options& options)
        : Popup({.layout = "luck/bout", .shade = {0, 0, 0, 150}, .grows = false}), won_(options.won) {
        // As a hand beats the next one, a win needs the next index and a loss the one after it.
        // With hand 2 a win gives (2 + 1) % 3 = 0, and a loss gives (2 + 2) % 3 = 1. There is no
        // draw: whatever is not won is shown as lost.
        const int other = (options.hand + (won_ ? 1 : 2)) % 3;
        showEffect(*this, ui["ownHand"], hands[options.hand], {.scale = 1.3f});
        // The verdict is due at the effect's "atkEff" event, or at its end if that event did not
        // come before. Both may call judge.
        Effect& his =
            showEffect(*this, ui["hisHand"], hands[other],
                       {.scale = 1.3f, .done = [this] { judge(); }, .events = {{"atkEff", [this] { judge(); }}}});
        his.setMirrored(true);
        after(boutSeconds, [this] { close(); });
    }
    void touchEnded(const Touch&) override { close(); }

private:
    void judge() {
        // The first call sets the flag and goes on. Later ones return here, so the sound and the
        // result are not played twice.
        if (std::exchange(judged_, true)) return;
        sound().play(won_ ? "u_caiquanshengli" : "u_caiquanshibai");
        showEffect(*this, panel(), won_ ? "caiquan_chenggong" : "caiquan_shibai", {.scale = 1.6f});
    }

    const bool won_;
    bool judged_ = false;
};
const ActivityPage guessingGame{nbActivityShowType::CaiQuan, {.build = makePage<GuessingGame>()}};

}  // namespace

GuessingGame::GuessingGame(Size size) : Page(size, "luck/guessing"), bouts_(*this, {}, {}), draws_(*this) {
    showScenery(ui, "sceneSprite", "luck/inn");
    ui.show("all", false);
    for (int i = 0; i < 3; ++i) onTap(nameOf("hand_btn_", i), [this, i] { play(i); });
    for (int i = 0; i < cards; ++i) onTap(nameOf("card_", i), [this, i] { turn(i); });
    for (int i = 0; i < mostPrizes; ++i)
        onTap(nameOf("item_icon_", i), [this, i] {
            if (i < int(prizes_.size())) showInfo(prizes_[std::size_t(i)]);
        });
    onTap("jingjiu_btn", [this] { offerWine(); });
    renew();
}

// Fetches the full state rather than a change, so it serves for the first load, after a lost reply
// and for new cards.
void GuessingGame::renew() {
    fetch(*this, request::guessingGame, {}, [this](const Value& reply) { load(reply); });
}

void GuessingGame::load(const Value& reply) {
    known_ = true;
    guesses_ = reply["guessCount"].toInt();
    flips_ = reply["chooseCount"].toInt();
    wine_ = reply["buyGold"].toInt();
    prizes_ = rewardsFrom(reply["itemList"]);
    // The division is done in double and keeps fractions: 1500 becomes 1.5.
    leaves_ = Moment::in(reply["endTime"].toDouble() / 1000);
    const auto gone = guard([this] {
        ui.text("fan_yan", tr("@WineSwordGodLeave"));
        ui.show("jiujianxian", false);
    });
    countDown(ui["fan_yan"], leaves_, gone,
              {.style = TimeStyle::Words, .text = tr("@WineSwordGod") + "#v1#" + tr("@AfterLeave")});
    // The callback above can only hide the figure. A reload with a later end has to show it again,
    // so its visibility is set here both ways.
    ui.show("jiujianxian", !leaves_.over());
    for (int i = 0; i < mostPrizes; ++i) {
        const std::string name = nameOf("item_icon_", i);
        ui.show(name, i < int(prizes_.size()));
        if (i >= int(prizes_.size())) continue;
        const Reward& prize = prizes_[std::size_t(i)];
        ui.icon(name, prize, {.count = prize.count, .name = true});
    }
    for (int card = 0; card < cards; ++card) {
        // The positions are keyed by the card's index as text, and the value is an index into
        // prizes_. With {"0": 2} the first card is turned and shows the third prize, while the
        // other two lie face down.
        const Value prize = reply["choosePosList"][std::to_string(card)];
        turned_[std::size_t(card)] = !prize.isNull();
        // A null gives -1 and fails the range check, so found_ keeps its old entry. That does no
        // harm for a card lying face down, because showCard then does not use the prize.
        if (const int which = prize.toInt(-1); which >= 0 && which < int(prizes_.size()))
            found_[std::size_t(card)] = prizes_[std::size_t(which)];
        showCard(card);
    }
    showCounts();
    ui.show("all", true);
}

void GuessingGame::showCounts() {
    ui.text("rest_cai_num", tr("@restGuesses", guesses_));
    ui.text("rest_ttf", tr("@restFlips", flips_));
    ui.text("jingjiu_cost", std::to_string(wine_));
}

// Draws from turned_ and found_ alone, so both must be set for the card before this is called.
void GuessingGame::showCard(int card) {
    const bool turned = turned_[std::size_t(card)];
    const Reward& prize = found_[std::size_t(card)];
    ui.picture(nameOf("face_", card),
               turned ? fmt::format("card/frame_{}?label={}", prize.quality(), prize.name()) : "card/back");
    ui.show(nameOf("prize_", card), turned);
    if (turned) ui.icon(nameOf("prize_", card), prize, {.count = prize.count});
}

// Before the first reply this is false without a toast, since the end is not known yet.
bool GuessingGame::isThere() const {
    if (known_ && leaves_.over()) toast(tr("@ActivityOver"));
    return known_ && !leaves_.over();
}

void GuessingGame::play(int hand) {
    // The condition reads the members when it is called, not when it is made, so it sees the
    // counts of that moment.
    const auto needs = [this] {
        if (!isThere()) return false;
        if (guesses_ <= 0) toast(tr("@FingerGuessingTimeNotEnough"));
        return guesses_ > 0;
    };
    const auto then = [=, this](const Value& reply) {
        guesses_ = reply["guessCount"].toInt();
        flips_ = reply["chooseCount"].toInt();
        showCounts();
        const bool won = reply["win"].toInt() == 1;
        // The hand is not part of the request. The reply tells who won, and the hand merely
        // chooses the pictures. layOut waits until the bout closes: if all three cards were turned
        // already, the flip just won could not be used without new ones.
        open<Bout>({.hand = hand, .won = won}).onClosed(guard([this, won] {
            if (won) toast(tr("@GetCardTime"));
            layOut();
        }));
    };
    const auto doubtful = [this] { renew(); };
    bouts_.draw(request::startGuessing, {}, {.then = then, .doubtful = doubtful}, needs);
}

void GuessingGame::turn(int card) {
    // A turned card shows its prize again and costs no flip.
    if (turned_[std::size_t(card)]) return showInfo(found_[std::size_t(card)]);
    const auto needs = [this] {
        if (!isThere()) return false;
        if (flips_ <= 0) toast(tr("@DrawCardTimeNotEnough"));
        return flips_ > 0;
    };
    // The reply holds a single item, but rewardsFrom takes a list, so the item is wrapped in an
    // array.
    const auto keep = [](const Value& reply) { won(rewardsFrom(Value::array({reply["item"]}))); };
    const auto then = [=, this](const Value& reply) {
        flips_ = reply["chooseCnt"].toInt();
        // The flag is set before the animation, so a tap during it shows the prize instead of
        // asking for another draw. The face itself changes later, in the callback of turnOver.
        turned_[std::size_t(card)] = true;
        if (const List<Reward> prize = rewardsFrom(Value::array({reply["item"]})); !prize.empty())
            found_[std::size_t(card)] = prize.front();
        showCounts();
        run(ui[nameOf("card_", card)], turnOver([=, this] { showCard(card); }),
            [this] { after(aLook, [this] { layOut(); }); });
    };
    const auto doubtful = [this] { renew(); };
    draws_.draw(request::guess, {{"pos", card}}, {.keep = keep, .then = then, .doubtful = doubtful}, needs);
}

void GuessingGame::layOut() {
    // With one flip and two turned cards the last card can still be used, so nothing is loaded.
    // With one flip and three turned cards it is time for new ones.
    if (flips_ > 0 && std::ranges::count(turned_, true) == cards) renew();
}

void GuessingGame::offerWine() {
    if (!isThere()) return;
    if (guesses_ > 0) return toast(tr("@HintNoNeetToGiveWine"));
    if (!mayPay({.first = wine_}, tr("@WineGoldNotEnough"))) return;
    const auto cardsAreLeft = [this] {
        // A flip in hand already claims one of the cards. With 0 flips and 2 turned, 2 < 3 and a
        // further guess is of use. With 1 flip and 2 turned, the sum is 3 and the offer is
        // declined.
        const bool left = flips_ + int(std::ranges::count(turned_, true)) < cards;
        if (!left) toast(tr("@AllPropertyGotToday"));
        return left;
    };
    const auto buy = [this] {
        const auto then = [this](const Value& reply) {
            // The offer is made at no guesses left, so one bought guess makes 1. The reply's
            // "spend" becomes the price shown for the next wine.
            guesses_ = 1;
            wine_ = reply["spend"].toInt();
            showCounts();
        };
        send(request::buyGuess, {}, {.then = then, .doubtful = [this] { renew(); }});
    };
    offer(*this, {.text = tr("@HintGiveChance"), .cost = wine_, .needs = cardsAreLeft, .buy = buy});
}
