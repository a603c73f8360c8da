#include "start/AccountBox.h"

#include "data/Texts.h"
#include "engine/Settings.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "ui/Toast.h"

namespace {
constexpr std::size_t shortestName = 4, longest = 9;  // in characters
}

AccountBox::AccountBox(Options options) : Popup({.layout = "start/account"}), options_(std::move(options)) {
    ui.get<TextField>("nameField").setText(settings()["username"].toString());
    onTap("confirmBtn", [this] { confirm(); });
    onTap("cancelBtn", [this] { close(); }, {.sound = sfx::close});
}

bool AccountBox::key(Key key) {
    if (key == Key::Enter) confirm();
    return Popup::key(key);
}

void AccountBox::confirm() {
    const std::string name = ui.get<TextField>("nameField").text(),
                      password = ui.get<TextField>("passwordField").text();
    if (utf8::count(name) < shortestName || utf8::count(name) > longest) return toast(tr("@accountLength"));
    if (password.empty() || utf8::count(password) > longest) return toast(tr("@passwordLength"));
    settings().set("username", name);
    tell(options_.done, name, password);
    close();
}
