/*
 * Takes a new name through a series of checks, then through a question, and passes it to the
 * callback of whoever opened the box. The first check that fails shows its message and ends the
 * attempt, with the box still open.
 */
#include "game/Setting/RenameBox.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "data/Words.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Core/Platform.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

namespace {

constexpr std::size_t shortest = 2, longest = 9;  // in characters

}  // namespace

RenameBox::RenameBox(Options options)
    : Popup({.layout = "setting/rename", .closesOnShade = false}), done_(std::move(options.done)) {
    onTap("cancelBtn", [this] { close(); }, {.sound = sfx::close});
    onTap("confirmBtn", [this] { confirm(); });
    writeIn(*this, ui.get<TextField>("nameField"));
}

void RenameBox::confirm() {
    auto& field = ui.get<TextField>("nameField");
    const std::string name = field.text();
    const std::size_t length = utf8::count(name);
    if (length == 0) return toast(tr("@NameIsNull"));
    if (length < shortest || length > longest) return toast(tr("@PlayerNameError", shortest, longest));
    if (hasEmoji(name)) return toast(tr("@HintErrorTyping"));
    // Only a forbidden name is wiped from the field; after the other messages the player can
    // correct what was typed.
    if (isForbidden(name)) {
        field.setText("");
        return toast(tr("@ContentSensitive"));
    }
    if (name == player().name()) return toast(tr("@CreateNewPlayerName"));
    // Keeps its own copy of the name, as it runs after confirm() has returned.
    const auto rename = [this, name] {
        tell(done_, name);
        close();
    };
    open<Ask>({.text = tr("@NewNameSure", name), .yes = rename, .close = Ask::CloseButton::Plain});
}
