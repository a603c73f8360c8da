#pragma once
#include "start/OuterScene.h"

// A new player becomes somebody: a man or a woman, with a name that is drawn or written.
class RoleScene : public OuterScene {
public:
    RoleScene();

private:
    enum Card { Man = 1, Woman = 2 };
    std::unique_ptr<Scene> anew() const override;
    void choose(Card card);
    void proposeName();
    void create();
    void lookFirst();
    void enter();

    Card card_ = Woman;
    bool drawn_ = true;     // nobody has changed the name since it was drawn
    bool created_ = false;  // the role is there; only the way into the game is left
    bool unsure_ = false;   // it may be there: the answer was lost
};
