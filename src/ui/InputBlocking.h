#pragma once

#include "engine/Control.h"
#include "engine/List.h"
#include "engine/Picture.h"

// Keeps touches, keys and the wheel from the whole screen until the last copy of the hold is gone. A notice or the time
// ends it earlier, so that no mistake can lock the screen for good. Without a name it is REMOVE_MASKLAYER.
//     run(card, flightSeconds, [cover = cover()] {});
InputBlock blockScreenInput(double maxSeconds = 20, const char* endNotice = nullptr);

// A shade over its parent that leaves only some nodes free: they stand out, and only they take touches.
class Spotlight : public ColorLayer {
public:
    explicit Spotlight(List<WeakRef<Node>> highlightedNodes, Color shadeColor = {0, 0, 0, 150});
    bool handleWheel(float) override { return true; }
    bool handleKey(KeyPtr) override { return true; }

protected:
    void draw(Painter& painter) override;
    void onEnter() override;

private:
    void updateHoles();

    List<WeakRef<Node>> highlightedNodes_;
    List<Rect> holes_;
};
