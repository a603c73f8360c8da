/*
 * Shows one book with its volumes in a ring around it, and a strip of the books of the same art.
 * What is shown follows from `shownArt_` and `bookIndex_` together with the shared `bookVolumes()`
 * model, so each change goes through `showArt` or `chooseBook`, which redraw the strip and the
 * book. Requests update the model first and then the view. `registerTreasures` has the model
 * loaded for the scene, whose constructor reads it.
 */
#include "game/Treasure/TreasureScene.h"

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
constexpr float square = 250;
// The layout's volume nodes are numbered from 1 to this.
constexpr int most = 6;
// The volumes are this far from the book, as a share of the stage.
constexpr Point around{0.36f, 0.35f};

}  // namespace

TreasureScene::TreasureScene(const Json& spot)
    : BaseScene({.contentLayout = "treasure/treasures", .backgroundPicture = "treasure/scene", .showsStamina = true}) {
    // Whatever is not the outer art opens the inner one. The tab's index is passed to `showArt` as
    // the art, so the order of the tabs must match the values of the arts.
    const int art = spot[0].toInt() == BookVolumes::Outer ? BookVolumes::Outer : BookVolumes::Inner;
    tabs(
        {"tab1", "tab2"}, [this](int chosen) { showArt(chosen); }, art);
    addSwipeArea(ui["sweepNode"], {.onSwipe =
                                       [this](int way) {
                                           // With five books, a step of +1 from index 4 gives 5
                                           // and is refused, so the last book stays.
                                           const int next = bookIndex_ + way;
                                           if (next < 0 || next >= int(bookVolumes().booksOf(shownArt_).size()))
                                               return false;
                                           chooseBook(next);
                                           return true;
                                       },
                                   .onTap =
                                       [this] {
                                           if (shownBook()) showItemInfo(shownBook()->book);
                                       },
                                   .tapAreaSize = square,
                                   .movedNode = &ui["bookNode"]});
    bookStrip_.attachTo(ui["iconListView"],
                        {.records = [this] { return bookVolumes().booksOf(shownArt_); },
                         .layout = "treasure/book",
                         .fillRow =
                             [this](Ui& cell, const VolumeBook& one) {
                                 cell.setIcon("iconSprite", one.book, {.isGrey = one.completeSets() == 0});
                                 cell.setVisible("chosenSprite", shownBook() && one.book == shownBook()->book);
                             },
                         .onRowTap =
                             [this](const VolumeBook& one) {
                                 // The tap gives the record, not its place, so the place is looked
                                 // up by the book.
                                 const auto& all = bookVolumes().booksOf(shownArt_);
                                 const auto place = std::ranges::find(all, one.book, &VolumeBook::book);
                                 chooseBook(int(place - all.begin()));
                             },
                         .gap = 4});
    onTap("mixBtn", [this] { combineVolumes(false); });
    onTap("mixAllBtn", [this] { combineVolumes(true); });
    onTap("avoidWarBtn", [this] {
        open<TrucePopup>({.onStarted = [this] {
            showTruce();
            refetch();
        }});
    });
    nameForGuide("waigong_tag", "tab2");
    // `showArt` goes back to the first book, so it has to come before the book of the spot is
    // chosen. A place outside the list leaves the first book shown.
    showArt(art);
    if (const int book = spot[1].toInt(); book > 0 && book < int(bookVolumes().booksOf(art).size())) chooseBook(book);
    showTruce();
}

void TreasureScene::onEnter() {
    BaseScene::onEnter();
    playTitleMusic();
    // The first time, the data is fresh from the requests that opened the scene. On later entries
    // the volumes may have changed in the scenes opened from here.
    if (std::exchange(wasEntered_, true)) refetch();
}

void TreasureScene::goBack() {
    navigator().goToScreen(ScreenId::ContestsScreen);
}

// Null if the art has no book at this place, as with an empty list. The result points into the
// model's list, so don't hold it across a load.
CheckedPointer<const VolumeBook> TreasureScene::shownBook() const {
    const auto& all = bookVolumes().booksOf(shownArt_);
    return bookIndex_ < int(all.size()) ? &all[std::size_t(bookIndex_)] : nullptr;
}

void TreasureScene::showArt(int art) {
    shownArt_ = art;
    bookIndex_ = 0;
    bookStrip_.refresh(ScrollReset::ToStart);
    showBook();
}

// Also called with the index unchanged, to redraw after the model has changed.
void TreasureScene::chooseBook(int bookIndex) {
    bookIndex_ = bookIndex;
    bookStrip_.refresh();
    showBook();
}

void TreasureScene::showBook() {
    const CheckedPointer<const VolumeBook> treasure = shownBook();
    ui.setVisible("bookNode", treasure);
    // The button works for any book, even without a complete set; `combineVolumes` then says what
    // is lacking. Combining all is offered from two sets on, since with one it would do the same.
    ui.setEnabled("mixBtn", treasure);
    ui.setVisible("mixAllBtn", treasure && treasure->completeSets() > 1);
    if (!treasure) return;
    if (treasure->completeSets() > 0)
        // The guide only points at the button if it works.
        nameForGuide("duobao_hecheng_btn", "mixBtn");
    ui.setText("nameLabel", treasure->book.name(), treasure->book.color());
    ui.setIcon("icon", treasure->book);
    // Goes through all nodes, not just the volumes of this book, to hide those left over from a
    // book with more.
    for (int place = 0; place < most; ++place) {
        const bool there = place < int(treasure->volumes.size());
        ui.setVisible(fmt::format("volume{}", place + 1), there);
        if (there) showVolume(place, treasure->volumes[std::size_t(place)], treasure->volumes.size());
    }
}

// The volumes surround the book, starting above it.
void TreasureScene::showVolume(int volumeIndex, const BagItem& volume, std::size_t volumeCount) {
    const std::string number = std::to_string(volumeIndex + 1);
    Node& slot = ui["volume" + number];
    const Size room = slot.parent()->size();
    // The ring runs clockwise. With four volumes, index 0 has angle 0 and sits at (0.5, 0.85) of
    // the room, above the centre; index 1 has a quarter turn and sits at (0.86, 0.5), to the
    // right.
    const float angle = 2 * std::numbers::pi_v<float> * float(volumeIndex) / float(volumeCount);
    slot.setPosition(
        {room.width * (0.5f + around.x * std::sin(angle)), room.height * (0.5f + around.y * std::cos(angle))});
    ui.setIcon("volumeIcon" + number, volume, {.isGrey = volume.count == 0, .showsKindMark = false});
    ui.setText("volumeLabel" + number, volume.count > 0 ? fmt::format("×{}", volume.count) : tr("@Snatch"),
               paletteColor(volume.count > 0 ? "good" : "bad"));
    // The slots are shared by all books, so the tap is set anew each time, with its own copy of
    // the volume.
    onTap(slot, [this, volume] { open<VolumePopup>({volume}); });
    if (volumeIndex == 1) nameForGuide("duobao_item", slot);
    if (volumeIndex < 3) nameForGuide("waigong_item" + number, slot);
}

// May be called again at any time: it follows the model, and stops a countdown left from a truce
// that has ended since.
void TreasureScene::showTruce() {
    const bool runs = !bookVolumes().truceEndsAt.hasPassed();
    ui.setVisible("truce", runs);
    if (!runs) return stopCountdown(ui["mianzhanLbl"]);
    startCountdown(ui["mianzhanLbl"], bookVolumes().truceEndsAt, [this] { ui.setVisible("truce", false); },
                   {.textTemplate = tr("@SurplusTime")});
}

// Fetches the volumes and keeps the shown book.
void TreasureScene::refetch() {
    const auto show = [this](const Json& reply) {
        // The book itself is remembered before the load, because afterwards its index may belong
        // to another one. If it is gone, the first book is shown.
        const Item shown = shownBook() ? shownBook()->book : Item();
        bookVolumes().load(reply);
        const auto& all = bookVolumes().booksOf(shownArt_);
        const auto place = std::ranges::find(all, shown, &VolumeBook::book);
        chooseBook(place == all.end() ? 0 : int(place - all.begin()));
        showTruce();
    };
    fetchWithRetries(*this, request::treasuresState, {}, show);
}

// Expects a shown book: without one, `showBook` disables one button and hides the other.
void TreasureScene::combineVolumes(bool isAll) {
    if (shownBook()->completeSets() == 0) return showToast(tr("@FragmentEnough"));
    // `used` is a copy, because the player may have moved to another book by the time the reply
    // comes. One of each volume goes for every copy made.
    const auto keep = [used = *shownBook()](const Json& reply) {
        const long long copies = reply["2"].toLong(1);
        addGains({{Item::byId(reply["1"].toInt()), copies}});
        bookVolumes().removeVolumes(used.book, copies);
        for (const BagItem& volume : used.volumes) player().markOutdated(volume.kind);
    };
    send(request::assembleVolumes, {{"id", shownBook()->book.id}, {"t", isAll ? "2" : "1"}},
         {.updateModels = keep,
          .then = [this](const Json& reply) { showNewBooks(reply); },
          .onFailure = [this](const RequestError&) { refetch(); }});
}

// The steps wait for each other: the celebration, then a fetch of the player's books, then the
// details of the new one. If no unused copy is found, the details are those of the book in
// general. Closing them fetches the volumes again.
void TreasureScene::showNewBooks(const Json& reply) {
    const Item book = Item::byId(reply["1"].toInt());
    chooseBook(bookIndex_);
    playCelebration(*this, ui["icon"], "lianhuatexiao", "u_duobaohecheng", [=, this] {
        showBanner(tr("@SuccessSynth"));
        ::refetch(*this, {ItemKind::Book}, [=, this] {
            // The new copy is the one with the least training.
            const List<OwnedItem> own = unusedCopies(book, player().books().all());
            const ItemInfoOptions look{.onClosed = onlyWhileAlive([this] { refetch(); })};
            own.empty() ? showItemInfo(book, look) : showItemInfo(own.front(), look);
        });
    });
}

// `build` ignores the replies, as the request has already put its data into the model.
void registerTreasures(Navigator& navigator) {
    const auto fetch = [](const Json&) {
        const auto keep = [](const Json& reply) { bookVolumes().load(reply); };
        return List<Request>{{request::treasuresState, {}, {.updateModels = keep}}};
    };
    const auto build = [](const Json& spot, const List<Json>&) { return std::make_unique<TreasureScene>(spot); };
    navigator.add(ScreenId::TreasuresScreen,
                  {.unlockingFeatures = {Feature::Treasures}, .requests = fetch, .build = build});
}
