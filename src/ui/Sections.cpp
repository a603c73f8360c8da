#include "ui/Sections.h"

#include "engine/Element.h"
#include "engine/Picture.h"
#include "engine/Stage.h"

namespace {
constexpr float popupWidth = 600, border = 44, beside = 60;
constexpr float tallest = 1200;

// A row or a picture at the lower edge, cut by it, says by itself that there is more. Lines of a text do not.
bool isCut(const ScrollView& view) {
    constexpr float barely = 6;
    const float edge = view.furthest().y - view.offset().y;
    return std::ranges::any_of(view.content().children(), [&](const auto& part) {
        const Rect box = part->box();
        return !dynamic_cast<RichText*>(part.get()) && box.y < edge && edge < box.y + box.height - barely;
    });
}

// An arrow in the corner, as long as there is more below and nothing else says so.
void pointOn(ScrollView& view) {
    constexpr const char* called = "goesOn";
    constexpr float barely = 12;
    const auto& all = view.children();
    const auto known = std::ranges::find(all, called, &Node::name);
    Node& arrow = known != all.end() ? **known : view.make<Picture>("arrow/down?w=34&h=34");
    arrow.setName(called);
    arrow.place({.from = Point{1, 0}, .anchor = Point{1, 0}, .z = 3});
    const auto point = [&view, &arrow] {
        arrow.setVisible(view.offset().y < view.furthest().y - barely && !isCut(view));
    };
    view.onScroll(point);
    point();
}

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
    pointOn(view);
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
