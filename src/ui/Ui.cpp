/*
 * Connects the layout loader with the widgets of the game. A table of factories, keyed by the
 * element's name, turns the attributes of a LayoutElement into a widget, with defaults for what a
 * layout leaves out. The first Ui that is constructed fills this table and sets the text lookup,
 * so a layout with these elements can be loaded only after that.
 */
#include "ui/Ui.h"

#include "data/Texts.h"
#include "engine/Layout.h"
#include "engine/LayoutElement.h"
#include "ui/CardPickView.h"
#include "ui/ChangeView.h"
#include "ui/CostView.h"
#include "ui/CountStepper.h"
#include "ui/ItemCard.h"
#include "ui/ItemIcon.h"
#include "ui/LevelBar.h"
#include "ui/RewardsView.h"
#include "ui/RichText.h"
#include "ui/Stars.h"

namespace {

std::unique_ptr<Node> makeRichText(const LayoutElement& e) {
    // The index of the chosen word is cast to Align, so the words must stay in the order of that
    // enum's values.
    TextStyle style{.fontSize = e.number("size", 22),
                    .color = e.adaptiveColor("color"),
                    .align = Align(e.choiceIndex("align", {"left", "center", "right"})),
                    .lineGap = e.number("lineGap", 6)};
    // Without this attribute the style keeps its own outline color. The width below falls back to
    // the style's default in the same way.
    if (e.hasAttribute("outline")) style.outlineColor = e.colorOnDark("outline");
    style.outlineWidth = e.number("outlineWidth", style.outlineWidth);
    return std::make_unique<RichText>(parseMarkup(e.displayText("text")), style);
}

std::unique_ptr<Node> makeStars(const LayoutElement& e) {
    return std::make_unique<Stars>(int(e.number("count")), e.number("size", 26));
}

std::unique_ptr<Node> makeRewards(const LayoutElement& e) {
    return std::make_unique<RewardsView>(
        RewardsView::Style{.columnCount = int(e.number("columns", RewardsView::Style::allInOneStrip)),
                           .iconSize = e.number("icon", 84),
                           .showsNames = e.isYes("names", true),
                           .isStripCentered = e.choiceIndex("align", {"left", "center"}) == 1});
}

bool addElements() {
    layoutTextLookup() = [](std::string_view key) { return tr(key); };
    auto& elements = elementFactories();
    elements["rich"] = makeRichText;
    elements["stars"] = makeStars;
    elements["icon"] = [](const LayoutElement& e) {
        return std::make_unique<ItemIcon>(e.number("size", ItemIcon::defaultSize));
    };
    elements["rewards"] = makeRewards;
    elements["stepper"] = [](const LayoutElement&) { return std::make_unique<CountStepper>(); };
    elements["card"] = [](const LayoutElement&) { return std::make_unique<ItemCard>(); };
    elements["flip"] = [](const LayoutElement&) { return std::make_unique<CardPickView>(); };
    elements["changes"] = [](const LayoutElement& e) {
        // The first argument is true if the layout gives no height.
        return std::make_unique<ChangeView>(!e.hasAttribute("height"), e.choiceIndex("align", {"left", "center"}) == 1);
    };
    elements["costs"] = [](const LayoutElement& e) { return std::make_unique<CostView>(e.number("icon", 76)); };
    elements["level"] = [](const LayoutElement&) { return std::make_unique<LevelBar>(); };
    return true;
}

}  // namespace

Ui::Ui() {
    // A static local is initialized once, so later instances skip the registration. The cast below
    // only keeps the compiler from warning about an unused variable.
    static const bool added = addElements();
    (void)added;
}

void Ui::setIcon(std::string_view nodeName, const Item& item, const IconOptions& options) {
    get<ItemIcon>(nodeName).showItem(item, options);
}

void Ui::setIcon(std::string_view nodeName, const Item& item) {
    setIcon(nodeName, item, {});
}
