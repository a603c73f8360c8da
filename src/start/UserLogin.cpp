#include "start/UserLogin.h"

#include "data/Player.h"
#include "engine/TextField.h"
#include "net/Connection.h"
#include "net/requests/Account.h"
#include "start/Entry.h"

UserLogin::UserLogin(Options) : Popup({.layout = "demo/user_login"}) {
    Session& session = player().session;
    if (session.customAccount.empty()) session.deviceAccount = session.account;
    auto& field = ui.get<TextField>("accountField");
    field.setText(session.customAccount);
    field.onDone([this] { check(); });
    onTap("customBtn", [this] { check(); });
    onTap("deviceBtn", [this] { play(player().session.deviceAccount, ""); }, {.sound = sfx::close});
}

void UserLogin::check() {
    const std::string written = ui.get<TextField>("accountField").text(), account = "Custom__" + written;
    if (written.empty()) return;
    send(request::checkAccount, aboutAccount(account), harmless([this, account, written](const Value& reply) {
             player().session.loginName = reply["user"]["lac"].toString();
             play(account, written);
         }));
}

void UserLogin::play(const std::string& account, const std::string& written) {
    player().session.customAccount = written;
    connection().account = player().session.account = account;
    close();
}
