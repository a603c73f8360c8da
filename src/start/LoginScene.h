#pragma once
#include "start/ServerList.h"
#include "start/TitleScene.h"

// The account is known here. The player chooses a server, or keeps the last one, and enters the game.
class LoginScene : public TitleScene {
public:
    explicit LoginScene(const Value& versionReply, ServerList servers = {});  // without servers it asks for them
    void onShown() override;

protected:
    std::unique_ptr<Scene> anew() const override { return std::make_unique<LoginScene>(versionReply_, servers_); }

private:
    void beginAnew();
    void checkAccount(const Handler& then);
    void chooseServer();
    void loadServers(const Value& reply);
    void showServer(const char* otherwise = "@noServerYet");
    void tellIfClosed();
    void enter();
    void logIn();

    Value versionReply_;
    ServerList servers_;
};
