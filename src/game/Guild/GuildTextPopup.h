#pragma once
#include "ui/Popup.h"

enum class GuildText { Notice, Declaration };  // for the members; for everybody else

inline constexpr const char* guildTextsSwitch = "bangpaigonggao";  // the servers say whether guilds write their own

// The notice or the declaration of the guild is written anew. It stays open until the text is saved.
class GuildTextPopup : public Popup {
public:
    struct Options {
        GuildText kind;
    };
    explicit GuildTextPopup(const Options& options);

private:
    void save();

    const GuildText kind_;
    const int maxLength_;  // letters
};
