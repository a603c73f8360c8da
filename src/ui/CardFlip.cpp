/*
 * Deals a row of face-down cards and lets the player turn one, which then shows the first reward.
 * `open` builds the cards and stores the handler; as long as `turned_` is set, no card has been
 * chosen. `touch` reads this to tell a choice from a request for information. `choose` takes the
 * handler out, swaps the rewards and turns the chosen card, then the rest.
 */
#include "ui/CardFlip.h"

#include "engine/Control.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Soon.h"
#include "engine/Sound.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Motions.h"
#include "ui/Screen.h"

namespace {
constexpr Size cardSize{132, 168};
constexpr float between = 14;
constexpr double turnSeconds = 0.4, breath = 0.2;  // before the others follow
}  // namespace

// The back and the front are both drawn inside `face`, which is emptied in between. An empty
// `name` means that the card is still face down.
struct CardFlip::Card : Node {
    Card() : Node(cardSize), face(make<Node>(cardSize)) {
        // Scaling and turning happen around the middle of the card.
        setAnchor({0.5f, 0.5f});
        put("card/back");
    }

    void put(const std::string& picture) { face.make<Picture>(picture, cardSize).place({.from = Point{0.5f, 0.5f}}); }

    void reveal(const Reward& reward) {
        face.removeChildren();
        put(fmt::format("card/frame_{}?label={}", reward.quality(), reward.name()));
        auto& icon = face.make<ItemIcon>(88.f);
        icon.place({.at = Point{cardSize.width / 2, cardSize.height * 0.63f}});
        icon.show(reward, {.count = reward.count});
        name = reward.name();
    }

    std::string words() const override { return name; }
    bool open() const { return !name.empty(); }

    Node& face;
    std::string name;
};

void CardFlip::open(List<Reward> rewards, Handler turned) {
    removeChildren();
    cards_.clear();
    rewards_ = std::move(rewards);
    turned_ = std::move(turned);
    // An empty list leaves nothing to touch, so the handler is called without a choice, though not
    // from within this call.
    if (rewards_.empty()) return soon(*this, std::exchange(turned_, {}));

    const float count = float(rewards_.size());
    // Five cards in a width of 600 give 614 / 5 / 146, about 0.84, if the height allows it. Cards
    // are never enlarged beyond 1.
    const float scale =
        std::min({1.f, (size().width + between) / count / (cardSize.width + between), size().height / cardSize.height});
    const float step = (cardSize.width + between) * scale;
    for (std::size_t i = 0; i < rewards_.size(); ++i) {
        Node& place = make<Node>(cardSize);  // the card itself swells and turns
        place.place({.at = Point{size().width / 2 + (float(i) - (count - 1) / 2) * step, size().height / 2},
                     .anchor = Point{0.5f, 0.5f}});
        place.setScale(scale);
        Card& card = place.make<Card>();
        card.place({.from = Point{0.5f, 0.5f}});
        card.setName(fmt::format("card{}", i + 1));
        onTap(place, guard([this, i] { touch(i); }), {.onPress = true, .look = Tap::Look::None});
        // Each card starts 0.3 seconds after its left neighbour, so that the swelling runs along
        // the row as a wave.
        run(card, sequence(wait(0.3 * double(i)), forever(sequence(scaleTo(0.15, 0.8f), scaleTo(0.15, 1), wait(0.5)))));
        cards_.emplace_back(card);
    }
}

void CardFlip::touch(std::size_t card) {
    if (turned_) return choose(card);
    if (cards_[card]->open()) showInfo(rewards_[card]);
}

void CardFlip::choose(std::size_t chosen) {
    const Handler turned = std::exchange(turned_, {});
    // Card i shows reward i, so the prize has to move to the chosen place. With rewards A, B, C
    // and a touch on the third card, the order becomes C, B, A: that card shows A and the first
    // one C.
    std::swap(rewards_[0], rewards_[chosen]);
    sound().play("u_fanpai");
    turn(chosen, [=, this] {
        Node& place = *cards_[chosen]->parent();
        showEffect(*this, *this, "baoxiangdakaiguangxiao_xunhuan",
                   {.at = place.position(), .z = -1, .scale = 0.8f * place.scaleX(), .loop = true});
        after(breath, [=, this] {
            for (std::size_t i = 0; i < cards_.size(); ++i)
                if (i != chosen) turn(i);
            // Called as soon as the other cards begin to turn, without waiting for them to finish.
            turned();
        });
    });
}

void CardFlip::turn(std::size_t which, Handler then) {
    Card& card = *cards_[which];
    // The swelling repeats forever and may have left the card at 0.8, so it is stopped before the
    // scale is set and the turn begins.
    stop(card);
    card.setScale(1);
    run(card, turnOver([&card, reward = rewards_[which]] { card.reveal(reward); }, turnSeconds), std::move(then));
}
