#include "game/Skill/Books.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Skill/BookFeeding.h"
#include "game/Skill/BookGrowth.h"
#include "game/Skill/BookInfo.h"
#include "game/Skill/BookRefining.h"
#include "net/Renew.h"
#include "net/Sender.h"
#include "net/requests/Skill.h"
#include "ui/Jumps.h"
#include "ui/Toast.h"

namespace {

// The slots of the item table: what a book is for. Those from 101 on are fed to others.
enum Slot { Inner = 5, InnerFood = 101, OuterFood = 102 };

int slotOf(const Owned& book) {
    return book.row()["pos"].toInt();
}

Owned asItIs(const Owned& book) {
    const Maybe<const Owned> known = player().books().find(book.object);
    return known ? *known : book;
}

void openFor(Scope& asking, std::unique_ptr<Popup> popup, std::function<void()> changed,
             const std::function<void()>& opened = {}) {
    if (opened) opened();
    popup->onClosed(asking.guard(std::move(changed)));
    openPopup(std::move(popup));
}

}  // namespace

bool isInner(const Owned& book) {
    return slotOf(book) == Inner || slotOf(book) == InnerFood;
}

bool canBeStrengthened(const Owned& book) {
    return book.level < mostBookLevel() && wantedBy(book) > 0;
}

bool onlyFeedsOthers(const Owned& book) {
    return slotOf(book) >= InnerFood;
}

List<std::string> propertiesOf(const Owned& book) {
    if (slotOf(book) == InnerFood || slotOf(book) == OuterFood)
        return {tr("@ExpAdd", book.row()["exp"].toLong() + book.exp)};
    return book.properties();
}

void showBook(Scope& asking, const Owned& book, std::function<void()> changed) {
    openFor(asking, std::make_unique<BookInfo>(BookInfo::Options{.book = book}), std::move(changed));
}

// What it can be fed with is up to date by then.
void strengthenBook(Scope& asking, const Owned& book, std::function<void()> changed, std::function<void()> opened) {
    if (!canBeStrengthened(book)) return toast(tr(book.level < mostBookLevel() ? "@KungfuPlain" : "@KungfuMax"));
    const auto keep = [book](const Value& reply) { bookFed(book, reply["1"]); };
    const auto then = [=, &asking](const Value&) {
        openFor(asking, std::make_unique<BookFeeding>(BookFeeding::Options{asItIs(book)}), changed, opened);
    };
    renew(asking, {ITEM_TYPE::wuxue}, [=, &asking] {
        send(asking, request::bookStrengtheningPreview, {{"cids", book.object}}, {.keep = keep, .then = then});
    });
}

void refineBook(Scope& asking, const Owned& book, std::function<void()> changed, std::function<void()> opened) {
    if (!mayOpen(OPENCHECK_TYPE::NeiWaiGong_JingLian)) return;
    const auto then = [=, &asking](const Value& reply) {
        if (reply["allow"].toInt() != 1) return toast(tr("@KungfuNotRefine"));
        openFor(asking, std::make_unique<BookRefining>(BookRefining::Options{asItIs(book), reply}), changed, opened);
    };
    const auto keep = [book](const Value& reply) { bookRefined(book, reply); };
    renew(asking, {ITEM_TYPE::wuxue}, [=, &asking] {
        send(asking, request::bookRefiningPreview, {{"id", book.object}}, {.keep = keep, .then = then});
    });
}
