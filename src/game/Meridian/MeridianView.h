#pragma once

#include "engine/Effect.h"
#include "engine/List.h"
#include "game/Meridian/Meridians.h"
#include "ui/Ui.h"

// Shows one path through a meditating body. Opened points and the channels between them are lit.
class MeridianView : public Widget {
public:
    // The effect of changing to another path lasts this long.
    static constexpr double pathFadeSeconds = 0.12;

    explicit MeridianView(Size availableSize);
    void showPath(const Meridians& meridians, int pathNumber);
    // Plays the effect for a point that has just gained a level: a light runs there from the previous point.
    void playPointRaised(int pointNumber);

private:
    void replacePath(int pathNumber);
    void fadeOutOldPath();
    Point centerInLayout(int pointNumber);

    Ui ui_;
    int pathNumber_ = 0;
    // There is one lit channel from each point to the next one.
    List<WeakRef<Node>> channelLights_;
    WeakRef<Node> nextPointMark_;
};
