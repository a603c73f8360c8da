#pragma once
#include "start/PregameScene.h"

// Lets a new player choose a character and a name.
class RoleCreationScene : public PregameScene {
public:
    RoleCreationScene();

private:
    enum Character { Man = 1, Woman = 2 };
    std::unique_ptr<Scene> makeReplacement() const override;
    void selectCharacter(Character character);
    void fillRandomName();
    void createRoleAndEnterGame();
    void enterGameOrRetryCreation();
    void enterGameWithCreatedRole();

    Character character_ = Woman;
    bool hasRandomName_ = true;  // The player has not changed the name.
    bool isRoleCreated_ = false;
    bool isCreationUncertain_ = false;  // The reply got lost.
};
