#include "engine/Layout.h"
#include "ui/CountStepper.h"
#include "ui/RichText.h"
#include "ui/Stars.h"

namespace {

std::unique_ptr<Node> makeRich(const Element& e) {
    const TextStyle style{.size = e.number("size", 22),
                          .color = e.color("color"),
                          .align = Align(e.oneOf("align", {"left", "center", "right"})),
                          .lineGap = e.number("lineGap", 6)};
    return std::make_unique<RichText>(markup(e.words("text")), style);
}

std::unique_ptr<Node> makeStars(const Element& e) {
    return std::make_unique<Stars>(int(e.number("count")), e.number("size", 26));
}

bool addElements() {
    auto& elements = layoutElements();
    elements["rich"] = makeRich;
    elements["stars"] = makeStars;
    elements["stepper"] = [](const Element&) { return std::make_unique<CountStepper>(); };
    return true;
}

}  // namespace

Ui::Ui() {
    static const bool added = addElements();
    (void)added;
}
