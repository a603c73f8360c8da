/*
 * Builds a full-screen popup of face-down cards from the items of a draw and runs a timed reveal
 * over them. The constructor lays out the hidden cards and starts one of two sequences, for a
 * single card or for several. Their timers and actions run in revealScope_, and both sequences end
 * in showFinalState, which a touch or a key can also call early. That function therefore cancels
 * the scope and sets each card to its end state itself, however far the animation had come. cards_
 * and options_.items have the same order, so one index fits both.
 */
#include "ui/DrawResultPopup.h"

#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "ui/Animations.h"
#include "ui/ItemCard.h"
#include "ui/ItemInfo.h"

namespace {

constexpr int minRareQuality = 5;
// A row of the table data_shake.
constexpr int thunderShakeId = 2;
// A card 110 wide is therefore 140 high.
constexpr float cardHeightPerWidth = 280.f / 220;
// Rare cards are revealed after an additional pause.
constexpr double dealSeconds = 0.1, revealSeconds = 0.1, rarePauseSeconds = 0.1;
// Each star takes this long to shrink into place, and the next one appears when it is done.
constexpr double starSeconds = 0.15;
constexpr float maxCardWidth = 400;
constexpr double buttonsAppearSeconds = 0.15;

// Distributes the cards over one to three lines of similar length.
List<int> cardsPerLine(int cardCount) {
    // Up to three cards fit side by side. Ten cards take (10 + 3) / 4 = 3 lines.
    if (cardCount <= 3) return {cardCount};
    const int lines = cardCount <= 8 ? 2 : (cardCount + 3) / 4;
    List<int> cardCounts;
    // Each line takes its share of the cards that are left, rounded up, so longer lines come
    // first: ten cards in three lines become 4, 3 and 3. The count has to shrink before `line`
    // does, as both enter the next division.
    for (int line = lines; line > 0; cardCount -= cardCounts.back(), --line)
        cardCounts.push_back((cardCount + line - 1) / line);
    return cardCounts;
}

}  // namespace

// A card that lies face down until `reveal` is called.
class DrawResultPopup::Card : public Widget {
public:
    Card(const DrawnItem& item, float width) : Widget({width, width * cardHeightPerWidth}), item_(item) {
        // Positions given to a card mean its center, and it grows and shrinks around that point.
        setAnchor({0.5f, 0.5f});
        back_ = makeChild<Picture>("card/back?label=　", size());
        back_->place({.parentAnchor = Point{0.5f, 0.5f}});
    }
    bool isRare() const { return item_.quality() >= minRareQuality; }
    // The back doubles as the flag: once `reveal` has destroyed it, the weak reference is empty.
    bool isRevealed() const { return !back_; }

    // This may be called again for the same card, as showFinalState does after a normal reveal.
    // The early return keeps a second face from being added.
    void reveal() {
        if (isRevealed()) return;
        back_->destroy();
        auto& face = makeChild<ItemCard>();
        face.setSize(size());
        face.place({.parentAnchor = Point{0.5f, 0.5f}});
        face.showItem(item_, item_.count > 1 ? "×" + abbreviateAboveFourDigits(item_.count) : "");
        for (const auto& star : face.stars().children()) starNodes.emplace_back(*star);
        // The glow lies behind the card in the same parent and takes over the card's position, so
        // the card must have been placed before it is revealed.
        if (isRare() && parent())
            loopEffect(*this, *parent(), "shilianchou_xunhuan",
                       {.position = position(), .zOrder = -1, .scale = size().width / 130});
    }

    // The list is empty until the card is revealed.
    List<WeakRef<Node>> starNodes;

private:
    const DrawnItem item_;
    WeakRef<Picture> back_;
};

DrawResultPopup::DrawResultPopup(Options options)
    : Popup({.layout = "public/unveiling",
             .panelSize = scenes().topSceneSize(),
             .shadeColor = {0, 0, 0, 255},
             .zoomsIn = false}),
      options_(std::move(options)),
      revealScope_(this) {
    const Size sceneSize = size();
    makeChild<Picture>(fmt::format("{}?w={}&h={}", options_.backgroundPicture, sceneSize.width, sceneSize.height))
        .place({.parentAnchor = Point{0.5f, 0.5f}});
    makeChild<ColorLayer>(sceneSize, Color{0, 0, 0, 150});
    // The picture and the dark layer are added after the panel and would otherwise cover it.
    panel().setZOrder(1);

    ui.get<RichText>("newsLabel").setText(options_.message);
    setNextDraws(options_.nextDraws);
    onTap("exitBtn", [this] { close(); }, {.soundName = sfx::close});
    nameForGuide("zhaojiang_result_exit", "exitBtn");
    ui.setVisible("lookBtn", options_.items.size() == 1);
    onTap("lookBtn", [this] { showItemDetails(options_.items.front()); });
    // A hidden footer would leave its space to the cards, so it is moved out of the screen instead.
    moveFooter(-size().height);

    Node& cardArea = ui["showNode"];
    const List<int> lines = cardsPerLine(int(options_.items.size()));
    const int maxCardsInLine = *std::ranges::max_element(lines);
    constexpr float gap = 10;
    // A line of n cards has only n - 1 gaps, so one gap is added before dividing and taken off
    // each cell again. With a width of 630 and four cards, a cell is 160 and a card 150: 4 * 150 +
    // 3 * 10 = 630.
    const Size cell{(cardArea.size().width + gap) / float(maxCardsInLine),
                    (cardArea.size().height + gap) / float(lines.size())};
    const float width = std::min({cell.width - gap, (cell.height - gap) / cardHeightPerWidth, maxCardWidth});
    // This is the center of the top line; the loop moves down from it. Two lines start half a step
    // above the middle, three lines a whole step.
    float y = cardArea.size().height / 2 + float(lines.size() - 1) / 2 * (width * cardHeightPerWidth + gap);
    auto item = options_.items.begin();
    for (const int line : lines) {
        for (int i = 0; i < line; ++i, ++item) {
            Card& card = cardArea.makeChild<Card>(*item, width);
            // Each line is centered by itself: three cards sit at -1, 0 and 1 steps from the
            // middle, four at -1.5 to 1.5.
            card.setPosition({cardArea.size().width / 2 + (float(i) - float(line - 1) / 2) * (width + gap), y});
            card.setVisible(false);
            cards_.emplace_back(card);
            card.setName(fmt::format("drawn{}", cards_.size()));
        }
        y -= width * cardHeightPerWidth + gap;
    }
    if (cards_.size() == 1)
        revealSingleItem();
    else
        dealAndRevealCards();
}

void DrawResultPopup::setNextDraws(const List<NextDraw>& nextDraws) {
    // Both buttons are handled on every call, so one that has lost its draw since the last call is
    // hidden again.
    for (std::size_t i = 0; i < 2; ++i) {
        const std::string name = i ? "ten" : "one";
        ui.setVisible(name, i < nextDraws.size());
        if (i >= nextDraws.size()) continue;
        ui.setText(name + "Btn", nextDraws[i].title);
        showDrawPrice(ui, name, nextDraws[i].price);
        // The handler is copied into the closure because the list may be gone by the time of the
        // tap.
        onTap(name + "Btn", [this, onDraw = nextDraws[i].onDraw] { notifyOpener(onDraw); });
    }
}

void DrawResultPopup::revealSingleItem() {
    Card& card = *cards_[0];
    const bool isRare = card.isRare();
    const DrawnItem& item = options_.items[0];
    Node& cardArea = ui["showNode"];
    double startDelaySeconds = 0;
    // The screen shakes and flashes in the color of the item's quality before it appears.
    if (isRare) {
        audio().play("u_zhaomushi");
        // The flash below lasts 1 second in all, so the card's own effect starts during the last
        // fade.
        startDelaySeconds = 0.9;
        flash_ = makeChild<ColorLayer>(size(), qualityColor(item.quality()));
        flash_->setName("flash");
        flash_->setOpacity(0);
        revealScope_.runAction(*flash_, sequence(fadeTo(0.25, 70), fadeTo(0.2, 20), fadeTo(0.25, 150), fadeTo(0.3, 0)));
        revealScope_.runAction(panel(), shake(thunderShakeId));
        for (const double at : {0., 0.4})
            revealScope_.runAfter(at, [this, &cardArea, at] {
                playEffectOnce(revealScope_, cardArea, "shilianchou_baoguang", {.scale = at > 0 ? 3.5f : 2.f});
            });
    }
    revealScope_.runAfter(startDelaySeconds, [=, this, &card, &cardArea] {
        audio().play("u_zhaomu");
        const auto revealCard = [=, this, &card] {
            card.reveal();
            card.setVisible(true);
            card.setScale(0.5f);
            revealScope_.runAction(card, scaleTo(0.2, 1, Easing::Back));
            double at = 0.2;
            // The stars exist only since the call of `reveal` above. Each is hidden until its
            // turn: the first appears at 0.2 seconds, the second at 0.35.
            for (const WeakRef<Node>& star : card.starNodes) {
                star->setVisible(false);
                revealScope_.runAfter(at, [this, star] {
                    star->setVisible(true);
                    star->setScale(3.5f);
                    revealScope_.runAction(*star, scaleTo(starSeconds, 1));
                });
                at += starSeconds;
            }
            revealScope_.runAfter(at + starSeconds, [this] { showFinalState(); });
        };
        // No timer shows the card, but the event "atkEff" of this effect, which keeps the two in
        // step.
        playEffectOnce(revealScope_, cardArea, "xiakejinjie_qishou",
                       {.zOrder = 2, .scale = 1.6f, .eventHandlers = {{"atkEff", revealCard}}});
    });
}

void DrawResultPopup::dealAndRevealCards() {
    for (std::size_t i = 0; i < cards_.size(); ++i)
        revealScope_.runAfter(double(i) * dealSeconds, [this, &card = *cards_[i]] {
            audio().play("u_shilianchouchuxian");
            card.setVisible(true);
            card.setScale(1.6f);
            revealScope_.runAction(card, scaleTo(0.1, 1));
        });
    // Ten cards appear between 0 and 0.9 seconds, and the first one turns at 1.0.
    revealScope_.runAfter(double(cards_.size()) * dealSeconds, [this] { revealCardsOneByOne(); });
}

void DrawResultPopup::revealCardsOneByOne() {
    // All timers are set at once, and `at` is the start of the next step. If the first of two
    // cards is rare, it glows at 0, turns at 0.1, the second turns at 0.2, and the end comes at
    // 0.5.
    double at = 0;
    for (const WeakRef<Card>& each : cards_) {
        Card& card = *each;
        if (card.isRare()) {
            revealScope_.runAfter(at, [this, &card] {
                playEffectOnce(revealScope_, *card.parent(), "shilianchou_baoguang",
                               {.position = card.position(), .zOrder = 2, .scale = card.size().width / 110});
                revealScope_.runAction(card, sequence(scaleTo(0.05, 1.15f), scaleTo(0.05, 1)));
            });
            at += rarePauseSeconds;
        }
        revealScope_.runAfter(at, [this, &card] {
            audio().play("u_shilianchoufanzhuan");
            revealScope_.runAction(card, flipCard([&card] { card.reveal(); }, 0.2));
        });
        at += revealSeconds;
    }
    // Flips take longer than the distance between them, so they overlap. The last one needs this
    // extra time, as showFinalState cancels whatever still runs.
    revealScope_.runAfter(at + 0.2, [this] { showFinalState(); });
}

// The end of the animation and a touch that skips it both call this.
void DrawResultPopup::showFinalState() {
    // A second call would move the footer up once more and start the effects again.
    if (std::exchange(isFinished_, true)) return;
    // This has to come before the cards are set, or a pending timer could still hide a star or
    // change a scale afterwards.
    revealScope_.cancelAll();
    if (flash_) flash_->destroy();
    for (std::size_t i = 0; i < cards_.size(); ++i) {
        Card& card = *cards_[i];
        card.reveal();
        card.setVisible(true);
        card.setScale(1);
        for (const WeakRef<Node>& star : card.starNodes) {
            star->setVisible(true);
            star->setScale(1);
        }
        const DrawnItem item = options_.items[i];
        onTap(card, [this, item] { showItemDetails(item); });
    }
    // A rare card already has its glow from `reveal`; a single common one gets a different loop
    // here.
    if (cards_.size() == 1) {
        Card& card = *cards_[0];
        if (!card.isRare())
            loopEffect(*this, *card.parent(), "xiakejinjie_xunhuan",
                       {.position = card.position(), .zOrder = -1, .scale = 2.2f});
    }
    // This undoes the shift made in the constructor by the same distance.
    moveFooter(size().height);
    runAction(ui["footNode"], fadeIn(buttonsAppearSeconds));
}

void DrawResultPopup::moveFooter(float distanceUp) {
    Node& footer = ui["footNode"];
    footer.setY(footer.position().y + distanceUp);
}

void DrawResultPopup::showItemDetails(const DrawnItem& item) {
    if (options_.showItemInfoOverride)
        notifyOpener(options_.showItemInfoOverride, item);
    else
        showItemInfo(item);
}

void DrawResultPopup::touchEnded(const Touch&) {
    showFinalState();
}

bool DrawResultPopup::handleKey(Key key) {
    // Until the reveal is finished, a key only ends it and is used up, so the same press does not
    // close the popup too.
    if (isFinished_) return Popup::handleKey(key);
    showFinalState();
    return true;
}
