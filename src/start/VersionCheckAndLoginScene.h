#pragma once
#include "start/BaseTitleScene.h"

// Asks the version server whether the client needs an update or a new package. Then it shows the news and lets the
// player log in with an account. Each session ends here, too.
class VersionCheckAndLoginScene : public BaseTitleScene {
public:
    VersionCheckAndLoginScene();
    void onFadedIn() override { startCheck(); }

protected:
    void onEnterActiveScene() override;
    std::unique_ptr<Scene> makeReplacement() const override { return std::make_unique<VersionCheckAndLoginScene>(); }

private:
    void startCheck();
    void sendVersionRequest();
    bool switchToPackagedServersOrBack();
    void handleReply(const Json& reply);
    void runCrashWatchUntilTappable(Node& updateButton);
    void offerNewPackage(const std::string& address);
    void continueToLogin();
    void startAccountLogin();
    void goToServerChoice(const std::string& account);

    Json versionReply_;
    TaskHandle crashWatchEndTimer_;
};
