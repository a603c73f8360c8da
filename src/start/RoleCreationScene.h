#pragma once
#include "start/PregameScene.h"

// A new player becomes somebody: a man or a woman, with a name that is drawn or written.
class RoleCreationScene : public PregameScene {
public:
    RoleCreationScene();

private:
    enum Character { Man = 1, Woman = 2 };
    std::unique_ptr<Scene> makeReplacement() const override;
    void selectCharacter(Character character);
    void fillRandomName();
    void createRole();
    void createUnlessRoleExists();
    void enterGame();

    Character character_ = Woman;
    bool hasRandomName_ = true;         // nobody has changed the name since it was drawn
    bool isCreated_ = false;            // the role is there; only the way into the game is left
    bool isCreationUncertain_ = false;  // it may be there: the answer was lost
};
