/*
 * Lets the player choose books as food for book_, previews the levels, properties and cost, and
 * feeds them. The picker and the automatic choice both hand their ids to setFoodsAndRefresh, and
 * refresh derives the display from those ids and the player's current books. confirmFeedingBooks
 * checks the conditions, has the loss confirmed and sends the request. A success goes on to
 * playFeeding, while a failure refetches the books and refreshes.
 */
#include "game/Skill/BookFeedingPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "data/TrainingProgress.h"
#include "game/Owned/FoodSelection.h"
#include "game/Owned/Growth.h"
#include "game/Owned/ItemPickerPopup.h"
#include "game/Skill/BookGrowth.h"
#include "game/Skill/Books.h"
#include "net/Refetch.h"
#include "net/requests/Skill.h"
#include "ui/Celebration.h"
#include "ui/CostView.h"
#include "ui/ItemCard.h"
#include "ui/ItemIcon.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

constexpr int maxLevelError = 1000002;

// Books that could also be worn show the properties that would be lost.
void fillBookFoodRow(Ui& row, const SaleOrFoodItem& item) {
    // The general row is filled first, because the description set below has to win over it.
    fillFeedRow(row, item);
    const CheckedPointer<const OwnedItem> book = player().books().find(item.instanceOrItemId);
    if (!book || isOnlyFood(*book)) return;
    const std::string level = book->level > 0 ? levelText(book->level) + "　" : "";
    row.setText("descLabel", fmt::format("{}{}　{}", level, tr("@ExpAdd", item.unitSilverOrExperience),
                                         fmt::join(bookPropertyTexts(*book), " ")));
}

}  // namespace

BookFeedingPopup::BookFeedingPopup(OwnedItem book) : Popup({.layout = "skill/feeding"}), book_(std::move(book)) {
    ui.forEach("food", 1, int(maxFoodCount), [this](Node& node, int) { onTap(node, [this] { openFoodPicker(); }); });
    onTap("autoBtn", [this] { chooseFoodAutomatically(); });
    onTap("feedBtn", [this] { confirmFeedingBooks(); });
    refresh();
}

// The books are looked up by id on each call, and those no longer owned count as 0. Two books
// worth 300 and 200 give 500.
long long BookFeedingPopup::chosenExperience() const {
    long long sum = 0;
    for (const InstanceId& food : chosenFoods_)
        if (const CheckedPointer<const OwnedItem> ownedBook = player().books().find(food))
            sum += bookExperienceAsFood(*ownedBook);
    return sum;
}

// The books may have changed meanwhile, so those that are gone are no longer chosen.
void BookFeedingPopup::refresh() {
    if (const CheckedPointer<const OwnedItem> ownedBook = player().books().find(book_.instanceId)) book_ = *ownedBook;
    // Dropping the ids here also keeps them out of the request that confirmFeedingBooks builds
    // from chosenFoods_ later.
    std::erase_if(chosenFoods_, [](const InstanceId& food) { return !player().books().find(food); });
    const long long gained = chosenExperience();
    // The first is the present state, the second adds the chosen experience. If they are at levels
    // 10 and 12, the properties are previewed for 2 more levels.
    const LevelProgress progress = bookProgress(book_), progressAfter = bookProgress(book_, gained);
    ui.get<ItemCard>("card").showItem(book_, gradeSuffix(book_.completedRefiningCycles()));
    ui.get<ChangeView>("changes").showPreview(bookPropertyChanges(book_, progressAfter.level - progress.level));
    ui.get<LevelBar>("levelBar").setProgress(progress, progressAfter);
    ui.get<CostView>("costs").setCosts(
        {{Item::fromItemTable(ItemCost::silverId), bookFeedingCostSilver(book_, gained)}});
    ui.setText("gainLabel", tr("@ExpAdd", gained));
    ui.setVisible("unlockedTitle", !propertyUnlocksOf(book_).empty());
    ui.get<RichText>("unlockedLabel").setText(propertyUnlocksText(book_));
    showChosenFoodIcons();
}

void BookFeedingPopup::showChosenFoodIcons() {
    ::showFoodIcons(ui, player().books(), chosenFoods_);
}

void BookFeedingPopup::openFoodPicker() {
    // At the highest level more experience would bring no further level, so the picker does not
    // open.
    if (!checkConditions({{book_.level < maxBookLevel(), errorText(maxLevelError)}})) return;
    List<SaleOrFoodItem> books;
    for (const OwnedItem& food : bookFoodFor(book_))
        books.push_back(saleOrFoodItemFrom(food, bookExperienceAsFood(food)));
    open<ItemPickerPopup>({.title = tr("@SelectBook"),
                           .items = std::move(books),
                           .chosenIds = chosenFoods_,
                           .maxCount = maxFoodCount,
                           .maxReachedMessage = tr("@xuewx", maxFoodCount),
                           .sufficientTotalValue = bookExperienceToMaxLevel(book_),
                           .sufficientMessage = tr("@GuildLvMax"),
                           .countPrefix = tr("@ChosenBooks"),
                           .fillRow = fillBookFoodRow,
                           .onChosen = [this](const List<InstanceId>& foods) { setFoodsAndRefresh(foods); }});
}

void BookFeedingPopup::chooseFoodAutomatically() {
    const List<OwnedItem> books = bookFoodFor(book_);
    const long long neededExperience = bookExperienceToMaxLevel(book_);
    // An amount equal to the need already suffices: with 500 chosen of 500 needed, nothing more is
    // selected.
    if (!checkConditions({{book_.level < maxBookLevel(), errorText(maxLevelError)},
                          {chosenExperience() < neededExperience, tr("@GuildLvMax")},
                          {!books.empty(), tr("@wuxueslbz")}}))
        return;
    // The present choice is passed along, and the result replaces it as a whole.
    setFoodsAndRefresh(autoSelectSpareFood(chosenFoods_, books,
                                           {.experienceOf = bookExperienceAsFood,
                                            .noSpareFoodMessage = tr("@meiyouwx"),
                                            .sufficientTotalExperience = neededExperience}));
}

void BookFeedingPopup::setFoodsAndRefresh(List<InstanceId> foods) {
    chosenFoods_ = std::move(foods);
    refresh();
}

void BookFeedingPopup::confirmFeedingBooks() {
    // The cost follows from the present choice. With nothing chosen, the experience and thus the
    // cost are 0, which leaves it to the second condition to stop the feeding.
    const List<Condition> conditions = {
        Price{Currency::Silver, bookFeedingCostSilver(book_, chosenExperience())},
        {!chosenFoods_.empty(), tr("@xiaohaowx")},
    };
    // The request has a single list: the book to be fed comes first, with its food behind it.
    List<InstanceId> bookIds = chosenFoods_;
    bookIds.insert(bookIds.begin(), book_.instanceId);
    // The captured copies keep this independent of chosenFoods_, which playFeeding empties. The
    // food is removed here, and the entry "1" of the reply brings the new state of the fed book.
    const auto updateModels = [book = book_, foods = chosenFoods_](const Json& reply) {
        player().removeOwnedItems(ItemKind::Book, foods);
        applyFedBookState(book, reply["1"]);
    };
    const auto then = [this](const Json&) { playFeeding(); };
    // No book is removed on a failure. The player's books may be outdated, so the refresh waits
    // for the refetch.
    const auto onFailure = [this](const RequestError& refusal) {
        showRequestError(refusal);
        refetchOutdatedItems(*this, {ItemKind::Book}, [this] { refresh(); });
    };
    if (!checkConditions(conditions)) return;
    confirmLoss(*this, ItemKind::Book, chosenFoods_, [=, this] {
        send(request::strengthenBook, {{"cids", bookIds}},
             {.updateModels = updateModels, .then = then, .onFailure = onFailure, .callerShowsErrors = true});
    });
}

void BookFeedingPopup::playFeeding() {
    List<WeakRef<Node>> foods;
    // The nodes have to be collected before the ids are cleared, as their number comes from
    // chosenFoods_.
    ui.forEach("food", 1, int(chosenFoods_.size()), [&](Node& food, int) { foods.emplace_back(food); });
    chosenFoods_.clear();
    showChosenFoodIcons();
    // Until the effect ends, the level bar and the properties still show the state before feeding,
    // because refresh is not called. They are then animated from there to the book's new state.
    playFeedingEffect(*this, foods, ui["card"], [this] {
        if (const CheckedPointer<const OwnedItem> ownedBook = player().books().find(book_.instanceId))
            book_ = *ownedBook;
        ui.get<LevelBar>("levelBar").animateTo(bookProgress(book_));
        ui.get<ChangeView>("changes").animateToNextPreview(bookPropertyChanges(book_));
        ui.get<CostView>("costs").setCosts({{Item::fromItemTable(ItemCost::silverId), 0}});
        ui.setText("gainLabel", tr("@ExpAdd", 0));
        ui.get<RichText>("unlockedLabel").setText(propertyUnlocksText(book_));
    });
}
