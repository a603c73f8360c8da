#pragma once
#include "start/TitleScene.h"

// Asks whether this client may play: it may have to update itself, or give way to a new package. Then come the news and
// the account. Every session ends here, too.
class VersionCheckScene : public TitleScene {
public:
    VersionCheckScene();
    void onTransitionFinished() override { startCheck(); }

protected:
    void onEnter() override;
    std::unique_ptr<Scene> makeReplacement() const override { return std::make_unique<VersionCheckScene>(); }

private:
    void startCheck();
    void sendVersionRequest();
    bool switchServerAddresses();
    void handleReply(const Json& reply);
    void testUpdateButton(Node& updateButton);
    void offerNewPackage(const std::string& address);
    void continueToLogin();  // the client may play
    void openAccountLogin();
    void finishAccountLogin(const std::string& account);

    Json versionReply_;
    TaskHandle trialEndTimer_;
};
