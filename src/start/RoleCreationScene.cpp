/*
 * Builds the screen where a new player picks one of two characters and a name, then creates the
 * role and logs in to the game server. Two flags decide what a tap on the create button does. Once
 * the role is known to exist, it just logs in; after a lost reply it asks the server first;
 * otherwise it sends the creation request. A successful creation saves the name and goes straight
 * on to the login.
 */
#include "start/RoleCreationScene.h"

#include "data/FighterDefinition.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Settings.h"
#include "engine/TextField.h"
#include "game/Core/Daytime.h"
#include "net/requests/Account.h"
#include "start/GameEntry.h"
#include "start/RoleNames.h"
#include "ui/Toast.h"

RoleCreationScene::RoleCreationScene() {
    makeChild<Picture>(fmt::format("start/grove?w={}&h={}", size().width, size().height))
        .setPosition({size().width / 2, size().height / 2});
    addLayout("start/role", *this, size());
    playThemeMusic();
    selectCharacter(Woman);
    ui.get<TextField>("nameField").onPlayerEdit([this] { hasRandomName_ = false; });
    onTap("boyBtn", [this] { selectCharacter(Man); });
    onTap("girlBtn", [this] { selectCharacter(Woman); });
    onTap("randomBtn", [this] { fillRandomName(); });
    onTap("createBtn", [this] {
        isRoleCreated_         ? enterGameWithCreatedRole()
        : isCreationUncertain_ ? enterGameOrRetryCreation()
                               : createRoleAndEnterGame();
    });
}

std::unique_ptr<Scene> RoleCreationScene::makeReplacement() const {
    auto next = std::make_unique<RoleCreationScene>();
    next->selectCharacter(character_);
    next->hasRandomName_ = hasRandomName_;
    // Without these two flags, the button in the new scene would send a second creation request
    // for a role that exists or may exist.
    next->isRoleCreated_ = isRoleCreated_;
    next->isCreationUncertain_ = isCreationUncertain_;
    return next;
}

// Random names depend on the character. A name that the player wrote stays.
void RoleCreationScene::selectCharacter(Character character) {
    // Stored first, because fillRandomName() reads it at the end of this method.
    character_ = character;
    const FighterDefinition hero(character);
    ui.setPicture("playerIcon", fmt::format("hero/large/{}", hero.valueAtRank("arr_body").toString()));
    ui.setText("describeLabel", hero.description());
    ui.get<Button>("boyBtn").setSelected(character == Man);
    ui.get<Button>("girlBtn").setSelected(character == Woman);
    // The constructor and makeReplacement() also come through here, before the scene is on screen.
    // The check keeps the effect for changes that the player can see.
    if (isInActiveScene()) playEffectOnce(*this, ui["playerIcon"], "huanren");
    if (hasRandomName_) fillRandomName();
}

void RoleCreationScene::fillRandomName() {
    ui.get<TextField>("nameField").setText(randomRoleName(character_));
    hasRandomName_ = true;
}

void RoleCreationScene::createRoleAndEnterGame() {
    const std::string name = ui.get<TextField>("nameField").text();
    // The flag is passed as allowsForbiddenWords, so a name that the player edited is checked for
    // them and a random one is not.
    if (const std::string problem = nameProblemText(name, hasRandomName_); !problem.empty()) return showToast(problem);
    List<Json::Entry> values = accountRequestValues();
    values.insert(values.end(), {{"name", name}, {"rid", character_}});
    // The name is captured by value, so the one that gets saved is the one that was sent, even if
    // the field changes before the reply comes.
    const auto then = [this, name](const Json& reply) {
        // For this request the error code may be a number, which is not recognised as an error before.
        if (const Json error = reply["0"]; error.toInt()) return showToast(errorText(error));
        // Set before the login starts. If that login fails, the next tap repeats the login alone.
        isRoleCreated_ = true;
        settings().set("playerName", name);
        player().loginDetails.loginOrRoleName = name;
        enterGameWithCreatedRole();
    };
    // After a lost reply nobody knows whether the server made the role, so the next tap goes to
    // enterGameOrRetryCreation().
    send(request::createRole, values, {.then = then, .onLostReply = [this] { isCreationUncertain_ = true; }});
}

// Call this when it is unknown whether the role was created. The server would reject a second one.
void RoleCreationScene::enterGameOrRetryCreation() {
    send(request::logInToGameServer, accountRequestValues(), handlersWithErrorToast([this](const Json& reply) {
             if (!hasNoRole(reply)) return enterGameWithRole(reply, true);
             // The server knows no role, so the lost request had no effect. The flag is cleared
             // first, so that later taps take the normal path even if this new attempt stops at a
             // name problem.
             isCreationUncertain_ = false;
             createRoleAndEnterGame();
         }));
}

void RoleCreationScene::enterGameWithCreatedRole() {
    send(request::logInToGameServer, accountRequestValues(),
         handlersWithErrorToast([](const Json& reply) { enterGameWithRole(reply, true); }));
}
