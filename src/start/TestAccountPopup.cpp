#include "start/TestAccountPopup.h"

#include "data/Player.h"
#include "engine/AudioPlayer.h"
#include "engine/TextField.h"
#include "net/Connection.h"
#include "net/requests/Account.h"
#include "start/GameEntry.h"

TestAccountPopup::TestAccountPopup() : Popup({.layout = "demo/user_login", .closesOnTapOutside = false}) {
    LoginDetails& login = player().loginDetails;
    if (login.typedTestAccount.empty()) {
        login.accountBeforeTest = login.account;
        login.loginNameBeforeTest = login.loginOrRoleName;
    }
    auto& field = ui.get<TextField>("accountField");
    field.setText(login.typedTestAccount);
    field.onSubmit([this] { switchToTypedAccount(); });
    onTap("customBtn", [this] { switchToTypedAccount(); });
    onTap("deviceBtn",
          [this] {
              const LoginDetails& now = player().loginDetails;
              switchAccountAndClose(now.accountBeforeTest, now.loginNameBeforeTest, "");
          },
          {.soundName = sfx::none});
}

void TestAccountPopup::switchToTypedAccount() {
    const std::string written = ui.get<TextField>("accountField").text(), account = "Custom__" + written;
    if (written.empty()) return;
    send(request::checkAccount, accountRequestValues(account),
         handlersWithErrorToast([this, account, written](const Json& reply) {
             switchAccountAndClose(account, reply["user"]["lac"].toString(), written);
         }));
}

void TestAccountPopup::switchAccountAndClose(const std::string& account, const std::string& loginName,
                                             const std::string& typedAccount) {
    player().loginDetails.typedTestAccount = typedAccount;
    player().loginDetails.loginOrRoleName = loginName;
    player().loginDetails.account = account;
    audio().play(sfx::close);
    close();
}
