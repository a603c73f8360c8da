#pragma once
#include "start/ServerList.h"
#include "start/TitleScene.h"

// The account is known here. The player chooses a server, or keeps the last one, and enters the game.
class LoginScene : public TitleScene {
public:
    explicit LoginScene(const Json& versionReply, ServerList servers = {});  // without servers it asks for them
    void onTransitionFinished() override;

protected:
    std::unique_ptr<Scene> makeReplacement() const override {
        return std::make_unique<LoginScene>(versionReply_, servers_);
    }

private:
    void restartForOtherServer();
    void refetchAccount(const Handler& then);
    void openServerChoice();
    void loadServers(const Json& reply);
    void showChosenServer(const char* placeholderKey = "@noServerYet");
    void showWhetherClosed();
    void enterIfOpen();
    void logInToServer();

    Json versionReply_;
    ServerList servers_;
};
