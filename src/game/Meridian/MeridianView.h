#pragma once

#include "engine/Effect.h"
#include "engine/List.h"
#include "game/Meridian/Meridians.h"
#include "ui/Ui.h"

// A path through the body of somebody who sits and breathes: its points light up, and so do the channels between them.
class MeridianView : public Widget {
public:
    static constexpr double changeSeconds = 0.12;  // from one path to another

    explicit MeridianView(Size room);
    void show(const Meridians& meridians, int path);
    void light(int point);  // it was raised just now: the breath runs there from the point before

private:
    void build(int path);
    void fadeOutOldPath();
    Point middleOf(int point);

    Ui ui_;
    int path_ = 0;
    List<Ref<Node>> channels_;  // that are lit, from each point to the next one
    Ref<Node> next_;
};
