/*
 * Plays the show for drawn things and then leaves them open to be looked at. The constructor
 * builds the screen with hidden, face-down cards and starts either `showOne` or `deal`, which goes
 * on to `turnAll`. Both ways end in `finish`, which a touch or a key can also call early. The
 * timed steps belong to the scope `show_`, so that ending it stops whatever is still to come.
 * `finish` then sets the final state itself and does not rely on how far the show got.
 */
#include "ui/Unveiling.h"

#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Sound.h"
#include "engine/Stage.h"
#include "ui/ItemInfo.h"
#include "ui/Motions.h"
#include "ui/ThingCard.h"

namespace {

constexpr int rare = 5;                                  // of this quality and above
constexpr int thunder = 2;                               // in the table of shakes
constexpr float cardShape = 280.f / 220;                 // its height for its width
constexpr double dealt = 0.1, turned = 0.1, held = 0.1;  // seconds for each card, and more before a rare one
constexpr double landing = 0.15;                         // of each star
constexpr float widest = 400;
constexpr double buttonsAppearSeconds = 0.15;

// Ten lie in three lines.
List<int> linesOf(int cards) {
    if (cards <= 3) return {cards};
    const int lines = cards <= 8 ? 2 : (cards + 3) / 4;
    List<int> all;
    // Each line takes its share of the cards that are left, rounded up, so fuller lines come
    // first. Ten cards make (10 + 3) / 4 = 3 lines: 12 / 3 = 4, then 7 / 2 = 3 of the remaining
    // six, then 3. The cards must be subtracted before the line count falls.
    for (int line = lines; line > 0; cards -= all.back(), --line) all.push_back((cards + line - 1) / line);
    return all;
}

}  // namespace

// Face down until it is turned.
class Unveiling::Card : public Widget {
public:
    // The anchor in the middle lets a card grow and turn in place, and makes its position the
    // center of its cell.
    Card(const Brought& thing, float width) : Widget({width, width * cardShape}), thing_(thing) {
        setAnchor({0.5f, 0.5f});
        back_ = make<Picture>("card/back?label=　", size());
        back_->place({.from = Point{0.5f, 0.5f}});
    }
    bool isRare() const { return thing_.quality() >= rare; }
    // The reference to the back is the only record of the state: it is empty once the back has
    // been removed.
    bool open() const { return !back_; }

    // May be called again, as `finish` does for cards that were already turned; then nothing
    // happens. It also fills `stars`, which is empty before.
    void show() {
        if (open()) return;
        back_->remove();
        auto& face = make<ThingCard>();
        face.setSize(size());
        face.place({.from = Point{0.5f, 0.5f}});
        face.show(thing_, thing_.count > 1 ? "×" + shortCountText(thing_.count) : "");
        for (const auto& star : face.stars().children()) stars.emplace_back(*star);
        // The glow is a sibling behind the card, so the card must already have a parent.
        if (isRare() && parent())
            showEffect(*this, *parent(), "shilianchou_xunhuan",
                       {.at = position(), .z = -1, .scale = size().width / 130, .loop = true});
    }

    List<Ref<Node>> stars;  // once it lies open

private:
    const Brought thing_;
    Ref<Picture> back_;
};

Unveiling::Unveiling(Options options)
    : Popup({.layout = "public/unveiling", .size = stage().room(), .shade = {0, 0, 0, 255}, .grows = false}),
      options_(std::move(options)),
      show_(this) {
    const Size room = size();
    make<Picture>(fmt::format("{}?w={}&h={}", options_.background, room.width, room.height))
        .place({.from = Point{0.5f, 0.5f}});
    make<ColorLayer>(room, Color{0, 0, 0, 150});
    // The panel has existed since the base constructor ran. Without a higher z, the two layers
    // made above would cover it.
    panel().setZ(1);

    ui.get<RichText>("newsLabel").setWords(options_.news);
    offer(options_.again);
    onTap("exitBtn", [this] { close(); }, {.sound = sfx::close});
    guide("zhaojiang_result_exit", "exitBtn");
    ui.show("lookBtn", options_.things.size() == 1);
    onTap("lookBtn", [this] { look(options_.things.front()); });
    moveFoot(-size().height);  // hidden it would leave its room to the cards

    Node& place = ui["showNode"];
    const List<int> lines = linesOf(int(options_.things.size()));
    const int most = *std::ranges::max_element(lines);
    constexpr float gap = 10;
    // n cards have only n - 1 gaps, so one gap is added before dividing and taken off each cell
    // again. In a width of 850, four cards get (850 + 10) / 4 - 10 = 205 each, and 4 * 205 + 3 *
    // 10 = 850.
    const Size cell{(place.size().width + gap) / float(most), (place.size().height + gap) / float(lines.size())};
    const float width = std::min({cell.width - gap, (cell.height - gap) / cardShape, widest});
    // Starts at the middle of the top line and goes down by one card and gap per line. With three
    // lines the first lies (3 - 1) / 2 = 1 step above the center.
    float y = place.size().height / 2 + float(lines.size() - 1) / 2 * (width * cardShape + gap);
    auto thing = options_.things.begin();
    for (const int line : lines) {
        for (int i = 0; i < line; ++i, ++thing) {
            Card& card = place.make<Card>(*thing, width);
            // Centers each line for itself: four cards lie at -1.5, -0.5, 0.5 and 1.5 steps from
            // the middle.
            card.setPosition({place.size().width / 2 + (float(i) - float(line - 1) / 2) * (width + gap), y});
            card.setVisible(false);
            // The cards keep the order of `options_.things`, because `finish` pairs the two by
            // index.
            cards_.emplace_back(card);
            card.setName(fmt::format("drawn{}", cards_.size()));
        }
        y -= width * cardShape + gap;
    }
    cards_.size() == 1 ? showOne() : deal();
}

// The layout has two fixed places, `one` and `ten`. A place without a way is hidden, and ways
// beyond the second are ignored.
void Unveiling::offer(const List<Again>& ways) {
    for (std::size_t i = 0; i < 2; ++i) {
        const std::string name = i ? "ten" : "one";
        ui.show(name, i < ways.size());
        if (i >= ways.size()) continue;
        ui.text(name + "Btn", ways[i].title);
        showPrice(ui, name, ways[i].price);
        // The handler keeps its own copy of the draw function, so `ways` need not outlive this
        // call.
        onTap(name + "Btn", [this, draw = ways[i].draw] { tell(draw); });
    }
}

void Unveiling::showOne() {
    Card& card = *cards_[0];
    const bool isRare = card.isRare();
    const Brought& thing = options_.things[0];
    Node& place = ui["showNode"];
    double begins = 0;
    if (isRare) {  // the ground trembles, and the light has its colour already
        sound().play("u_zhaomushi");
        begins = 0.9;
        flash_ = make<ColorLayer>(size(), qualityColor(thing.quality()));
        flash_->setName("flash");
        flash_->setOpacity(0);
        // The flash lasts 0.25 + 0.2 + 0.25 + 0.3 = 1 second, so it is still fading when the next
        // step begins after 0.9.
        show_.run(*flash_, sequence(fadeTo(0.25, 70), fadeTo(0.2, 20), fadeTo(0.25, 150), fadeTo(0.3, 0)));
        show_.run(panel(), shake(thunder));
        for (const double at : {0., 0.4})
            show_.after(at, [this, &place, at] {
                showEffect(show_, place, "shilianchou_baoguang", {.scale = at > 0 ? 3.5f : 2.f});
            });
    }
    // Something common starts at once, something rare after the trembling. The card itself waits
    // for the effect's event `atkEff`, not for a timer.
    show_.after(begins, [=, this, &card, &place] {
        sound().play("u_zhaomu");
        const auto step = [=, this, &card] {
            // Must come first, since it creates the stars that the loop below hides and lets land.
            card.show();
            card.setVisible(true);
            card.setScale(0.5f);
            show_.run(card, scaleTo(0.2, 1, Ease::Back));
            // The first star waits for the card to reach its size, and each further one for the
            // star before it. With five stars the last begins at 0.2 + 4 * 0.15 = 0.8, and the
            // show finishes at 0.95 + 0.15 = 1.1 seconds.
            double at = 0.2;
            for (const Ref<Node>& star : card.stars) {
                star->setVisible(false);
                show_.after(at, [this, star] {
                    star->setVisible(true);
                    star->setScale(3.5f);
                    show_.run(*star, scaleTo(landing, 1));
                });
                at += landing;
            }
            show_.after(at + landing, [this] { finish(); });
        };
        showEffect(show_, place, "xiakejinjie_qishou", {.z = 2, .scale = 1.6f, .events = {{"atkEff", step}}});
    });
}

// A card is dealt every 0.1 seconds. Of ten cards the last appears at 0.9, and the turning begins
// at 1.
void Unveiling::deal() {
    for (std::size_t i = 0; i < cards_.size(); ++i)
        show_.after(double(i) * dealt, [this, &card = *cards_[i]] {
            sound().play("u_shilianchouchuxian");
            card.setVisible(true);
            card.setScale(1.6f);
            show_.run(card, scaleTo(0.1, 1));
        });
    show_.after(double(cards_.size()) * dealt, [this] { turnAll(); });
}

// A rare card is held back for a flash before it turns, which delays the cards after it too. If
// the second of three is rare, they turn at 0, 0.2 and 0.3, and `finish` comes at 0.4 + 0.2 = 0.6,
// when the last turn of 0.2 seconds is over.
void Unveiling::turnAll() {
    double at = 0;
    for (const Ref<Card>& each : cards_) {
        Card& card = *each;
        if (card.isRare()) {
            show_.after(at, [this, &card] {
                showEffect(show_, *card.parent(), "shilianchou_baoguang",
                           {.at = card.position(), .z = 2, .scale = card.size().width / 110});
                show_.run(card, sequence(scaleTo(0.05, 1.15f), scaleTo(0.05, 1)));
            });
            at += held;
        }
        show_.after(at, [this, &card] {
            sound().play("u_shilianchoufanzhuan");
            show_.run(card, turnOver([&card] { card.show(); }, 0.2));
        });
        at += turned;
    }
    show_.after(at + 0.2, [this] { finish(); });
}

// Everything lies open, whether the show was watched to its end or not.
void Unveiling::finish() {
    // Several callers can get here, such as a touch during the show and another one after it. The
    // exchange lets only the first through, so the foot is not moved twice and no second glow is
    // added.
    if (std::exchange(over_, true)) return;
    // Must come before the final state is set, or motions still under way would change scales and
    // visibility afterwards.
    show_.end();
    if (flash_) flash_->remove();
    for (std::size_t i = 0; i < cards_.size(); ++i) {
        Card& card = *cards_[i];
        card.show();
        card.setVisible(true);
        card.setScale(1);
        for (const Ref<Node>& star : card.stars) {
            star->setVisible(true);
            star->setScale(1);
        }
        const Brought thing = options_.things[i];
        onTap(card, [this, thing] { look(thing); });
    }
    if (cards_.size() == 1) {
        Card& card = *cards_[0];
        // A rare card got its glow in `Card::show`, so only a common one needs it here.
        if (!card.isRare())
            showEffect(*this, *card.parent(), "xiakejinjie_xunhuan",
                       {.at = card.position(), .z = -1, .scale = 2.2f, .loop = true});
    }
    moveFoot(size().height);
    run(ui["footNode"], appear(buttonsAppearSeconds));
}

// Moves relative to the present position. The constructor's step down and the step up in `finish`
// cancel each other, so each must happen exactly once.
void Unveiling::moveFoot(float up) {
    Node& foot = ui["footNode"];
    foot.setY(foot.position().y + up);
}

void Unveiling::look(const Brought& thing) {
    options_.look ? tell(options_.look, thing) : showInfo(thing);
}

void Unveiling::touchEnded(const Touch&) {
    finish();
}

// While the show runs, a key only ends it and is used up by that. Afterwards the popup handles
// keys as usual.
bool Unveiling::key(Key key) {
    if (over_) return Popup::key(key);
    finish();
    return true;
}
