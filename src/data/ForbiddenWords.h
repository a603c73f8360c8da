#pragma once
#include <string>

#include "data/Json.h"

// Words that players may not write. "Blocked" words stand in a table. "Watched" words come from the chat moderators'
// server at each login and are kept in a file.

// For names and the texts of guilds: whether the text has a blocked or a watched word.
bool isForbiddenInNames(const std::string& text);

// Blanks between the letters don't hide a word. A text of blanks alone counts as blocked, too.
bool isBlankOrHasBlockedWord(const std::string& text);
bool hasWatchedWord(const std::string& text);

// Game servers can't store emoji.
bool hasEmoji(const std::string& text);

// For the chat: replaces each letter of blocked words by a star. `extraWordRecords` come with the channel.
std::string withBlockedWordsMasked(std::string text, const Json& extraWordRecords = {});

// Each entry of the list is {"content": "one word a line"}.
void saveWatchedWords(const Json& wordLists);
bool hasSavedWatchedWords();
