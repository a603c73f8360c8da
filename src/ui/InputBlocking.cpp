/*
 * Keeps input away from the screen, either completely for a limited time or everywhere except on
 * highlighted nodes. The timed block bundles the engine's block with the triggers that end it, so
 * dropping the last copy also cancels the triggers. The spotlight recomputes its holes before each
 * drawing and passes them on only when they have changed.
 */
#include "ui/InputBlocking.h"

#include "data/NoticeNames.h"
#include "engine/SceneManager.h"

namespace {

struct TimedInputBlock {
    InputBlock block = scenes().blockScreenInput();
    Scope endTriggers;
};

constexpr float highlightMargin = 4;

}  // namespace

InputBlock blockScreenInput(double maxSeconds, const char* endsOnNotice) {
    const auto timedBlock = std::make_shared<TimedInputBlock>();
    // The triggers are stored inside the struct, so they hold a plain pointer; a shared one would
    // make the struct own itself and never be freed.
    const auto end = [timedBlock = timedBlock.get()] { timedBlock->block.reset(); };
    timedBlock->endTriggers.runAfter(maxSeconds, end, {.usesRealTime = true});
    timedBlock->endTriggers.onNotice(endsOnNotice ? endsOnNotice : NoticeKey::removeGuideMask, end);
    return timedBlock;
}

Spotlight::Spotlight(List<WeakRef<Node>> highlightedNodes, Color shadeColor)
    : ColorLayer(scenes().topSceneSize(), shadeColor), highlightedNodes_(std::move(highlightedNodes)) {
    setTouchable(true);
}

void Spotlight::onEnterActiveScene() {
    setSize(parent()->size());
    updateHoles();
}

// Each frame calls this, since the highlighted nodes may move.
void Spotlight::updateHoles() {
    const AffineTransform sceneToLocal = transformToScene().inverse();
    List<Rect> holes;
    for (const WeakRef<Node>& node : highlightedNodes_) {
        // A node that is gone or hidden gets no hole, so its place is shaded like the rest.
        if (!node || !node->isVisibleInActiveScene()) continue;
        const AffineTransform nodeToLocal = sceneToLocal * node->transformToScene();
        const Point low = nodeToLocal({}), high = nodeToLocal({node->size().width, node->size().height});
        // The margin is added on both sides: a node from 100 to 150 gets a hole from 96 to 154.
        holes.push_back({low.x - highlightMargin, low.y - highlightMargin, high.x - low.x + 2 * highlightMargin,
                         high.y - low.y + 2 * highlightMargin});
    }
    if (holes == holes_) return;
    holes_ = holes;
    setHoles(std::move(holes));
}

void Spotlight::draw(Painter& painter) {
    updateHoles();
    ColorLayer::draw(painter);
}
