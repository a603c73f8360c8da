/*
 * Lets one of the guild's two texts be edited and saves it. The constructor takes the limit from a
 * table and the present text from the shared guild; `save` checks the input step by step and sends
 * it if nothing objects. A confirmed save updates the guild and closes the box, while a lost
 * answer is settled by fetching the guild and comparing.
 */
#include "game/Guild/GuildTextBox.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "data/Words.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Core/Platform.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Toast.h"

namespace {

constexpr int nothingWritten = 2900040, forbidden = 2900041, tooLong = 2900042, saved = 2900043;

int mostOf(GuildText which) {
    const char* column = which == GuildText::Notice ? "guild_note_max_length" : "guild_manifesto_max_length";
    return table("data_config_union_config_union").one()[column].toInt();
}

}  // namespace

GuildTextBox::GuildTextBox(const Options& options)
    : Popup({.layout = "guild/text", .closesOnShade = false}), which_(options.which), most_(mostOf(options.which)) {
    const bool notice = which_ == GuildText::Notice;
    ui.text("titleLabel", tr(notice ? "@GuildBroader" : "@GuildAnoncement"));
    auto& field = ui.get<TextField>("textField");
    field.setLimit(most_);
    field.setText(notice ? ownGuild().notice() : ownGuild().declaration());
    onTap("cancelBtn", [this] { close(); }, {.sound = sfx::close});
    onTap("confirmBtn", [this] { save(); });
    writeIn(*this, field);
}

void GuildTextBox::save() {
    const std::string text = ui.get<TextField>("textField").text();
    // Each failed check shows its message and returns, so the box stays open with the text in it.
    if (text.empty()) return toast(errorText(nothingWritten));
    if (isForbidden(text)) return toast(errorText(forbidden));
    // Counts characters instead of bytes: three characters of three bytes each count as 3, not 9.
    if (int(utf8::count(text)) > most_) return toast(errorText(tooLong));
    if (hasEmoji(text)) return toast(tr("@HintErrorTyping"));
    // Copies the text and `which_` instead of using the box, so the guild can be updated without
    // it.
    const auto keep = [=, which = which_](const Value&) {
        which == GuildText::Notice ? ownGuild().set({.notice = text}) : ownGuild().set({.declaration = text});
    };
    const auto then = [this](const Value&) {
        toast(errorText(saved));
        close();
    };
    // The player has read that there was no answer. If the text was saved all the same, the box only closes: a second
    // message would contradict the first.
    const auto closeIfSaved = [=, this] {
        // If the fetched text differs, the box stays open and the player can try again.
        renewGuild(*this, [=, this] {
            if (text == (which_ == GuildText::Notice ? ownGuild().notice() : ownGuild().declaration())) close();
        });
    };
    send(request::changeGuildText, {{"type", int(which_)}, {"msg", text}},
         {.keep = keep, .then = then, .doubtful = closeIfSaved});
}
