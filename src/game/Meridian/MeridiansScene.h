#pragma once
#include "game/Core/BaseScene.h"
#include "game/Meridian/Meridians.h"

class MeridianView;
class Navigator;
class Picture;

// The player opens points along a path through the body for stars and silver, which strengthens all heroes.
class MeridiansScene : public BaseScene {
public:
    MeridiansScene(const Json& reply, int pathNumber);

private:
    void showPath(int newPathNumber);
    void refresh();
    void raiseNextPoint();
    void confirmReset();
    void sendReset();
    void refetchState();
    InputBlock blockButtons();

    Meridians meridians_;
    int shownPathNumber_ = 1;
    Picture* background_;
    MeridianView* view_;
};

void registerMeridians(Navigator& navigator);
