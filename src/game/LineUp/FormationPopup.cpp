/*
 * Lets the player rearrange heroes on a grid of cells by dragging their cards. The cell number in
 * each card's `placedHero` is the truth, and the nodes merely glide to where it says. A touch
 * picks up a card, moves it and ends in `dropDraggedCard()`, which swaps locally at once and then
 * either notes the change for the opener or sends it to the server. While a reply is awaited no
 * further card can be picked up, and a refusal puts the cards back according to the fetched
 * line-up.
 */
#include "game/LineUp/FormationPopup.h"

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/SceneManager.h"
#include "engine/Text.h"
#include "game/Core/HeroCard.h"
#include "game/Player/OwnLineUp.h"
#include "net/requests/LineUp.h"
#include "ui/ItemIcon.h"

namespace {

// Cells are numbered from 1 to this, matching the layout's nodes "card_1" to "card_6"; 0 stands
// for no cell.
constexpr int cellCount = 6;
constexpr double glideSeconds = 0.15;
constexpr float draggedCardScale = 1.1f;
const Color defaultCellTint = rgb(0xffffff), dropTargetTint = rgb(0xffe9a8), hoveredCellTint = rgb(0xffb93c);

}  // namespace

FormationPopup::FormationPopup(Options options) : Popup({.layout = "lineup/places"}), options_(std::move(options)) {
    ui.setVisible("powerRow", options_.lineUpPower.has_value());
    if (options_.lineUpPower) ui.setText("powerLabel", abbreviateAboveFiveDigits(*options_.lineUpPower));
    for (const PlacedHero& placedHero : options_.placedHeroes) {
        // Keeps at most one card on a cell, which `cardOn()` relies on. Of two heroes given for
        // cell 3 the first gets a card and the second none, as does one with cell 0 or 7.
        if (placedHero.cell < 1 || placedHero.cell > cellCount || cardOn(placedHero.cell)) continue;
        Node& node = panel().addChild(
            std::make_unique<HeroCard>(HeroCard::Options{.heroId = placedHero.hero.id,
                                                         .rank = placedHero.hero.rank,
                                                         .starCount = placedHero.stars,
                                                         .costumeId = placedHero.hero.costumeId,
                                                         .nameOverride = placedHero.hero.nameOverride}));
        node.makeChild<Text>(levelText(placedHero.level), TextStyle{.fontSize = 18, .outlineColor = rgb(0x000000)})
            .place({.offset = Point{10, 148}, .anchor = Point{0, 0.5f}});
        node.makeChild<Text>(gradeSuffix(placedHero.hero.rank),
                             TextStyle{.fontSize = 18, .color = rgb(0x8dff9a), .outlineColor = rgb(0x000000)})
            .place({.offset = Point{122, 148}, .anchor = Point{1, 0.5f}});
        // Cards are children of the panel and not of their cells, so the cell's centre is
        // converted to panel coordinates. A resting card has z-order 1, a gliding one 2 and the
        // dragged one 3, which keeps the moving cards on top.
        node.place({.offset = panel().toLocal(cellNode(placedHero.cell).sceneCenter()), .zOrder = 1});
        node.setName("figure" + placedHero.instanceId.text());
        cards_.push_back({placedHero, node});
    }
}

int FormationPopup::cellNumberAt(ScenePoint point) {
    for (int number = 1; number <= cellCount; ++number)
        if (cellNode(number).hitTest(cellNode(number).toLocal(point))) return number;
    return 0;
}

// Gives null for an empty cell and for 0. The pointer leads into `cards_`, which is filled in the
// constructor and does not grow afterwards.
CheckedPointer<FormationPopup::Card> FormationPopup::cardOn(int cellNumber) {
    const auto card = std::ranges::find(cards_, cellNumber, [](const Card& one) { return one.placedHero.cell; });
    return card == cards_.end() ? nullptr : &*card;
}

// Tints the cells on which the dragged card can be dropped, and most of all the one below it.
void FormationPopup::updateCellTints(int hoveredCellNumber) {
    // With a card dragged from cell 2 over cell 5, cell 5 gets the strong tint, cell 2 the default
    // one and the other four the light one. Without a drag all get the default.
    for (int cell = 1; cell <= cellCount; ++cell)
        cellNode(cell).setTint(!draggedFromCellNumber_ || cell == draggedFromCellNumber_ ? defaultCellTint
                               : cell == hoveredCellNumber                               ? hoveredCellTint
                                                                                         : dropTargetTint);
}

// Glides to the cell noted in the card, so that number must be set before the call. It also undoes
// the enlargement from dragging.
void FormationPopup::slideToCell(Card& card) {
    card.node->setZOrder(2);
    runAction(*card.node,
              together(moveTo(glideSeconds, panel().toLocal(cellNode(card.placedHero.cell).sceneCenter()), Easing::Out),
                       scaleTo(glideSeconds, 1)),
              [node = card.node] {
                  // The node is held weakly and checked, because it may be gone when the glide
                  // ends.
                  if (node) node->setZOrder(1);
              });
}

bool FormationPopup::touchBegan(const Touch& touch) {
    draggedFromCellNumber_ = 0;
    const int number = cellNumberAt(touch.position);
    // Refusing a new drag during a pending request keeps it to one swap at a time. The touch is
    // still accepted below.
    if (const CheckedPointer<Card> card = cardOn(number); card && !isWaitingForReply_) {
        draggedFromCellNumber_ = number;
        card->node->setZOrder(3);
        runAction(*card->node, scaleTo(glideSeconds, draggedCardScale, Easing::Out));
        updateCellTints(0);
    }
    return true;
}

void FormationPopup::touchMoved(const Touch& touch) {
    if (!draggedFromCellNumber_) return;
    Node& card = *cardOn(draggedFromCellNumber_)->node;
    // Moving by the finger's step, not to its position, keeps the card from jumping its centre
    // under the finger.
    card.setPosition(card.position() + touch.movement());
    updateCellTints(cellNumberAt(touch.position));
}

void FormationPopup::touchEnded(const Touch& touch) {
    dropDraggedCard(cellNumberAt(touch.position));
}

void FormationPopup::touchCancelled(const Touch&) {
    dropDraggedCard(0);
}

void FormationPopup::dropDraggedCard(int targetCellNumberOrZero) {
    // The drag is ended before the tints are updated, because `updateCellTints()` goes by this
    // number and only then resets all cells. A touch that picked up nothing ends with `from` at 0.
    const int from = std::exchange(draggedFromCellNumber_, 0);
    updateCellTints(0);
    if (!from) return;
    // Dropped outside the cells, on its own cell or cancelled, the card just glides back.
    if (!targetCellNumberOrZero || targetCellNumberOrZero == from) return slideToCell(*cardOn(from));
    swapCardsLocally(from, targetCellNumberOrZero);
    audio().play(sfx::confirm);
    // Without the server the swap is final here, and the opener learns of it in `goBack()`.
    if (!options_.sendsSwapsToServer) return void(hasChanged_ = true);
    isWaitingForReply_ = true;
    // The local swap has already happened, so the card now on the target cell is the dragged one.
    // Its id and new cell are all that is sent.
    ownLineUp().sendChange(
        *this, request::placeHero,
        {{"pos", targetCellNumberOrZero}, {"id", cardOn(targetCellNumberOrZero)->placedHero.instanceId}},
        [=, this](bool isPlaced) {
            isWaitingForReply_ = false;
            // A refused swap must not wipe out an earlier successful one, so the flag is only ever
            // added to.
            hasChanged_ |= isPlaced;
            if (!isPlaced) restoreCardsFromLineUp();
        });
}

// After a refusal the cards return to their cells. If only the reply was lost, the server may have swapped them, so the
// cells are taken from the line-up that was fetched since.
void FormationPopup::restoreCardsFromLineUp() {
    for (Card& card : cards_) {
        const auto& heroes = ownLineUp().heroes();
        const auto hero = std::ranges::find(heroes, card.placedHero.instanceId, &LineUpHero::instanceId);
        if (hero != heroes.end()) card.placedHero.cell = hero->cell;
        slideToCell(card);
    }
}

void FormationPopup::swapCardsLocally(int fromCellNumber, int toCellNumber) {
    // Both cards are looked up before either number changes. After a move from 2 to 5 both would
    // say 5 for a moment, and `cardOn(5)` could find the wrong one.
    Card *draggedCard = cardOn(fromCellNumber), *otherCard = cardOn(toCellNumber);
    draggedCard->placedHero.cell = toCellNumber;
    slideToCell(*draggedCard);
    if (!otherCard) return;
    otherCard->placedHero.cell = fromCellNumber;
    slideToCell(*otherCard);
}

void FormationPopup::goBack() {
    List<PlacedHero> placedHeroes;
    for (const Card& card : cards_) placedHeroes.push_back(card.placedHero);
    // The opener gets every card with its present cell, in the order in which the cards were made,
    // but only if something changed.
    if (hasChanged_) notifyOpener(options_.onClosedAfterChange, placedHeroes);
    close();
}

// Outdated data is fetched before the popup opens, and nothing opens if the owner is gone by then.
void openOwnFormation(Scope& owner, std::function<void()> onClosed) {
    ownLineUp().refetchOutdatedLineUpAndItems(
        owner, {}, owner.onlyWhileAlive([isOwnerAlive = owner.aliveCheck(), onClosed = std::move(onClosed)] {
            List<FormationPopup::PlacedHero> placedHeroes;
            // The player has already been told why it could not be loaded.
            if (!ownLineUp().isLoaded()) return;
            for (const LineUpHero& hero : ownLineUp().heroes())
                placedHeroes.push_back({hero.instanceId, hero.cell, hero, hero.level, hero.record["star"].toInt()});
            openPopup<FormationPopup>(
                {.placedHeroes = placedHeroes, .lineUpPower = player().power(), .sendsSwapsToServer = true})
                .setCloseHandler([isOwnerAlive, onClosed] {
                    // The owner is checked once more, since it may have gone while the popup was
                    // open.
                    if (onClosed && isOwnerAlive()) onClosed();
                });
        }));
}
