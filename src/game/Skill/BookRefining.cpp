/*
 * Refines one book step by step and shows what each step brings. The last reply of the server is
 * kept in `state_`, and everything on screen is derived from it: `refresh` writes its count into
 * `book_` and then fills the card, the rows and the costs. A step sends a request, stores the
 * reply and refreshes. If the answer is in doubt, the state is fetched anew before another step
 * can be started.
 */
#include "game/Skill/BookRefining.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "engine/Text.h"
#include "game/Owned/Growth.h"
#include "net/requests/Skill.h"
#include "ui/Celebration.h"
#include "ui/CostView.h"
#include "ui/ItemIcon.h"
#include "ui/Motions.h"
#include "ui/ThingCard.h"

namespace {

// The layout is addressed by row numbers 1 to 3, so a fourth property would not be shown.
constexpr int rows = 3;
constexpr int fullyRefined = 1000011;

List<Cost> costsOf(const Value& state) {
    List<Cost> all;
    for (const Value& item : state["items"]) {
        Cost cost{Thing::item(item["id"].toInt()), item["n2"].toLong(), item["n1"].toLong()};
        // The reply names the kind of each item, which replaces the one set by `Thing::item`.
        cost.kind = ITEM_TYPE(item["t"].toInt());
        all.push_back(cost);
    }
    // A step that takes no silver gets no entry for it, rather than one with 0.
    if (const long long silver = state["silver"].toLong(); silver > 0)
        all.push_back({Thing::item(Cost::silver), silver});
    return all;
}

}  // namespace

BookRefining::BookRefining(Options options)
    : Popup({.layout = "skill/refining"}), book_(std::move(options.book)), state_(std::move(options.state)) {
    onTap("jinglianBtn", [this] { refine(); });
    refresh();
}

void BookRefining::refresh() {
    const int count = state_["cnt"].toInt();
    // The count has to be in the record before the card is shown, because the grade is read from
    // `book_`.
    book_ = {book_.kind, book_.record.with({{"_id", book_.object}, {"resId", book_.id}, {"propsN", count}})};
    ui.get<ThingCard>("card").show(book_, gradeNote(book_.refined()));
    // The old blinking has to end before the rows are filled, or the gem of the previous step
    // would go on blinking beside the new one.
    blinking_.end();
    const List<RefinedProperty> properties = refinementOf(book_, count);
    // Rows without a property get a null pointer and are hidden. With two properties, this happens
    // to row 3.
    for (int i = 0; i < rows; ++i)
        showProperty(i + 1, i < int(properties.size()) ? &properties[std::size_t(i)] : nullptr);
    ui.get<CostView>("costs").set(isFullyRefined(book_, count) ? List<Cost>() : costsOf(state_));
}

// Those that were raised since all were equal carry a gem; that of the next one blinks, with what it would gain.
void BookRefining::showProperty(int number, const RefinedProperty* property) {
    const std::string which = std::to_string(number);
    ui.show("row" + which, property);
    if (!property) return;
    const auto& [id, step, times, inCycle, next] = *property;
    ui.text("nameLabel" + which, propertyName(id));
    ui.text("valueLabel" + which, times > 0 ? propertyValue(id, property->value(), {.plus = false}) : "0");
    ui.text("nextLabel" + which, next ? propertyValue(id, step) : "");
    for (const char* name : {"light", "socket"}) ui.show(name + which, next);
    ui.show("gem" + which, inCycle || next);
    for (const char* name : {"gem", "nextLabel"}) {
        Node& node = ui[name + which];
        // Blinking that was cut short can leave the node half transparent.
        node.setOpacity(255);
        if (next) blinking_.run(node, pulse());
    }
}

void BookRefining::refine() {
    const List<Gate> gates = {
        {!isFullyRefined(book_, state_["cnt"].toInt()), errorText(fullyRefined)},
        {state_["allow"].toInt() == 1, tr("@suoxuwpbz")},
    };
    // This holds a copy of the book and not the popup, so it does not depend on the popup being
    // open.
    const auto keep = [=, book = book_](const Value& reply) {
        player().outdate(ITEM_TYPE::cailiao);
        bookRefined(book, reply);
    };
    const auto then = [=, this](const Value& reply) {
        // The reply has to be stored first, because `refresh` reads the count and the costs from
        // it.
        state_ = reply;
        celebrate(*this, ui["card"], "zhuangbeiqianghua", "u_jinglianfeixing");
        refresh();
        tellGain(reply["cnt"].toInt());
    };
    grow(*this, gates, request::refineBook, {{"id", book_.object}},
         {.keep = keep, .then = then, .doubtful = [this] { ask(); }});
}

void BookRefining::ask() {
    // The button stays off until the true count is known. Otherwise, a step could be started from
    // an outdated state.
    ui.enable("jinglianBtn", false);
    const auto show = [this](const Value& reply) {
        bookRefined(book_, reply);
        state_ = reply;
        ui.enable("jinglianBtn");
        refresh();
    };
    afterStep(*this, [=, this] {
        fetch(*this, request::bookRefiningPreview, {{"id", book_.object}}, show, [this] { close(); });
    });
}

// What the step has brought rises from the card.
void BookRefining::tellGain(int count) {
    const List<RefinedProperty> properties = refinementOf(book_, count);
    if (properties.empty() || isFullyRefined(book_, count)) return;
    // Steps go through the properties in turn. With three properties, count 4 gives (4 + 3 - 1) %
    // 3 = 0, so the first one was raised. The check above also keeps the divisor from being 0.
    const RefinedProperty& raised = properties[std::size_t(count + int(properties.size()) - 1) % properties.size()];
    Node& card = ui["card"];
    Text& word =
        card.make<Text>(propertyText(raised.property, raised.step),
                        TextStyle{.size = 30, .color = rgb(0x8dff9a), .outline = {0, 0, 0, 255}, .outlineWidth = 3});
    word.place({.from = Point{0.5f, 0.6f}, .anchor = Point{0.5f, 0.5f}, .z = 3});
    run(word, sequence(together(moveBy(1, {0, 60}), fadeTo(1, 0, Ease::In)), removeSelf()));
}
