/*
 * Makes the game's own widgets available to layouts: an element name is mapped to a function that
 * reads the attributes of the element and returns a new node. The first Ui to be built registers
 * these functions, together with the lookup that layouts use for their texts. After that, code
 * fills the icons that a layout has created by calling `Ui::icon` with the name of the node.
 */
#include "data/Texts.h"
#include "engine/Layout.h"
#include "ui/CardFlip.h"
#include "ui/ChangeView.h"
#include "ui/CostView.h"
#include "ui/CountStepper.h"
#include "ui/ItemIcon.h"
#include "ui/LevelBar.h"
#include "ui/RewardView.h"
#include "ui/RichText.h"
#include "ui/Stars.h"
#include "ui/ThingCard.h"

namespace {

std::unique_ptr<Node> makeRich(const Element& e) {
    // The index that `oneOf` returns is cast to Align, so the three words have to stay in the
    // order of its enumerators; "right" gives 2.
    TextStyle style{.size = e.number("size", 22),
                    .color = e.ink("color"),
                    .align = Align(e.oneOf("align", {"left", "center", "right"})),
                    .lineGap = e.number("lineGap", 6)};
    // An outline that the layout leaves out keeps the default of TextStyle instead of being
    // overwritten.
    if (e.has("outline")) style.outline = e.color("outline");
    style.outlineWidth = e.number("outlineWidth", style.outlineWidth);
    return std::make_unique<RichText>(markup(e.words("text")), style);
}

std::unique_ptr<Node> makeStars(const Element& e) {
    return std::make_unique<Stars>(int(e.number("count")), e.number("size", 26));
}

std::unique_ptr<Node> makeRewards(const Element& e) {
    return std::make_unique<RewardView>(RewardView::Form{.columns = int(e.number("columns")),
                                                         .icon = e.number("icon", 84),
                                                         .names = e.yes("names", true),
                                                         .centred = e.oneOf("align", {"left", "center"}) == 1});
}

bool addElements() {
    layoutTexts() = [](std::string_view key) { return tr(key); };
    auto& elements = layoutElements();
    elements["rich"] = makeRich;
    elements["stars"] = makeStars;
    elements["icon"] = [](const Element& e) { return std::make_unique<ItemIcon>(e.number("size", ItemIcon::usual)); };
    elements["rewards"] = makeRewards;
    elements["stepper"] = [](const Element&) { return std::make_unique<CountStepper>(); };
    elements["card"] = [](const Element&) { return std::make_unique<ThingCard>(); };
    elements["flip"] = [](const Element&) { return std::make_unique<CardFlip>(); };
    elements["changes"] = [](const Element& e) {
        // The first argument is true only where the layout gives no height.
        return std::make_unique<ChangeView>(!e.has("height"), e.oneOf("align", {"left", "center"}) == 1);
    };
    elements["costs"] = [](const Element& e) { return std::make_unique<CostView>(e.number("icon", 76)); };
    elements["level"] = [](const Element&) { return std::make_unique<LevelBar>(); };
    // The value carries no information; it lets the call initialize a static variable.
    return true;
}

}  // namespace

Ui::Ui() {
    // As a static local, it is initialized by the first constructor call and not at program start,
    // when globals of other source files may not exist yet.
    static const bool added = addElements();
    (void)added;
}

void Ui::icon(std::string_view name, const Thing& thing, const IconLook& look) {
    get<ItemIcon>(name).show(thing, look);
}

void Ui::icon(std::string_view name, const Thing& thing) {
    icon(name, thing, {});
}
