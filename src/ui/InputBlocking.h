#pragma once

#include "engine/Control.h"
#include "engine/List.h"
#include "engine/Picture.h"

// Blocks touches, keys and the wheel on the whole screen until the last copy of the block is destroyed. It also ends
// after `maxSeconds` and with the notice `endsOnNotice` (REMOVE_MASKLAYER by default), so that the screen cannot stay
// blocked forever.
//     runAction(card, flight, [block = blockScreenInput()] {});
[[nodiscard]] InputBlock blockScreenInput(double maxSeconds = 20, const char* endsOnNotice = nullptr);

// Darkens its parent except for the highlighted nodes, which are the only ones that receive touches.
class Spotlight : public ColorLayer {
public:
    explicit Spotlight(List<WeakRef<Node>> highlightedNodes, Color shadeColor = {0, 0, 0, 150});
    bool handleWheel(float) override { return true; }
    bool handleKey(Key) override { return true; }

protected:
    void draw(Painter& painter) override;
    void onEnterActiveScene() override;

private:
    void updateHoles();

    List<WeakRef<Node>> highlightedNodes_;
    List<Rect> holes_;
};
