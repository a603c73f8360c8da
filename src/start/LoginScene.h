#pragma once
#include "start/ServerList.h"
#include "start/TitleScene.h"

// The account is known here. The player chooses a server, or keeps the last one, and enters the game.
class LoginScene : public TitleScene {
public:
    explicit LoginScene(const Value& versionReply);
    void onShown() override;

private:
    void checkAccount(const Handler& then);
    void chooseServer();
    void loadServers(const Value& reply);
    void showServer();
    void enter();
    void logIn();

    ServerList servers_;
};
