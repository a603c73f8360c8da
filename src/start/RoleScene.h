#pragma once
#include "engine/Stage.h"
#include "ui/Screen.h"

// A new player becomes somebody: a man or a woman, with a name that is drawn or written.
class RoleScene : public Scene, public Screen {
public:
    RoleScene();
    bool key(Key key) override;

private:
    enum Card { Man = 1, Woman = 2 };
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
