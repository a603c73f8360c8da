/*
 * Stacks sections from top to bottom in a scroll view and decides when an arrow must hint at more
 * content. Each refill replaces the sections, sets the content height and then updates the arrow,
 * which depends on that height. Plain text takes the same path as a single section.
 */
#include "ui/Sections.h"

#include "engine/Palette.h"
#include "engine/Picture.h"

namespace {

// A row or a picture that is cut at the lower edge already shows that there is more below. Lines of text do not.
bool isSectionCut(const ScrollView& view) {
    constexpr float barely = 6;
    // The height in the content where the view's lower edge lies, with y counted upwards. For a
    // maximum of 500 and an offset of 200 it is 300, so a section from 250 to 350 is cut. One that
    // ends at 305 is not, as 6 or less of it shows.
    const float edge = view.maxOffset().y - view.offset().y;
    return std::ranges::any_of(view.content().children(), [&](const auto& section) {
        const Rect box = section->unrotatedBoundsInParent();
        return !dynamic_cast<RichText*>(section.get()) && box.y < edge && edge < box.y + box.height - barely;
    });
}

// Shows an arrow while there is more below and no cut section shows it.
void showMoreArrow(ScrollView& view) {
    constexpr const char* arrowName = "goesOn";
    constexpr float barely = 12;
    const auto& children = view.children();
    // The arrow is a child of the view and not of its content, so it survives a refill and is
    // found again by name.
    const auto existing = std::ranges::find(children, arrowName, &Node::name);
    Node& arrow = existing != children.end() ? **existing : view.makeChild<Picture>("arrow/down?w=34&h=34");
    arrow.setName(arrowName);
    arrow.place({.parentAnchor = Point{1, 0}, .anchor = Point{1, 0}, .zOrder = 3});
    const auto updateArrow = [&view, &arrow] {
        arrow.setVisible(view.offset().y < view.maxOffset().y - barely && !isSectionCut(view));
    };
    view.onScroll(updateArrow);
    updateArrow();
}

}  // namespace

void setContentKeepingOffset(ScrollView& view, List<std::unique_ptr<Node>> sections, float gap) {
    view.content().destroyChildren();
    // Starting at minus one gap leaves no gap after the last section: heights 100 and 50 with gap
    // 12 give 162, and the tops lie at 162 and 50. Without sections the sum is negative and
    // becomes 0.
    float height = -gap;
    for (const auto& section : sections) height += section->size().height + gap;
    float top = std::max(height, 0.f);
    view.setContentSize({view.size().width, top});
    for (auto& section : sections) {
        const float sectionHeight = section->size().height;
        view.content().addChild(std::move(section),
                                {.offset = Point{view.size().width / 2, top}, .anchor = Point{0.5f, 1}});
        top -= sectionHeight + gap;
    }
    showMoreArrow(view);
}

void setContentKeepingOffset(ScrollView& view, RichString text) {
    List<std::unique_ptr<Node>> sections;
    sections.push_back(makeBodyText(std::move(text), view.size().width));
    setContentKeepingOffset(view, std::move(sections));
}

std::unique_ptr<Node> makeBodyText(RichString text, float width) {
    while (!text.runs.empty() && text.runs.back().text.ends_with('\n')) text.runs.back().text.pop_back();
    return std::make_unique<RichText>(
        std::move(text), TextStyle{.fontSize = 20, .color = paletteColor("text"), .boxWidth = width, .lineGap = 7});
}
