#include "ui/Sections.h"

#include "engine/Element.h"
#include "engine/Stage.h"

namespace {
constexpr float popupWidth = 600, border = 32, beside = 60;
constexpr float tallest = 1200;
}  // namespace

void fillWith(ScrollView& view, List<std::unique_ptr<Node>> parts, float gap) {
    view.content().removeChildren();
    float height = -gap;
    for (const auto& part : parts) height += part->size().height + gap;
    float top = std::max(height, 0.f);
    view.setContentSize({view.size().width, top});
    for (auto& part : parts) {
        const float each = part->size().height;
        view.content().add(std::move(part), {.at = Point{view.size().width / 2, top}, .anchor = Point{0.5f, 1}});
        top -= each + gap;
    }
}

void fillWith(ScrollView& view, Words text) {
    List<std::unique_ptr<Node>> parts;
    parts.push_back(storyPart(std::move(text), view.size().width));
    fillWith(view, std::move(parts));
}

std::unique_ptr<Node> storyPart(Words text, float width) {
    while (!text.pieces.empty() && text.pieces.back().text.ends_with('\n')) text.pieces.back().text.pop_back();
    return std::make_unique<RichText>(std::move(text),
                                      TextStyle{.size = 20, .color = palette("text"), .width = width, .lineGap = 7});
}

Size popupSize(float wanted) {
    return {popupWidth, std::min(wanted, stage().room().height - beside)};
}

Size tallPopup() {
    return {0, popupSize(tallest).height};
}

Size sizeForStory(const Words& text, float around) {
    return popupSize(around + storyPart(text, popupWidth - border)->size().height);
}
