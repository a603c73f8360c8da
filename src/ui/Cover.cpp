/*
 * Blocks the stage for a limited time, or shades it except for holes around given nodes. The holes
 * are computed again before each drawing.
 */
#include "ui/Cover.h"

#include "data/Notices.h"
#include "engine/Stage.h"

namespace {

struct Covered {
    Hold hold = stage().cover();
    Scope ends;
};

constexpr float margin = 4;  // around what is free

}  // namespace

Hold cover(double seconds, const char* notice) {
    const auto covered = std::make_shared<Covered>();
    // A shared pointer here would make `covered` own itself through its handlers and never be
    // freed.
    const auto end = [covered = covered.get()] { covered->hold.reset(); };
    covered->ends.after(seconds, end, {.real = true});
    // The time or the notice ends the cover, whichever comes first.
    covered->ends.on(notice ? notice : NoticeKey::REMOVE_MASKLAYER, end);
    return covered;
}

Spotlight::Spotlight(List<Ref<Node>> free, Color shade) : ColorLayer(stage().room(), shade), free_(std::move(free)) {
    setTouchable(true);
}

void Spotlight::onEnter() {
    setSize(parent()->size());
    follow();
}

// As the player sees them: what is free may be moving.
void Spotlight::follow() {
    const Affine here = toScene().inverse();
    List<Rect> holes;
    for (const Ref<Node>& node : free_) {
        // Nodes that are gone or not seen get no hole.
        if (!node || !node->seen()) continue;
        const Affine there = here * node->toScene();
        const Point low = there({}), high = there({node->size().width, node->size().height});
        // A node from 10 to 50 gets a hole from 6 to 54.
        holes.push_back({low.x - margin, low.y - margin, high.x - low.x + 2 * margin, high.y - low.y + 2 * margin});
    }
    if (holes == holes_) return;
    holes_ = holes;
    setHoles(std::move(holes));
}

void Spotlight::draw(Painter& painter) {
    follow();
    ColorLayer::draw(painter);
}
