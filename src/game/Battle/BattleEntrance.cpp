/*
 * Brings the cards of both sides onto the battlefield and then calls the given handler. Apart from
 * the player's one-by-one entrance, the animations are started together and a single timer,
 * computed from their lengths, decides when the handler runs. The one-by-one entrance is a chain
 * instead, in which the next card starts only when the landing callback of the last one says so.
 * The cards and the field are borrowed, so they must outlive the animations.
 */
#include "game/Battle/BattleEntrance.h"

#include "engine/AudioPlayer.h"
#include "ui/Animations.h"

namespace {

// These pauses, in seconds, follow an entrance and a walk.
constexpr double pauseSeconds = 0.5, pauseAfterWalkSeconds = 1;
// The flash length is the sum of the wait of 0.1 and the growth of 0.2 seconds in playFlash, so a
// change there must be made here too.
constexpr double walkSeconds = 2, flashSeconds = 0.3, appearSeconds = 0.3;

// Dead cards are left out of the result, and their visibility is not changed.
List<BattleCard*> showLivingCards(const BattleField& field, int side) {
    List<BattleCard*> cards = field.livingAndDeadCards(side);
    std::erase_if(cards, [](const BattleCard* card) { return !card->isAlive(); });
    for (BattleCard* card : cards) card->setVisible(true);
    return cards;
}

void playLanding(BattleField& field) {
    audio().play("sound/battlesfx/fight_down");
    field.shakeScreen(1);
}

// The state of a one-by-one entrance. It is shared by the handlers of the running card, which keep
// it alive after the function that started it has returned.
struct OneByOne {
    BattleField& field;
    List<BattleCard*> cards;
    std::function<void(int cell, Scope::Handler next)> onCardLanded;
    Scope::Handler then;

    static void next(const std::shared_ptr<OneByOne>& entrance, std::size_t i) {
        // Past the last card the chain ends with a pause and the final handler. Without living
        // cards this happens at the first call.
        if (i == entrance->cards.size()) {
            entrance->field.runAfter(pauseSeconds, entrance->then);
            return;
        }
        BattleCard& card = *entrance->cards[i];
        card.setVisible(true);
        // The landing is tied to the atkEff event of the clip and not to a time, so sound and
        // shaking stay in step at 1.6 times the speed. The callback must call the handler it is
        // given, or the entrance stops at this card.
        entrance->field.runAction(
            card.animatedCard(),
            playClip("born", {.speedFactor = 1.6f, .eventHandlers = {{"atkEff", [entrance, &card, i] {
                                                                          playLanding(entrance->field);
                                                                          entrance->onCardLanded(
                                                                              card.battlePosition.cellNumber,
                                                                              [entrance, i] { next(entrance, i + 1); });
                                                                      }}}}));
    }
};

void playFlash(BattleField& field, const List<BattleCard*>& cards) {
    audio().play("sound/battlesfx/fight_shanguang");
    for (BattleCard* card : cards) {
        playEffectOnce(field, field.layerAboveCards(), "kapaichuxian", {.position = card->position()});
        // The card starts at a tenth of its size and grows back to usualScale, not to 1, since
        // some bosses are drawn at another scale.
        card->setScale(0.1f);
        field.runAction(*card, sequence(wait(0.1), scaleTo(0.2, card->usualScale, Easing::Back)));
    }
}

// The cards spread into a fan like a hand of playing cards, and then fly to their cells.
void playFan(BattleField& field, const List<BattleCard*>& cards, const Scope::Handler& then) {
    // Centres the fan: five cards have the middle 2 and distances from -2 to 2, so the outer ones
    // stand 84 to the side, 20 lower and turned by 28. The caller makes sure that there is at
    // least one card, as the size is unsigned and 0 - 1 would wrap.
    const float middle = float(cards.size() - 1) / 2;
    const Point handPosition = field.sideCenter(1) + Point{0, -40};
    for (std::size_t i = 0; i < cards.size(); ++i) {
        BattleCard& card = *cards[i];
        const float distanceToMiddle = float(i) - middle;
        card.setPosition({handPosition.x, -BattleCard::height});
        field.runAction(
            card, sequence(moveTo(0.2, handPosition, Easing::Out),
                           together(moveTo(0.2, handPosition +
                                                    Point{distanceToMiddle * 42, -std::abs(distanceToMiddle) * 10}),
                                    rotateTo(0.2, distanceToMiddle * 14)),
                           wait(0.2 + 0.12 * double(i)),
                           together(moveTo(0.15, field.cellCenter(card.battlePosition), Easing::In), rotateTo(0.15, 0)),
                           call([&field] { playLanding(field); })));
    }
    // The fixed steps last 0.2 + 0.2 + 0.2 + 0.15 = 0.75 seconds, and each card waits 0.12 longer
    // than the one before. With five cards the last lands after 1.23 seconds and the handler runs
    // after 1.85.
    field.runAfter(0.75 + 0.12 * double(cards.size()) + pauseSeconds, then);
}

void playWalk(BattleField& field, const List<BattleCard*>& cards) {
    constexpr int steps = 5;
    constexpr double stepSeconds = walkSeconds / steps;
    // The steps scale the inner effect and not the card, so they can run while moveDown moves the
    // card itself. Each of the five takes 0.4 seconds and ends at scale 1.
    for (BattleCard* card : cards)
        field.runAction(card->animatedCard(),
                        repeat(steps, sequence(scaleTo(stepSeconds / 3, 1.05f), scaleTo(stepSeconds / 3, 0.96f),
                                               scaleTo(stepSeconds / 3, 1))));
    // Plays walk01 to walk05, one at the start of each step.
    for (int step = 0; step < steps; ++step)
        field.runAfter(stepSeconds * step, [step] { audio().play(fmt::format("sound/skill/walk0{}", step + 1)); });
}

void moveDown(BattleField& field, const List<BattleCard*>& cards, float distance, Easing easing) {
    for (BattleCard* card : cards) {
        const Point home = field.cellCenter(card->battlePosition);
        // The card is first put above its cell and then slides home over the whole walk.
        card->setPosition(home + Point{0, distance});
        field.runAction(*card, moveTo(walkSeconds, home, easing));
    }
}

}  // namespace

void playPlayerEntrance(BattleField& field, PlayerEntrance kind,
                        const std::function<void(int, Scope::Handler)>& onCardLanded, Scope::Handler then) {
    if (kind == PlayerEntrance::OneByOne) {
        List<BattleCard*> cards = field.livingAndDeadCards(1);
        std::erase_if(cards, [](const BattleCard* card) { return !card->isAlive(); });
        // The living cards are hidden before the chain starts, and each is shown again when its
        // turn comes.
        for (BattleCard* card : cards) card->setVisible(false);
        return OneByOne::next(std::make_shared<OneByOne>(field, std::move(cards), onCardLanded, std::move(then)), 0);
    }
    const List<BattleCard*> cards = showLivingCards(field, 1);
    // An empty side can't form a fan, so it falls through to the plain pause and the handler still
    // runs.
    if (kind == PlayerEntrance::Fan && !cards.empty()) return playFan(field, cards, then);
    if (kind == PlayerEntrance::Flash) playFlash(field, cards);
    field.runAfter(kind == PlayerEntrance::Flash ? flashSeconds + pauseSeconds : pauseSeconds, std::move(then));
}

void playEnemyEntrance(BattleField& field, EnemyEntrance kind, Scope::Handler then) {
    const List<BattleCard*> cards = showLivingCards(field, 2);
    const bool walks = kind == EnemyEntrance::Descend || kind == EnemyEntrance::PlayerMarches;
    if (kind == EnemyEntrance::Flash) playFlash(field, cards);
    if (walks) {
        if (kind == EnemyEntrance::PlayerMarches) {
            // The enemies stand still on the ground, so they move down with it.
            moveDown(field, cards, field.marchDistance(), Easing::InOut);
            for (BattleCard* card : cards) field.runAction(*card, fadeIn(appearSeconds, 0));
        } else {
            moveDown(field, cards, field.size().height / 2, Easing::Out);
        }
        // In a march the player's cards do the stepping, although it is the ground and the enemies
        // that move. Otherwise the descending enemies step themselves.
        playWalk(field, kind == EnemyEntrance::PlayerMarches ? showLivingCards(field, 1) : cards);
    }
    if (kind == EnemyEntrance::PlayerMarches) field.moveGroundForMarch(walkSeconds);
    // A walk takes 2 + 1 = 3 seconds, a flash 0.3 + 0.5 = 0.8, and other kinds just the pause of
    // 0.5.
    const double durationSeconds = walks                          ? walkSeconds + pauseAfterWalkSeconds
                                   : kind == EnemyEntrance::Flash ? flashSeconds + pauseSeconds
                                                                  : pauseSeconds;
    field.runAfter(durationSeconds, std::move(then));
}
