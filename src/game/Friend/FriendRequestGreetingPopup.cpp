/*
 * Asks for a greeting, checks its length and passes it to the opener, which sends the friend
 * request. Submitting the text field and tapping the button take the same path, so both are
 * checked alike.
 */
#include "game/Friend/FriendRequestGreetingPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Player/FriendActions.h"
#include "ui/Toast.h"

namespace {
constexpr int tooShortError = 3200102, tooLongError = 3200103, notYourselfError = 3200009;
constexpr std::size_t minLength = 2;
}  // namespace

FriendRequestGreetingPopup::FriendRequestGreetingPopup(Options options)
    : Popup({.layout = "friend/friend_apply_box", .closesOnTapOutside = false}), options_(std::move(options)) {
    auto& field = ui.get<TextField>("greeting");
    field.setText(tr("@ContentTxt"));
    field.onSubmit([this] { passValidGreetingAndClose(); });
    onTap("cancel_btn", [this] { close(); }, {.soundName = sfx::close});
    onTap("confirm_btn", [this] { passValidGreetingAndClose(); });
}

void FriendRequestGreetingPopup::passValidGreetingAndClose() {
    auto& field = ui.get<TextField>("greeting");
    const std::string text = field.text();
    // Counts characters instead of bytes, so a greeting in a script with several bytes per
    // character is measured fairly.
    if (utf8::characterCount(text) < minLength) return showToast(errorText(tooShortError));
    if (utf8::characterCount(text) > FriendModel::maxGreetingLength) {
        // Puts the shortened text into the field without sending it. The popup stays open, and the
        // player can edit the text or confirm it.
        field.setText(utf8::firstCharacters(text, FriendModel::maxGreetingLength));
        return showToast(errorText(tooLongError));
    }
    notifyOpener(options_.onGreetingWritten, text);
    close();
}

void openFriendRequest(Scope& owner, const std::string& account) {
    if (player().isSelf(account)) return showToast(errorText(notYourselfError));
    // Holds a reference to `owner`, so it must run only while `owner` is alive. The account is
    // copied.
    const auto onConfirm = [=, &owner](const std::string& greeting) { sendFriendRequest(owner, account, greeting); };
    openPopup<FriendRequestGreetingPopup>({.onGreetingWritten = owner.onlyWhileAlive(onConfirm)});
}
