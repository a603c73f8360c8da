#include "ui/Sections.h"

void fillWith(ScrollView& view, std::vector<std::unique_ptr<Node>> parts, float gap) {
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
