/*
 * Switches the account in `player().loginDetails` between a typed test account and the one used
 * before. A typed name is first checked by a request, while the device button restores the saved
 * values at once. Both ways end in `selectAccountAndClose`.
 */
#include "start/TestAccountPopup.h"

#include "data/Player.h"
#include "engine/AudioPlayer.h"
#include "engine/TextField.h"
#include "net/ConnectionDetails.h"
#include "net/requests/Account.h"
#include "start/GameEntry.h"

TestAccountPopup::TestAccountPopup() : Popup({.layout = "demo/user_login", .closesOnTapOutside = false}) {
    LoginDetails& login = player().loginDetails;
    // Empty means that no test account is in use. Saving at other times would overwrite the
    // device's account with a test account.
    if (login.typedTestAccount.empty()) {
        login.accountBeforeTest = login.account;
        login.loginNameBeforeTest = login.loginOrRoleName;
    }
    auto& field = ui.get<TextField>("accountField");
    field.setText(login.typedTestAccount);
    field.onSubmit([this] { selectTypedAccount(); });
    onTap("customBtn", [this] { selectTypedAccount(); });
    onTap("deviceBtn",
          [this] {
              const LoginDetails& now = player().loginDetails;
              selectAccountAndClose(now.accountBeforeTest, now.loginNameBeforeTest, "");
          },
          {.soundName = sfx::none});
}

void TestAccountPopup::selectTypedAccount() {
    // Typing "abc" gives the account "Custom__abc", but "abc" is what the field shows next time.
    const std::string written = ui.get<TextField>("accountField").text(), account = "Custom__" + written;
    if (written.empty()) return;
    send(request::checkAccount, accountRequestValues(account),
         handlersWithErrorToast([this, account, written](const Json& reply) {
             selectAccountAndClose(account, reply["user"]["lac"].toString(), written);
         }));
}

void TestAccountPopup::selectAccountAndClose(const std::string& account, const std::string& loginName,
                                             const std::string& typedAccount) {
    // The device button passes references into these same details. That works because the two
    // `BeforeTest` fields aren't written here.
    player().loginDetails.typedTestAccount = typedAccount;
    player().loginDetails.loginOrRoleName = loginName;
    player().loginDetails.account = account;
    audio().play(sfx::close);
    close();
}
