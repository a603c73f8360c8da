/*
 * Takes a draw from the first check to the answer, and finds out from the player's belongings what
 * came of it if the answer is lost. `draw` checks the needs and the price, `begin` renews the
 * lists and sends the request, and the closures made there free drawing_ again. After a lost
 * answer, before_ and paid_ hold what he had and what he paid, until `settle` compares them with
 * what he has now. `search` repeats the renewal until that is possible. runAndRest stands apart
 * and moves a wheel or a light under a cover that takes all touches.
 */
#include "ui/Draws.h"

#include "data/Player.h"
#include "engine/Element.h"
#include "engine/Picture.h"
#include "engine/Stage.h"
#include "net/Renew.h"
#include "ui/Badges.h"
#include "ui/CostView.h"
#include "ui/Paying.h"
#include "ui/Popup.h"
#include "ui/RewardView.h"
#include "ui/Wallet.h"

namespace {

// A whole run takes 1.9 seconds, without the rest after it.
constexpr double speedsUp = 0.4, slowsDown = 1.5;
constexpr double betweenLooks = 3;  // before a list is asked for again

// The share of the way that is behind it: quicker and quicker first, then slower and slower.
double gone(double share) {
    // The two curves meet at 0.4 / 1.9, about 0.21, where each gives the same 0.21 and the same
    // speed. A quarter of the way is thus reached soon after the change.
    constexpr double first = speedsUp / (speedsUp + slowsDown);
    return share < first ? share * share / first : 1 - (1 - share) * (1 - share) / (1 - first);
}

// Over all of the screen while something runs.
class Glass : public Widget {
public:
    explicit Glass(Size size) : Widget(size) {
        setTouchable(true);
        setZ(above::popup);
    }
    bool touchBegan(const Touch&) override { return true; }
    void touchEnded(const Touch&) override { stop(*this); }
    // Turning the mouse wheel is taken but ends nothing, unlike a touch or a key.
    bool wheel(float) override { return true; }
    bool key(Key) override {
        stop(*this);
        return true;
    }
};

}  // namespace

// The amount is 0 for a free draw and for one that costs other things; `draw` then asks with the
// price of the answer instead.
Price DrawPrice::money() const {
    const bool isMoney = cost.id == Cost::gold || cost.id == Cost::silver;
    return {.currency = Currency(isMoney ? cost.id : Cost::gold),
            .first = isMoney && free.empty() ? cost.count : 0,
            .unjudged = unjudged};
}

void showPrice(Ui& ui, const std::string& prefix, const DrawPrice& price) {
    const bool free = !price.free.empty();
    const std::string& text = free ? price.free : price.text;
    // The number and the coin appear only if neither text is set. With no text and a count of 0,
    // the whole price is hidden.
    const bool costs = text.empty() && price.cost.count > 0;
    ui.show(prefix + "Cost", costs || !text.empty());
    ui.show(prefix + "Coin", costs);
    if (costs)
        ui.picture(prefix + "Coin", price.cost.id == Cost::gold     ? "coin/gold"
                                    : price.cost.id == Cost::silver ? "coin/silver"
                                                                    : price.cost.icon() + "?w=26&h=26");
    ui.text(prefix + "Price", costs ? std::to_string(price.cost.count) : text, palette(free ? "good" : "gold"));
    setBadge(ui[prefix + "Btn"], free);
}

// What is of none of these kinds goes unnoticed when a lost draw is settled. Gold and silver are
// counted along with daoju.
Draws::Draws(Widget& screen)
    : Draws(screen,
            {ITEM_TYPE::daoju, ITEM_TYPE::lipin, ITEM_TYPE::wuxue, ITEM_TYPE::zhuangbei, ITEM_TYPE::zhuangbei_suipian,
             ITEM_TYPE::xiake, ITEM_TYPE::canhun, ITEM_TYPE::zhenqi, ITEM_TYPE::chongwu, ITEM_TYPE::chongwu_suipian},
            [](const List<Brought>& things) {
                showRewards({things.begin(), things.end()});
            }) {}

void Draws::draw(const Request& request, const List<Value::Entry>& values, const Answer& answer, const Needs& needs,
                 const DrawPrice& price) {
    // Each step is guarded, as the screen may be gone when an answer comes. The request is held by
    // reference and must outlive all of them.
    const auto begin = screen_.guard([=, this, &request] { this->begin(request, values, answer, price); });
    const auto pay = screen_.guard([=, this] {
        spend(screen_, price.money().of() > 0 ? price.money() : answer.price, [=] { needs.check(begin); });
    });
    // The needs are checked here and once more after the payment is agreed to, since time passes
    // in between.
    if (!drawing_) needs.check(pay);
}

void Draws::begin(const Request& request, const List<Value::Entry>& values, const Answer& answer,
                  const DrawPrice& price) {
    // Two draws could both be waiting for the player's consent; the second to get here is dropped.
    if (drawing_) return;
    drawing_ = true;
    // What there was before has to be known, to tell from it what a draw has brought whose answer got lost.
    renew(screen_, outdated(kinds_), [=, this, &request] {
        if (before_ && settle()) {  // he has not even seen yet what the last one brought
            drawing_ = false;
            return;
        }
        // The page's own closures are called from these. drawing_ is cleared first in each, so
        // that a page may draw again at once.
        Answer all = answer;
        all.then = [=, this](const Value& reply) {
            drawing_ = false;
            if (answer.then) answer.then(reply);
        };
        all.failed = [=, this](const Refusal& refusal) {
            drawing_ = false;
            if (answer.failed) answer.failed(refusal);
            // A refusal that the page does not handle goes to its `doubtful`, without a search,
            // because this is the page's closure and not the one below.
            if (!answer.failed && refusal.why == Refusal::Refused && answer.doubtful) answer.doubtful();
        };
        // Else all that he has would count as drawn.
        all.doubtful = [=, this, wasKnown = known(), before = owned()] {
            drawing_ = false;
            if (answer.doubtful) answer.doubtful();
            if (!wasKnown) return;
            before_ = before;
            // For a free draw nothing was paid, and `settle` has nothing to give back.
            paid_ = price.free.empty() ? price.cost : Reward{{}, 0};
            search();
        };
        send(screen_, request, values, all);
    });
}

bool Draws::known() const {
    return outdated(kinds_).empty() && !player().outdated();
}

// Single belongings are listed one by one with their object, and everything else is summed by kind
// of item. `settle` relies on it: if one item came in two entries, the old amount would be taken
// off both.
List<Brought> Draws::owned() const {
    List<Brought> all;
    if (std::ranges::count(kinds_, ITEM_TYPE::daoju))
        all = {{{Thing::item(Cost::gold), player().gold()}}, {{Thing::item(Cost::silver), player().silver()}}};
    for (const ITEM_TYPE kind : kinds_) {
        if (const Maybe<const Belongings> things = player().belongings(kind)) {
            for (const Owned& thing : things->all()) all.push_back({{thing, 1}, thing.object});
            continue;
        }
        const List<Item>& items = player().items(bagOf(kind)).all();
        for (const Reward& item : summed({items.begin(), items.end()})) all.push_back({item});
    }
    return all;
}

void Draws::search() {
    List<Question> questions = outdated(kinds_);
    for (Question& question : questions) question.answer.quiet = true;
    renew(screen_, std::move(questions), [this] {
        // `begin` may have settled the draw while the lists were on their way.
        if (!before_) return;
        if (known())
            settle();
        else
            screen_.after(betweenLooks, [this] { search(); }, {.real = true});
    });
}

// Whether the lost draw has brought anything, which is shown then.
bool Draws::settle() {
    // before_ must be set here, and is emptied at once so that nothing is shown twice.
    List<Brought> now = owned();
    const auto before = std::exchange(before_, {});
    for (const Brought& old : *before)
        for (Brought& thing : now)
            if (thing.kind == old.kind && thing.id == old.id && thing.object == old.object) thing.count -= old.count;
    // If nothing has changed, the draw never happened. Giving back the price first would turn it
    // into a find: 0 + 10 gold.
    if (std::ranges::all_of(now, [](const Brought& thing) { return thing.count == 0; })) return false;
    // The price hides part of a gain in the same item. Someone who had 50, paid 20 and now has 35
    // stands at -15, and with the 20 it shows that 5 were drawn.
    for (Brought& thing : now)
        if (thing.kind == paid_.kind && thing.id == paid_.id) thing.count += paid_.count;
    std::erase_if(now, [](const Brought& thing) { return thing.count <= 0; });
    if (!now.empty()) found_(now);
    return !now.empty();
}

void runAndRest(Widget& screen, double way, std::function<void(double)> show, std::function<void()> done,
                double stays) {
    Glass& glass = stage().scene()->make<Glass>(stage().scene()->size());
    pauseWallet(glass);
    auto turn = screen.guard(std::move(show));
    // Runs at the end of the rest. The glass is removed first, so that it does not lie over what
    // `done` shows, and the last step goes to the full way even if the run was stopped before it.
    const auto rest = [=, &glass, done = screen.guard(std::move(done))]() mutable {
        glass.remove();
        post(walletGoesOn);
        turn(way);
        done();
    };
    const auto run = tween(speedsUp + slowsDown, [=](Node&, float share) mutable { turn(way * gone(double(share))); });
    glass.run(glass, sequence(run, wait(stays)), rest);
}
