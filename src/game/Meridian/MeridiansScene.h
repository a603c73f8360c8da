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
    MeridiansScene(const Json& reply, int path);

private:
    void showPath(int path);
    void refresh();
    void raiseNextPoint();
    void confirmReset();
    void sendReset();
    void refetchState();
    InputBlock blockButtons();

    Meridians meridians_;
    int shownPath_ = 1;  // that is shown
    Picture* background_;
    MeridianView* view_;
};

void registerMeridians(Navigator& navigator);
