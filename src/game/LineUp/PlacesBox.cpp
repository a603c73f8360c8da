#include "game/LineUp/PlacesBox.h"

#include "data/Player.h"
#include "data/Reward.h"
#include "data/Texts.h"
#include "engine/Sound.h"
#include "engine/Stage.h"
#include "engine/Text.h"
#include "game/Core/LineUpCard.h"
#include "game/Player/OwnLineUp.h"
#include "net/requests/LineUp.h"
#include "ui/ItemIcon.h"

namespace {

constexpr int cells = 6;
constexpr double glideSeconds = 0.15;
constexpr float lifted = 1.1f;
const Color plainCell = rgb(0xffffff), openCell = rgb(0xffe9a8), hotCell = rgb(0xffb93c);  // while a card is dragged

}  // namespace

PlacesBox::PlacesBox(Options options) : Popup({.layout = "lineup/places"}), options_(std::move(options)) {
    ui.show("powerRow", options_.power.has_value());
    if (options_.power) ui.text("powerLabel", countText(*options_.power));
    for (const Figure& figure : options_.figures) {
        if (figure.cell < 1 || figure.cell > cells || on(figure.cell)) continue;
        Node& node = panel().add(std::make_unique<LineUpCard>(LineUpCard::Look{.card = figure.hero.id,
                                                                               .cls = figure.hero.cls,
                                                                               .stars = figure.stars,
                                                                               .costume = figure.hero.costume,
                                                                               .name = figure.hero.called}));
        node.make<Text>(levelText(figure.level), TextStyle{.size = 18, .outline = rgb(0x000000)})
            .place({.at = Point{10, 148}, .anchor = Point{0, 0.5f}});
        node.make<Text>(gradeNote(figure.hero.cls),
                        TextStyle{.size = 18, .color = rgb(0x8dff9a), .outline = rgb(0x000000)})
            .place({.at = Point{122, 148}, .anchor = Point{1, 0.5f}});
        node.place({.at = panel().local(cell(figure.cell).middle()), .z = 1});
        node.setName("figure" + figure.object.text());
        cards_.push_back({figure, node});
    }
}

int PlacesBox::cellAt(ScreenPoint point) {
    for (int number = 1; number <= cells; ++number)
        if (cell(number).covers(cell(number).local(point))) return number;
    return 0;
}

Maybe<PlacesBox::Card> PlacesBox::on(int cell) {
    const auto card = std::ranges::find(cards_, cell, [](const Card& one) { return one.figure.cell; });
    return card == cards_.end() ? nullptr : &*card;
}

// Where the card can go, and where it would.
void PlacesBox::light(int target) {
    for (int number = 1; number <= cells; ++number)
        cell(number).setColor(!from_ || number == from_ ? plainCell : number == target ? hotCell : openCell);
}

void PlacesBox::glide(Card& card) {
    card.node->setZ(2);
    run(*card.node,
        together(moveTo(glideSeconds, panel().local(cell(card.figure.cell).middle()), Ease::Out),
                 scaleTo(glideSeconds, 1)),
        [node = card.node] {
            if (node) node->setZ(1);
        });
}

bool PlacesBox::touchBegan(const Touch& touch) {
    from_ = 0;
    const int number = cellAt(touch.at);
    if (const Maybe<Card> card = on(number); card && !waits_) {
        from_ = number;
        card->node->setZ(3);
        run(*card->node, scaleTo(glideSeconds, lifted, Ease::Out));
        light(0);
    }
    return true;
}

void PlacesBox::touchMoved(const Touch& touch) {
    if (!from_) return;
    Node& card = *on(from_)->node;
    card.setPosition(card.position() + touch.moved());
    light(cellAt(touch.at));
}

void PlacesBox::touchEnded(const Touch& touch) {
    drop(cellAt(touch.at));
}

void PlacesBox::touchCancelled(const Touch&) {
    drop(0);
}

void PlacesBox::drop(int to) {
    const int from = std::exchange(from_, 0);
    light(0);
    if (!from) return;
    if (!to || to == from) return glide(*on(from));
    exchange(from, to);
    sound().play(sfx::confirm);
    if (!options_.own) return void(changed_ = true);
    waits_ = true;
    ownLineUp().change(*this, request::placeHero, {{"pos", to}, {"id", on(to)->figure.object}}, [=, this](bool done) {
        waits_ = false;
        changed_ |= done;
        if (!done) settle();
    });
}

// After a refusal they go back. If only the answer got lost they may have changed all the same.
void PlacesBox::settle() {
    for (Card& card : cards_) {
        const auto& fighters = ownLineUp().fighters();
        const auto hero = std::ranges::find(fighters, card.figure.object, &LineUpHero::object);
        if (hero != fighters.end()) card.figure.cell = hero->cell;
        glide(card);
    }
}

void PlacesBox::exchange(int from, int to) {
    Card *one = on(from), *other = on(to);
    one->figure.cell = to;
    glide(*one);
    if (!other) return;
    other->figure.cell = from;
    glide(*other);
}

void PlacesBox::back() {
    List<Figure> now;
    for (const Card& card : cards_) now.push_back(card.figure);
    if (changed_) tell(options_.done, now);
    close();
}

void arrangeOwnLineUp(Scope& asking, std::function<void()> closed) {
    ownLineUp().renew(asking, {}, asking.guard([watch = asking.watch(), closed = std::move(closed)] {
        List<PlacesBox::Figure> figures;
        if (!ownLineUp().known()) return;  // he has read why
        for (const LineUpHero& hero : ownLineUp().fighters())
            figures.push_back({hero.object, hero.cell, hero, hero.level, hero.record["star"].toInt()});
        openPopup<PlacesBox>({.figures = figures, .power = player().power(), .own = true}).onClosed([watch, closed] {
            if (closed && watch()) closed();
        });
    }));
}
