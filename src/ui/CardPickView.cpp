/*
 * Shows rewards as face-down cards, of which the player picks one. `dealCards` sets up the slots,
 * the cards and the callback, and `handleCardTap` sends a tap either to the choice or to the item
 * info. The callback doubles as the state: it is set until a card is chosen and empty afterwards.
 * `revealChosenCard` puts the won reward under the chosen card and reveals that one first, the
 * others after a pause.
 */
#include "ui/CardPickView.h"

#include "engine/AudioPlayer.h"
#include "engine/Control.h"
#include "engine/Effect.h"
#include "engine/PendingCalls.h"
#include "engine/Picture.h"
#include "ui/Animations.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/UiController.h"

namespace {
constexpr Size cardSize{132, 168};
constexpr float cardGap = 14;
// The pause separates the chosen card from the others.
constexpr double turnSeconds = 0.4, pauseSeconds = 0.2;
}  // namespace

// Everything visible hangs below `face`, so that `reveal` can replace the back by the front while
// the card itself goes on with its animation.
struct CardPickView::Card : Node {
    Card() : Node(cardSize), face(makeChild<Node>(cardSize)) {
        setAnchor({0.5f, 0.5f});
        addPicture("card/back");
    }

    void addPicture(const std::string& pictureName) {
        face.makeChild<Picture>(pictureName, cardSize).place({.parentAnchor = Point{0.5f, 0.5f}});
    }

    void reveal(const ItemStack& reward) {
        face.destroyChildren();
        addPicture(fmt::format("card/frame_{}?label={}", reward.quality(), reward.name()));
        auto& icon = face.makeChild<ItemIcon>(88.f);
        icon.place({.offset = Point{cardSize.width / 2, cardSize.height * 0.63f}});
        icon.showItem(reward, {.count = reward.count});
        rewardName = reward.name();
    }

    std::string displayedText() const override { return rewardName; }
    // `reveal` sets the name, and a card without one counts as face down. A reward therefore needs
    // a name for its info to open.
    bool isRevealed() const { return !rewardName.empty(); }

    Node& face;
    std::string rewardName;
};

void CardPickView::dealCards(List<ItemStack> wonRewardThenOthers, Handler onChosenCardRevealed) {
    destroyChildren();
    cards_.clear();
    rewards_ = std::move(wonRewardThenOthers);
    onChosenCardRevealed_ = std::move(onChosenCardRevealed);
    // The member is emptied before the callback runs, so that the view is already in its final
    // state.
    if (rewards_.empty()) return callAfterCurrentHandler(*this, std::exchange(onChosenCardRevealed_, {}));

    const float count = float(rewards_.size());
    // Takes the smallest of full size, what the width allows and what the height allows. A view 84
    // high halves the cards, even if there is room to the sides.
    const float scale =
        std::min({1.f, (size().width + cardGap) / count / (cardSize.width + cardGap), size().height / cardSize.height});
    const float step = (cardSize.width + cardGap) * scale;
    for (std::size_t i = 0; i < rewards_.size(); ++i) {
        // The card itself is scaled by animations, so that its size has to be set on a parent.
        Node& cardSlot = makeChild<Node>(cardSize);
        // The row is centred: three cards lie at -1, 0 and 1 steps from the middle, two at -0.5
        // and 0.5.
        cardSlot.place({.offset = Point{size().width / 2 + (float(i) - (count - 1) / 2) * step, size().height / 2},
                        .anchor = Point{0.5f, 0.5f}});
        cardSlot.setScale(scale);
        Card& card = cardSlot.makeChild<Card>();
        card.place({.parentAnchor = Point{0.5f, 0.5f}});
        card.setName(fmt::format("card{}", i + 1));
        // The tap belongs to the slot, whose size stays the same while the card in it shrinks and
        // grows.
        makeTappable(cardSlot, onlyWhileAlive([this, i] { handleCardTap(i); }),
                     {.firesOnPress = true, .pressEffect = TapOptions::PressEffect::None});
        runAction(card, sequence(wait(0.3 * double(i)),
                                 repeatForever(sequence(scaleTo(0.15, 0.8f), scaleTo(0.15, 1), wait(0.5)))));
        cards_.emplace_back(card);
    }
}

void CardPickView::handleCardTap(std::size_t cardIndex) {
    // `dealCards` needs a callback that is not empty, since without one no card could be chosen.
    // After the choice, a tap on a card that is still face down does nothing.
    if (onChosenCardRevealed_) return revealChosenCard(cardIndex);
    if (cards_[cardIndex]->isRevealed()) showItemInfo(rewards_[cardIndex]);
}

void CardPickView::revealChosenCard(std::size_t chosenIndex) {
    // Taken out first, so that a second tap during the flip cannot choose again.
    const Handler onChosenCardRevealed = std::exchange(onChosenCardRevealed_, {});
    // Cards and rewards share their index. If the fourth card is picked, reward 0 moves to index 3
    // and the reward from there is shown by the first card.
    std::swap(rewards_[0], rewards_[chosenIndex]);
    audio().play("u_fanpai");
    revealCard(chosenIndex, [=, this] {
        Node& cardSlot = *cards_[chosenIndex]->parent();
        loopEffect(*this, *this, "baoxiangdakaiguangxiao_xunhuan",
                   {.position = cardSlot.position(), .zOrder = -1, .scale = 0.8f * cardSlot.scaleX()});
        runAfter(pauseSeconds, [=, this] {
            for (std::size_t i = 0; i < cards_.size(); ++i)
                if (i != chosenIndex) revealCard(i);
            // Runs when the other flips have been started, `turnSeconds` before they end.
            onChosenCardRevealed();
        });
    });
}

void CardPickView::revealCard(std::size_t cardIndex, Handler then) {
    Card& card = *cards_[cardIndex];
    stopOwnActions(card);
    // The endless scaling can be stopped at any size between 0.8 and 1, and the flip is to start
    // from full size.
    card.setScale(1);
    // The reward is copied into the action, which shows it halfway through the flip.
    runAction(card, flipCard([&card, reward = rewards_[cardIndex]] { card.reveal(reward); }, turnSeconds),
              std::move(then));
}
