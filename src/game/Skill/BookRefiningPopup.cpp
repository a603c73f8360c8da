/*
 * Lets the player refine a book repeatedly within one popup. `refiningState_` holds the latest
 * server reply, and `refresh` derives the book's record, the property rows and the costs from it,
 * so each new reply has to be stored before refreshing. `refineOnce` sends one step and then
 * celebrates, refreshes and shows the gain. After a lost reply, `refetchState` asks for the
 * current state, because the step may or may not have been carried out.
 */
#include "game/Skill/BookRefiningPopup.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "engine/Text.h"
#include "game/Owned/Growth.h"
#include "net/requests/Skill.h"
#include "ui/Animations.h"
#include "ui/Celebration.h"
#include "ui/CostView.h"
#include "ui/ItemCard.h"
#include "ui/ItemIcon.h"

namespace {

// This is the number of property rows in the layout. Further properties would be left out.
constexpr int rowCount = 3;
constexpr int fullyRefinedError = 1000011;

List<ItemCost> costsOf(const Json& state) {
    List<ItemCost> costs;
    for (const Json& item : state["items"]) {
        // `n2` goes where the silver amount goes below, and `n1` into the member after it.
        // Swapping them would compile without a warning, as both are of the same type.
        ItemCost cost{Item::fromItemTable(item["id"].toInt()), item["n2"].toLong(), item["n1"].toLong()};
        cost.kind = ItemKind(item["t"].toInt());
        costs.push_back(cost);
    }
    if (const long long silver = state["silver"].toLong(); silver > 0)
        costs.push_back({Item::fromItemTable(ItemCost::silverId), silver});
    return costs;
}

}  // namespace

// Both members are set before `refresh` runs, which reads them and overwrites the book's record.
BookRefiningPopup::BookRefiningPopup(OwnedItem book, Json refiningState)
    : Popup({.layout = "skill/refining"}), book_(std::move(book)), refiningState_(std::move(refiningState)) {
    onTap("jinglianBtn", [this] { refineOnce(); });
    refresh();
}

void BookRefiningPopup::refresh() {
    const int count = refiningState_["cnt"].toInt();
    // The book is rebuilt with the count from the reply, so that the completed cycles on the card
    // match the rows below.
    book_ = {book_.kind, book_.record.with({{"_id", book_.instanceId}, {"resId", book_.id}, {"propsN", count}})};
    ui.get<ItemCard>("card").showItem(book_, gradeSuffix(book_.completedRefiningCycles()));
    // Cancelling comes before the rows are filled, since `showProperty` starts a new animation for
    // the property that is next now.
    highlightAnimation_.cancelAll();
    const List<RefinedProperty> properties = refinedProperties(book_, count);
    for (int i = 0; i < rowCount; ++i)
        showProperty(i + 1, i < int(properties.size()) ? &properties[std::size_t(i)] : nullptr);
    // A fully refined book has no next step, so the costs are emptied whatever the reply contains.
    ui.get<CostView>("costs").setCosts(isFullyRefined(book_, count) ? List<ItemCost>() : costsOf(refiningState_));
}

// Properties that were already raised in this cycle have a gem. The gem of the next property blinks, together with its
// gain.
void BookRefiningPopup::showProperty(int lineNumber, const RefinedProperty* property) {
    const std::string suffix = std::to_string(lineNumber);
    ui.setVisible("row" + suffix, property);
    if (!property) return;
    // The names are bound by position and have to follow the order of the members in
    // `RefinedProperty`.
    const auto& [id, valuePerRefinement, refineCount, isRaisedInCycle, isNext] = *property;
    ui.setText("nameLabel" + suffix, propertyName(id));
    ui.setText("valueLabel" + suffix,
               refineCount > 0 ? signedPropertyValueText(id, property->value(), {.showsPlus = false}) : "0");
    ui.setText("nextLabel" + suffix, isNext ? signedPropertyValueText(id, valuePerRefinement) : "");
    for (const char* name : {"light", "socket"}) ui.setVisible(name + suffix, isNext);
    // The next property shows its gem too, although it has not been raised in this cycle; the
    // blinking tells the two apart.
    ui.setVisible("gem" + suffix, isRaisedInCycle || isNext);
    for (const char* name : {"gem", "nextLabel"}) {
        Node& node = ui[name + suffix];
        // A cancelled pulse may have stopped at any opacity, so both nodes start fully opaque
        // again.
        node.setOpacity(255);
        if (isNext) highlightAnimation_.runAction(node, pulseOpacity());
    }
}

void BookRefiningPopup::refineOnce() {
    // Each condition comes with the text that explains why the step is impossible.
    const List<Condition> conditions = {
        {!isFullyRefined(book_, refiningState_["cnt"].toInt()), errorText(fullyRefinedError)},
        {refiningState_["allow"].toInt() == 1, tr("@suoxuwpbz")},
    };
    // The copied book makes this independent of the popup, whereas `then` below works on the popup
    // itself.
    const auto updateModels = [=, book = book_](const Json& reply) {
        player().markItemsOutdated(ItemKind::Material);
        applyRefinedBookState(book, reply);
    };
    const auto then = [=, this](const Json& reply) {
        refiningState_ = reply;
        playBlockingCelebration(*this, ui["card"], "zhuangbeiqianghua", "u_jinglianfeixing");
        refresh();
        showGainToast(reply["cnt"].toInt());
    };
    confirmLargeCostAndSend(*this, conditions, request::refineBook, {{"id", book_.instanceId}},
                            {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetchState(); }});
}

void BookRefiningPopup::refetchState() {
    // No further step can be started while the count is uncertain. The button comes back once the
    // state has arrived.
    ui.setEnabled("jinglianBtn", false);
    const auto showState = [this](const Json& reply) {
        applyRefinedBookState(book_, reply);
        refiningState_ = reply;
        ui.setEnabled("jinglianBtn");
        refresh();
    };
    runAfterChangingRequests(*this, [=, this] {
        // The last callback closes the popup, which could not show a reliable next step without a
        // state.
        fetchUntilSuccessful(*this, request::bookRefiningPreview, {{"id", book_.instanceId}}, showState,
                             [this] { close(); });
    });
}

// Shows the gain of the last refinement above the card.
void BookRefiningPopup::showGainToast(int totalRefineCount) {
    const List<RefinedProperty> properties = refinedProperties(book_, totalRefineCount);
    // The toast is left out after the refinement that completes the book. A book without
    // properties also has to stop here, because the size is the divisor below.
    if (properties.empty() || isFullyRefined(book_, totalRefineCount)) return;
    // The count already includes the new step, hence the - 1. With three properties, count 5 gives
    // (5 + 3 - 1) % 3 = 1, the second property. Adding the size keeps the number from being
    // negative at count 0.
    const RefinedProperty& raised =
        properties[std::size_t(totalRefineCount + int(properties.size()) - 1) % properties.size()];
    Node& card = ui["card"];
    Text& text = card.makeChild<Text>(
        propertyText(raised.propertyId, raised.valuePerRefinement),
        TextStyle{.fontSize = 30, .color = rgb(0x8dff9a), .outlineColor = {0, 0, 0, 255}, .outlineWidth = 3});
    text.place({.parentAnchor = Point{0.5f, 0.6f}, .anchor = Point{0.5f, 0.5f}, .zOrder = 3});
    // The text removes itself after fading, so that repeated steps do not pile up nodes on the
    // card.
    runAction(text, sequence(together(moveBy(1, {0, 60}), fadeTo(1, 0, Easing::In)), destroySelf()));
}
