#pragma once
#include "ui/Popup.h"

// Members read their message on the guild's home, and everyone reads the declaration in the list of guilds.
enum class GuildText { MemberMessage, Declaration };

// With this server switch guilds may write their own texts.
inline constexpr const char* guildTextsServerSwitch = "bangpaigonggao";

// Edits the message to the members or the declaration of the guild. The popup stays open until the text is saved.
class GuildTextPopup : public Popup {
public:
    explicit GuildTextPopup(GuildText kind);

private:
    void saveAndClose();

    const GuildText kind_;
    const int maxLength_;
};
