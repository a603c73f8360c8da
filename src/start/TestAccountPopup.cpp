#include "start/TestAccountPopup.h"

#include "data/Player.h"
#include "engine/AudioPlayer.h"
#include "engine/TextField.h"
#include "net/Connection.h"
#include "net/requests/Account.h"
#include "start/GameEntry.h"

TestAccountPopup::TestAccountPopup(Options) : Popup({.layout = "demo/user_login", .closesOnTapOutside = false}) {
    Session& session = player().session;
    if (session.typedTestAccount.empty()) {
        session.accountBeforeTest = session.account;
        session.loginNameBeforeTest = session.loginOrRoleName;
    }
    auto& field = ui.get<TextField>("accountField");
    field.setText(session.typedTestAccount);
    field.onSubmit([this] { checkTypedAccount(); });
    onTap("customBtn", [this] { checkTypedAccount(); });
    onTap("deviceBtn",
          [this] {
              const Session& now = player().session;
              switchAccountAndClose(now.accountBeforeTest, now.loginNameBeforeTest, "");
          },
          {.soundName = sfx::none});
}

void TestAccountPopup::checkTypedAccount() {
    const std::string written = ui.get<TextField>("accountField").text(), account = "Custom__" + written;
    if (written.empty()) return;
    send(request::checkAccount, accountRequestValues(account),
         handlersWithErrorToast([this, account, written](const Json& reply) {
             switchAccountAndClose(account, reply["user"]["lac"].toString(), written);
         }));
}

void TestAccountPopup::switchAccountAndClose(const std::string& account, const std::string& loginName,
                                             const std::string& typedAccount) {
    player().session.typedTestAccount = typedAccount;
    player().session.loginOrRoleName = loginName;
    player().session.account = account;
    audio().play(sfx::close);
    close();
}
