/*
 * Classifies books by the slot number in their table row and opens the popups for their details,
 * feeding and refining. Both ways of improving follow the same path: a local check, a refetch of
 * the outdated book list, a preview request, and then the popup with the latest copy of the book.
 * If a check fails, a popup is not opened and `onOpened` is not called, so the caller's own view
 * can stay.
 */
#include "game/Skill/Books.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Skill/BookFeedingPopup.h"
#include "game/Skill/BookGrowth.h"
#include "game/Skill/BookInfoPopup.h"
#include "game/Skill/BookRefiningPopup.h"
#include "net/Refetch.h"
#include "net/Sender.h"
#include "net/requests/Skill.h"
#include "ui/FeatureLock.h"
#include "ui/Toast.h"

namespace {

// The numbers of slots in the item table. Books with a number from 101 on can only be fed to others.
enum Slot { Inner = 5, InnerFood = 101, OuterFood = 102 };

int slotOf(const OwnedItem& book) {
    return book.row()["pos"].toInt();
}

// The caller's copy may be older than the list, which is refetched and updated before the popup
// opens. If the book is not in the list, the given copy is used.
OwnedItem latestCopyOf(const OwnedItem& book) {
    const CheckedPointer<const OwnedItem> ownedBook = player().books().find(book.instanceId);
    return ownedBook ? *ownedBook : book;
}

// `onOpened` runs just before the new popup opens. The close handler is tied to `owner`, so
// `onClosed` may refer to it.
void openBookPopup(Scope& owner, std::unique_ptr<Popup> popup, std::function<void()> onClosed,
                   const std::function<void()>& onOpened = {}) {
    if (onOpened) onOpened();
    popup->setCloseHandler(owner.onlyWhileAlive(std::move(onClosed)));
    openPopup(std::move(popup));
}

}  // namespace

bool isInnerArt(const OwnedItem& book) {
    return slotOf(book) == Inner || slotOf(book) == InnerFood;
}

bool canGainLevels(const OwnedItem& book) {
    // The second condition rules out books that have no levels, even though their level is below
    // the maximum.
    return book.level < maxBookLevel() && bookExperienceToMaxLevel(book) > 0;
}

bool isOnlyFood(const OwnedItem& book) {
    // This relies on `InnerFood` being the lowest number among the books for feeding.
    return slotOf(book) >= InnerFood;
}

List<std::string> bookPropertyTexts(const OwnedItem& book) {
    if (slotOf(book) == InnerFood || slotOf(book) == OuterFood)
        return {tr("@ExpAdd", book.row()["exp"].toLong() + book.experienceSinceLevelUp)};
    return book.propertyTexts();
}

void openOwnBookInfo(Scope& owner, const OwnedItem& book, std::function<void()> onClosed) {
    // Without `onReplace`, the popup hides its buttons for replacing and taking off.
    openBookPopup(owner, std::make_unique<BookInfoPopup>(BookInfoPopup::Options{.book = book}), std::move(onClosed));
}

// The list of books is fetched first, because it contains the books that can be fed.
void openBookFeeding(Scope& owner, const OwnedItem& book, std::function<void()> onClosed,
                     std::function<void()> onOpened) {
    if (!canGainLevels(book)) return showToast(tr(book.level < maxBookLevel() ? "@KungfuPlain" : "@KungfuMax"));
    // The book is copied into the callbacks, because the caller's reference may no longer be valid
    // when the reply arrives. Here the book's state is in the entry "1", while refining uses the
    // whole reply.
    const auto updateModels = [book](const Json& reply) { applyFedBookState(book, reply["1"]); };
    const auto then = [=, &owner](const Json&) {
        openBookPopup(owner, std::make_unique<BookFeedingPopup>(latestCopyOf(book)), onClosed, onOpened);
    };
    refetchOutdatedItems(owner, {ItemKind::Book}, [=, &owner] {
        send(owner, request::bookStrengtheningPreview, {{"cids", book.instanceId}},
             {.updateModels = updateModels, .then = then});
    });
}

void openBookRefining(Scope& owner, const OwnedItem& book, std::function<void()> onClosed,
                      std::function<void()> onOpened) {
    if (!checkAccess(Feature::BookRefining)) return;
    const auto then = [=, &owner](const Json& reply) {
        // The server can refuse a book although the feature is unlocked. Then only a toast
        // appears.
        if (reply["allow"].toInt() != 1) return showToast(tr("@KungfuNotRefine"));
        openBookPopup(owner, std::make_unique<BookRefiningPopup>(latestCopyOf(book), reply), onClosed, onOpened);
    };
    const auto updateModels = [book](const Json& reply) { applyRefinedBookState(book, reply); };
    refetchOutdatedItems(owner, {ItemKind::Book}, [=, &owner] {
        send(owner, request::bookRefiningPreview, {{"id", book.instanceId}},
             {.updateModels = updateModels, .then = then});
    });
}
