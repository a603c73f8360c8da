/*
 * Lets the player go on with a typed account name or with the device's own account. The
 * constructor keeps the device's account and login name in the session. A typed name reaches
 * `play` only through the server's reply, the device's account reaches it directly, and `play`
 * writes the choice to both the session and the connection.
 */
#include "start/UserLogin.h"

#include "data/Player.h"
#include "engine/Sound.h"
#include "engine/TextField.h"
#include "net/Connection.h"
#include "net/requests/Account.h"
#include "start/Entry.h"

UserLogin::UserLogin(Options) : Popup({.layout = "demo/user_login", .closesOnShade = false}) {
    Session& session = player().session;
    // While a custom account is in use, `account` holds that one, and copying it would overwrite
    // the device's.
    if (session.customAccount.empty()) {
        session.deviceAccount = session.account;
        session.deviceLoginName = session.loginName;
    }
    auto& field = ui.get<TextField>("accountField");
    field.setText(session.customAccount);
    field.onDone([this] { check(); });
    onTap("customBtn", [this] { check(); });
    onTap("deviceBtn",
          [this] {
              const Session& now = player().session;
              play(now.deviceAccount, now.deviceLoginName, "");
          },
          {.sound = sfx::none});
}

void UserLogin::check() {
    // For "abc" the account is "Custom__abc", while the session keeps "abc" for the field.
    const std::string written = ui.get<TextField>("accountField").text(), account = "Custom__" + written;
    if (written.empty()) return;
    send(request::checkAccount, aboutAccount(account), harmless([this, account, written](const Value& reply) {
             play(account, reply["user"]["lac"].toString(), written);
         }));
}

void UserLogin::play(const std::string& account, const std::string& loginName, const std::string& written) {
    player().session.customAccount = written;
    player().session.loginName = loginName;
    connection().account = player().session.account = account;
    sound().play(sfx::close);
    close();
}
