/*
 * Keeps a local picture of a server-run game and moves it on with each reply. playHand spends a
 * guess and may bring a flip, turnCard spends a flip and uncovers a reward, and layNewCards
 * fetches a fresh set when flips outlast the cards. confirmBuyWine sells a guess to a player who
 * has none. The guards run before a request is sent, and the counts change when its reply arrives.
 * A lost reply leaves the outcome open, so the page then reloads everything.
 */
#include "game/Luck/GuessingGamePage.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "game/Activity/HubPages.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/Animations.h"
#include "ui/Countdown.h"
#include "ui/GoldOffer.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Landscape.h"
#include "ui/Popup.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr int mostPrizes = 3;
// The turned card can be seen for this long before new ones are laid out.
constexpr double aLook = 1.5;
// By then the result has faded.
constexpr double boutSeconds = 1.85;
// Each hand beats the next one.
constexpr const char* hands[] = {"caiquan_shitou", "caiquan_jiandao", "caiquan_bu"};

// Adds 1 because the layout counts its elements from 1: index 2 with "hand_btn_" gives
// "hand_btn_3". Requests and replies use the index from 0.
std::string nameOf(const char* what, int number) {
    return fmt::format("{}{}", what, number + 1);
}

// Shows the hands of both players and who wins. A touch closes it early.
class Bout : public Popup {
public:
    struct Options {
        // This is an index into hands, so it must lie between 0 and 2.
        int hand;
        bool won;
    };
    explicit Bout(const Options& options)
        : Popup({.layout = "luck/bout", .shadeColor = {0, 0, 0, 150}, .zoomsIn = false}), won_(options.won) {
        // The opponent's hand is worked out from the result, not received. If hand 0 wins, he
        // shows (0 + 1) % 3 = 1, which it beats. If it loses, he shows (0 + 2) % 3 = 2, which
        // beats it.
        const int other = (options.hand + (won_ ? 1 : 2)) % 3;
        showEffect(*this, ui["ownHand"], hands[options.hand], {.scale = 1.3f});
        // judge hangs on both the "atkEff" event and the end of the effect, so a result still
        // appears if the event does not occur.
        Effect& his = showEffect(
            *this, ui["hisHand"], hands[other],
            {.scale = 1.3f, .onFinished = [this] { judge(); }, .eventHandlers = {{"atkEff", [this] { judge(); }}}});
        his.setMirrored(true);
        runAfter(boutSeconds, [this] { close(); });
    }
    void touchEnded(const Touch&) override { close(); }

private:
    void judge() {
        // std::exchange returns the old value while setting the flag, so the second of the two
        // triggers ends here.
        if (std::exchange(judged_, true)) return;
        audio().play(won_ ? "u_caiquanshengli" : "u_caiquanshibai");
        showEffect(*this, panel(), won_ ? "caiquan_chenggong" : "caiquan_shibai", {.scale = 1.6f});
    }

    const bool won_;
    bool judged_ = false;
};
const HubPageRegistration guessingGame{HubPageId::GuessingGame, {.build = pageBuilder<GuessingGamePage>()}};

}  // namespace

GuessingGamePage::GuessingGamePage(Size size)
    : Page(size, "luck/guessing"), boutDraws_(*this, {}, {}), cardDraws_(*this) {
    showLandscape(ui, "sceneSprite", "luck/inn");
    // Hides the content until load has filled it, so that no zero counts or empty slots are seen.
    ui.setVisible("all", false);
    for (int i = 0; i < 3; ++i) onTap(nameOf("hand_btn_", i), [this, i] { playHand(i); });
    for (int i = 0; i < cardCount; ++i) onTap(nameOf("card_", i), [this, i] { turnCard(i); });
    for (int i = 0; i < mostPrizes; ++i)
        onTap(nameOf("item_icon_", i), [this, i] {
            // There are three slots, but the reply may name fewer rewards, so a tap is checked
            // against the current list.
            if (i < int(possibleRewards_.size())) showItemInfo(possibleRewards_[std::size_t(i)]);
        });
    onTap("jingjiu_btn", [this] { confirmBuyWine(); });
    refetch();
}

void GuessingGamePage::refetch() {
    fetchWithRetries(*this, request::guessingGameState, {}, [this](const Json& reply) { load(reply); });
}

void GuessingGamePage::load(const Json& reply) {
    // Without this flag checkOpponentPresent stays false and neither a bout nor a flip can start.
    isLoaded_ = true;
    remainingGuesses_ = reply["guessCount"].toInt();
    remainingFlips_ = reply["chooseCount"].toInt();
    winePriceGold_ = reply["buyGold"].toInt();
    possibleRewards_ = itemStacksFrom(reply["itemList"]);
    opponentLeavesAt_ = TimePoint::in(reply["endTime"].toDouble() / 1000);
    // The countdown may outlast the page and the callback uses its members, hence the wrapper.
    const auto gone = onlyWhileAlive([this] {
        ui.setText("fan_yan", tr("@WineSwordGodLeave"));
        ui.setVisible("jiujianxian", false);
    });
    startCountdown(
        ui["fan_yan"], opponentLeavesAt_, gone,
        {.timeFormat = DurationFormat::LongUnits, .textTemplate = tr("@WineSwordGod") + "#v1#" + tr("@AfterLeave")});
    // Set outside the callback as well, because a reload may bring a new end time after the figure
    // was hidden.
    ui.setVisible("jiujianxian", !opponentLeavesAt_.hasPassed());
    for (int i = 0; i < mostPrizes; ++i) {
        const std::string name = nameOf("item_icon_", i);
        ui.setVisible(name, i < int(possibleRewards_.size()));
        // A hidden slot has no entry in the list, so the loop must move on before indexing it.
        if (i >= int(possibleRewards_.size())) continue;
        const ItemStack& prize = possibleRewards_[std::size_t(i)];
        ui.setIcon(name, prize, {.count = prize.count, .showsName = true});
    }
    for (int card = 0; card < cardCount; ++card) {
        // A missing position means a card still face down. Otherwise the value is an index into
        // possibleRewards_, which is why that list is filled first.
        const Json prize = reply["choosePosList"][std::to_string(card)];
        isTurned_[std::size_t(card)] = !prize.isNull();
        // The default of -1 turns a null into an index that fails the check. An index beyond the
        // list is left out too, and foundRewards_ stays as it was.
        if (const int which = prize.toInt(-1); which >= 0 && which < int(possibleRewards_.size()))
            foundRewards_[std::size_t(card)] = possibleRewards_[std::size_t(which)];
        showCard(card);
    }
    showCounts();
    ui.setVisible("all", true);
}

void GuessingGamePage::showCounts() {
    ui.setText("rest_cai_num", tr("@restGuesses", remainingGuesses_));
    ui.setText("rest_ttf", tr("@restFlips", remainingFlips_));
    ui.setText("jingjiu_cost", std::to_string(winePriceGold_));
}

// Takes the state of the card as it stands, so callers update isTurned_ and foundRewards_ first. A
// card face down shows the back and no prize icon.
void GuessingGamePage::showCard(int cardIndex) {
    const bool turned = isTurned_[std::size_t(cardIndex)];
    const ItemStack& prize = foundRewards_[std::size_t(cardIndex)];
    ui.setPicture(nameOf("face_", cardIndex),
                  turned ? fmt::format("card/frame_{}?label={}", prize.quality(), prize.name()) : "card/back");
    ui.setVisible(nameOf("prize_", cardIndex), turned);
    if (turned) ui.setIcon(nameOf("prize_", cardIndex), prize, {.count = prize.count});
}

bool GuessingGamePage::checkOpponentPresent() const {
    // The toast is for a game that has ended. While nothing is loaded the answer is also false,
    // but without a message that would be untrue.
    if (isLoaded_ && opponentLeavesAt_.hasPassed()) showToast(tr("@ActivityOver"));
    return isLoaded_ && !opponentLeavesAt_.hasPassed();
}

void GuessingGamePage::playHand(int hand) {
    const auto needs = [this] {
        if (!checkOpponentPresent()) return false;
        if (remainingGuesses_ <= 0) showToast(tr("@FingerGuessingTimeNotEnough"));
        return remainingGuesses_ > 0;
    };
    const auto then = [=, this](const Json& reply) {
        // Both counts come from the reply instead of being reckoned here, so they follow the
        // server even if they changed elsewhere.
        remainingGuesses_ = reply["guessCount"].toInt();
        remainingFlips_ = reply["chooseCount"].toInt();
        showCounts();
        const bool won = reply["win"].toInt() == 1;
        // The chosen hand goes to the popup alone, not to the server. New cards wait for the popup
        // to close, whether by touch or by its timer. They may be due at once, since a flip can be
        // won while all three cards are still turned.
        open<Bout>({.hand = hand, .won = won}).onClosed(onlyWhileAlive([this, won] {
            if (won) showToast(tr("@GetCardTime"));
            layNewCards();
        }));
    };
    const auto doubtful = [this] { refetch(); };
    boutDraws_.startDraw(request::startGuessingGame, {}, {.then = then, .onLostReply = doubtful}, needs);
}

void GuessingGamePage::turnCard(int cardIndex) {
    // For an open card the tap means a look at its reward, so it returns before any check of flips
    // or time.
    if (isTurned_[std::size_t(cardIndex)]) return showItemInfo(foundRewards_[std::size_t(cardIndex)]);
    const auto needs = [this] {
        if (!checkOpponentPresent()) return false;
        if (remainingFlips_ <= 0) showToast(tr("@DrawCardTimeNotEnough"));
        return remainingFlips_ > 0;
    };
    // Booking the item needs nothing from the page, so this has no captures. The array is there
    // because itemStacksFrom reads a list.
    const auto keep = [](const Json& reply) { addGains(itemStacksFrom(Json::array({reply["item"]}))); };
    const auto then = [=, this](const Json& reply) {
        remainingFlips_ = reply["chooseCnt"].toInt();
        // Marking the card now keeps a second tap from drawing it again while it turns. Its
        // picture follows in flipCard's callback, by which time the reward below is stored.
        isTurned_[std::size_t(cardIndex)] = true;
        if (const List<ItemStack> prize = itemStacksFrom(Json::array({reply["item"]})); !prize.empty())
            foundRewards_[std::size_t(cardIndex)] = prize.front();
        showCounts();
        // The pause after the flip lets the last card be seen before a reload may cover it.
        runAction(ui[nameOf("card_", cardIndex)], flipCard([=, this] { showCard(cardIndex); }),
                  [this] { runAfter(aLook, [this] { layNewCards(); }); });
    };
    const auto doubtful = [this] { refetch(); };
    cardDraws_.startDraw(request::submitGuess, {{"pos", cardIndex}},
                         {.updateModels = keep, .then = then, .onLostReply = doubtful}, needs);
}

void GuessingGamePage::layNewCards() {
    // Both conditions matter. Without a flip new cards could not be turned, and with a card still
    // face down the flip can be spent on that one.
    if (remainingFlips_ > 0 && std::ranges::count(isTurned_, true) == cardCount) refetch();
}

void GuessingGamePage::confirmBuyWine() {
    if (!checkOpponentPresent()) return;
    // Wine is refused while a guess remains. The reply below relies on this when it sets the count
    // to 1.
    if (remainingGuesses_ > 0) return showToast(tr("@HintNoNeetToGiveWine"));
    if (!checkAffordable({.basePrice = winePriceGold_}, tr("@WineGoldNotEnough"))) return;
    const auto cardsAreLeft = [this] {
        // Turned cards and unused flips together may not reach the number of cards. 1 turned and 1
        // flip give 2, so a purchase is allowed. 3 turned and 0 flips give 3, so it is not.
        const bool left = remainingFlips_ + int(std::ranges::count(isTurned_, true)) < cardCount;
        if (!left) showToast(tr("@AllPropertyGotToday"));
        return left;
    };
    const auto buy = [this] {
        const auto then = [this](const Json& reply) {
            remainingGuesses_ = 1;
            // The reply carries the new price, which showCounts then puts on the button.
            winePriceGold_ = reply["spend"].toInt();
            showCounts();
        };
        send(request::buyGuesses, {}, {.then = then, .onLostReply = [this] { refetch(); }});
    };
    confirmPurchase(
        *this,
        {.text = tr("@HintGiveChance"), .goldPrice = winePriceGold_, .requirement = cardsAreLeft, .onAccepted = buy});
}
