#pragma once

#include "engine/Effect.h"
#include "engine/List.h"
#include "game/Meridian/Meridians.h"
#include "ui/Ui.h"

// A path through the body of somebody who sits and breathes: its points light up, and so do the channels between them.
class MeridianView : public Widget {
public:
    static constexpr double changeSeconds = 0.12;  // from one path to another

    explicit MeridianView(Size availableSize);
    void showPath(const Meridians& meridians, int path);
    void playPointRaised(int point);  // it was raised just now: the breath runs there from the point before

private:
    void buildPath(int path);
    void fadeOutOldPath();
    Point centerOf(int point);

    Ui ui_;
    int path_ = 0;
    List<WeakRef<Node>> litChannels_;  // that are lit, from each point to the next one
    WeakRef<Node> nextPointMark_;
};
