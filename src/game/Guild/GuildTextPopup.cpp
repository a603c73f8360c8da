/*
 * Edits the member message or the declaration, depending on the kind it is opened with. That kind
 * selects the title, the length limit, the initial text and the field of the shared guild that is
 * updated later. `saveAndClose` sends only a text that passes its four checks. After a reply it
 * reports success and closes; after a lost reply the refetched guild decides whether the popup
 * closes.
 */
#include "game/Guild/GuildTextPopup.h"

#include "data/ForbiddenWords.h"
#include "data/Texts.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Core/Platform.h"
#include "game/Player/Guild.h"
#include "game/Player/GuildTexts.h"
#include "net/requests/Guild.h"
#include "ui/Toast.h"

namespace {

constexpr int emptyTextError = 2900040, forbiddenTextError = 2900041, tooLongError = 2900042, savedMessage = 2900043;

// Each kind has its own limit in the guild settings. The constructor reads it once, for the field
// and for the check on saving.
int maxLengthOf(GuildText kind) {
    const char* column = kind == GuildText::MemberMessage ? "guild_note_max_length" : "guild_manifesto_max_length";
    return guildSettings()[column].toInt();
}

}  // namespace

GuildTextPopup::GuildTextPopup(GuildText kind)
    : Popup({.layout = "guild/text", .closesOnTapOutside = false}), kind_(kind), maxLength_(maxLengthOf(kind)) {
    const bool isMemberMessage = kind_ == GuildText::MemberMessage;
    ui.setText("titleLabel", tr(isMemberMessage ? "@GuildBroader" : "@GuildAnoncement"));
    auto& field = ui.get<TextField>("textField");
    field.setMaxLength(maxLength_);
    field.setText(isMemberMessage ? ownGuild().memberMessage() : ownGuild().publicDeclaration());
    onTap("cancelBtn", [this] { close(); }, {.soundName = sfx::close});
    onTap("confirmBtn", [this] { saveAndClose(); });
    focusOnDesktop(*this, field);
}

void GuildTextPopup::saveAndClose() {
    const std::string text = ui.get<TextField>("textField").text();
    // The first failed check decides the message. None of them changes the field, so the player
    // can correct the text and confirm again.
    if (text.empty()) return showToast(errorText(emptyTextError));
    if (isForbiddenInNames(text)) return showToast(errorText(forbiddenTextError));
    // The limit is in characters; a text of 10 characters that takes 30 bytes passes a limit of
    // 10.
    if (int(utf8::characterCount(text)) > maxLength_) return showToast(errorText(tooLongError));
    if (hasEmoji(text)) return showToast(tr("@HintErrorTyping"));
    // Holds copies of the text and the kind, so it doesn't depend on the popup.
    const auto updateModels = [=, kind = kind_](const Json&) {
        kind == GuildText::MemberMessage ? ownGuild().applyUpdate({.memberMessage = text})
                                         : ownGuild().applyUpdate({.publicDeclaration = text});
    };
    const auto then = [this](const Json&) {
        showToast(errorText(savedMessage));
        close();
    };
    // The player has already been told that the reply was lost. If the text was saved anyway, the popup only closes,
    // because another message would contradict the first.
    const auto closeIfSaved = [=, this] {
        // Equal texts mean that the guild now has what was typed. Otherwise the popup remains,
        // with the input ready for another attempt.
        refetchGuild(*this, [=, this] {
            if (text ==
                (kind_ == GuildText::MemberMessage ? ownGuild().memberMessage() : ownGuild().publicDeclaration()))
                close();
        });
    };
    send(request::saveGuildText, {{"type", int(kind_)}, {"msg", text}},
         {.updateModels = updateModels, .then = then, .onLostReply = closeIfSaved});
}
