/*
 * Lets the player write a greeting and hands it to a callback once its length is acceptable. The
 * button and the text field both end in `confirm()`.
 */
#include "game/Friend/FriendApplyBox.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Player/FriendActions.h"
#include "ui/Toast.h"

namespace {
constexpr int tooShort = 3200102, tooLong = 3200103, notYourself = 3200009;
constexpr std::size_t shortest = 2;
}  // namespace

FriendApplyBox::FriendApplyBox(Options options)
    : Popup({.layout = "friend/friend_apply_box", .closesOnShade = false}), options_(std::move(options)) {
    auto& field = ui.get<TextField>("greeting");
    field.setText(tr("@ContentTxt"));
    field.onDone([this] { confirm(); });
    onTap("cancel_btn", [this] { close(); }, {.sound = sfx::close});
    onTap("confirm_btn", [this] { confirm(); });
}

void FriendApplyBox::confirm() {
    auto& field = ui.get<TextField>("greeting");
    const std::string text = field.text();
    // Lengths are compared through `utf8::count`, not by the size of the string in bytes.
    if (utf8::count(text) < shortest) return toast(errorText(tooShort));
    if (utf8::count(text) > FriendModel::longestGreeting) {
        // The shortened text goes back into the field and the box stays open, so the player sees
        // what would be sent and confirms again.
        field.setText(utf8::cut(text, FriendModel::longestGreeting));
        return toast(errorText(tooLong));
    }
    tell(options_.done, text);
    close();
}

void offerFriendship(Scope& asking, const std::string& account) {
    if (player().isSelf(account)) return toast(errorText(notYourself));
    // Copies the account but refers to `asking`, hence the guard around the callback.
    const auto done = [=, &asking](const std::string& greeting) { askForFriendship(asking, account, greeting); };
    openPopup<FriendApplyBox>({.done = asking.guard(done)});
}
