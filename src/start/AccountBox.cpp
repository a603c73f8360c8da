/*
 * Checks a typed account name and password and hands both to the callback from the options. The
 * confirm button and finishing the password field both lead to confirm(), which shows a toast and
 * keeps the box open until both lengths fit.
 */
#include "start/AccountBox.h"

#include "data/Texts.h"
#include "engine/Settings.h"
#include "engine/Stage.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Core/Platform.h"
#include "ui/Toast.h"

namespace {
constexpr std::size_t shortestName = 4, longest = 9;  // in characters
}

AccountBox::AccountBox(Options options)
    : Popup({.layout = "start/account", .closesOnShade = false}), options_(std::move(options)) {
    auto &name = ui.get<TextField>("nameField"), &password = ui.get<TextField>("passwordField");
    name.setText(settings()["username"].toString());
    name.onDone([&password] { stage().setFocus(&password); });
    password.onDone([this] { confirm(); });
    writeIn(*this, name.text().empty() ? name : password);
    onTap("confirmBtn", [this] { confirm(); });
    onTap("cancelBtn", [this] { close(); }, {.sound = sfx::close});
}

void AccountBox::confirm() {
    const std::string name = ui.get<TextField>("nameField").text(),
                      password = ui.get<TextField>("passwordField").text();
    // Counts characters, not bytes: a name of three Chinese characters takes nine bytes in UTF-8
    // but counts as 3 and is turned down.
    if (utf8::count(name) < shortestName || utf8::count(name) > longest) return toast(tr("@accountLength"));
    if (password.empty() || utf8::count(password) > longest) return toast(tr("@passwordLength"));
    settings().set("username", name);
    tell(options_.done, name, password);
    close();
}
