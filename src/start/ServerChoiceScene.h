#pragma once
#include "start/BaseTitleScene.h"
#include "start/ServerList.h"

// Lets the player choose a server and enter the game. The account is known by then.
class ServerChoiceScene : public BaseTitleScene {
public:
    // Requests the servers if the list is empty.
    explicit ServerChoiceScene(const Json& versionReply, ServerList servers = {});
    void onFadedIn() override;

protected:
    std::unique_ptr<Scene> makeReplacement() const override {
        return std::make_unique<ServerChoiceScene>(versionReply_, servers_);
    }

private:
    void rebuildToCancelLogin();
    void refetchAccountAndServers(const Handler& then);
    void refetchServersAndOpenChoice();
    void loadServersAndChooseLast(const Json& reply);
    void showChosenServer(const char* placeholderTextKey = "@noServerYet");
    void warnIfServerUnavailable();
    void checkThenEnter();
    void logInToServer();

    Json versionReply_;
    ServerList servers_;
};
