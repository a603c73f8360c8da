#include "game/Battle/BattleEntrance.h"

#include "engine/Sound.h"
#include "ui/Motions.h"

namespace {

constexpr double breath = 0.5, rest = 1;  // before it goes on, and after a walk
constexpr double walkSeconds = 2, flashSeconds = 0.3, appearSeconds = 0.3;

List<BattleCard*> standing(const BattleField& field, int side) {
    List<BattleCard*> cards = field.cards(side);
    std::erase_if(cards, [](const BattleCard* card) { return !card->alive(); });
    for (BattleCard* card : cards) card->setVisible(true);
    return cards;
}

void landing(BattleField& field) {
    sound().play("sound/battlesfx/fight_down");
    field.tremble(1);
}

struct OneByOne {
    BattleField& field;
    List<BattleCard*> cards;
    std::function<void(int place, Scope::Handler next)> landed;
    Scope::Handler done;

    static void next(const std::shared_ptr<OneByOne>& self, std::size_t i) {
        if (i == self->cards.size()) return self->field.after(breath, self->done), void();
        BattleCard& card = *self->cards[i];
        card.setVisible(true);
        self->field.run(card.figure(),
                        play("born", {.speed = 1.6f, .events = {{"atkEff", [self, &card, i] {
                                                                     landing(self->field);
                                                                     self->landed(card.spot.place,
                                                                                  [self, i] { next(self, i + 1); });
                                                                 }}}}));
    }
};

void flash(BattleField& field, const List<BattleCard*>& cards) {
    sound().play("sound/battlesfx/fight_shanguang");
    for (BattleCard* card : cards) {
        showEffect(field, field.above(), "kapaichuxian", {.at = card->position()});
        card->setScale(0.1f);
        field.run(*card, sequence(wait(0.1), scaleTo(0.2, card->large, Ease::Back)));
    }
}

// Dealt like a hand of cards: they spread into a fan and fly to their places.
void fan(BattleField& field, const List<BattleCard*>& cards, const Scope::Handler& done) {
    const float middle = float(cards.size() - 1) / 2;
    const Point hand = field.middle(1) + Point{0, -40};
    for (std::size_t i = 0; i < cards.size(); ++i) {
        BattleCard& card = *cards[i];
        const float off = float(i) - middle;
        card.setPosition({hand.x, -BattleCard::height});
        field.run(card,
                  sequence(moveTo(0.2, hand, Ease::Out),
                           together(moveTo(0.2, hand + Point{off * 42, -std::abs(off) * 10}), rotateTo(0.2, off * 14)),
                           wait(0.2 + 0.12 * double(i)),
                           together(moveTo(0.15, field.place(card.spot), Ease::In), rotateTo(0.15, 0)),
                           call([&field] { landing(field); })));
    }
    field.after(0.75 + 0.12 * double(cards.size()) + breath, done);
}

void walk(BattleField& field, const List<BattleCard*>& cards) {
    constexpr int steps = 5;
    constexpr double each = walkSeconds / steps;
    for (BattleCard* card : cards)
        field.run(card->figure(),
                  repeat(steps, sequence(scaleTo(each / 3, 1.05f), scaleTo(each / 3, 0.96f), scaleTo(each / 3, 1))));
    for (int step = 0; step < steps; ++step)
        field.after(each * step, [step] { sound().play(fmt::format("sound/skill/walk0{}", step + 1)); });
}

void descend(BattleField& field, const List<BattleCard*>& cards, float distance, Ease ease) {
    for (BattleCard* card : cards) {
        const Point place = field.place(card->spot);
        card->setPosition(place + Point{0, distance});
        field.run(*card, moveTo(walkSeconds, place, ease));
    }
}

}  // namespace

void arrive(BattleField& field, Arrival kind, const std::function<void(int, Scope::Handler)>& landed,
            Scope::Handler done) {
    if (kind == Arrival::OneByOne) {
        List<BattleCard*> cards = field.cards(1);
        std::erase_if(cards, [](const BattleCard* card) { return !card->alive(); });
        for (BattleCard* card : cards) card->setVisible(false);
        return OneByOne::next(std::make_shared<OneByOne>(field, std::move(cards), landed, std::move(done)), 0);
    }
    const List<BattleCard*> cards = standing(field, 1);
    if (kind == Arrival::Fan && !cards.empty()) return fan(field, cards, done);
    if (kind == Arrival::Flash) flash(field, cards);
    field.after(kind == Arrival::Flash ? flashSeconds + breath : breath, std::move(done));
}

void approach(BattleField& field, Approach kind, Scope::Handler done) {
    const List<BattleCard*> cards = standing(field, 2);
    const bool walks = kind == Approach::Descent || kind == Approach::March;
    if (kind == Approach::Flash) flash(field, cards);
    if (walks) {
        if (kind == Approach::March) {  // they stand still on the ground, which comes down with them
            descend(field, cards, field.marchDistance(), Ease::InOut);
            for (BattleCard* card : cards) field.run(*card, appear(appearSeconds, 0));
        } else {
            descend(field, cards, field.size().height / 2, Ease::Out);
        }
        walk(field, kind == Approach::March ? standing(field, 1) : cards);
    }
    if (kind == Approach::March) field.march(walkSeconds);
    const double takes = walks ? walkSeconds + rest : kind == Approach::Flash ? flashSeconds + breath : breath;
    field.after(takes, std::move(done));
}
