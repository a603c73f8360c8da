/*
 * Plays rounds of a hand game and lets the player turn cards with the turns that the server
 * grants. `refetch` loads the rounds, the card turns, the wine price, the possible rewards and the
 * cards already turned. `playRound` and `handleCardTap` each check the opponent's time and their
 * own count, send a request and take the new counts from the reply. When all cards are turned and
 * turns remain, both paths end in a refetch that lays out new cards. With no rounds left,
 * `confirmBuyingRound` sells one for gold.
 */
#include "game/Luck/RockPaperScissorsPage.h"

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

constexpr int maxRewards = 3;
// The turned card can be seen for this long before new ones are laid out.
constexpr double turnedCardSeconds = 1.5;
// By then the result has faded.
constexpr double roundSeconds = 1.85;
// Each hand beats the next one.
constexpr const char* handEffects[] = {"caiquan_shitou", "caiquan_jiandao", "caiquan_bu"};

// Names in the layout count from 1, indices in the code from 0: index 0 with `card_` gives
// `card_1`.
std::string numberedName(const char* prefix, int index) {
    return fmt::format("{}{}", prefix, index + 1);
}

// Shows the hands of both players and who wins. A touch closes it early.
class RoundResultPopup : public Popup {
public:
    struct Options {
        int hand;
        bool won;
    };
    explicit RoundResultPopup(const Options& options)
        : Popup({.layout = "luck/bout", .shadeColor = {0, 0, 0, 150}, .zoomsIn = false}), won_(options.won) {
        // The server tells only whether the player won, so the other hand is derived from that. A
        // winning hand 2 faces (2 + 1) % 3 = 0, which it beats; a losing hand 2 faces (2 + 2) % 3
        // = 1, which beats it. There is no draw.
        const int other = (options.hand + (won_ ? 1 : 2)) % 3;
        playEffectOnce(*this, ui["ownHand"], handEffects[options.hand], {.scale = 1.3f});
        // The verdict comes with the effect's `atkEff` event, or at the latest when the effect
        // finishes or is stopped.
        Effect& his = playEffectOnce(*this, ui["hisHand"], handEffects[other],
                                     {.scale = 1.3f,
                                      .onFinishedOrStopped = [this] { judge(); },
                                      .eventHandlers = {{"atkEff", [this] { judge(); }}}});
        his.setMirrored(true);
        runAfter(roundSeconds, [this] { close(); });
    }
    void touchEnded(const Touch&) override { close(); }

private:
    void judge() {
        // Both the event and the end of the effect lead here, so only the first call may play the
        // sound and the result.
        if (std::exchange(judged_, true)) return;
        audio().play(won_ ? "u_caiquanshengli" : "u_caiquanshibai");
        playEffectOnce(*this, panel(), won_ ? "caiquan_chenggong" : "caiquan_shibai", {.scale = 1.6f});
    }

    const bool won_;
    bool judged_ = false;
};
const HubPageRegistrar rockPaperScissors{HubPageId::RockPaperScissors, {.build = pageBuilder<RockPaperScissorsPage>()}};

}  // namespace

RockPaperScissorsPage::RockPaperScissorsPage(Size size)
    : Page(size, "luck/guessing"), roundDraws_(*this, {}, {}), cardDraws_(*this) {
    showLandscape(ui, "sceneSprite", "luck/inn");
    ui.setVisible("all", false);
    for (int i = 0; i < 3; ++i) onTap(numberedName("hand_btn_", i), [this, i] { playRound(i); });
    for (int i = 0; i < cardCount; ++i) onTap(numberedName("card_", i), [this, i] { handleCardTap(i); });
    for (int i = 0; i < maxRewards; ++i)
        onTap(numberedName("item_icon_", i), [this, i] {
            // The icons can be tapped whatever the server sent, so the index is checked against
            // the list as it is at the time of the tap.
            if (i < int(possibleRewards_.size())) showItemInfo(possibleRewards_[std::size_t(i)]);
        });
    onTap("jingjiu_btn", [this] { confirmBuyingRound(); });
    refetch();
}

void RockPaperScissorsPage::refetch() {
    fetchUntilSuccessful(*this, request::rockPaperScissorsState, {}, [this](const Json& reply) { loadAndShow(reply); });
}

void RockPaperScissorsPage::loadAndShow(const Json& reply) {
    isLoaded_ = true;
    remainingRounds_ = reply["guessCount"].toInt();
    remainingCardTurns_ = reply["chooseCount"].toInt();
    winePriceGold_ = reply["buyGold"].toInt();
    possibleRewards_ = itemStacksFrom(reply["itemList"]);
    opponentLeavesAt_ = TimePoint::in(reply["endTime"].toDouble() / 1000);
    // The countdown may end when the page is already gone, hence the guard around `this`.
    const auto onOpponentLeft = onlyWhileAlive([this] {
        ui.setText("fan_yan", tr("@WineSwordGodLeave"));
        ui.setVisible("jiujianxian", false);
    });
    startCountdown(
        ui["fan_yan"], opponentLeavesAt_, onOpponentLeft,
        {.timeFormat = DurationFormat::LongUnits, .textTemplate = tr("@WineSwordGod") + "#v1#" + tr("@AfterLeave")});
    // Also covers a reply that arrives after the opponent's time is over.
    ui.setVisible("jiujianxian", !opponentLeavesAt_.hasPassed());
    for (int i = 0; i < maxRewards; ++i) {
        const std::string name = numberedName("item_icon_", i);
        ui.setVisible(name, i < int(possibleRewards_.size()));
        if (i >= int(possibleRewards_.size())) continue;
        const ItemStack& reward = possibleRewards_[std::size_t(i)];
        ui.setIcon(name, reward, {.count = reward.count, .showsName = true});
    }
    for (int card = 0; card < cardCount; ++card) {
        // The keys count from 0, unlike the names in the layout. The value is an index into
        // `possibleRewards_`, which must therefore be filled first: key "1" with value 2 means
        // that the second card showed the third reward. A missing key means an unturned card.
        const Json foundReward = reply["choosePosList"][std::to_string(card)];
        isCardTurned_[std::size_t(card)] = !foundReward.isNull();
        // An index outside the list leaves the card turned but does not touch its stored reward.
        if (const int rewardIndex = foundReward.toInt(-1);
            rewardIndex >= 0 && rewardIndex < int(possibleRewards_.size()))
            rewardByTurnedCard_[std::size_t(card)] = possibleRewards_[std::size_t(rewardIndex)];
        refreshCard(card);
    }
    refreshCountsAndPrice();
    ui.setVisible("all", true);
}

void RockPaperScissorsPage::refreshCountsAndPrice() {
    ui.setText("rest_cai_num", tr("@restGuesses", remainingRounds_));
    ui.setText("rest_ttf", tr("@restFlips", remainingCardTurns_));
    ui.setText("jingjiu_cost", std::to_string(winePriceGold_));
}

// A turned card shows a frame for the quality of its reward, so `rewardByTurnedCard_` must be set
// before this is called for it.
void RockPaperScissorsPage::refreshCard(int cardIndex) {
    const bool isTurned = isCardTurned_[std::size_t(cardIndex)];
    const ItemStack& reward = rewardByTurnedCard_[std::size_t(cardIndex)];
    ui.setPicture(numberedName("face_", cardIndex),
                  isTurned ? fmt::format("card/frame_{}?label={}", reward.quality(), reward.name()) : "card/back");
    ui.setVisible(numberedName("prize_", cardIndex), isTurned);
    if (isTurned) ui.setIcon(numberedName("prize_", cardIndex), reward, {.count = reward.count});
}

// Before the first reply this returns false without a toast, since the time of leaving is still
// unknown.
bool RockPaperScissorsPage::checkOpponentPresent() const {
    if (isLoaded_ && opponentLeavesAt_.hasPassed()) showToast(tr("@ActivityOver"));
    return isLoaded_ && !opponentLeavesAt_.hasPassed();
}

void RockPaperScissorsPage::playRound(int shownHandIndex) {
    const auto requirement = [this] {
        if (!checkOpponentPresent()) return false;
        if (remainingRounds_ <= 0) showToast(tr("@FingerGuessingTimeNotEnough"));
        return remainingRounds_ > 0;
    };
    // The counts change at once, but the toast and the fetch of new cards wait until the popup
    // closes, so that they do not spoil the result. The chosen hand is not sent; it only serves
    // the popup.
    const auto then = [=, this](const Json& reply) {
        remainingRounds_ = reply["guessCount"].toInt();
        remainingCardTurns_ = reply["chooseCount"].toInt();
        refreshCountsAndPrice();
        const bool isWon = reply["win"].toInt() == 1;
        open<RoundResultPopup>({.hand = shownHandIndex, .won = isWon}).setCloseHandler(onlyWhileAlive([this, isWon] {
            if (isWon) showToast(tr("@GetCardTime"));
            fetchNewCardsIfAllTurned();
        }));
    };
    const auto onLostReply = [this] { refetch(); };
    roundDraws_.confirmDraw(request::playRockPaperScissors, {}, {.then = then, .onLostReply = onLostReply},
                            requirement);
}

void RockPaperScissorsPage::handleCardTap(int cardIndex) {
    if (isCardTurned_[std::size_t(cardIndex)]) return showItemInfo(rewardByTurnedCard_[std::size_t(cardIndex)]);
    const auto requirement = [this] {
        if (!checkOpponentPresent()) return false;
        if (remainingCardTurns_ <= 0) showToast(tr("@DrawCardTimeNotEnough"));
        return remainingCardTurns_ > 0;
    };
    // The reply holds a single item, which is wrapped in an array because `itemStacksFrom` reads a
    // list.
    const auto updateModels = [](const Json& reply) { applyGains(itemStacksFrom(Json::array({reply["item"]}))); };
    const auto then = [=, this](const Json& reply) {
        remainingCardTurns_ = reply["chooseCnt"].toInt();
        // Marked before the animation starts, so that another tap shows the item's info and does
        // not send a second request. The picture changes only during the flip.
        isCardTurned_[std::size_t(cardIndex)] = true;
        if (const List<ItemStack> rewards = itemStacksFrom(Json::array({reply["item"]})); !rewards.empty())
            rewardByTurnedCard_[std::size_t(cardIndex)] = rewards.front();
        refreshCountsAndPrice();
        runAction(ui[numberedName("card_", cardIndex)], flipCard([=, this] { refreshCard(cardIndex); }),
                  [this] { runAfter(turnedCardSeconds, [this] { fetchNewCardsIfAllTurned(); }); });
    };
    const auto onLostReply = [this] { refetch(); };
    cardDraws_.confirmDraw(request::turnRockPaperScissorsCard, {{"pos", cardIndex}},
                           {.updateModels = updateModels, .then = then, .onLostReply = onLostReply}, requirement);
}

void RockPaperScissorsPage::fetchNewCardsIfAllTurned() {
    // With three cards turned and one turn left, new cards are fetched. With no turn left, the
    // turned cards stay until a won round brings one.
    if (remainingCardTurns_ > 0 && std::ranges::count(isCardTurned_, true) == cardCount) refetch();
}

void RockPaperScissorsPage::confirmBuyingRound() {
    if (!checkOpponentPresent()) return;
    // Wine is only for a player without rounds, which is why the reply can set the count to 1
    // below.
    if (remainingRounds_ > 0) return showToast(tr("@HintNoNeetToGiveWine"));
    if (!checkAffordable({.basePrice = winePriceGold_}, tr("@WineGoldNotEnough"))) return;
    const auto requirement = [this] {
        // Turns in hand already claim cards. With one card turned and two turns left, 2 + 1 = 3
        // leaves nothing to win and the purchase is refused; with one turn left, 1 + 1 = 2 allows
        // it.
        const bool hasCardsLeft = remainingCardTurns_ + int(std::ranges::count(isCardTurned_, true)) < cardCount;
        if (!hasCardsLeft) showToast(tr("@AllPropertyGotToday"));
        return hasCardsLeft;
    };
    const auto buyWine = [this] {
        const auto then = [this](const Json& reply) {
            remainingRounds_ = 1;
            // The reply brings the price of the next purchase, so the label is refreshed along
            // with the count.
            winePriceGold_ = reply["spend"].toInt();
            refreshCountsAndPrice();
        };
        send(request::buyRockPaperScissorsRound, {}, {.then = then, .onLostReply = [this] { refetch(); }});
    };
    offerPurchase(*this, {.questionWithoutPrice = tr("@HintGiveChance"),
                          .goldPrice = winePriceGold_,
                          .requirement = requirement,
                          .onAccepted = buyWine});
}
