#pragma once
#include "ui/Popup.h"

enum class GuildText { Notice, Declaration };  // for the members; for everybody else

inline constexpr const char* switchOfTexts = "bangpaigonggao";  // the servers say whether guilds write their own

// The notice or the declaration of the guild is written anew. It stays open until the text is saved.
class GuildTextBox : public Popup {
public:
    struct Options {
        GuildText which;
    };
    explicit GuildTextBox(const Options& options);

private:
    void save();

    const GuildText which_;
    const int most_;  // letters
};
