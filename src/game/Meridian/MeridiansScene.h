#pragma once
#include "game/Core/BaseScene.h"
#include "game/Meridian/Meridians.h"

class MeridianView;
class Navigator;
class Picture;

// The player opens the points along one of the paths through his body, for stars and silver. All of his heroes gain by
// it.
class MeridiansScene : public BaseScene {
public:
    MeridiansScene(const Value& reply, int path);

private:
    void turnTo(int path);
    void refresh();
    void raise();
    void askToStartAnew();
    void startAnew();
    void ask();
    Hold holdBoth();

    Meridians meridians_;
    int path_ = 1;  // that is shown
    Picture* background_;
    MeridianView* view_;
};

void addMeridians(Navigator& navigator);
