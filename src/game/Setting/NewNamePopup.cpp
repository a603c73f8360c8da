/*
 * Checks a new name on the client, asks the player to confirm it and hands it to the opener's
 * callback. It sends nothing to the server and does not change the player's name itself.
 */
#include "game/Setting/NewNamePopup.h"

#include "data/ForbiddenWords.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Core/Platform.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

// The lengths are in characters.
constexpr std::size_t minLength = 2, maxLength = 9;

}  // namespace

NewNamePopup::NewNamePopup(Options options)
    : Popup({.layout = "setting/rename", .closesOnTapOutside = false}), onConfirm_(std::move(options.onConfirm)) {
    onTap("cancelBtn", [this] { close(); }, {.soundName = sfx::close});
    onTap("confirmBtn", [this] { confirmAndPassName(); });
    focusOnDesktop(*this, ui.get<TextField>("nameField"));
}

void NewNamePopup::confirmAndPassName() {
    auto& field = ui.get<TextField>("nameField");
    const std::string name = field.text();
    // Characters are counted, not bytes: nine Chinese characters take 27 bytes in UTF-8 and still
    // pass the limit of 9.
    const std::size_t length = utf8::characterCount(name);
    // Comes before the range check, which would also catch 0 but show the other message.
    if (length == 0) return showToast(tr("@NameIsNull"));
    if (length < minLength || length > maxLength) return showToast(tr("@PlayerNameError", minLength, maxLength));
    if (hasEmoji(name)) return showToast(tr("@HintErrorTyping"));
    if (isForbiddenInNames(name)) {
        field.setText("");
        return showToast(tr("@ContentSensitive"));
    }
    if (name == player().name()) return showToast(tr("@CreateNewPlayerName"));
    const auto rename = [this, name] {
        // Called before close() because onConfirm_ belongs to this popup.
        notifyOpener(onConfirm_, name);
        close();
    };
    open<QuestionPopup>({.text = tr("@NewNameSure", name),
                         .onConfirmed = rename,
                         .closeButton = QuestionPopup::CloseButton::OnlyCloses});
}
