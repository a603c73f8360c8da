/*
 * Prepares and carries out the feeding of books to book_. Both ways of picking end in choose,
 * which replaces foods_ and lets refresh redraw the preview from the player's current books. feed
 * tests its gates, has the loss of the books confirmed and then sends the request. On success,
 * keep brings the player's books up to date and fly plays the result; on failure, the books are
 * renewed and refresh drops choices that no longer exist.
 */
#include "game/Skill/BookFeeding.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "data/Training.h"
#include "game/Owned/Filling.h"
#include "game/Owned/Growth.h"
#include "game/Owned/PickBox.h"
#include "game/Skill/BookGrowth.h"
#include "game/Skill/Books.h"
#include "net/Renew.h"
#include "net/requests/Skill.h"
#include "ui/Ask.h"
#include "ui/Celebration.h"
#include "ui/CostView.h"
#include "ui/ItemIcon.h"
#include "ui/ThingCard.h"
#include "ui/Toast.h"

namespace {

constexpr int atTheTop = 1000002;

// What is lost with it is told, too.
void bindBookFood(Ui& row, const Ware& ware) {
    // The common texts come first, so that the description set below is the one that stays. Books
    // that are gone or only serve as food keep the common row.
    bindFood(row, ware);
    const Maybe<const Owned> book = player().books().find(ware.object);
    if (!book || onlyFeedsOthers(*book)) return;
    const std::string level = book->level > 0 ? levelText(book->level) + "　" : "";
    row.text("descLabel",
             fmt::format("{}{}　{}", level, tr("@ExpAdd", ware.price), fmt::join(propertiesOf(*book), " ")));
}

}  // namespace

BookFeeding::BookFeeding(Options options) : Popup({.layout = "skill/feeding"}), book_(std::move(options.book)) {
    // A tap on any place opens the same picker for the whole choice, not for that place.
    ui.each("food", 1, int(mostFoods), [this](Node& place, int) { onTap(place, [this] { pick(); }); });
    onTap("autoBtn", [this] { pickByItself(); });
    onTap("feedBtn", [this] { feed(); });
    refresh();
}

long long BookFeeding::gain() const {
    long long sum = 0;
    for (const ObjectId& food : foods_)
        if (const Maybe<const Owned> known = player().books().find(food)) sum += feedValueOf(*known);
    return sum;
}

// Whatever has become of the books: what is gone is no longer chosen.
void BookFeeding::refresh() {
    // If the book itself is gone, the last known copy stays on show.
    if (const Maybe<const Owned> now = player().books().find(book_.object)) book_ = *now;
    std::erase_if(foods_, [](const ObjectId& food) { return !player().books().find(food); });
    const long long gained = gain();
    // The level difference drives the preview: from level 10 to 12, ratesOf is asked for 2 more
    // levels.
    const Progress now = progressOf(book_), next = progressOf(book_, gained);
    ui.get<ThingCard>("card").show(book_, gradeNote(book_.refined()));
    ui.get<ChangeView>("changes").set(ratesOf(book_, next.level - now.level));
    ui.get<LevelBar>("levelBar").set(now, next);
    ui.get<CostView>("costs").set({{Thing::item(Cost::silver), silverToFeed(book_, gained)}});
    ui.text("gainLabel", tr("@ExpAdd", gained));
    ui.show("unlockedTitle", !unlockedBy(book_).empty());
    ui.get<RichText>("unlockedLabel").setWords(unlockedText(book_));
    showFoods();
}

void BookFeeding::showFoods() {
    ::showFoods(ui, player().books(), foods_);
}

void BookFeeding::pick() {
    if (!mayGrow({{book_.level < mostBookLevel(), errorText(atTheTop)}})) return;
    List<Ware> books;
    // The price of a ware carries its feeding value here, which bindBookFood shows as experience.
    for (const Owned& food : foodsFor(book_)) books.push_back(wareOf(food, feedValueOf(food)));
    open<PickBox>({.title = tr("@SelectBook"),
                   .things = std::move(books),
                   .chosen = foods_,
                   .most = mostFoods,
                   .full = tr("@xuewx", mostFoods),
                   .enough = wantedBy(book_),
                   .satisfied = tr("@GuildLvMax"),
                   .onlyConfirmed = true,
                   .counted = tr("@ChosenBooks"),
                   .bind = bindBookFood,
                   .done = [this](const List<ObjectId>& foods) { choose(foods); }});
}

void BookFeeding::pickByItself() {
    const List<Owned> books = foodsFor(book_);
    const long long wanted = wantedBy(book_);
    if (!mayGrow({{book_.level < mostBookLevel(), errorText(atTheTop)},
                  {gain() < wanted, tr("@GuildLvMax")},
                  {!books.empty(), tr("@wuxueslbz")}}))
        return;
    choose(filledUp(foods_, books, {.worth = feedValueOf, .onlyPrecious = tr("@meiyouwx"), .wanted = wanted}));
}

void BookFeeding::choose(List<ObjectId> foods) {
    foods_ = std::move(foods);
    refresh();
}

void BookFeeding::feed() {
    const List<Gate> gates = {
        Price{Currency::Silver, silverToFeed(book_, gain())},
        {!foods_.empty(), tr("@xiaohaowx")},
    };
    List<ObjectId> all = foods_;
    // One list carries them all: the fed book goes first, then its foods in their chosen order.
    all.insert(all.begin(), book_.object);
    // The handler has its own copies, so it does not depend on foods_, which fly clears.
    const auto keep = [book = book_, foods = foods_](const Value& reply) {
        player().lose(ITEM_TYPE::wuxue, foods);
        bookFed(book, reply["1"]);
    };
    const auto then = [this](const Value&) { fly(); };
    const auto failed = [this](const Refusal& refusal) {
        insist(refusal);
        ::renew(*this, {ITEM_TYPE::wuxue}, [this] { refresh(); });
    };
    if (!mayGrow(gates)) return;
    // The answer may come after feed has returned, so the handlers and the ids are copied into the
    // callback.
    givesUp(*this, ITEM_TYPE::wuxue, foods_, [=, this] {
        send(request::strengthenBook, {{"cids", all}},
             {.keep = keep, .then = then, .failed = failed, .ownWords = true});
    });
}

void BookFeeding::fly() {
    // The places are gathered while foods_ still has its length; three foods give places 1 to 3.
    // After that showFoods is called and not refresh, so the level bar keeps its old state until
    // the flight ends and can grow from there.
    List<Ref<Node>> foods;
    ui.each("food", 1, int(foods_.size()), [&](Node& food, int) { foods.emplace_back(food); });
    foods_.clear();
    showFoods();
    flyInto(*this, foods, ui["card"], [this] {
        if (const Maybe<const Owned> now = player().books().find(book_.object)) book_ = *now;
        ui.get<LevelBar>("levelBar").grow(progressOf(book_));
        ui.get<ChangeView>("changes").grow(ratesOf(book_));
        ui.get<CostView>("costs").set({{Thing::item(Cost::silver), 0}});
        ui.text("gainLabel", tr("@ExpAdd", 0));
        ui.get<RichText>("unlockedLabel").setWords(unlockedText(book_));
    });
}
