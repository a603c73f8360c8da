#include "game/Guild/GuildTextPopup.h"

#include "data/ForbiddenWords.h"
#include "data/Tables.h"
#include "data/Texts.h"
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
    return table("data_config_union_config_union").onlyRow()[column].toInt();
}

}  // namespace

GuildTextPopup::GuildTextPopup(const Options& options)
    : Popup({.layout = "guild/text", .closesOnTapBeside = false}),
      kind_(options.kind),
      maxLength_(mostOf(options.kind)) {
    const bool notice = kind_ == GuildText::Notice;
    ui.setText("titleLabel", tr(notice ? "@GuildBroader" : "@GuildAnoncement"));
    auto& field = ui.get<TextField>("textField");
    field.setMaxLength(maxLength_);
    field.setText(notice ? ownGuild().notice() : ownGuild().declaration());
    onTap("cancelBtn", [this] { close(); }, {.soundName = sfx::close});
    onTap("confirmBtn", [this] { save(); });
    focusOnDesktop(*this, field);
}

void GuildTextPopup::save() {
    const std::string text = ui.get<TextField>("textField").text();
    if (text.empty()) return showToast(errorText(nothingWritten));
    if (isForbidden(text)) return showToast(errorText(forbidden));
    if (int(utf8::characterCount(text)) > maxLength_) return showToast(errorText(tooLong));
    if (hasEmoji(text)) return showToast(tr("@HintErrorTyping"));
    const auto keep = [=, which = kind_](const Json&) {
        which == GuildText::Notice ? ownGuild().update({.notice = text}) : ownGuild().update({.declaration = text});
    };
    const auto then = [this](const Json&) {
        showToast(errorText(saved));
        close();
    };
    // The player has already been told that the reply was lost. If the text was saved anyway, the popup only closes,
    // because another message would contradict the first.
    const auto closeIfSaved = [=, this] {
        refetchGuild(*this, [=, this] {
            if (text == (kind_ == GuildText::Notice ? ownGuild().notice() : ownGuild().declaration())) close();
        });
    };
    send(request::saveGuildText, {{"type", int(kind_)}, {"msg", text}},
         {.updateModels = keep, .then = then, .onLostReply = closeIfSaved});
}
