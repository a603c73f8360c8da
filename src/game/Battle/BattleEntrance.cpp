#include "game/Battle/BattleEntrance.h"

#include "engine/AudioPlayer.h"
#include "ui/Animations.h"

namespace {

// These pauses, in seconds, follow an entrance and a walk.
constexpr double breath = 0.5, rest = 1;
constexpr double walkSeconds = 2, flashSeconds = 0.3, appearSeconds = 0.3;

List<BattleCard*> standing(const BattleField& field, int side) {
    List<BattleCard*> cards = field.cards(side);
    std::erase_if(cards, [](const BattleCard* card) { return !card->isAlive(); });
    for (BattleCard* card : cards) card->setVisible(true);
    return cards;
}

void landing(BattleField& field) {
    audio().play("sound/battlesfx/fight_down");
    field.shakeScreen(1);
}

struct OneByOne {
    BattleField& field;
    List<BattleCard*> cards;
    std::function<void(int place, Scope::Handler next)> landed;
    Scope::Handler done;

    static void next(const std::shared_ptr<OneByOne>& self, std::size_t i) {
        if (i == self->cards.size()) return self->field.runAfter(breath, self->done), void();
        BattleCard& card = *self->cards[i];
        card.setVisible(true);
        self->field.runAction(card.figure(),
                              playClip("born", {.speedFactor = 1.6f,
                                                .eventHandlers = {{"atkEff", [self, &card, i] {
                                                                       landing(self->field);
                                                                       self->landed(card.battlePosition.cell,
                                                                                    [self, i] { next(self, i + 1); });
                                                                   }}}}));
    }
};

void flash(BattleField& field, const List<BattleCard*>& cards) {
    audio().play("sound/battlesfx/fight_shanguang");
    for (BattleCard* card : cards) {
        showEffect(field, field.layerAbove(), "kapaichuxian", {.offset = card->position()});
        card->setScale(0.1f);
        field.runAction(*card, sequence(wait(0.1), scaleTo(0.2, card->usualScale, Easing::Back)));
    }
}

// The cards spread into a fan like a hand of playing cards, and then fly to their cells.
void fan(BattleField& field, const List<BattleCard*>& cards, const Scope::Handler& done) {
    const float middle = float(cards.size() - 1) / 2;
    const Point hand = field.centerOf(1) + Point{0, -40};
    for (std::size_t i = 0; i < cards.size(); ++i) {
        BattleCard& card = *cards[i];
        const float off = float(i) - middle;
        card.setPosition({hand.x, -BattleCard::height});
        field.runAction(
            card, sequence(moveTo(0.2, hand, Easing::Out),
                           together(moveTo(0.2, hand + Point{off * 42, -std::abs(off) * 10}), rotateTo(0.2, off * 14)),
                           wait(0.2 + 0.12 * double(i)),
                           together(moveTo(0.15, field.positionOf(card.battlePosition), Easing::In), rotateTo(0.15, 0)),
                           call([&field] { landing(field); })));
    }
    field.runAfter(0.75 + 0.12 * double(cards.size()) + breath, done);
}

void walk(BattleField& field, const List<BattleCard*>& cards) {
    constexpr int steps = 5;
    constexpr double each = walkSeconds / steps;
    for (BattleCard* card : cards)
        field.runAction(card->figure(), repeat(steps, sequence(scaleTo(each / 3, 1.05f), scaleTo(each / 3, 0.96f),
                                                               scaleTo(each / 3, 1))));
    for (int step = 0; step < steps; ++step)
        field.runAfter(each * step, [step] { audio().play(fmt::format("sound/skill/walk0{}", step + 1)); });
}

void descend(BattleField& field, const List<BattleCard*>& cards, float distance, Easing ease) {
    for (BattleCard* card : cards) {
        const Point place = field.positionOf(card->battlePosition);
        card->setPosition(place + Point{0, distance});
        field.runAction(*card, moveTo(walkSeconds, place, ease));
    }
}

}  // namespace

void playPlayerEntrance(BattleField& field, PlayerEntrance kind,
                        const std::function<void(int, Scope::Handler)>& onCardLanded, Scope::Handler then) {
    if (kind == PlayerEntrance::OneByOne) {
        List<BattleCard*> cards = field.cards(1);
        std::erase_if(cards, [](const BattleCard* card) { return !card->isAlive(); });
        for (BattleCard* card : cards) card->setVisible(false);
        return OneByOne::next(std::make_shared<OneByOne>(field, std::move(cards), onCardLanded, std::move(then)), 0);
    }
    const List<BattleCard*> cards = standing(field, 1);
    if (kind == PlayerEntrance::Fan && !cards.empty()) return fan(field, cards, then);
    if (kind == PlayerEntrance::Flash) flash(field, cards);
    field.runAfter(kind == PlayerEntrance::Flash ? flashSeconds + breath : breath, std::move(then));
}

void playEnemyEntrance(BattleField& field, EnemyEntrance kind, Scope::Handler then) {
    const List<BattleCard*> cards = standing(field, 2);
    const bool walks = kind == EnemyEntrance::Descend || kind == EnemyEntrance::PlayerMarches;
    if (kind == EnemyEntrance::Flash) flash(field, cards);
    if (walks) {
        if (kind == EnemyEntrance::PlayerMarches) {
            // The enemies stand still on the ground, so they move down with it.
            descend(field, cards, field.marchDistance(), Easing::InOut);
            for (BattleCard* card : cards) field.runAction(*card, fadeIn(appearSeconds, 0));
        } else {
            descend(field, cards, field.size().height / 2, Easing::Out);
        }
        walk(field, kind == EnemyEntrance::PlayerMarches ? standing(field, 1) : cards);
    }
    if (kind == EnemyEntrance::PlayerMarches) field.playMarch(walkSeconds);
    const double takes = walks ? walkSeconds + rest : kind == EnemyEntrance::Flash ? flashSeconds + breath : breath;
    field.runAfter(takes, std::move(then));
}
