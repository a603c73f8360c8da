/*
 * Shows the book at bookIndex_ of shownArt_, and lets the player browse, combine volumes and start
 * a truce. These two fields are the whole selection: the strip, the book and its volumes are drawn
 * from them and the shared BookVolumes model, so a change to either has to be followed by a
 * redraw. Combining updates the model from the reply, celebrates, shows the new copy, and fetches
 * the volumes again once its details are closed. Loading the model rebuilds its lists, so pointers
 * to a book must not be kept across a load.
 */
#include "game/Treasure/BookVolumesScene.h"

#include <numbers>

#include "data/Player.h"
#include "data/Texts.h"
#include "data/TrainingProgress.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Player/Gains.h"
#include "game/Treasure/TrucePopup.h"
#include "game/Treasure/VolumePopup.h"
#include "net/Refetch.h"
#include "net/requests/Contest.h"
#include "ui/Celebration.h"
#include "ui/Countdown.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Swipe.h"
#include "ui/Toast.h"

namespace {

// A tap within a square of this size around the book opens its details.
constexpr float bookTapSize = 250;
// The slots are addressed by name as volume1 to volume6, and those beyond the shown book's volumes
// are hidden.
constexpr int maxVolumes = 6;
// The volumes are this far from the book, as a share of the stage.
constexpr Point volumeDistance{0.36f, 0.35f};

}  // namespace

BookVolumesScene::BookVolumesScene(const Json& artAndBookIndex)
    : BaseScene({.contentLayout = "treasure/treasures",
                 .backgroundPicture = "treasure/scene",
                 .showsStaminaInsteadOfMoney = true}) {
    // A missing or unknown art falls back to the inner arts, so the value can serve as an index
    // into the two lists.
    const int art = artAndBookIndex[0].toInt() == BookVolumes::Outer ? BookVolumes::Outer : BookVolumes::Inner;
    setUpTabs(
        {"tab1", "tab2"}, [this](int tab) { showBooksOfArt(tab); }, art);
    addSwipeArea(ui["sweepNode"], {.onSwipeToNeighbour =
                                       [this](int indexStep) {
                                           const int next = bookIndex_ + indexStep;
                                           // At either end of the list the swipe is refused: from
                                           // book 0 a step of -1 gives -1, which is no valid
                                           // index.
                                           if (next < 0 || next >= int(bookVolumes().booksOf(shownArt_).size()))
                                               return false;
                                           chooseBook(next);
                                           return true;
                                       },
                                   .onTap =
                                       [this] {
                                           if (shownBook()) showItemInfo(shownBook()->book);
                                       },
                                   .tappableCenterSize = bookTapSize,
                                   .movedNode = &ui["bookNode"]});
    bookStrip_.attachTo(ui["iconListView"],
                        {.records = [this] { return bookVolumes().booksOf(shownArt_); },
                         .layout = "treasure/book",
                         .fillRow =
                             [this](Ui& cell, const VolumeBook& volumeBook) {
                                 // One volume with a count of 0 is enough to make the book grey.
                                 cell.setIcon("iconSprite", volumeBook.book,
                                              {.isGrey = volumeBook.combinableCopies() == 0});
                                 cell.setVisible("chosenSprite", shownBook() && volumeBook.book == shownBook()->book);
                             },
                         .onRowTap =
                             [this](const VolumeBook& volumeBook) {
                                 // The strip works on a copy of the list, so the tapped record's
                                 // address says nothing about its index. The position is looked up
                                 // by book instead.
                                 const auto& books = bookVolumes().booksOf(shownArt_);
                                 const auto bookPosition = std::ranges::find(books, volumeBook.book, &VolumeBook::book);
                                 chooseBook(int(bookPosition - books.begin()));
                             },
                         .gap = 4});
    onTap("mixBtn", [this] { combineVolumes(OneCopy); });
    onTap("mixAllBtn", [this] { combineVolumes(AllCopies); });
    // The truce is redrawn from the model at once, and the fetch then brings the server's state.
    onTap("avoidWarBtn", [this] {
        open<TrucePopup>({.onTruceMayHaveStarted = [this] {
            showTruce();
            refetch();
        }});
    });
    nameForGuide("waigong_tag", "tab2");
    showBooksOfArt(art);
    // Index 0 is on show already. An index beyond the list, for example from an older location,
    // leaves the first book in place.
    if (const int book = artAndBookIndex[1].toInt(); book > 0 && book < int(bookVolumes().booksOf(art).size()))
        chooseBook(book);
    showTruce();
}

void BookVolumesScene::onEnterActiveScene() {
    BaseScene::onEnterActiveScene();
    playThemeMusic();
    // The first entry uses the volumes that were loaded for building the scene. Later entries
    // fetch again, as snatching may have changed the counts in the meantime.
    if (std::exchange(wasEntered_, true)) refetch();
}

void BookVolumesScene::goBack() {
    navigator().goToScreen(ScreenId::ChallengesScreen);
}

// Gives null if the art has no book at the index, as with an empty list. The pointer leads into
// the model's list, so it is only valid until the next load.
CheckedPointer<const VolumeBook> BookVolumesScene::shownBook() const {
    const auto& books = bookVolumes().booksOf(shownArt_);
    return bookIndex_ < int(books.size()) ? &books[std::size_t(bookIndex_)] : nullptr;
}

void BookVolumesScene::showBooksOfArt(int art) {
    // Both fields must be set before the strip is refreshed, because its rows and the chosen mark
    // are read from them. Resetting the index also keeps it from pointing beyond a shorter list of
    // the other art.
    shownArt_ = art;
    bookIndex_ = 0;
    bookStrip_.refresh(ScrollReset::ToStart);
    showBook();
}

// Expects an index that fits the list, or 0 if the list is empty. The strip is refreshed too,
// since the chosen mark moves with the index.
void BookVolumesScene::chooseBook(int bookIndex) {
    bookIndex_ = bookIndex;
    bookStrip_.refresh();
    showBook();
}

void BookVolumesScene::showBook() {
    const CheckedPointer<const VolumeBook> volumeBook = shownBook();
    ui.setVisible("bookNode", volumeBook);
    // combineVolumes relies on this: without a book, one button is disabled and the other hidden,
    // so it can use the shown book without a null check.
    ui.setEnabled("mixBtn", volumeBook);
    // With a single copy, combining all would do the same as combining one.
    ui.setVisible("mixAllBtn", volumeBook && volumeBook->combinableCopies() > 1);
    if (!volumeBook) return;
    if (volumeBook->combinableCopies() > 0)
        // The guide only points at the button if it works.
        nameForGuide("duobao_hecheng_btn", "mixBtn");
    ui.setText("nameLabel", volumeBook->book.name(), volumeBook->book.color());
    ui.setIcon("icon", volumeBook->book);
    for (int volumeIndex = 0; volumeIndex < maxVolumes; ++volumeIndex) {
        const bool isShown = volumeIndex < int(volumeBook->volumes.size());
        ui.setVisible(fmt::format("volume{}", volumeIndex + 1), isShown);
        if (isShown) showVolume(volumeIndex, volumeBook->volumes[std::size_t(volumeIndex)], volumeBook->volumes.size());
    }
}

// The volumes surround the book, starting above it.
void BookVolumesScene::showVolume(int volumeIndex, const BagItem& volume, std::size_t volumeCount) {
    const std::string number = std::to_string(volumeIndex + 1);
    Node& slot = ui["volume" + number];
    const Size availableSize = slot.parent()->size();
    // The full circle is divided by the number of volumes. With four volumes, index 0 has angle 0
    // and sits at 0.5 of the width and 0.85 of the height; index 1 has a quarter turn and sits at
    // 0.86 and 0.5.
    const float angle = 2 * std::numbers::pi_v<float> * float(volumeIndex) / float(volumeCount);
    slot.setPosition({availableSize.width * (0.5f + volumeDistance.x * std::sin(angle)),
                      availableSize.height * (0.5f + volumeDistance.y * std::cos(angle))});
    ui.setIcon("volumeIcon" + number, volume, {.isGrey = volume.count == 0, .showsFragmentMark = false});
    ui.setText("volumeLabel" + number, volume.count > 0 ? fmt::format("×{}", volume.count) : tr("@Snatch"),
               paletteColor(volume.count > 0 ? "good" : "bad"));
    // The volume is captured as a copy, because the reference leads into the model, whose lists
    // may be rebuilt before the tap.
    onTap(slot, [this, volume] { open<VolumePopup>(volume); });
    if (volumeIndex == 1) nameForGuide("duobao_item", slot);
    if (volumeIndex < 3) nameForGuide("waigong_item" + number, slot);
}

void BookVolumesScene::showTruce() {
    const bool isRunning = !bookVolumes().truceEndsAt.hasPassed();
    ui.setVisible("truce", isRunning);
    // A countdown from an earlier call may still be running on this label, since this method runs
    // again after fetches.
    if (!isRunning) return stopCountdown(ui["mianzhanLbl"]);
    startCountdown(ui["mianzhanLbl"], bookVolumes().truceEndsAt, [this] { ui.setVisible("truce", false); },
                   {.textTemplate = tr("@SurplusTime")});
}

// Fetches the volumes and keeps the shown book.
void BookVolumesScene::refetch() {
    const auto showBooks = [this](const Json& reply) {
        // The book is copied before the load, which clears the list that shownBook points into.
        // Its index may differ afterwards, so it is found again by item, and the first book is
        // shown if it is gone.
        const Item shownItem = shownBook() ? shownBook()->book : Item();
        bookVolumes().load(reply);
        const auto& books = bookVolumes().booksOf(shownArt_);
        const auto bookPosition = std::ranges::find(books, shownItem, &VolumeBook::book);
        chooseBook(bookPosition == books.end() ? 0 : int(bookPosition - books.begin()));
        showTruce();
    };
    fetchUntilSuccessful(*this, request::bookVolumesState, {}, showBooks);
}

void BookVolumesScene::combineVolumes(CopyCount copyCount) {
    // At least one volume is at 0, so no request is sent.
    if (shownBook()->combinableCopies() == 0) return showToast(tr("@FragmentEnough"));
    // The book is captured as a copy, so the reply is applied to the book that was combined even
    // if another one is chosen by then.
    const auto updateModels = [usedBook = *shownBook()](const Json& reply) {
        // The server's number of copies decides what is removed. With 2 copies, volume counts of
        // 5, 2 and 3 become 3, 0 and 1.
        const long long copies = reply["2"].toLong(1);
        applyGains({{Item::fromItemTable(reply["1"].toInt()), copies}});
        bookVolumes().removeVolumes(usedBook.book, copies);
        // The model above keeps its own counts, so the player's items of these kinds have to be
        // marked separately.
        for (const BagItem& volume : usedBook.volumes) player().markItemsOutdated(volume.kind);
    };
    // The value of t is a choice and not a number of copies: "1" stands for one copy and "2" for
    // as many as possible. After a failure the volumes are fetched again, as the shown counts may
    // be out of date.
    send(request::assembleVolumes, {{"id", shownBook()->book.id}, {"t", std::to_string(copyCount)}},
         {.updateModels = updateModels,
          .then = [this](const Json& reply) { openNewBookInfo(reply); },
          .onFailure = [this](const RequestError&) { refetch(); }});
}

void BookVolumesScene::openNewBookInfo(const Json& reply) {
    const Item book = Item::fromItemTable(reply["1"].toInt());
    // Choosing the same book again redraws the strip, the counts and the buttons after the volumes
    // were used up.
    chooseBook(bookIndex_);
    playBlockingCelebration(*this, ui["icon"], "lianhuatexiao", "u_duobaohecheng", [=, this] {
        showBanner(tr("@SuccessSynth"));
        // The books must be fetched before the lookup below, which searches the player's owned
        // copies for the new one.
        refetchOutdatedItems(*this, {ItemKind::Book}, [=, this] {
            // The new copy is the one with the least training.
            const List<OwnedItem> copies = expendableCopiesLeastTrainedFirst(book, player().books().all());
            // The fetch waits until the details are closed, and is skipped if the scene no longer
            // exists by then.
            const ItemInfoOptions options{.onClosed = onlyWhileAlive([this] { refetch(); })};
            // Without an expendable copy, the details describe the book in general instead of an
            // owned copy.
            copies.empty() ? showItemInfo(book, options) : showItemInfo(copies.front(), options);
        });
    });
}

void registerBookVolumes(Navigator& navigator) {
    // The reply goes into the shared model, which the scene's constructor reads. This is why build
    // can ignore the list of replies.
    const auto fetch = [](const Json&) {
        const auto updateModels = [](const Json& reply) { bookVolumes().load(reply); };
        return List<Request>{{request::bookVolumesState, {}, {.updateModels = updateModels}}};
    };
    const auto build = [](const Json& location, const List<Json>&) {
        return std::make_unique<BookVolumesScene>(location);
    };
    navigator.add(ScreenId::BookVolumesScreen,
                  {.sufficientFeatures = {Feature::VolumeSnatching}, .requests = fetch, .build = build});
}
