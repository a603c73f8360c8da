#pragma once
#include "start/TitleScene.h"

// Asks whether this client may play: it may have to update itself, or give way to a new package. Then come the news and
// the account. Every session ends here, too.
class VersionCheckScene : public TitleScene {
public:
    VersionCheckScene();
    void onShown() override { check(); }

protected:
    void onEnter() override;
    std::unique_ptr<Scene> anew() const override { return std::make_unique<VersionCheckScene>(); }

private:
    void check();
    void ask();
    bool turnToOtherServers();
    void judge(const Value& reply);
    void tryButton(Node& offer);
    void offerPackage(const std::string& address);
    void goOn();  // the client may play
    void signIn();
    void signedIn(const std::string& account);

    Value reply_;
    Running waiting_;
};
