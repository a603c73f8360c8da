/*
 * Collects an account name and password, starting with the name saved last time. The confirm
 * button and submitting the password field share one path: a failed length check shows a toast and
 * leaves the popup open, a passed one saves the name, calls the handler and closes.
 */
#include "start/AccountPopup.h"

#include "data/Texts.h"
#include "engine/SceneManager.h"
#include "engine/Settings.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Core/Platform.h"
#include "ui/Toast.h"

namespace {
constexpr std::size_t minNameCharacters = 4, maxCharacters = 9;
}

AccountPopup::AccountPopup(ConfirmHandler onConfirmed)
    : Popup({.layout = "start/account", .closesOnTapOutside = false}), onConfirmed_(std::move(onConfirmed)) {
    auto &name = ui.get<TextField>("nameField"), &password = ui.get<TextField>("passwordField");
    name.setText(settings()["username"].toString());
    name.onSubmit([&password] { scenes().setFocus(&password); });
    password.onSubmit([this] { passValidCredentialsAndClose(); });
    focusOnDesktop(*this, name.text().empty() ? name : password);
    onTap("confirmBtn", [this] { passValidCredentialsAndClose(); });
    onTap("cancelBtn", [this] { close(); }, {.soundName = sfx::close});
}

void AccountPopup::passValidCredentialsAndClose() {
    const std::string name = ui.get<TextField>("nameField").text(),
                      password = ui.get<TextField>("passwordField").text();
    if (utf8::characterCount(name) < minNameCharacters || utf8::characterCount(name) > maxCharacters)
        return showToast(tr("@accountLength"));
    if (password.empty() || utf8::characterCount(password) > maxCharacters) return showToast(tr("@passwordLength"));
    // Reached only after both checks, so a rejected name does not replace the saved one that the
    // next popup starts with.
    settings().set("username", name);
    notifyOpener(onConfirmed_, name, password);
    close();
}
